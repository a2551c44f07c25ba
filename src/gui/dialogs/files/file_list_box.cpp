/*
 * Lists the entries of one folder and lets the user rename or delete the focused one. Reading a
 * folder replaces all rows, which then look back at the list for its path and for the extension it
 * hides. The commands wait for the user, and the rows may be replaced during that time, so they
 * hold their row weakly and test it again afterwards. The disk is changed before the row, so a
 * failure leaves the row as it was.
 */
#include "gui/dialogs/files/file_list_box.h"

#include "gui/dialogs/files/file_commands.h"
#include "gui/dialogs/message_dialog.h"
#include "gui/layout/side_layout.h"

RFileListBoxItem::RFileListBoxItem(const RFileListBox& list, const RString& name, bool isDirectory)
    : isDirectory(isDirectory), list(list) {
    SetName(name);
}

void RFileListBoxItem::SetName(const RString& newName) {
    name = newName;
    // If the list hides "htm", "page.htm" is shown as "page". Folders keep their whole names, as a
    // dot there marks no file type.
    text = list.hiddenExtension && !isDirectory ? RPath::RemoveExtension(name) : name;
    // A name that is nothing but an extension would leave a blank row.
    if (text.IsEmpty()) text = name;
}

RString RFileListBoxItem::GetFullPath() const {
    return RPath::Combine(list.directory, name);
}

RContentDataPtr RFileListBoxItem::GetContent() const {
    // Folders get their icon even in a list without icons, which tells them from files.
    return isDirectory || list.showsIcons ? icon.MakeCaption(text, GetFullPath(), isDirectory) : text;
}

std::optional<RString> GetOnlyExtension(const RArray<RFileTypeFilter>& filters) {
    RArray<RString> all;
    for (const RFileTypeFilter& filter : filters) all.AppendAll(filter.extensions);
    // The extensions of all filters are counted together, and one that appears in two filters
    // counts twice. An empty one gives no answer, as there is nothing to hide or add.
    if (all.Count() != 1 || all[0].IsEmpty()) return std::nullopt;
    return all[0];
}

RFileListBox::RFileListBox(RControl* parent, const RString& name, bool listsDirectories, bool showsIcons)
    : RListBox(parent, name), listsDirectories(listsDirectories), showsIcons(showsIcons) {
    if (showsIcons) itemHeight = std::max(itemHeight, RFileIcon::kLeastRowHeight);
}

void RFileListBox::ReadDirectory(const RString& path, const RArray<RFileTypeFilter>& filters) {
    directory = path;
    // This has to be set before the rows are made, because their constructor already works out the
    // shown text from it.
    hiddenExtension = GetOnlyExtension(filters);
    Clear();
    for (const RFile::Entry& entry : RFile::ReadDirectory(directory, listsDirectories, true, filters))
        GetItems().Append(std::make_unique<RFileListBoxItem>(*this, entry.name, entry.isFolder));
    SortRows();
    Update();
}

void RFileListBox::SortRows() {
    GetItems().Sort([](const RListItem& first, const RListItem& second) {
        const auto &a = static_cast<const RFileListBoxItem&>(first),
                   &b = static_cast<const RFileListBoxItem&>(second);
        // The difference of the two flags is -1 for a file against a folder, which puts the files
        // first. Within each kind the shown text decides.
        return a.isDirectory != b.isDirectory ? a.isDirectory - b.isDirectory
                                              : CompareFileNames(a.GetText(), b.GetText());
    });
}

RString RFileListBox::GetFocusedFileName() const {
    const RFileListBoxItem* row = GetFocusedEntry();
    return row && !row->isDirectory ? row->GetIdentity() : RString();
}

RString RFileListBox::GetSelectedPath() const {
    return GetFocusedFileName().IsEmpty() ? RString() : GetFocusedEntry()->GetFullPath();
}

void RFileListBox::SelectFile(const RString& fileName) {
    const int index = FindItemByText(fileName);
    // An unknown name leaves the focus and the selection as they are.
    if (index < 0) return;
    SetCurrentItem(index);
    // Rows selected earlier are cleared, so that exactly this one remains.
    SelectAll(false);
    SetItemSelected(index, true);
}

void RFileListBox::CreateButtons(RLayout* row, bool plain) {
    if (!row) row = &AddLayout<RLayoutBottom>();
    AddCommandButton(*row, "rename", "Rename", plain).OnClick.Connect(this, &RFileListBox::OnRenameClick);
    AddCommandButton(*row, "delete", "Delete", plain).OnClick.Connect(this, &RFileListBox::OnDeleteClick);
}

void RFileListBox::RenameSelected() {
    const RWeakPtr<RFileListBoxItem> row = GetFocusedEntry();
    if (!row || directory.IsEmpty()) return;  // the rows of the machine are its drives
    // The user edits the shown text, without a hidden extension.
    auto name = AskNewName(*this, RString(row->GetText()), row->isDirectory);
    if (!name || !row) return;
    // The hidden extension is put back: "page.htm" is offered as "page", and the answer "index"
    // makes "index.htm".
    if (hiddenExtension && !row->isDirectory) *name += "." + *hiddenExtension;
    RMessageDialog::RunOrShowError(this, [&] {
        RFile::Rename(row->GetFullPath(), RPath::Combine(directory, *name));
        if (name->Find(u'/') >= 0) return RemoveItem(row);  // it has moved to another folder
        row->SetName(*name);
        SortRows();
        // Sorting can move the row to another place, so it is looked up by its new name and
        // selected there.
        SelectFile(*name);
        Update();
    });
}

void RFileListBox::DeleteSelected() {
    const RWeakPtr<RFileListBoxItem> row = GetFocusedEntry();
    // The row is tested a second time after the question, since the list may have been read again
    // while it was open.
    if (!row || directory.IsEmpty() || !ConfirmDeletion(*this, row->GetText(), row->isDirectory) || !row)
        return;
    RMessageDialog::RunOrShowError(this, [&] {
        // No more goes than the question named, whatever has taken the file's place since.
        row->isDirectory ? RFile::DeleteTree(row->GetFullPath()) : RFile::Delete(row->GetFullPath());
        // Reached only if the deletion did not throw, so a file that is still there keeps its row.
        RemoveItem(row);
    });
}
