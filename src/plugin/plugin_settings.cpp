/*
 * Keeps settings that outlast an instance in configuration files: switches, the editor's mode and
 * size, and the default settings. Each read loads the file again, so it sees what other instances
 * have written; each write hands ChangeConfiguration a function that alters the loaded item.
 * Guarded keeps loading errors from the callers, who then get the defaults.
 */
#include "plugin/plugin_settings.h"

#include "core/file.h"
#include "core/string_scan.h"
#include "module/module.h"
#include "plugin/audio_plugin.h"
#include "values/identifiers.h"
#include "xml/xml_binary.h"

namespace {

RString GetFolder(const char* file) {
    // Compares the characters; comparing the two pointers would depend on where the literals lie.
    const bool isOurs = std::string_view(file) == kGlobalConfiguration;
    return isOurs ? GetModuleDataPath() : RFile::GetSystemPath(RFile::SystemPath::userdata);
}

RXmlItem Load(const char* file) {
    RXmlItem item;
    // A user without a folder has no settings either.
    Guarded("LoadConfiguration", [&] { LoadConfiguration(item, GetFolder(file), file); });
    return item;
}

void Change(const char* file, const std::function<void(RXmlItem& item)>& change) {
    const RString folder = GetFolder(file);
    // The folder may not exist before the first setting is stored.
    RFile::CreatePath(folder);
    ChangeConfiguration(folder, file, change);
}

RString GetSizeKey(const RAudioPlugin& plugin) {
    return "DefaultSize" + plugin.GetNameWithoutBlanks();
}

}  // namespace

bool RStoredSwitch::Get() const {
    return Guarded("RStoredSwitch::Get", standard, [&] {
        const RXmlItem item = Load(file);
        const RString* text = item.FindAttribute(key);
        // Without an entry the standard counts; a stored number means on unless it is 0.
        return text ? text->ToInteger() != 0 : standard;
    });
}

void RStoredSwitch::Set(bool on) const {
    Change(file, [&](RXmlItem& item) { item.SetAttribute(key, on); });
}

bool RStoredSwitch::IsStored() const {
    // True also for a switch that is stored as off.
    return Load(file).FindAttribute(key) != nullptr;
}

int RAudioPlugin::GetEditorMode() const {
    return Guarded("RAudioPlugin::GetEditorMode", defaultEditorMode, [&] {
        const RXmlItem item = Load(kGlobalConfiguration);
        const RString* name = item.FindAttribute("EditorMode");
        // A stored name that is not in the list gives mode 0, a missing one the default mode.
        return name ? kEditorModes.Find(*name, 0) : defaultEditorMode;
    });
}

void RAudioPlugin::SetEditorMode(int mode) const {
    Change(kGlobalConfiguration,
           [&](RXmlItem& item) { item.SetAttribute("EditorMode", kEditorModes.NameOf(mode)); });
}

REditorSize RAudioPlugin::GetDefaultSize() const {
    const RString text = Load(kGlobalConfiguration).GetAttribute(GetSizeKey(*this));
    REditorSize size;
    // SetDefaultSize writes a comma, but a size such as "800;600" is understood as well, by the
    // second pattern.
    for (const char* pattern : {"{0},{1}", "{0};{1}"}) {
        RStringScan scan(pattern, text);
        scan >> size.width >> size.height;
        if (scan.GetFieldCount() == 2) break;
    }
    return size;
}

void RAudioPlugin::SetDefaultSize(REditorSize size) const {
    Change(kGlobalConfiguration, [&](RXmlItem& item) {
        item.SetAttribute(GetSizeKey(*this), RStringFormat("{0},{1}") << size.width << size.height);
    });
}

void RAudioPlugin::ResetDefaultSize() const {
    Change(kGlobalConfiguration, [&](RXmlItem& item) { item.RemoveAttribute(GetSizeKey(*this)); });
}

bool RAudioPlugin::LoadDefaultSettings() {
    return Guarded("RAudioPlugin::LoadDefaultSettings", false, [&] {
        const RXmlItem item = Load(kGlobalConfiguration);
        const RXmlItem* stored = item.FindSubItem("DefaultSettings");
        if (!stored) return false;
        RXmlItem settings;
        LoadXmlFromCompressedText(*stored, settings, true);
        // Store serves both directions; the context decides whether it reads the settings or
        // writes them.
        Store(RXmlContext::Load(settings));
        return true;
    });
}

void RAudioPlugin::SetDefaultSettingsToCurrent() {
    RXmlItem settings("Settings");
    // Collected before the file is touched, so an exception here leaves the stored defaults as
    // they were.
    Store(RXmlContext::Store(settings));
    Change(kGlobalConfiguration,
           [&](RXmlItem& item) { SaveToItemText(item.GetOrAddSubItem("DefaultSettings"), settings, true); });
}
