/*
 * Lists the presets in a tree of folders and turns them from plain to compressed elements and
 * back. Both ways hang on one attribute: Compress sets "compressed", CompactBelow passes over
 * presets that have it, and ExpandPreset unpacks only those. The name is repeated on the short
 * element, so that it can be read without unpacking.
 */
#include "presets/preset_file.h"

#include "core/translate.h"
#include "streams/hex_stream.h"
#include "streams/memory_stream.h"
#include "xml/xml_binary.h"

namespace {

// Two passes put a folder's own presets first: A, a folder with B, then C give A, C, B. The
// pointers lead into the tree itself, which has to outlive them.
void Collect(const RXmlItem& folder, RArray<RXmlItem*>& presets) {
    for (RXmlItem& item : folder.GetSubItems())
        if (IsPreset(item)) presets.Append(&item);
    for (RXmlItem& item : folder.GetSubItems())
        if (IsPresetFolder(item)) Collect(item, presets);
}

void Compress(RXmlItem& preset) {
    RMemoryStream stream;
    preset.SaveToCompressedStream(stream);
    RXmlItem compressed(preset.GetName());
    compressed.SetAttribute("name", preset.GetRequiredAttribute("name"));
    compressed.SetAttribute("compressed", 1);
    compressed.SetText(RHexaStream::ToHexString(stream, true));
    // Assigned to the same item, so that references to it stay good: RPresetLibrary::Put looks for
    // its preset after compacting.
    preset = std::move(compressed);
}

/// False at a preset without a name.
bool CompactBelow(RXmlItem& parent, int& count) {
    for (RXmlItem& item : parent.GetSubItems()) {
        if (IsPreset(item) && !item.HasAttribute("name")) return false;
        if (IsPreset(item) && !item.HasAttribute("compressed")) {
            Compress(item);
            count++;
        }
        if (!CompactBelow(item, count)) return false;
    }
    return true;
}

}  // namespace

bool IsPreset(const RXmlItem& item) {
    return item.GetName().EqualsNoCase("preset");
}
bool IsPresetFolder(const RXmlItem& item) {
    return item.GetName().EqualsNoCase("Directory");
}

RArray<RXmlItem*> CollectPresets(const RXmlItem& root) {
    RArray<RXmlItem*> presets;
    Collect(root, presets);
    return presets;
}

int CompactPresets(RXmlItem& root) {
    int count = 0;
    return CompactBelow(root, count) ? count : 0;
}

RXmlItem ExpandPreset(const RXmlItem& preset) {
    if (!preset.HasAttribute("compressed")) return preset;
    RXmlItem plain;
    LoadXmlFromCompressedText(preset, plain, true);
    return plain;
}

std::optional<RString> GetPresetName(const RXmlItem& preset) {
    const RString* name = preset.FindAttribute("name");
    if (!name) return std::nullopt;
    return name->IsEmpty() ? RTranslate("Unnamed preset") : *name;
}
