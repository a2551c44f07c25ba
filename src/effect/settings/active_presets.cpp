/*
 * Reads a list of packed settings from a file, unpacks the chosen one on demand, and keeps the
 * choice in the host's state.
 */
#include "effect/settings/active_presets.h"

#include "xml/xml_binary.h"

void RActivePresets::ReadList(const RString& path) {
    try {
        RXmlItem list;
        list.LoadFromFile(path);
        const RString prefix = list.GetAttribute("NamePrefix");
        for (const RXmlItem& item : list.GetSubItems())
            if (item.GetName().EqualsNoCase("preset"))
                presets.Append({prefix + item.GetAttribute("Name"), item.GetText()});
    } catch (const RException&) {
        // Most users have no such list.
    }
}

bool RActivePresets::ReadCurrent(RXmlItem& settings) const {
    // Has to come first, since the clamp below needs at least one entry.
    if (presets.IsEmpty()) return false;
    RXmlItem packed;
    // The stored choice may not fit the list that was found: with three presets, 7 gives the last,
    // index 2.
    packed.SetText(presets[std::clamp(current.Get(), 0, GetCount() - 1)].data);
    LoadXmlFromCompressedText(packed, settings, true);
    return true;
}

void RActivePresets::StoreActivePresets(const RXmlContext& xml) {
    // States from before such lists open in the full editor.
    if (!xml.IsSaving() && !xml.GetItem().FindSubItem("ActivePreset")) {
        // Set by hand, because leaving the item out would otherwise not change the flag.
        isEditing = true;
        return;
    }
    const RXmlContext item = xml.Sub("ActivePreset");
    item.Sparse("Edit", isEditing, false);
    item.Sparse("CurrentActivePreset", current, 0, 0);
}
