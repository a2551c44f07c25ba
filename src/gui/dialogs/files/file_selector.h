#pragma once
#include "core/file.h"
#include "gui/controls/panel.h"

class RDirectoryTreeControl;
class RFileListBox;

enum RFileSelectorFlags : uint16_t {
    RFileSelectorCaptions = 0x01,
    RFileSelectorDirectoryPanel = 0x02,
    RFileSelectorFileButtons = 0x04,
    RFileSelectorTreeIcons = 0x10,
    RFileSelectorListIcons = 0x20,
    RFileSelectorOneTypeNoIcons = 0x40,
    RFileSelectorFilesOnly = 0x80,  ///< no tree
    RFileSelectorUsual = RFileSelectorDirectoryPanel | RFileSelectorFileButtons | RFileSelectorTreeIcons |
                         RFileSelectorListIcons | RFileSelectorOneTypeNoIcons,
};

/// A directory tree, and beside it the files of the folder that is selected there. `OnNotify` tells of every
/// change of either selection.
class RFileSelector : public RContainer {
public:
    static constexpr const char* kDescription =
        "File selector contains a directory tree you use to move across the file system. In many cases the "
        "range is limited to a subtree to maintain better organisation. Next to the tree you can see list of "
        "files present in selected directory. There is a splitter between both of them you can use to change "
        "size of both of the lists.";

    /// A root that is missing is created.
    RFileSelector(RControl* parent, const RString& name, const RString& rootPath = {},
                  const RArray<RFileTypeFilter>& filters = {}, uint16_t options = RFileSelectorUsual);

    RDirectoryTreeControl& GetTree() const { return *tree; }
    RFileListBox& GetList() const { return *list; }
    RString GetCurrentDirectoryPath() const;
    /// Empty unless the focused row is a file.
    RString GetSelectedName() const;

    void SelectFile(const RString& fileName);
    /// The selected file stays selected if it still passes.
    void SetFilters(const RArray<RFileTypeFilter>& newFilters);
    /// A folder that cannot be read leaves the list empty and disabled.
    void RefreshFileList(const RString& nameToSelect = {});
    /// `path` leads there from the root.
    void EnterDirectory(const RString& path);

    void LoadState(const RXmlItem& state) override;
    void Describe(RXmlItem& info) const override;

    REvent<ROnNotifyParams> OnDirectoryChange;
    REvent<ROnNotifyParams> OnSelectionChange;  ///< also for a click on the row that was selected
    REvent<ROnNotifyParams> OnFileActivated;

private:
    void AddTree(RControl& holder, const RString& rootPath, uint16_t options);
    void AddList(RControl& holder, uint16_t options);
    void OnDirectorySelected(const ROnNotifyParams& = {});
    template <class Params>
    void OnFolderToggled(const Params&);
    void OnListSelection(const ROnNotifyParams&);
    void OnListClick(const ROnClickParams&) { OnSelectionChange.Fire({this}); }
    void OnItemActivated(const ROnClickParams&);

    RArray<RFileTypeFilter> filters;
    RDirectoryTreeControl* tree = nullptr;
    RFileListBox* list = nullptr;
};
