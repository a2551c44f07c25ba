/*
 * Turns sizes, layouts and scroll offsets into the rectangles that painting and hit testing use.
 * `Arrange` works on one control: the style gives the client area, each layout takes its share and
 * hands on the rest, and the client control gets what remains. Positions count from the parent and
 * `windowOrigin` adds them up, so a parent has to be arranged before its children.
 */
#include "gui/controls/control.h"
#include "gui/controls/control_window.h"
#include "gui/layout/layout.h"
#include "gui/style/style.h"

RPoint RControl::GetCurrentSize() const {
    if (!collapsed) return size;
    // A zero in `collapsedSize` leaves that direction as it is: a size of (200, 120) with (0, 20)
    // gives (200, 20).
    return {collapsedSize.x ? collapsedSize.x : size.x, collapsedSize.y ? collapsedSize.y : size.y};
}

// Layouts place controls from the parent's corner, free children count from its content area. With
// position (10, 5), scroll (0, -30) and content starting at (4, 24), a free child lies at (14, -1)
// and a managed one at (10, -25).
RPoint RControl::GetOffsetInParent() const {
    if (flags.overlay || (layoutManaged && flags.unscrolled)) return position;
    if (layoutManaged || !parent) return position + scrollOffset;
    return position + scrollOffset + parent->contentRect.TopLeft();
}

bool RControl::HitTest(RPoint inWindow) const {
    return GetStyle().HitTest(*this, ToOwn(inWindow));
}

void RControl::SetSize(RPoint newSize) {
    if (newSize == size) return;
    if (parent) parent->InvalidateRect(GetRect());
    // While collapsed, `size` keeps the extent to return to, so it is not overwritten.
    if (!collapsed) size = Max(newSize, minimalSize);
    Refresh();
}

void RControl::Resize(RPoint newSize) {
    if (newSize == size) return;
    if (parent) parent->InvalidateRect(GetRect());
    const RPoint oldSize = std::exchange(size, newSize);
    // A managed control changes the room of its siblings, so its parent has to be laid out again.
    if (parent) return (layoutManaged ? parent : this)->Refresh();
    Refresh();
    if (!window) return;
    window->native.SetSize(GetCurrentSize());
    OnWindowResized(oldSize, size);
}

// The list owns the layout through a pointer, so the returned reference stays valid when layouts
// are added or reordered.
RLayout& RControl::AdoptLayout(std::unique_ptr<RLayout> layout) {
    layout->owner = this;
    return *layouts.emplace_back(std::move(layout));
}

void RControl::MoveLastLayoutTo(int index) {
    if (layouts.empty()) return;
    index = std::clamp(index, 0, static_cast<int>(layouts.size()) - 1);
    // Layouts take their share in list order, so the place matters. Moving the last of A, B, C to
    // 0 gives C, A, B.
    std::rotate(layouts.begin() + index, layouts.end() - 1, layouts.end());
}

void RControl::DeleteLayouts() {
    layouts.clear();
}

void RControl::SetClientControl(RControl* child) {
    clientControl = child;
    if (child) child->layoutManaged = true;
}

void RControl::PlaceInRect(const RRect& cell) {
    const auto place = [&](int RPoint::*axis, int first, int last, RAlignment front, RAlignment back) {
        // Rectangle edges are inclusive: a cell from 10 to 109 has room 100. With a border of 5, a
        // stretched control starts at 15 and is 90 long. A centred one of length 40 starts at 40.
        const int border = layoutBorder.*axis, room = last - first + 1, length = GetCurrentSize().*axis;
        if (layoutRatio.*axis != 0 || flags.plastic) return std::pair{first + border, room - 2 * border};
        if (HasFlag(layoutPlacement, front)) return std::pair{first + border, length};
        if (HasFlag(layoutPlacement, back)) return std::pair{last - border - length, length};
        return std::pair{first + (room - length) / 2, length};
    };
    const auto [x, width] = place(&RPoint::x, cell.left, cell.right, RAlignment::Left, RAlignment::Right);
    const auto [y, height] = place(&RPoint::y, cell.top, cell.bottom, RAlignment::Top, RAlignment::Bottom);
    position = {x, y};
    // The height of a collapsed control is kept for when it expands.
    size = {width, collapsed ? size.y : height};
    UpdateAbsolutePosition();
}

void RControl::UpdateAbsolutePosition() {
    windowOrigin = parent ? parent->windowOrigin + GetOffsetInParent() : RPoint{};
}

void RControl::UpdateClientRect() {
    GetStyle().GetClientRects(*this, frameRect, contentRect);
    AdjustClientRects(frameRect, contentRect);
    // Remembers the area before layouts reduce `contentRect`; `Arrange` clips managed children to
    // it.
    fullContentRect = contentRect;
}

void RControl::ApplyLayouts() {
    UpdateClientRect();
    UpdateAbsolutePosition();
    // Has to come before the layouts, since `GetCurrentSize` reads `collapsedSize`.
    for (RControl& child : children)
        if (child.collapsed) child.collapsedSize = GetStyle().GetCollapsedSize(child);
    RRect rest = contentRect;
    for (const auto& layout : layouts) rest = layout->Arrange(rest);
    contentRect = rest;
    frameRect = frameRect.Intersection(rest);
    if (clientControl) clientControl->PlaceInRect(rest);
}

void RControl::Arrange() {
    DropUselessHelpButton();
    GetStyle().UpdateContentInversion(*this);
    ApplyLayouts();
    visibleRect = GetOwnRect();
    if (!parent) return;
    RRect room = parent->visibleRect;
    if (!flags.overlay)
        room = room.Intersection(layoutManaged ? parent->fullContentRect : parent->contentRect);
    // Clipped in the control's own coordinates, hence the negative offset. An overlay is bound by
    // the parent's visible part alone and may cover its borders.
    visibleRect = visibleRect.Intersection(room.Moved(-GetOffsetInParent()));
}
