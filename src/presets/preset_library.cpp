/*
 * Finds and edits presets in files that others may change in between. Callers name a preset or
 * folder by a place, which Find resolves in the tree just read, or keep a mark, which
 * FindMarkedPreset looks up by name and check sum. The commands that edit the file run as
 * callbacks inside ChangeWithoutCompacting, directly or through Change or Put, and look for their
 * item there. References into a tree end with it, so Put hands out a mark instead.
 */
#include "presets/preset_library.h"

#include <algorithm>

#include "core/translate.h"
#include "streams/memory_stream.h"
#include "xml/xml_file.h"

namespace {

constexpr const char* kKind = "Kind";  // of an exported folder: the name of its library's root

std::string GetContents(const RXmlItem& item) {
    RMemoryStream text;
    item.SaveToStream(text, true);
    return std::string(text.GetBytes());
}

/// Songs keep it, so it is the same on every machine, and whether the preset has been compressed since or
/// not.
uint32_t ComputeCheckSum(const RXmlItem& preset) {
    RXmlItem plain;
    try {
        plain = ExpandPreset(preset);
    } catch (const RException&) {
        // Damaged data is summed as it is stored, so that a preset that cannot be unpacked can
        // still be marked and found.
        plain = preset;
    }
    plain.RemoveAttribute("ExchangeIndex");  // every library numbers what it took over
    RCurrentPreset::RemoveFrom(plain);
    uint32_t sum = 2166136261;  // FNV-1a
    // Without the cast a byte above 127 would be sign-extended where char is signed: 0xE9 would
    // become 0xFFFFFFE9 and give another sum than on other machines.
    for (const char byte : GetContents(plain)) sum = (sum ^ static_cast<uint8_t>(byte)) * 16777619;
    return std::max(sum, 1u);
}

// The caller counts the position among the wanted items only, as Find does. The item is its own
// first namesake, so it takes more than one to make a name ambiguous. Two presets "Bass" each
// carry their contents; a lone "Lead" carries none and is found even after its settings have
// changed.
RPresetPlace GetPlace(const RXmlItem& item, int position, bool (*wanted)(const RXmlItem&),
                      const char* nameAttribute) {
    RPresetPlace place{position, item.GetAttribute(nameAttribute)};
    int namesakes = 0;
    if (item.GetParent())
        for (const RXmlItem& other : item.GetParent()->GetSubItems())
            namesakes += wanted(other) && other.GetAttribute(nameAttribute) == place.name;
    if (namesakes > 1 || !item.HasAttribute(nameAttribute)) place.contents = GetContents(item);
    return place;
}

/// The item at the place, else the only one that fits; with several nobody can tell which was meant.
RXmlItem& Find(const RXmlItem& folder, const RPresetPlace& place, bool (*wanted)(const RXmlItem&),
               const char* nameAttribute, const char* gone) {
    // If the place says 2, "Bass" and a preset in front has been deleted, Bass turns up at 1: no
    // hit at the position, but a single match, which is returned. With two of them, at 0 and 1, it
    // throws unless the contents tell them apart.
    int position = 0, matches = 0;
    RXmlItem* match = nullptr;
    for (RXmlItem& item : folder.GetSubItems()) {
        if (!wanted(item)) continue;
        if (item.GetAttribute(nameAttribute) == place.name &&
            (place.contents.empty() || GetContents(item) == place.contents)) {
            if (position == place.position) return item;
            match = &item;
            matches++;
        }
        // Wanted items that do not fit count as well, since the position is among all of them.
        position++;
    }
    if (matches != 1) throw RException(RTranslate(gone));
    return *match;
}

// Each place is looked up inside the folder found before it. An empty way gives the root.
RXmlItem& FindFolder(RXmlItem& root, const RPresetFolder& folder) {
    RXmlItem* found = &root;
    for (const RPresetPlace& place : folder)
        found = &Find(*found, place, IsPresetFolder, "Name", "The folder does not exist anymore.");
    return *found;
}

// The item taken out is dropped at once, so the reference must not be used afterwards.
void Remove(RXmlItem& item) {
    RXmlItem* parent = item.GetParent();
    if (!parent) throw RException(RTranslate("The top folder cannot be deleted."));
    parent->TakeSubItem(parent->GetSubItems().Find(&item));
}

// The top item itself is not checked: an import takes only what is inside it, and an exported root
// needs no name.
void CheckFolderNames(const RXmlItem& folder) {
    for (const RXmlItem& item : folder.GetSubItems()) {
        if (!IsPresetFolder(item)) continue;
        item.GetRequiredAttribute("Name");
        CheckFolderNames(item);
    }
}

}  // namespace

RPresetPlace GetPresetPlace(const RXmlItem& preset, int position) {
    return GetPlace(preset, position, IsPreset, "name");
}

RXmlItem& FindPreset(RXmlItem& root, const RPresetFolder& folder, const RPresetPlace& place) {
    return Find(FindFolder(root, folder), place, IsPreset, "name", "The preset does not exist anymore.");
}

int CountPresets(const RArray<RXmlItem*>& presets, const RString& name) {
    return static_cast<int>(std::ranges::count_if(
        presets, [&](const RXmlItem* preset) { return preset->GetAttribute("name") == name; }));
}

RPresetMark MarkPreset(const RArray<RXmlItem*>& presets, int index) {
    if (index < 0 || index >= presets.Count()) return {index};
    const RString name = presets[index]->GetAttribute("name");
    // The 1 taken off is the preset itself. For the last of A, B, B the mark holds index 2, one
    // namesake, and A, B as the names in front.
    RPresetMark mark{index, RPresetMark::Choice, name, ComputeCheckSum(*presets[index]),
                     CountPresets(presets, name) - 1};
    for (int i = 0; i < index; i++) mark.before.Append(presets[i]->GetAttribute("name"));
    return mark;
}

int FindMarkedPreset(const RArray<RXmlItem*>& presets, const RPresetMark& mark) {
    // A bare index has no name or sum to compare. A negative one comes back unchanged, which
    // callers read as not found.
    if (mark.source == RPresetMark::BareIndex) return mark.index < presets.Count() ? mark.index : -1;
    int same = -1, namesake = -1, namesakes = 0;
    for (int i = 0; i < presets.Count(); i++) {
        if (presets[i]->GetAttribute("name") != mark.name) continue;
        namesake = i;
        namesakes++;
        // The first preset with the right sum is kept unless the one at the marked index has it,
        // too: with equal ones at 1 and 4 and the index 4, the answer is 4. The sum is compared
        // last because it may have to unpack the preset.
        if ((same < 0 || i == mark.index) && ComputeCheckSum(*presets[i]) == mark.checkSum) same = i;
    }
    if (same >= 0) return same;
    // The old contents are gone here. A sole namesake passes for the same preset with new
    // settings, but only if the name was unique when it was marked. A mark from a song gets -1
    // even so.
    const bool wasReplaced = mark.namesakes == 0 && namesakes == 1 && !mark.name.IsEmpty();
    return wasReplaced && mark.source != RPresetMark::Song ? namesake : -1;
}

RPresetFolderTree BuildPresetFolderTree(const RXmlItem& item, const RPresetFolder& folder) {
    RPresetFolderTree tree{&item, folder, {}};
    for (const RXmlItem& subItem : item.GetSubItems()) {
        if (!IsPresetFolder(subItem)) continue;
        RPresetFolder child = folder;
        // The children so far give the position among folders alone, which is how FindFolder
        // counts.
        child.Append(GetPlace(subItem, static_cast<int>(tree.children.size()), IsPresetFolder, "Name"));
        tree.children.push_back(BuildPresetFolderTree(subItem, child));
    }
    return tree;
}

void ReplacePresetSettings(RXmlItem& preset, const RXmlItem& settings) {
    // Built apart, so that old sub-items and an old "compressed" do not survive; with the latter,
    // ExpandPreset would try to unpack plain settings.
    RXmlItem replaced(preset.GetName());
    replaced.SetText(settings.GetText());
    // All other attributes are old settings.
    for (const char* kept : {"name", "ExchangeIndex"})
        if (const RString* value = preset.FindAttribute(kept)) replaced.SetAttribute(kept, *value);
    for (const RXmlItem::Attribute& attribute : settings.GetAttributes())
        if (!attribute.name.EqualsNoCase("name")) replaced.SetAttribute(attribute.name, attribute.value);
    for (const RXmlItem& item : settings.GetSubItems()) replaced.AddSubItem(std::make_unique<RXmlItem>(item));
    preset = std::move(replaced);
}

RXmlItem RPresetLibrary::Read() const {
    RXmlItem root = ReadSharedXmlFile(path);
    if (root.GetName().IsEmpty()) root.SetName(rootName);
    return root;
}

void RPresetLibrary::Change(const std::function<bool(RXmlItem& root)>& change) const {
    ChangeWithoutCompacting([&](RXmlItem& root) {
        if (!change(root)) return false;
        // Comes after the change, so that presets it has added or made plain are compressed before
        // saving.
        CompactPresets(root);
        return true;
    });
}

void RPresetLibrary::ChangeWithoutCompacting(const std::function<bool(RXmlItem& root)>& change) const {
    ChangeSharedXmlFile(path, [&](RXmlItem& root) {
        if (root.GetName().IsEmpty()) root.SetName(rootName);
        return change(root);
    });
}

void RPresetLibrary::AddFolder(const RPresetFolder& parent, const RString& name) const {
    Change([&](RXmlItem& root) {
        // A name already in use is accepted: GetPlace then adds the contents to tell the folders
        // apart.
        FindFolder(root, parent).AddSubItem("Directory").SetAttribute("Name", name);
        return true;
    });
}

void RPresetLibrary::RenameFolder(const RPresetFolder& folder, const RString& name) const {
    // An empty way would lead FindFolder to the root, so it is refused before the file is touched.
    if (folder.IsEmpty()) throw RException(RTranslate("The top folder has no name."));
    Change([&](RXmlItem& root) {
        FindFolder(root, folder).SetAttribute("Name", name);
        return true;
    });
}

void RPresetLibrary::DeleteFolder(const RPresetFolder& folder) const {
    Change([&](RXmlItem& root) {
        Remove(FindFolder(root, folder));
        return true;
    });
}

// The callback returns the preset inside the tree. Compacting keeps that item in place, so its
// address still finds it among the collected presets. The mark's index therefore counts through
// the whole file, not just the folder.
RPresetMark RPresetLibrary::Put(const std::function<RXmlItem&(RXmlItem& root)>& put) const {
    RPresetMark mark;
    ChangeWithoutCompacting([&](RXmlItem& root) {
        RXmlItem& preset = put(root);
        CompactPresets(root);
        const RArray<RXmlItem*> presets = CollectPresets(root);
        mark = MarkPreset(presets, presets.Find(&preset));
        return true;
    });
    return mark;
}

RPresetMark RPresetLibrary::AddPreset(const RPresetFolder& folder, const RXmlItem& preset) const {
    return Put([&](RXmlItem& root) -> RXmlItem& {
        RXmlItem& added = FindFolder(root, folder).AddSubItem(std::make_unique<RXmlItem>(preset));
        // Whatever the element was called, IsPreset has to recognise it, or CollectPresets would
        // miss it.
        added.SetName("preset");
        return added;
    });
}

RPresetMark RPresetLibrary::ReplacePreset(const RPresetFolder& folder, const RPresetPlace& place,
                                          const RXmlItem& settings) const {
    return Put([&](RXmlItem& root) -> RXmlItem& {
        RXmlItem& preset = FindPreset(root, folder, place);
        ReplacePresetSettings(preset, settings);
        return preset;
    });
}

void RPresetLibrary::DeletePreset(const RPresetFolder& folder, const RPresetPlace& place) const {
    Change([&](RXmlItem& root) {
        Remove(FindPreset(root, folder, place));
        return true;
    });
}

void RPresetLibrary::ExportFolder(const RPresetFolder& folder, const RString& file) const {
    RXmlItem root = Read();
    RXmlItem& exported = FindFolder(root, folder);
    // Set on the copy that Read returned, so the library's own file does not get the attribute.
    exported.SetAttribute(kKind, rootName);
    exported.SaveToFile(file);
}

RXmlItem RPresetLibrary::ReadExportedFolder(const RString& file) const {
    RXmlItem exported;
    exported.LoadFromWholeFile(file);
    CheckFolderNames(exported);
    // A library's name tells its kind, except for one that the online exchange has begun. Earlier versions
    // doubled its end when the first preset came from their window, and their folders told no kind.
    const RString kind =
        exported.GetAttribute(kKind, IsPresetFolder(exported) ? rootName : exported.GetName());
    // With the root name "basspresets" these are "basspresets", "basspresetspresets" and
    // "presets", in upper or lower case. A "Directory" that tells no kind was given the root name
    // above and passes.
    for (const RString& accepted : {rootName, rootName + "presets", RString("presets")})
        if (kind.EqualsNoCase(accepted)) return exported;
    throw RException(RTranslate("The file holds no presets of this kind."));
}

void RPresetLibrary::ImportFolder(const RPresetFolder& folder, RXmlItem exported) const {
    Change([&](RXmlItem& root) {
        // Looked up before anything is removed, so a missing folder throws with the tree
        // untouched. Only sub-items move over; the target keeps its own name.
        RXmlItem& target = FindFolder(root, folder);
        while (!target.GetSubItems().IsEmpty()) target.TakeSubItem(0);
        while (!exported.GetSubItems().IsEmpty()) target.AddSubItem(exported.TakeSubItem(0));
        return true;
    });
}
