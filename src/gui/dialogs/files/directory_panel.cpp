/*
 * Adds buttons to the folder tree: one row creates, renames and deletes folders, the other moves
 * the root to a well-known place or a drive. The commands work on the current folder and hold it
 * by a weak pointer, since it may be gone once a dialog returns. After a change on disk the tree
 * is brought into line, either by reading a folder again or by changing the one item, and the
 * selection change is posted so that the buttons follow.
 */
#include "core/file.h"
#include "core/translate.h"
#include "gui/dialogs/files/directory_tree.h"
#include "gui/dialogs/files/file_commands.h"
#include "gui/dialogs/message_dialog.h"
#include "gui/layout/side_layout.h"
#include "gui/lists/menu.h"

namespace {
/// A place's button is named after the number of its kind of folder.
constexpr int kWholeMachine = -1;
constexpr std::pair<const char*, int> kPlaces[] = {
    {"Root", kWholeMachine},
    {"Documents", static_cast<int>(RFile::SystemPath::userdocuments)},
    {"Home", static_cast<int>(RFile::SystemPath::user)},
    {"Desktop", static_cast<int>(RFile::SystemPath::userdesktop)},
};
}  // namespace

// Puts the commands into the given row, or into a new one at the bottom.
void RDirectoryTreeControl::CreateButtons(RLayout* row, bool plain) {
    using Tree = RDirectoryTreeControl;
    if (!row) row = &AddLayout<RLayoutBottom>();
    createButton = &AddCommandButton(*row, "create", "Create", plain);
    renameButton = &AddCommandButton(*row, "rename", "Rename", plain);
    deleteButton = &AddCommandButton(*row, "delete", "Delete", plain);
    createButton->OnClick.Connect(this, &Tree::OnCommand<&Tree::CreateDirectory>);
    renameButton->OnClick.Connect(this, &Tree::OnCommand<&Tree::RenameDirectory>);
    deleteButton->OnClick.Connect(this, &Tree::OnCommand<&Tree::DeleteDirectory>);
    OnSelectionChange.Connect(this, &Tree::EnableButtons);
    // Sets the buttons for the present selection, before any change of it has been raised.
    EnableButtons();
    // The places would lead out of a tree that is bound to a folder, so only one that starts at
    // the machine gets them.
    if (!GetRootPath().IsEmpty()) return;

    RLayout& places = AddLayout<RLayoutBottom>();
    for (const auto& [caption, kind] : kPlaces)
        AddCommandButton(places, RString::FromInteger(kind), caption, plain)
            .OnClick.Connect(this, &Tree::OnPlaceClick);
    AddCommandButton(places, "drives", "Drives", plain)
        .OnClick.Connect(this, &Tree::OnCommand<&Tree::ShowDrivesMenu>);
}

void RDirectoryTreeControl::EnableButtons(const ROnNotifyParams&) {
    // The three buttons are made together, so testing one is enough.
    if (!createButton) return;
    createButton->SetEnabled(!GetCurrentPath().IsEmpty());
    for (RButton* button : {renameButton, deleteButton}) button->SetEnabled(!GetCurrent().IsRootOrDrive());
}

// Drops the items below the folder and selects by path, which counts from the tree's root.
// Pointers to items below are invalid afterwards, and `pathToSelect` must not refer to a string
// inside one of them; the callers pass new strings.
void RDirectoryTreeControl::ReadAgain(RTreeItem& folder, const RString& pathToSelect) {
    folder.DeleteSubItems();
    SelectPath(pathToSelect, false);
    OnSelectionChange.Post({this});
}

void RDirectoryTreeControl::CreateDirectory() {
    // The machine is no folder: a name below it would end up in the host's working folder.
    if (GetCurrentPath().IsEmpty()) return;
    const RWeakPtr<RDirectoryTreeDynamic> folder = &GetCurrent();
    const auto name = AskName(*this, RTranslate("Enter new directory name"));
    if (!name || !folder) return;
    RMessageDialog::RunOrShowError(this,
                                   [&] { RFile::CreatePath(RPath::Combine(folder->GetFullPath(), *name)); });
    // Done after a failure too, so the tree shows what is really there.
    if (folder) ReadAgain(*folder, RPath::Combine(folder->GetRelativePath(), *name));
}

void RDirectoryTreeControl::RenameDirectory() {
    const RWeakPtr<RDirectoryTreeDynamic> folder = &GetCurrent();
    // Past this test the folder has a parent, which the code below relies on.
    if (folder->IsRootOrDrive()) return;
    // The dialog gets a copy of the name, as the folder may be deleted while it is open.
    const auto name = AskNewName(*this, RString(folder->name), true);
    if (!name || !folder) return;
    RMessageDialog::RunOrShowError(this, [&] {
        auto& above = static_cast<RDirectoryTreeDynamic&>(*folder->GetParent());
        // The disk comes first: the old path is built from the old name, and if renaming throws,
        // the item keeps that name.
        RFile::Rename(folder->GetFullPath(), RPath::Combine(above.GetFullPath(), *name));
        // A name with a slash has moved it.
        if (name->Find(u'/') >= 0) return ReadAgain(above, RPath::Combine(above.GetRelativePath(), *name));
        // A plain new name is changed in place, so the item and its loaded subfolders stay. After
        // a move such as `old` to `archive/old` the parent was read again instead, which deletes
        // this item, so nothing may touch it after that.
        folder->name = *name;
        InvalidateItem(folder);
        OnSelectionChange.Post({this});
    });
}

void RDirectoryTreeControl::DeleteDirectory() {
    const RWeakPtr<RDirectoryTreeDynamic> folder = &GetCurrent();
    // The order matters: roots and drives are refused before any question, and the pointer is
    // tested after the dialog.
    if (folder->IsRootOrDrive() || !ConfirmDeletion(*this, folder->name, true) || !folder) return;
    const bool deleted =
        RMessageDialog::RunOrShowError(this, [&] { RFile::DeleteTree(folder->GetFullPath()); });
    if (!folder) return;
    if (!deleted) return ReadAgain(*folder, folder->GetRelativePath());  // some of it may be gone
    // The folder is gone from the disk, so its item goes without reading the parent again.
    RemoveItem(folder);
    OnSelectionChange.Post({this});
}

void RDirectoryTreeControl::ShowDrivesMenu() {
    RArray<RString> drives;
    RFile::GetLogicalDrives(drives);
    RMenu menu;
    // Each entry carries its index in `drives`, which is how the choice is turned back into a path
    // below.
    for (int i = 0; i < drives.Count(); i++)
        menu.AddItem(RFileIcon().MakeCaption(drives[i], drives[i], true), i);
    if (const auto chosen = menu.Ask(*this)) GoToPlace(drives[static_cast<int>(*chosen)]);
}

void RDirectoryTreeControl::OnPlaceClick(const ROnClickParams& click) {
    // The name holds the number given in CreateButtons. `Root` is named -1, which leads to the
    // empty path and so to the whole machine. The cast needs the sender to be a button, so only
    // buttons may be connected here.
    const int64_t kind = static_cast<RButton*>(click.sender)->GetName().ToInteger();
    GoToPlace(kind == kWholeMachine ? "" : RFile::GetSystemPath(static_cast<RFile::SystemPath>(kind)));
}

// Changing the root may run handlers that delete this control, so it is tested before the caption
// is set. The root item is fetched only after the change, to label the new one.
void RDirectoryTreeControl::GoToPlace(const RString& path) {
    const RWeakPtr<RControl> self = this;
    SetRootPath(path, true);
    // Paths are shown from the root, so nothing else tells where that is.
    if (self && !path.IsEmpty()) GetRootItem<RDirectoryTreeDynamic>()->rootCaption = path;
}
