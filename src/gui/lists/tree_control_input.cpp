/*
 * Places the rows of the tree on the control, paints them and handles mouse, wheel and keys.
 * Places are counted in rows from the first visible one, and painting and hit tests share
 * `GetItemLeft` and the constants below, so what is drawn is also what reacts. Input is turned
 * into a node or a direction, and the selection, opening and scrolling are left to the methods in
 * tree_control.cpp.
 */
#include "gui/controls/scroll_bar.h"
#include "gui/lists/row_support.h"
#include "gui/lists/tree_control.h"
#include "gui/style/style.h"

namespace {
constexpr int kMargin = 2;
constexpr int kIndent = 14;
constexpr int kLineOffset = 5;  // of the upright line within a level's column
constexpr int kLineGap = 4;
constexpr int kExpanderSize = 9;
constexpr int kCheckBoxGap = 4;

// The range depends on the numeric order of the key codes. Any key in it that `OnKey` does not
// name selects the last row, so extending the range needs a case there.
bool IsTreeKey(uint32_t key) {
    return key == RKey::Enter || (key >= RKey::Space && key <= RKey::Home) || key == RKey::Up ||
           key == RKey::Down;
}
}  // namespace

RRect RTreeControl::GetRowRect(int row) const {
    const RRect& view = GetFrameRect();
    return RRect::FromSize({view.left, view.top + row * GetRowHeight()}, {view.Width(), GetRowHeight()});
}

RRect RTreeControl::GetItemRect(const RTreeItem* item) const {
    RTreeItem* shown = GetFirstVisibleItem();
    // One row more than `GetVisibleRows` counts, for the one cut off at the bottom.
    for (int row = 0; shown && row <= GetVisibleRows(); row++, shown = GetNextItem(shown))
        if (shown == item) return GetRowRect(row);
    return {};
}

RTreeItem* RTreeControl::GetItemAtY(int y) const {
    // Null below the last row. A y above the view gives the first visible row, as `Step` does not
    // go back.
    return Step(GetFirstVisibleItem(), (y - GetFrameRect().top) / GetRowHeight());
}

int RTreeControl::GetItemLeft(const RTreeItem& item) const {
    // `showRoot` counts as 1 and moves all rows a level to the right. With a frame from 0, depth 1
    // begins at 2 + 14 * 2 = 30, or at 16 when the root is hidden.
    return GetFrameRect().left + kMargin + kIndent * (item.GetDepth() + showRoot);
}

int RTreeControl::GetCheckBoxSize() const {
    return GetStyle().GetMetric(RStdMetric::TreeItemCheckBoxSize);
}

RTreeItem* RTreeControl::HitCheckBox(RPoint point) const {
    RTreeItem* item = GetItemAtY(point.y);
    if (!ShowsCheckBox(item)) return nullptr;
    // Only x is tested, so the full height of the row reacts, not just the box.
    const int x = point.x - GetItemLeft(*item);
    return x >= 0 && x <= GetCheckBoxSize() ? item : nullptr;
}

RTreeItem* RTreeControl::HitExpander(RPoint point) const {
    RTreeItem* item = GetItemAtY(point.y);
    if (!item) return nullptr;
    const int x = point.x - GetItemLeft(*item);
    // The whole column of 14 before the item's left edge reacts, not just the drawn square. Column
    // 0 belongs to the check box as well, which `OnPress` asks first.
    return x >= -kIndent && x <= 0 && item->HasChildren() ? item : nullptr;
}

void RTreeControl::DrawContent(RDrawer& drawer) {
    const RClipScope view(drawer, GetFrameRect());
    RTreeItem* item = GetFirstVisibleItem();
    for (int row = 0; item && row <= GetVisibleRows(); row++, item = GetNextItem(item)) {
        const RClipScope clip(drawer, GetRowRect(row));
        // Rows outside the area being drawn leave an empty clip and are skipped.
        if (!drawer.GetClipRect().IsEmpty()) PaintItem(drawer, GetRowRect(row).Grown(-kMargin, 0), *item);
    }
}

void RTreeControl::PaintItem(RDrawer& drawer, const RRect& rect, RTreeItem& item) {
    const RRowStateScope state(drawer, GetDrawState(), item.enabled);
    const bool isSelected = &item == selected;
    // A disabled row can be selected, so the style is told separately of the selection alone and
    // of the selection on an enabled row.
    GetStyle().DrawItemSelection(*this, drawer, rect, item.enabled, isSelected && item.enabled, isSelected);
    if (showLines) PaintLines(drawer, rect, item);
    RRect caption = rect;
    caption.left = GetItemLeft(item);
    if (ShowsCheckBox(&item)) {
        const int side = GetCheckBoxSize();
        // Centred in the row: with a height of 20 and a side of 13 the box begins 10 - 6 = 4 below
        // the top.
        const RRect box =
            RRect::FromSize({caption.left, rect.top + rect.Height() / 2 - side / 2}, {side, side});
        GetStyle().DrawCheckIcon(*this, drawer, ShownCheck(item.GetCheck()), box);
        caption.left = box.right + kCheckBoxGap;
    }
    item.GetContent()->Paint(drawer, caption);
}

void RTreeControl::PaintLines(RDrawer& drawer, const RRect& rect, RTreeItem& item) {
    RStyle& look = GetStyle();
    const int left = GetItemLeft(item);
    // The point where the upright line meets the one towards the caption; for a left edge of 30
    // its x is 30 - 14 + 5 = 21.
    const RPoint fork{left - kIndent + kLineOffset, (rect.top + rect.bottom) / 2};
    // The upright line goes on to the next row only if a sibling follows; for the last child it
    // ends at the fork.
    look.DrawTreeLines(*this, drawer, {fork.x, rect.top},
                       {fork.x, item.GetNextSibling() ? rect.bottom : fork.y});
    look.DrawTreeLines(*this, drawer, fork, {left - kLineGap, fork.y});
    // Drawn after the two lines, so that the expander lies over their crossing.
    if (item.HasChildren()) {
        const RPoint corner = fork - RPoint{kExpanderSize / 2, kExpanderSize / 2};
        const RRect box{corner.x, corner.y, corner.x + kExpanderSize, corner.y + kExpanderSize};
        look.DrawTreeExpander(*this, drawer, box, fork, item.IsOpen());
    }
    // One column to the left per ancestor: from a fork at 21 the parent's line is at 7. An
    // ancestor without a next sibling leaves its column blank, as its own line has ended further
    // up.
    int x = fork.x - kIndent;
    for (const RTreeItem* above = item.GetParent(); above; above = above->GetParent(), x -= kIndent)
        if (above->GetNextSibling()) look.DrawTreeLines(*this, drawer, {x, rect.top}, {x, rect.bottom});
}

bool RTreeControl::OnSystemEvent(const RSystemEvent& event) {
    if (!rootItem) return RControl::OnSystemEvent(event);
    switch (event.kind) {
        case RSystemEvent::LeftButtonDown:
        case RSystemEvent::LeftDoubleClick:
            // Presses outside the rows' frame are left to the base class.
            if (!GetFrameRect().Contains(ToOwn(event.Position()))) break;
            OnPress(ToOwn(event.Position()), event.IsDoubleClick());
            return true;
        case RSystemEvent::MouseWheel:
            // While the scroll bar is shown the wheel scrolls; with all rows in view it moves the
            // selection instead.
            if (scrollBar.IsShown()) return scrollBar.OnSystemEvent(event);
            if (event.wheelDelta != 0)
                SelectNeighbour(event.wheelDelta < 0 ? &RTreeControl::GetNextItem
                                                     : &RTreeControl::GetPreviousItem);
            return true;
        case RSystemEvent::KeyDown:
        case RSystemEvent::KeyUp:
            if (!IsTreeKey(event.code)) break;
            // The release of a tree key is swallowed without effect.
            if (event.kind == RSystemEvent::KeyDown) OnKey(event.code);
            return true;
        default:
            break;
    }
    return RControl::OnSystemEvent(event);
}

void RTreeControl::OnPress(RPoint point, bool isDoubleClick) {
    // The order settles the column shared by box and expander. Neither of them selects the row,
    // and a double click on them counts as one more press.
    if (RTreeItem* item = HitCheckBox(point)) return ToggleCheck(item);
    if (RTreeItem* item = HitExpander(point)) return ToggleOpen(item);
    RTreeItem* item = GetItemAtY(point.y);
    if (!item) return;
    SetSelected(item, true);
    if (isDoubleClick) ToggleOpen(item);
}

void RTreeControl::OnKey(uint32_t key) {
    switch (key) {
        case RKey::Space:
            // Space prefers the check box, and opens or closes the node only where none is shown.
            return ShowsCheckBox(selected) ? ToggleCheck(selected) : ToggleOpen(selected);
        case RKey::Enter:
            return ToggleOpen(selected);
        case RKey::PageUp:
            return PageUp();
        case RKey::PageDown:
            return PageDown();
        case RKey::Up:
            return SelectNeighbour(&RTreeControl::GetPreviousItem);
        case RKey::Down:
            return SelectNeighbour(&RTreeControl::GetNextItem);
        default:
            SetSelected(key == RKey::Home ? GetFirstItem() : GetLastItem(), true);
            // For the last row `UpdateRows` pulls the top back to a full page: of 20 rows with 8
            // in view, the top becomes 12, not 19.
            SetFirstVisible(selected);
    }
}

void RTreeControl::SelectNeighbour(Neighbour neighbour) {
    // At either end there is no neighbour, and the selection stays without an event.
    RTreeItem* item = selected ? (this->*neighbour)(selected) : nullptr;
    if (!item) return;
    SetSelected(item, true);
    EnsureVisible(item);
}

RStdCursor RTreeControl::GetCursorAt(RPoint point, const RCursor*& custom) const {
    return HitCheckBox(point) || HitExpander(point) ? RStdCursor::Link : RControl::GetCursorAt(point, custom);
}
