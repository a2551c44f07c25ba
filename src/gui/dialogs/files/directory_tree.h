#pragma once
#include "gui/dialogs/files/directory_item.h"
#include "gui/lists/tree_control.h"

class RButton;

/// The folders below a root folder, or with an empty root path those of the whole machine.
class RDirectoryTreeControl : public RTreeControl {
public:
    RDirectoryTreeControl(RControl* parent, const RString& name, const RString& rootPath = {},
                          bool showsIcons = true);

    // --- Paths (directory_tree.cpp) ---

    RString GetRootPath() const { return GetRootItem()->GetFullPath(); }
    void SetRootPath(const RString& path, bool notify);
    /// Of the selected folder: in full, and from the root.
    RString GetCurrentPath() const { return GetCurrent().GetFullPath(); }
    RString GetRelativePath() const { return GetCurrent().GetRelativePath(); }
    /// Opens the way along a path from the root, and selects the deepest folder of it that exists.
    void SelectPath(const RString& path, bool notify);

    void Update() override;

    // --- Commands (directory_panel.cpp); they wait for the user and show their own failures ---

    /// Create, Rename and Delete; below the whole machine also the places and the drives.
    void CreateButtons(RLayout* row = nullptr, bool plain = false);
    void CreateDirectory();
    void RenameDirectory();
    void DeleteDirectory();
    void ShowDrivesMenu();

protected:
    void LoadItems(const RXmlItem&) override {}

private:
    RDirectoryTreeDynamic& GetCurrent() const;
    void ReadAgain(RTreeItem& folder, const RString& pathToSelect);
    void GoToPlace(const RString& path);
    void OnPlaceClick(const ROnClickParams& click);
    void EnableButtons(const ROnNotifyParams& = {});
    template <void (RDirectoryTreeControl::*command)()>
    void OnCommand(const ROnClickParams&) {
        (this->*command)();
    }

    const bool showsIcons;
    RButton *createButton = nullptr, *renameButton = nullptr, *deleteButton = nullptr;
};
