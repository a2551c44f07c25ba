/*
 * Routes the editor's input. With both zoomers shown, the gestures with Alt get an event first;
 * then the graphs are asked in their order, and what they leave goes to the wheel, digit and arrow
 * commands or to the base control. A rectangle or pan is remembered between press and release, and
 * a lost capture drops it. A graph's handler may end the editor, so a weak pointer to itself is
 * tested before members are touched again.
 */
#include <cmath>

#include "gui/controls/zoomer.h"
#include "gui/graphs/graph_editor.h"
#include "gui/window/system_event.h"

namespace {
/// Of the view, for each digit key after "1".
constexpr double kZoomPerDigit = 0.75;

bool IsInteractive(const RGraph* graph) {
    return graph && graph->HasFlag(GraphEditable) && graph->HasFlag(GraphVisible);
}
}  // namespace

bool RGraphEditor::OnSystemEvent(const RSystemEvent& event) {
    const bool moved = event.kind == RSystemEvent::MouseMove || event.kind == RSystemEvent::MouseLeave;
    if (showsMousePosition && moved) Invalidate();
    if (ZoomsX() && ZoomsY() && HandleViewGesture(event)) return true;
    return OfferToGraphs(event) || HandleViewCommand(event);
}

bool RGraphEditor::HandleViewGesture(const RSystemEvent& event) {
    const RPoint point = ToOwn(event.Position());
    const bool begins = event.Holds(RModifier::Alt) && plotRect.Contains(point);
    switch (event.kind) {
        case RSystemEvent::LeftButtonDown:
            if (!begins) return false;
            zoomAnchor = zoomCorner = GetFractionsAt(point);
            gesture = event.Holds(RModifier::Ctrl) ? Gesture::Pan : Gesture::ZoomRectangle;
            break;
        case RSystemEvent::MouseMove:
            if (gesture == Gesture::None) return false;
            zoomCorner = GetFractionsAt(point);
            if (gesture == Gesture::ZoomRectangle) break;
            // The content follows the pointer: a move from fraction 0.5 to 0.6 shifts the view by
            // -0.1. The signs for y are reversed because its zoomer counts from the top.
            zoomerX->SetPosition(zoomerX->GetPosition() + zoomAnchor.x - zoomCorner.x);
            zoomerY->SetPosition(zoomerY->GetPosition() + zoomCorner.y - zoomAnchor.y);
            OnZoomChanged();
            // Measured again in the moved view, so that a step the zoomers took only in part does
            // not add up over later moves.
            zoomAnchor = GetFractionsAt(point);
            break;
        case RSystemEvent::LeftButtonUp:
            // A release ends either gesture, but only that of a rectangle is used up here; others
            // go on to the graphs.
            if (std::exchange(gesture, Gesture::None) != Gesture::ZoomRectangle) return false;
            ZoomToRectangle();
            break;
        case RSystemEvent::LeftDoubleClick:
            if (begins) ZoomOutAt(point);
            return false;
        case RSystemEvent::RightDoubleClick:
            if (begins) ZoomInAt(point);
            return false;
        default:
            return false;
    }
    Invalidate();
    return true;
}

void RGraphEditor::ZoomToRectangle() {
    const auto [left, right] = std::minmax(zoomAnchor.x, zoomCorner.x);
    const auto [bottom, top] = std::minmax(zoomAnchor.y, zoomCorner.y);
    // A click without a drag spans nothing and leaves the view alone.
    if (left == right || bottom == top) return;
    zoomerX->SetRange(0, 1, left, right - left);
    // Fractions 0.6 to 0.9 become position 0.1 and page 0.3, counted from the top.
    zoomerY->SetRange(0, 1, 1 - top, top - bottom);
    OnZoomChanged();
}

/// Also true when a graph has waited for a menu, and the editor is gone.
bool RGraphEditor::OfferToGraphs(const RSystemEvent& event) {
    const RWeakPtr<RControl> self = this;
    // After a handler returns false, self is tested before the list is read again.
    for (size_t i = 0; i < graphs.size() && !plotRect.IsEmpty(); i++)
        if (IsInteractive(graphs[i]) && (graphs[i]->OnMouseEvent(*this, event) || !self)) return true;
    return false;
}

bool RGraphEditor::HandleViewCommand(const RSystemEvent& event) {
    if (event.kind == RSystemEvent::MouseWheel) {
        if (event.wheelDelta < 0)
            ZoomOutAt(ToOwn(event.Position()));
        else
            ZoomInAt(ToOwn(event.Position()));
        return true;
    }
    if (event.kind == RSystemEvent::Character) {
        if (event.character < u'0' || event.character > u'9' || !(ZoomsX() || ZoomsY())) return false;
        // Key 1 shows the whole axis, 2 shows 0.75 of it, 3 shows 0.5625, and 0, as the tenth key,
        // about 0.075.
        const double part = std::pow(kZoomPerDigit, event.character == u'0' ? 9 : event.character - u'1');
        if (ZoomsX()) zoomerX->SetZoom(part, true);
        if (ZoomsY()) zoomerY->SetZoom(part, true);
        return true;
    }

    const bool isKey = event.kind == RSystemEvent::KeyDown || event.kind == RSystemEvent::KeyUp;
    // The range test relies on the codes of the arrow keys lying together from Left to Down.
    if (!isKey || event.code < RKey::Left || event.code > RKey::Down) return RControl::OnSystemEvent(event);
    // The release is used up without a step, since the press has already made it.
    if (event.kind == RSystemEvent::KeyUp) return true;
    RZoomer& zoomer = event.code == RKey::Left || event.code == RKey::Right ? *zoomerX : *zoomerY;
    if (event.code == RKey::Left || event.code == RKey::Up)
        zoomer.StepBack(true);
    else
        zoomer.StepForward(true);
    return true;
}

void RGraphEditor::OnCaptureLost() {
    gesture = Gesture::None;
    Invalidate();
    const RWeakPtr<RControl> self = this;
    // The test of self comes first, or the size would be read from an editor that a graph has just
    // ended.
    for (size_t i = 0; self && i < graphs.size(); i++)
        if (graphs[i]) graphs[i]->OnCaptureLost(*this);
    if (self) RControl::OnCaptureLost();
}

RStdCursor RGraphEditor::GetCursorAt(RPoint point, const RCursor*& custom) const {
    if (gesture != Gesture::None) return gesture == Gesture::Pan ? RStdCursor::Move : RStdCursor::Cross;
    for (const RGraph* graph : graphs)
        if (IsInteractive(graph))
            if (const auto cursor = graph->GetCursor(*this, point)) return *cursor;
    const uint8_t keys = GetMouseKeyState();
    if ((keys & RModifier::Alt) && (ZoomsX() || ZoomsY()))
        return keys & RModifier::Ctrl ? RStdCursor::Move : RStdCursor::Cross;
    return RControl::GetCursorAt(point, custom);
}
