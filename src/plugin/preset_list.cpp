/*
 * Fills the preset document from the built-in resource or from a file; a file named in
 * unreadPresetFile is not read until somebody asks for the list.
 */
#include "core/exception.h"
#include "core/file.h"
#include "module/module.h"
#include "plugin/audio_plugin.h"

void RAudioPlugin::LoadBuiltInPresets() {
    RMemoryStream bytes;  // instances may be made side by side
    RModule::GetInstance().LoadResource("rpresets").LendTo(bytes);
    presetDocument.LoadFromStream(bytes);
}

void RAudioPlugin::LoadPresetFile(const RString& path) {
    // Cleared first, so a file that fails to load is not tried again on each call.
    unreadPresetFile = {};
    if (path.IsEmpty() || RFile::Exists(path)) presetDocument.LoadFromFile(path);
}

RArray<const RXmlItem*> RAudioPlugin::GetPresetList() {
    // LoadPresetFile clears this member before it uses its argument, so it is given a copy.
    if (!unreadPresetFile.IsEmpty())
        Guarded("RAudioPlugin::GetPresetList", [&] { LoadPresetFile(RString(unreadPresetFile)); });
    RArray<const RXmlItem*> list;
    for (const RXmlItem& item : presetDocument.GetSubItems())
        if (item.GetName().EqualsNoCase("preset")) list.Append(&item);
    return list;
}
