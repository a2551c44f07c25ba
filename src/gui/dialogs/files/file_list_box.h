#pragma once
#include "core/file.h"
#include "gui/dialogs/files/file_icon.h"
#include "gui/lists/list_box.h"

class RFileListBox;

/// A file or folder in the file list.
class RFileListBoxItem : public RListItem {
public:
    RFileListBoxItem(const RFileListBox& list, const RString& name, bool isDirectory);

    RContentDataPtr GetContent() const override;
    RString GetIdentity() const override { return name; }
    RString GetFullPath() const;
    /// Without the extension where all files of the list have the same.
    const RString& GetText() const { return text; }
    void SetName(const RString& newName);

    const bool isDirectory;

private:
    const RFileListBox& list;
    RString name, text;
    RFileIcon icon;
};

/// The one extension that the filters name; nothing when they name none or several.
std::optional<RString> GetOnlyExtension(const RArray<RFileTypeFilter>& filters);

/// The files of one folder, and after them its subfolders if they are asked for.
class RFileListBox : public RListBox {
public:
    RFileListBox(RControl* parent, const RString& name, bool listsDirectories = false,
                 bool showsIcons = true);

    /// Without filters every file is listed. A folder that cannot be read throws, and leaves the list empty.
    void ReadDirectory(const RString& path, const RArray<RFileTypeFilter>& filters = {});
    const RString& GetDirectory() const { return directory; }

    RFileListBoxItem* GetFocusedEntry() const { return GetFocusedItem<RFileListBoxItem>(); }
    // Both are empty unless the focused row is a file.
    RString GetFocusedFileName() const;
    RString GetSelectedPath() const;
    /// Focuses the row of this name, if there is one, and tells nobody.
    void SelectFile(const RString& fileName);

    /// Rename and Delete. The commands wait for the user and show their own failures.
    void CreateButtons(RLayout* row = nullptr, bool plain = false);
    void RenameSelected();
    void DeleteSelected();

protected:
    void LoadItem(const RXmlItem&) override {}

private:
    friend class RFileListBoxItem;

    void SortRows();
    void OnRenameClick(const ROnClickParams&) { RenameSelected(); }
    void OnDeleteClick(const ROnClickParams&) { DeleteSelected(); }

    const bool listsDirectories, showsIcons;
    RString directory;
    std::optional<RString> hiddenExtension;
};
