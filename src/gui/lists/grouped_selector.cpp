/*
 * Keeps every item in `entries` together with the tree row of its group, and fills the list in
 * view with the entries of the selected group. Tree events, `Arrange` and `SelectItem` all lead to
 * `Update`, which builds the rows anew. A single list serves until `AddItem` meets the first
 * group; then the splitter with tree and list takes its place. The window runs the selector
 * modally and returns the value of its current row.
 */
#include "gui/lists/grouped_selector.h"

#include "gui/controls/splitter.h"
#include "gui/lists/list_box.h"
#include "gui/lists/tree_control.h"

RStringListBoxWithTree::RStringListBoxWithTree(RControl* parent, const RString& name, const RString& rootText)
    : RContainer(parent, name),
      splitter(Add<RSplitter>("splitter")),
      tree(splitter.Add<RTreeControl>("tree")),
      list(splitter.Add<RListBox>("list")),
      singleList(Add<RListBox>("listsingle")) {
    // The root is the group of items without one. It has to be selected even while the tree is
    // hidden, because `Update` filters by the tree's selection in both modes.
    tree.SetSelected(&tree.SetRoot<RTreeControlItem>(rootText));
    tree.OnSelectionChange.Connect(this, &RStringListBoxWithTree::OnTreeChange<ROnNotifyParams>);
    // Closing a group takes the selection out of it without a word.
    tree.OnItemOpenChange.Connect(this, &RStringListBoxWithTree::OnTreeChange<ROnRowParams<RTreeItem>>);
    tree.minimalClientSize = list.minimalClientSize = {200, 200};
    singleList.minimalClientSize = {300, 200};
    for (RListBox* rows : {&list, &singleList})
        rows->OnDoubleClick.Connect(this, &RStringListBoxWithTree::OnListDoubleClick);
    splitter.SetGrid(2, 1);
    splitter.SetControl(0, 0, &tree);
    splitter.SetControl(1, 0, &list);
    ShowGroups(false);
}

// The visibility of `singleList` is the only record of the mode, and `GetShownList` reads it, so
// the two controls have to be switched together.
void RStringListBoxWithTree::ShowGroups(bool show) {
    SetClientControl(show ? static_cast<RControl*>(&splitter) : &singleList);
    splitter.SetVisible(show);
    singleList.SetVisible(!show);
}

RListBox& RStringListBoxWithTree::GetShownList() const {
    return singleList.IsVisible() ? singleList : list;
}

// For {"Filter 1", "Frequency"} the loop finds or adds "Filter 1" below the root, and "Frequency"
// becomes an entry of it. Empty group names are skipped, so {"", "Gain"} lands in the root. This
// fills no list itself; the rows come with the next `Update`.
void RStringListBoxWithTree::AddItem(const RArray<RString>& path, int64_t value) {
    if (path.IsEmpty()) return;
    RTreeItem* group = tree.GetRootItem();
    for (int i = 0; i < path.Count() - 1; i++) {
        if (path[i].IsEmpty()) continue;
        RTreeItem* known = group->FindChild(path[i]);
        group = known ? known : &group->AddChild<RTreeControlItem>(path[i]);
        ShowGroups(true);
    }
    entries.push_back({group, path[path.Count() - 1], value});
}

void RStringListBoxWithTree::SelectItem(int64_t value) {
    const auto entry = std::ranges::find(entries, value, &Entry::value);
    if (entry == entries.end()) throw RException("Unknown item to set.");
    tree.SetSelected(entry->group);
    // The list has to hold the rows of the new group before one is chosen by its number.
    Update();
    // Rows follow the order of `entries`, so the row number is the count of earlier entries in the
    // same group. With groups A, B, A, A the last entry is row 2 of A.
    const auto row = std::ranges::count(entries.begin(), entry, entry->group, &Entry::group);
    GetShownList().SetCurrentItem(static_cast<int>(row));
}

std::optional<int64_t> RStringListBoxWithTree::GetValue() const {
    const RListItem* row = GetShownList().GetFocusedItem();
    return row ? std::optional(row->data) : std::nullopt;
}

void RStringListBoxWithTree::Update() {
    RListBox& shown = GetShownList();
    shown.GetItems().Clear();
    // Groups are compared by pointer, so those of equal name under different parents stay apart.
    // Items of subgroups are not included.
    for (const Entry& entry : entries)
        if (entry.group == tree.GetSelected())
            shown.GetItems().Append(std::make_unique<RStringListBoxItem>(entry.name, entry.value));
    shown.Update();
}

void RStringListBoxWithTree::Arrange() {
    Update();
    RContainer::Arrange();
}

void RStringListBoxWithTree::OnListDoubleClick(const ROnClickParams&) {
    if (GetValue()) OnItemActivated.Post({this});
}

RStringListBoxWithTreeWindow::RStringListBoxWithTreeWindow(const RString& name, const RString& title,
                                                           const RString& rootText)
    : RWindow(nullptr, name, title), selector(AddClient<RStringListBoxWithTree>("selector", rootText)) {
    flags.saveSubControlState = false;
    selector.OnItemActivated.Connect(this, &RStringListBoxWithTreeWindow::OnItemActivated);
    AddOkCancel();
}

std::optional<int64_t> RStringListBoxWithTreeWindow::Ask(RControl& asker) {
    // Taken before the modal loop, during which the asker can be deleted; a plain pointer could
    // not tell afterwards.
    const RWeakPtr<RControl> stillThere = &asker;
    if (ShowModal(&asker) != kModalOk || !stillThere) return std::nullopt;
    return selector.GetValue();
}
