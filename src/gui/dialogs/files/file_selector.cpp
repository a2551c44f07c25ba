/*
 * Joins a directory tree and a file list, and keeps the list on the tree's current folder. A
 * folder that is clicked, entered by path or left by closing a branch goes through one handler,
 * which reads the list again and then tells the listeners. Events of the list are passed on as the
 * selector's own. The tree alone knows the current folder, and the filters kept here apply to each
 * reading.
 */
#include "gui/dialogs/files/file_selector.h"

#include "core/translate.h"
#include "gui/controls/splitter.h"
#include "gui/dialogs/files/directory_tree.h"
#include "gui/dialogs/files/file_list_box.h"

namespace {
constexpr int kLeastRows = 4;
}

RFileSelector::RFileSelector(RControl* parent, const RString& name, const RString& rootPath,
                             const RArray<RFileTypeFilter>& filters, uint16_t options)
    : RContainer(parent, name), filters(filters) {
    // First, or the tree would take the root for empty.
    Guarded(("RFileSelector::RFileSelector create root path " + rootPath).ToUTF8().c_str(),
            [&] { RFile::CreatePath(rootPath); });

    RSplitter* splitter = options & RFileSelectorFilesOnly ? nullptr : &AddClient<RSplitter>("splitter");
    RControl& holder = splitter ? static_cast<RControl&>(*splitter) : *this;
    AddTree(holder, rootPath, options);
    AddList(holder, options);
    if (splitter) {
        splitter->flags.useParentHelp = true;
        splitter->SetGrid(2, 1);
        splitter->SetControl(0, 0, tree);
        splitter->SetControl(1, 0, list);
    } else {
        // The tree is needed even where only files are shown, since the current folder is asked
        // from it. It is hidden, and the list takes the whole area.
        tree->SetVisible(false);
        SetClientControl(list);
    }
    RefreshFileList();
}

void RFileSelector::AddTree(RControl& holder, const RString& rootPath, uint16_t options) {
    tree = &holder.Add<RDirectoryTreeControl>("DirectoryTree", rootPath, options & RFileSelectorTreeIcons);
    if (options & RFileSelectorCaptions) tree->SetCaption(RTranslate("Directory tree"));
    tree->flags.useParentHelp = true;
    tree->minimumVisibleRows = kLeastRows;
    tree->OnSelectionChange.Connect(this, &RFileSelector::OnDirectorySelected);
    tree->OnItemOpenChange.Connect(this, &RFileSelector::OnFolderToggled<ROnRowParams<RTreeItem>>);
    if (options & RFileSelectorDirectoryPanel) tree->CreateButtons();
}

void RFileSelector::AddList(RControl& holder, uint16_t options) {
    // Files of a single type would all carry the same icon, so an option drops it. This is decided
    // once, by the filters given at the start, and a later SetFilters does not change it.
    const bool allAlike = (options & RFileSelectorOneTypeNoIcons) && GetOnlyExtension(filters);
    list = &holder.Add<RFileListBox>("FileList", false, (options & RFileSelectorListIcons) && !allAlike);
    if (options & RFileSelectorCaptions) list->SetCaption(RTranslate("Available files"));
    list->flags.useParentHelp = true;
    list->minimumVisibleRows = kLeastRows;
    list->OnSelectionChange.Connect(this, &RFileSelector::OnListSelection);
    list->OnClick.Connect(this, &RFileSelector::OnListClick);
    list->OnDoubleClick.Connect(this, &RFileSelector::OnItemActivated);
    if (options & RFileSelectorFileButtons) list->CreateButtons();
}

RString RFileSelector::GetCurrentDirectoryPath() const {
    return tree->GetCurrentPath();
}

RString RFileSelector::GetSelectedName() const {
    return list->GetFocusedFileName();
}

void RFileSelector::SelectFile(const RString& fileName) {
    list->SelectFile(fileName);
}

void RFileSelector::SetFilters(const RArray<RFileTypeFilter>& newFilters) {
    filters = newFilters;
    // The focused file stays selected if the new filters still list it. Its name is taken before
    // the rows are replaced.
    RefreshFileList(GetSelectedName());
}

void RFileSelector::RefreshFileList(const RString& nameToSelect) {
    // A folder that cannot be read leaves the list empty and disabled. The next reading that
    // succeeds enables it again.
    list->SetEnabled(Guarded("RFileSelector::RefreshFileList", false, [&] {
        list->ReadDirectory(GetCurrentDirectoryPath(), filters);
        list->SelectFile(nameToSelect);
        return true;
    }));
}

void RFileSelector::EnterDirectory(const RString& path) {
    // The tree stays silent and the handler is called directly, so the list already holds the new
    // folder when this returns. RFileDialog relies on that when it selects a file right after
    // setting the path.
    tree->SelectPath(path, false);
    OnDirectorySelected();
}

void RFileSelector::OnDirectorySelected(const ROnNotifyParams&) {
    // Reading the same folder again keeps the focused file. In another folder the old name would
    // mean a different file, so none is selected.
    RefreshFileList(list->GetDirectory() == GetCurrentDirectoryPath() ? GetSelectedName() : RString());
    PostNotify();
    OnDirectoryChange.Fire({this});
}

/// Closing a folder takes the selection out of it without a word.
template <class Params>
void RFileSelector::OnFolderToggled(const Params&) {
    // Closing a branch that does not hold the current folder leaves both paths equal, and the list
    // is not read for nothing.
    if (list->GetDirectory() != GetCurrentDirectoryPath()) OnDirectorySelected();
}

void RFileSelector::OnListSelection(const ROnNotifyParams&) {
    PostNotify();
    OnSelectionChange.Fire({this});
}

void RFileSelector::OnItemActivated(const ROnClickParams&) {
    const RFileListBoxItem* row = list->GetFocusedEntry();
    // A double click can come while no row has the focus.
    if (!row) return;
    if (row->isDirectory)
        EnterDirectory(RPath::Combine(tree->GetRelativePath(), row->GetIdentity()));
    else
        OnFileActivated.Fire({this});
}

/// The tree first, so that the list's stored selection meets the files of the stored folder.
void RFileSelector::LoadState(const RXmlItem& state) {
    const auto loadWithout = [&](RControl& skipped) {
        // The control with its flag cleared is left out of this pass. The old value is put back
        // afterwards, so a control that was excluded before stays excluded.
        const bool takesPart = std::exchange(skipped.flags.enableSaveState, false);
        RContainer::LoadState(state);
        skipped.flags.enableSaveState = takesPart;
    };
    loadWithout(*list);
    // The list has to be filled from the restored folder between the two passes, or its stored
    // selection would find the rows of the old one.
    RefreshFileList();
    loadWithout(*tree);
}

void RFileSelector::Describe(RXmlItem& info) const {
    RContainer::Describe(info);
    DescribeType(info, "File selector", kDescription);
}
