#include "gui/controls/scroll_bar.h"
#include "gui/lists/list_box.h"
#include "gui/lists/row_support.h"

bool RListBox::OnSystemEvent(const RSystemEvent& event) {
    if (items.IsEmpty()) return RControl::OnSystemEvent(event);
    switch (event.kind) {
        case RSystemEvent::LeftButtonDown:
            OnPress(event);
            return true;
        case RSystemEvent::LeftButtonUp:
            return OnRelease(event) || RControl::OnSystemEvent(event);
        case RSystemEvent::MouseMove:
            if (selectOnMove)
                OnPress(event);
            else if (buttonHeld && itemMovable)
                DragTo(GetIndexAt(ToOwn(event.Position())));
            return true;
        case RSystemEvent::MouseWheel:
            OnWheel(event);
            return true;
        case RSystemEvent::KeyDown:
        case RSystemEvent::KeyUp:
            return OnKey(event) || RControl::OnSystemEvent(event);
        default:
            return RControl::OnSystemEvent(event);
    }
}

void RListBox::SelectItemByEvent(const RSystemEvent& event, int index) {
    if (event.kind == RSystemEvent::LeftButtonUp || !IsValidIndex(index)) return;
    if (!multiSelect) return SetCurrentItem(index, true);

    const bool adds = event.Holds(RModifier::Ctrl);
    if (index != current && !adds) SelectAll(false);
    if (event.Holds(RModifier::Shift)) {
        for (int i = std::min(anchor, index); i <= std::max(anchor, index); i++) SetItemSelected(i, true);
        InvalidateItem(std::exchange(current, index));
        InvalidateItem(index);
    } else {
        // A plain click on the current row keeps the selection, so that all of it can be dragged.
        if (adds || index != current) SetItemSelected(index, !adds || !items[index]->selected);
        SetCurrentItem(index);
    }
    OnSelectionChange.Post({this});
}

bool RListBox::IsOverCheckBox(int index, RPoint point) const {
    return ShowsCheckBox(index) && GetCheckBoxRect(index).Contains(point);
}

void RListBox::OnPress(const RSystemEvent& event) {
    const RPoint point = ToOwn(event.Position());
    dragged = false;
    if (!GetFrameRect().Contains(point)) return;
    const int index = GetIndexAt(point);
    // A press on a check box starts no drag: that would move the current row, which is another one.
    if (event.kind == RSystemEvent::LeftButtonDown && IsOverCheckBox(index, point))
        return ToggleCheck(index, true);
    if (skipsDisabledItems && !items[index]->enabled) return;
    buttonHeld = true;
    SelectItemByEvent(event, index);
}

bool RListBox::OnRelease(const RSystemEvent& event) {
    EndDrag();
    const RPoint point = ToOwn(event.Position());
    if (!GetFrameRect().Contains(point)) return false;
    if (GetIndexAt(point) == current) SelectItemByEvent(event, current);
    return true;
}

void RListBox::EndDrag() {
    buttonHeld = false;
    if (std::exchange(dragged, false)) OnMoveEnd.Post({this});
}

void RListBox::OnCaptureLost() {
    EndDrag();
    RControl::OnCaptureLost();
}

void RListBox::DragTo(int index) {
    if (index == current) return;
    const int distance = index - current;
    // Selected rows keep their order, and pile up at the end that they run into.
    if (!multiSelect) {
        items.MoveItem(current, index);
    } else if (distance > 0) {
        for (int i = GetCount() - 1, limit = i; i >= 0; i--) {
            if (!items[i]->selected) continue;
            limit = std::min(limit, i + distance);
            items.MoveItem(i, limit--);
        }
    } else {
        for (int i = 0, limit = 0; i < GetCount(); i++) {
            if (!items[i]->selected) continue;
            limit = std::max(limit, i + distance);
            items.MoveItem(i, limit++);
        }
    }
    current = anchor = index;
    dragged = true;
    Relayout();
    EnsureVisible(index);
    Invalidate();
    OnItemMove.Post({this});
}

void RListBox::OnWheel(const RSystemEvent& event) {
    if (!selectOnMove && scrollBar.IsShown())
        scrollBar.OnSystemEvent(event);
    else
        SelectItemByEvent(event, current - WheelDeltaToSteps(event.wheelDelta) * GetRowStep());
}

bool RListBox::OnKey(const RSystemEvent& event) {
    const bool pressed = event.kind == RSystemEvent::KeyDown;
    if (event.code == RKey::Enter) return OnEnterKey(pressed);
    if (event.code >= RKey::PageUp && event.code <= RKey::Down) {
        if (pressed) SelectItemByEvent(event, GetKeyTarget(event.code));
        return true;
    }
    if (!pressed || event.code != 'A' || !event.Holds(RModifier::Ctrl) || !multiSelect) return false;
    SelectAll(true, true);
    return true;
}

bool RListBox::OnEnterKey(bool pressed) {
    if (!multiSelect && !ShowsCheckBox(current))
        return pressed ? OnEnter.Post({this}) : OnEnter.HasHandlerFor({this});
    if (!pressed || !IsValidIndex(current)) return true;
    if (multiSelect)
        SetItemSelected(current, !items[current]->selected, true);
    else
        ToggleCheck(current, true);
    return true;
}

int RListBox::GetKeyTarget(uint32_t key) const {
    switch (key) {
        case RKey::PageUp:
            return current - visibleCount;
        case RKey::PageDown:
            return current + visibleCount;
        case RKey::Home:
            return 0;
        case RKey::End:
            return GetCount() - 1;
        case RKey::Up:
            return current - GetRowStep();
        case RKey::Down:
            return current + GetRowStep();
        default:
            return columnCount > 1 ? GetNeighbourInColumn(key == RKey::Left ? -1 : 1) : -1;
    }
}

int RListBox::GetNeighbourInColumn(int direction) const {
    if (HasFixedHeight()) return current + direction;
    const RRect row = GetVisibleItemRect(current);
    if (direction < 0 && row.left < GetFrameRect().left + columnWidth) return firstVisible;
    if (direction > 0 && row.right > GetFrameRect().right - columnWidth)
        return firstVisible + visibleCount - 1;
    return GetIndexAt({(row.left + row.right) / 2 + direction * columnWidth, row.top});
}

RStdCursor RListBox::GetCursorAt(RPoint point, const RCursor*& custom) const {
    const int index = GetIndexAt(point);
    if (!IsOverCheckBox(index, point)) return RControl::GetCursorAt(point, custom);
    return items[index]->enabled ? RStdCursor::Link : RStdCursor::No;
}
