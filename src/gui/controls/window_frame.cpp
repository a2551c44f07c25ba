/*
 * Lets the user size and move a window by its frame, and places, maximizes and minimizes it. A
 * left press that reaches OnUnhandledEvent starts either sizing or moving and captures the mouse;
 * from then on ContinueFrameDrag takes the mouse moves up to the release. The state of a drag
 * lives in `window`: the dragged edges, the tracking rectangle, the moving flag and the grab
 * point. Drags start only while the window is not maximized, and maximizing, restoring or
 * minimizing ends one first.
 */
#include "gui/controls/control.h"
#include "gui/controls/control_window.h"
#include "gui/style/style.h"
#include "gui/window/window_system.h"

// Gives the edge bits under the point, or 0. Where the point is near an edge on both axes, the
// zone widens to four borders, so corners are easier to grab. With a border of 4 in a 200 by 100
// window, (10, 3) uses a zone of 16 and gives left and top, while (100, 3) uses 4 and gives top
// alone.
uint8_t RControl::HitTestFrame(RPoint point) const {
    if (collapsed || backgroundBitmap || IsMaximized()) return 0;
    const int corner = 4 * sizingBorder;
    const RPoint distance = Min(point, size - point);
    const int zone = distance.x < corner && distance.y < corner ? corner : sizingBorder;
    const auto edgeAt = [&](int place, int length, uint8_t front, uint8_t back) -> uint8_t {
        // The far edge is tested first and so wins where the zones overlap in a tiny window. A
        // window inside a host has no front edges, because ContinueFrameDrag can give it only a
        // new size, not a new position.
        if (place > length - zone) return back;
        return place < zone && !attachedToHost ? front : 0;
    };
    uint8_t edges = 0;
    if (flags.resizableX) edges |= edgeAt(point.x, size.x, kEdgeLeft, kEdgeRight);
    if (flags.resizableY) edges |= edgeAt(point.y, size.y, kEdgeTop, kEdgeBottom);
    // A child that reaches into the border keeps its clicks.
    return edges && !FindChildAt(point) ? edges : 0;
}

bool RControl::OnUnhandledEvent(const RSystemEvent& event) {
    if (!window || event.kind != RSystemEvent::LeftButtonDown) return false;
    // Sizing comes before moving, so the top border sizes the window even where the caption lies
    // under it.
    if (const uint8_t edges = HitTestFrame(event.Position())) {
        BeginSizing(event.Position(), edges);
        return true;
    }
    if (!IsMovable() || (flags.movedByTitleOnly && !GetStyle().HitTestCaption(*this, event.Position())))
        return false;
    BeginMove(event.Position());
    return true;
}

void RControl::BeginSizing(RPoint point, uint8_t edges) {
    if (IsMaximized()) return;
    // The edges must be set first, since ComputeSizingRect reads them.
    window->draggedEdges = edges;
    window->trackingRect = ComputeSizingRect(point);
    SetMouseCapture();
}

void RControl::BeginMove(RPoint point) {
    if (IsMaximized()) return;
    window->moving = true;
    window->grabPoint = point;
    SetMouseCapture();
}

bool RControl::ContinueFrameDrag(const RSystemEvent& event) {
    const bool ends = event.kind == RSystemEvent::LeftButtonUp;
    if (!window->IsDragging() || (!ends && event.kind != RSystemEvent::MouseMove)) return false;
    // A free window moves under the pointer, so events that are on their way count from a corner that is
    // gone.
    const RPoint pointer =
        attachedToHost ? event.Position() : GetWindowSystem().GetScreenCursorPos() - position;
    // Both the kind of drag and its rectangle are taken before EndDrag clears the drag, so that
    // the release still counts as a last move.
    const bool moves = window->moving;
    const RRect target = window->trackingRect = ComputeSizingRect(pointer);
    if (ends) {
        window->EndDrag();
        pressedButtons = 0;
        ReleaseMouseCapture();
    }
    const RWeakPtr<RControl> self = this;
    // `pointer` and `grabPoint` both count from the window's corner. With the window at (100,
    // 100), grabbed at (10, 5), a cursor at (130, 125) on screen gives a pointer of (30, 25) and a
    // new corner of (120, 120).
    if (moves)
        window->native.SetPosition(position + pointer - window->grabPoint);
    else if (attachedToHost)
        Resize(target.Size());
    else
        SetWindowRect(target);
    if (self) OnSystemEvent(event);
    return true;
}

// Gives the rectangle that the drag would lead to, from the present position and size. An axis
// without a dragged edge keeps its corner and has only its length limited.
RRect RControl::ComputeSizingRect(RPoint pointer) const {
    RPoint corner = position, newSize = size;
    const auto drag = [&](int RPoint::*axis, uint8_t front, uint8_t back, bool resizable) {
        const int least = minimalSize.*axis;
        int& length = newSize.*axis;
        if (window->draggedEdges & front) {
            // The opposite side stays in place. At x 100 and 200 wide, a pointer at -20 gives a
            // length of 220 and a corner at 80; a pointer at 170 with a minimum of 50 gives 50 and
            // 250. The right side is at 300 both times.
            length = std::max(length - pointer.*axis, least);
            corner.*axis += size.*axis - length;
        } else if (window->draggedEdges & back) {
            length = pointer.*axis;
        }
        // An axis that cannot be resized is held at its minimum, and the minimum also wins over a
        // smaller maximum.
        length = std::max(least, std::min(length, resizable ? maximalSize.*axis : least));
    };
    drag(&RPoint::x, kEdgeLeft, kEdgeRight, flags.resizableX);
    drag(&RPoint::y, kEdgeTop, kEdgeBottom, flags.resizableY);
    return RRect::FromSize(corner, newSize);
}

void RControl::DrawTrackingFrame() const {
    if (window && !window->trackingRect.IsEmpty()) GetWindowSystem().DrawDragFrame(window->trackingRect);
}

void RControl::SetWindowRect(const RRect& onScreen) {
    if (window) window->native.SetBounds(onScreen);
}

// The middle pixel of the root window picks the monitor. Taking 1 off before halving keeps the
// point inside even a window of one pixel.
RRect RControl::GetMonitorWorkArea() const {
    const RPoint current = root->GetCurrentSize();
    return GetWindowSystem().GetWorkArea(root->GetScreenOrigin() +
                                         RPoint{(current.x - 1) / 2, (current.y - 1) / 2});
}

// Centres in the work area of the owner's monitor, not over the owner itself. In an area from 0 to
// 1919, a window 2400 wide would start at -241 and is put at 0.
void RControl::CenterOnOwner() {
    if (!window) return;
    const RRect area = owner ? owner->GetMonitorWorkArea() : GetWindowSystem().GetWorkArea();
    const RPoint corner{(area.left + area.right) / 2 - GetWidth() / 2,
                        (area.top + area.bottom) / 2 - GetHeight() / 2};
    window->native.SetPosition(Max(corner, area.TopLeft()));  // the caption bar stays within reach
}

void RControl::MoveOnScreen(RPoint corner) {
    if (!window) return;
    const RRect area = GetWindowSystem().GetWorkArea(corner);
    // The right and bottom of the area belong to it, hence the 1. From 0 to 1919, a window 800
    // wide can start at 1120 at most.
    const RPoint last = RPoint{area.right + 1, area.bottom + 1} - GetCurrentSize();
    window->native.SetPosition(Max(Min(corner, last), area.TopLeft()));
}

bool RControl::IsMaximized() const {
    return root->window && root->window->native.IsMaximized();
}

void RControl::Maximize() {
    if (!window || (!flags.resizableX && !flags.resizableY)) return;
    // A drag left running would go on with the next mouse move and size or move the maximized
    // window.
    window->EndDrag();
    ReleaseMouseCapture();
    window->native.Maximize();
}

void RControl::Restore() {
    if (!window || (!flags.resizableX && !flags.resizableY)) return;
    window->EndDrag();
    ReleaseMouseCapture();
    const RWeakPtr<RControl> self = this;
    window->native.Restore();
    // A window that opened maximized left its earlier rectangle before it was measured.
    if (!self || window->native.GetSize() == GetCurrentSize()) return;
    // The size comes first, as the larger window may now reach beyond the work area.
    window->native.SetSize(GetCurrentSize());
    MoveOnScreen(position);
}

void RControl::ToggleMaximize() {
    IsMaximized() ? Restore() : Maximize();
}

// One window in the chain of owners that is attached to a host is enough to make this false.
bool RControl::IsFreeWindow() const {
    return !root->attachedToHost && (!root->owner || root->owner->IsFreeWindow());
}

void RControl::Minimize() {
    if (!IsFreeWindow()) return;
    // Goes up from a window that was run for its owner to that owner, and so on, so a dialog takes
    // the windows behind it along. The first one that was not run this way is still minimized, and
    // ends the walk.
    for (RControl* next = root; next && next->window; next = next->runsAsWindow ? next->owner : nullptr) {
        next->window->EndDrag();
        next->ReleaseMouseCapture();
        next->window->native.Minimize();
    }
}
