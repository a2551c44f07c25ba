#pragma once
#include <functional>
#include <vector>

#include "presets/preset_file.h"
#include "xml/current_preset.h"

/// A preset or folder among those of its folder, as a list showed it to the user. Another window or program
/// may have changed the file since, so the name decides when the position no longer fits.
struct RPresetPlace {
    int position = 0;
    RString name;
    std::string contents = {};  // have to fit as well, for one that has no name or shares it with another
};
/// `position` is among the presets of its folder.
RPresetPlace GetPresetPlace(const RXmlItem& preset, int position);

int CountPresets(const RArray<RXmlItem*>& presets, const RString& name);
RPresetMark MarkPreset(const RArray<RXmlItem*>& presets, int index);
/// Where the preset is by now: other instances add, delete and replace presets, too. -1 when it is gone.
int FindMarkedPreset(const RArray<RXmlItem*>& presets, const RPresetMark& mark);

/// The way from the top of the file; empty for the top itself.
using RPresetFolder = RArray<RPresetPlace>;

/// A folder with those in it, in the file's order.
struct RPresetFolderTree {
    const RXmlItem* item = nullptr;  // of the document that it was built from
    RPresetFolder folder;            // what the library's commands call it
    std::vector<RPresetFolderTree> children;
};
/// `folder` is the way to the item.
RPresetFolderTree BuildPresetFolderTree(const RXmlItem& item, const RPresetFolder& folder = {});

/// The presets of one kind in their file. Nothing is kept in memory: every command starts from what the file
/// holds now and ends with the new file on the disk, or throws and has changed nothing.
class RPresetLibrary {
public:
    /// A new file's root element gets the name.
    RPresetLibrary(const RString& path, const RString& rootName) : path(path), rootName(rootName) {}

    const RString& GetPath() const { return path; }
    /// Throws when the file is damaged.
    RXmlItem Read() const;
    /// Any other change of the file, under the same protection; it tells whether there is anything to save.
    void Change(const std::function<bool(RXmlItem& root)>& change) const;
    /// The same, but plain presets stay plain.
    void ChangeWithoutCompacting(const std::function<bool(RXmlItem& root)>& change) const;

    void AddFolder(const RPresetFolder& parent, const RString& name) const;
    void RenameFolder(const RPresetFolder& folder, const RString& name) const;
    /// With everything in it.
    void DeleteFolder(const RPresetFolder& folder) const;

    RPresetMark AddPreset(const RPresetFolder& folder, const RXmlItem& preset) const;
    /// Name and place stay.
    RPresetMark ReplacePreset(const RPresetFolder& folder, const RPresetPlace& place,
                              const RXmlItem& settings) const;
    void DeletePreset(const RPresetFolder& folder, const RPresetPlace& place) const;

    void ExportFolder(const RPresetFolder& folder, const RString& file) const;
    /// Throws when the file cannot be read to its end, has a folder without a name or no presets of this
    /// kind.
    RXmlItem ReadExportedFolder(const RString& file) const;
    /// The contents of an exported folder take the place of everything in the folder.
    void ImportFolder(const RPresetFolder& folder, RXmlItem exported) const;

private:
    /// Changes the file by a preset, which the result tells.
    RPresetMark Put(const std::function<RXmlItem&(RXmlItem& root)>& put) const;

    const RString path, rootName;
};

/// Throws when the preset or its folder is gone.
RXmlItem& FindPreset(RXmlItem& root, const RPresetFolder& folder, const RPresetPlace& place);

/// Puts new settings into a stored preset, which keeps its name.
void ReplacePresetSettings(RXmlItem& preset, const RXmlItem& settings);
