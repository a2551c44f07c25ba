/*
 * Holds the nodes of a tree, walks them as a flat list of rows, and keeps the selection, the top
 * row and the scroll bar in step. Rows are not stored: they follow from which nodes are open, so
 * finding an index or a row is a walk from the top. Changes end in `Update`, where `UpdateRows`
 * replaces a lost selection and limits the scroll position. A null `firstVisible` stands for the
 * first row.
 */
#include "gui/lists/tree_control.h"

#include "gui/controls/scroll_bar.h"
#include "gui/layout/side_layout.h"
#include "gui/style/style.h"

namespace {
/// The last row of a node and of what is shown below it.
RTreeItem* GetLastWithin(RTreeItem* item) {
    while (item->IsOpen() && !item->GetChildren().IsEmpty())
        item = item->GetChildren()[item->GetChildren().Count() - 1];
    return item;
}
}  // namespace

RTreeControl::RTreeControl(RControl* parent, const RString& name)
    : RControl(parent, name, RControlType::TreeControl),
      scrollBar(AddLayout<RLayoutRight>().Add<RScrollBar>("VScrollBar")),
      itemHeight(GetStyle().GetMetric(RStdMetric::DefaultTreeItemHeight)) {
    flags.showsPressedState = false;
    scrollBar.OnNotify.Connect(this, &RTreeControl::OnScrollBarChange);
}

RTreeControl::~RTreeControl() = default;

void RTreeControl::SetRoot(std::unique_ptr<RTreeItem> item) {
    rootItem = std::move(item);
    Update();
}

void RTreeControl::RemoveItem(RTreeItem* item, bool notify) {
    if (!rootItem || !rootItem->Contains(item)) return;
    // Has to happen while the item is still linked, since the row above is found through its
    // siblings and parent. If there is none, `Update` selects the first row.
    if (item->Contains(selected)) SetSelected(GetPreviousItem(item), notify);
    if (!item->GetParent()) return ClearItems();
    item->GetParent()->RemoveChild(*item);
    Update();
}

RTreeItem* RTreeControl::FindPath(const RString& path, bool bestMatch) const {
    if (!rootItem) return nullptr;
    RArray<RString> names;
    path.Split(u'/', names);
    RTreeItem* item = rootItem.get();
    for (const RString& name : names) {
        RTreeItem* child = item->FindChild(name);
        // The root's own name is not part of the path. For "a/b" where only a exists, the best
        // match is a; where a is missing too, it is the root.
        if (!child) return bestMatch ? item : nullptr;
        item = child;
    }
    return item;
}

RTreeItem* RTreeControl::GetFirstItem() const {
    if (!rootItem || showRoot) return rootItem.get();
    return rootItem->GetChildren().IsEmpty() ? nullptr : rootItem->GetChildren()[0];
}

RTreeItem* RTreeControl::GetLastItem() const {
    RTreeItem* item = GetFirstItem();
    while (item && item->GetNextSibling()) item = item->GetNextSibling();
    return item ? GetLastWithin(item) : nullptr;
}

RTreeItem* RTreeControl::GetNextItem(RTreeItem* item) const {
    if (IsHiddenRoot(item)) return GetFirstItem();
    // Goes down into open children first, and otherwise climbs until some ancestor has a next
    // sibling. After the last child of A comes A's sibling B; after the last row the climb ends in
    // null.
    if (item && item->IsOpen() && !item->GetChildren().IsEmpty()) return item->GetChildren()[0];
    while (item && !item->GetNextSibling()) item = item->GetParent();
    return item ? item->GetNextSibling() : nullptr;
}

RTreeItem* RTreeControl::GetPreviousItem(RTreeItem* item) const {
    if (!item) return nullptr;
    // The row above is not the sibling itself but the last one shown within it.
    if (RTreeItem* sibling = item->GetPreviousSibling()) return GetLastWithin(sibling);
    return IsHiddenRoot(item->GetParent()) ? nullptr : item->GetParent();
}

RTreeItem* RTreeControl::Step(RTreeItem* item, int rows) const {
    // Zero or a negative count returns the item itself, and running past the last row returns
    // null.
    for (; item && rows > 0; rows--) item = GetNextItem(item);
    return item;
}

int RTreeControl::GetItemIndex(const RTreeItem* item) const {
    int index = 0;
    for (RTreeItem* row = GetFirstItem(); row; row = GetNextItem(row), index++)
        if (row == item) return index;
    return -1;
}

void RTreeControl::SetSelected(RTreeItem* item, bool notify) {
    if (item == selected) return;
    InvalidateItem(selected);
    selected = item;
    InvalidateItem(item);
    if (notify) OnSelectionChange.Post({this});
}

void RTreeControl::ToggleCheck(RTreeItem* item) {
    if (!item || !item->enabled) return;
    item->SetCheck(Toggled(item->GetCheck()));
    InvalidateItem(item);
    OnItemCheck.Post({this, item});
}

void RTreeControl::ToggleOpen(RTreeItem* item) {
    if (!item || !item->HasChildren()) return;
    if (item->IsOpen()) {
        // Closing hides the rows below, so a selection among them moves up to the node, without
        // `OnSelectionChange`.
        if (item->Contains(selected)) selected = item;
        item->SetOpen(false);
    } else {
        // As many of the children as fit, while the node itself stays in view.
        item->SetOpen(true);
        // The second call wins. With ten rows in view from 0 and the node at 8, four children end
        // at 12 and the top becomes 3; twenty end at 28, the top goes to 19, and then back to 8
        // for the node.
        const RList<RTreeItem>& children = item->GetChildren();
        if (!children.IsEmpty()) EnsureVisible(children[children.Count() - 1]);
        EnsureVisible(item);
    }
    Update();
    OnItemOpenChange.Post({this, item});
}

void RTreeControl::MovePage(Neighbour neighbour) {
    RTreeItem* item = selected;
    if (!item) return;
    // Looks ahead before each step, so a short way ends on the last row there is instead of on
    // null.
    for (int rows = GetVisibleRows(); rows > 0 && (this->*neighbour)(item); rows--)
        item = (this->*neighbour)(item);
    SetSelected(item);
    EnsureVisible(item);
    OnSelectionChange.Post({this});
}

void RTreeControl::SetFirstVisible(RTreeItem* item) {
    if (GetFrameRect().Height() < 1 || !item || item == GetFirstVisibleItem() || IsHiddenRoot(item)) return;
    firstVisible = item;
    // Without open ancestors the node would have no row, and `UpdateRows` would not find it.
    for (RTreeItem* above = item->GetParent(); above; above = above->GetParent()) above->SetOpen(true);
    Update();
    OnScroll.Post({this});
}

void RTreeControl::EnsureVisible(RTreeItem* item) {
    const int index = GetItemIndex(item), top = std::max(GetItemIndex(GetFirstVisibleItem()), 0);
    const int rows = std::max(GetVisibleRows(), 1);
    // A node hidden in a closed one has index -1 and lands here, where its ancestors are opened.
    // Below the view, the node becomes the last full row: index 17 with ten rows gives top 8.
    if (index < top)
        SetFirstVisible(item);
    else if (index >= top + rows)
        SetFirstVisible(GetItemAt(index - rows + 1));
}

void RTreeControl::OnScrollBarChange(const ROnNotifyParams&) {
    SetFirstVisible(GetItemAt(scrollBar.GetPosition()));
}

int RTreeControl::GetRowHeight() const {
    // At least 1, because row counts and hit tests divide by it.
    return std::max(GetStyle().ScaleY(itemHeight), 1);
}

void RTreeControl::SetItemHeight(int height) {
    if (std::exchange(itemHeight, height) == height || !IsLaidOut()) return;
    selected = firstVisible = nullptr;
    Update();
}

void RTreeControl::Update() {
    UpdateRows();
    Invalidate();
}

void RTreeControl::Arrange() {
    RControl::Arrange();
    UpdateRows();
}

void RTreeControl::UpdateRows() {
    if (GetFrameRect().Height() < 1) return;
    const bool hadSelection = GetRootItem() && GetRootItem()->Contains(selected);
    if (!hadSelection) selected = GetFirstItem();
    const int visibleRows = GetVisibleRows();
    if (visibleRows == 0) return;

    // A top row that was closed away or deleted is not met, and the view starts anew.
    int count = 0, top = 0;
    for (RTreeItem* row = GetFirstItem(); row; row = GetNextItem(row), count++)
        if (row == firstVisible) top = count;
    // Leaves no gap below the last row: with 20 rows, 8 of them in view, a top of 15 becomes 12.
    // If all rows fit, the top is 0.
    top = std::max(std::min(top, count - visibleRows), 0);
    firstVisible = top > 0 ? GetItemAt(top) : nullptr;
    scrollBar.SetRange(0, count - 1, top, visibleRows);

    // The exchange stands first so that the flag is set in any case. `EnsureVisible` may come back
    // here through `Update`, but then the flag is set and the selection valid, so it goes no
    // deeper.
    if (!std::exchange(hadRows, true) || !hadSelection) EnsureVisible(selected);
}
