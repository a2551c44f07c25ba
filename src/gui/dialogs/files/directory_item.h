#pragma once
#include "gui/dialogs/files/file_icon.h"
#include "gui/lists/tree_item.h"

/// A folder in the directory tree. Its subfolders are read when they are needed, and again after it was
/// closed.
class RDirectoryTreeDynamic : public RTreeItem {
public:
    /// The name of a root is its path; an empty one stands for the machine, whose children are its drives.
    RDirectoryTreeDynamic(const RString& name, bool showsIcons);

    RContentDataPtr GetContent() const override;
    RString GetIdentity() const override { return name; }
    RString GetFullPath() const override;
    /// From the tree's root; below the machine that is the full path.
    RString GetRelativePath() const;
    bool HasChildren() override;
    /// Nothing lies above these, and they must not be renamed or deleted.
    bool IsRootOrDrive() const;
    /// The subfolder of exactly this name, also when it is newer than the listing or the folder cannot be
    /// listed; else one whose name differs in case or accents; else null.
    RTreeItem* FindSubdirectory(const RString& childName);

    RString name;
    RString rootCaption;  ///< shown for a root

protected:
    void LoadChildren() override;

private:
    const bool showsIcons;
    std::optional<bool> hasSubfolders;
    RFileIcon icon;
    mutable std::optional<RStdFont> font;
};
