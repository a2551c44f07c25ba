#include "presets/preset_library.h"

#include "core/translate.h"
#include "streams/memory_stream.h"
#include "xml/xml_file.h"

namespace {

std::string GetContents(const RXmlItem& item) {
    RMemoryStream text;
    item.SaveToStream(text);
    return std::string(text.GetBytes());
}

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
        position++;
    }
    if (matches != 1) throw RException(RTranslate(gone));
    return *match;
}

RXmlItem& FindFolder(RXmlItem& root, const RPresetFolder& folder) {
    RXmlItem* found = &root;
    for (const RPresetPlace& place : folder)
        found = &Find(*found, place, IsPresetFolder, "Name", "The folder does not exist anymore.");
    return *found;
}

void Remove(RXmlItem& item) {
    RXmlItem* parent = item.GetParent();
    if (!parent) throw RException(RTranslate("The top folder cannot be deleted."));
    parent->TakeSubItem(parent->GetSubItems().Find(&item));
}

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

RXmlItem ReadExportedFolder(const RString& file) {
    RXmlItem exported;
    exported.LoadFromWholeFile(file);
    CheckFolderNames(exported);
    return exported;
}

RPresetFolderTree BuildPresetFolderTree(const RXmlItem& item, const RPresetFolder& folder) {
    RPresetFolderTree tree{&item, folder, {}};
    for (const RXmlItem& subItem : item.GetSubItems()) {
        if (!IsPresetFolder(subItem)) continue;
        RPresetFolder child = folder;
        child.Append(GetPlace(subItem, static_cast<int>(tree.children.size()), IsPresetFolder, "Name"));
        tree.children.push_back(BuildPresetFolderTree(subItem, child));
    }
    return tree;
}

void ReplacePresetSettings(RXmlItem& preset, const RXmlItem& settings) {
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
        FindFolder(root, parent).AddSubItem("Directory").SetAttribute("Name", name);
        return true;
    });
}

void RPresetLibrary::RenameFolder(const RPresetFolder& folder, const RString& name) const {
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

int RPresetLibrary::AddPreset(const RPresetFolder& folder, const RXmlItem& preset) const {
    int index = 0;
    Change([&](RXmlItem& root) {
        RXmlItem& added = FindFolder(root, folder).AddSubItem(std::make_unique<RXmlItem>(preset));
        added.SetName("preset");
        index = CollectPresets(root).Find(&added);
        return true;
    });
    return index;
}

int RPresetLibrary::ReplacePreset(const RPresetFolder& folder, const RPresetPlace& place,
                                  const RXmlItem& settings) const {
    int index = 0;
    Change([&](RXmlItem& root) {
        RXmlItem& preset = FindPreset(root, folder, place);
        ReplacePresetSettings(preset, settings);
        index = CollectPresets(root).Find(&preset);
        return true;
    });
    return index;
}

void RPresetLibrary::DeletePreset(const RPresetFolder& folder, const RPresetPlace& place) const {
    Change([&](RXmlItem& root) {
        Remove(FindPreset(root, folder, place));
        return true;
    });
}

void RPresetLibrary::ExportFolder(const RPresetFolder& folder, const RString& file) const {
    RXmlItem root = Read();
    FindFolder(root, folder).SaveToFile(file);
}

void RPresetLibrary::ImportFolder(const RPresetFolder& folder, RXmlItem exported) const {
    Change([&](RXmlItem& root) {
        RXmlItem& target = FindFolder(root, folder);
        while (!target.GetSubItems().IsEmpty()) target.TakeSubItem(0);
        while (!exported.GetSubItems().IsEmpty()) target.AddSubItem(exported.TakeSubItem(0));
        return true;
    });
}
