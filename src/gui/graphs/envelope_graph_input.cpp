/*
 * Turns mouse and key events in the editor into edits of the curve, and picks the cursor and the
 * menu to match. OnMouseEvent takes the lock, lets Handle and its helpers change the list through
 * a canvas, and acts on the returned Outcome once the lock is free: it repaints, notifies and says
 * whether the event was used. From one event to the next the drag, the last position and the known
 * numbering carry a gesture on. If the points change from outside in between, the gesture is
 * broken off until the next press.
 */
#include "gui/graphs/envelope_graph.h"
#include "gui/graphs/envelope_graph_menu.h"
#include "gui/graphs/graph_editor.h"
#include "gui/window/system_event.h"

namespace {
/// In the order of `REnvelopeGrip`.
constexpr RStdCursor kGripCursors[] = {RStdCursor::Arrow,  RStdCursor::Move,    RStdCursor::Move,
                                       RStdCursor::Link,   RStdCursor::ArrowUD, RStdCursor::ArrowLR,
                                       RStdCursor::ArrowLR};
}  // namespace

struct REnvelopeGraph::Input {
    // A reference, so an Input is good just for the call it was made for.
    const RSystemEvent& event;
    RPoint pixel;
    bool inPlot;
    uint8_t pressedButtons;
};

/// What an event did, to be acted on when the lock is free again.
enum class REnvelopeGraph::Outcome {
    // The order counts: OnMouseEvent repaints for Shown and all that follow it.
    Unused,
    Used,
    Shown,     // only the picture has changed
    Modified,  // a step of a gesture
    Changed,   // an edit that is complete
};

bool REnvelopeGraph::OnMouseEvent(RGraphEditor& editor, const RSystemEvent& event) {
    const RPoint pixel = editor.ToOwn(event.Position());
    // With Ctrl the right button erases, so its release must not open the menu.
    if (event.kind == RSystemEvent::RightButtonUp &&
        !(event.modifiers & (RModifier::Shift | RModifier::Ctrl))) {
        // The menu waits for the user, so the drag is ended and its changes are announced before
        // it opens.
        OnCaptureLost(editor);
        ShowMenu(editor, pixel);
        return true;
    }
    // Plain hovering is let go before the lock is taken. lastPosition then grows old, but the
    // press that starts a gesture sets it again.
    if (event.kind == RSystemEvent::MouseMove && !drag && !editor.GetPressedButtons()) return true;
    if (event.kind == RSystemEvent::LeftButtonDown) SetModified(false);

    Outcome outcome = Outcome::Unused;
    const bool wasDragging = drag.has_value();
    {
        const Access list = GetPoints();
        // A different number means that the points were changed since the last mouse step, so the
        // drag can no longer be trusted to hold the same point.
        if (list->NumberPoints() != knownPoints) EndDrag();
        // After the check above, which may have set the flag: a new press starts on the points as
        // they are now and may go on.
        if (event.IsButtonDown() || event.IsDoubleClick()) interrupted = false;
        REnvelopeCanvas canvas = MakeCanvas(editor, *list);
        outcome =
            Handle(canvas, {event, pixel, editor.GetPlotRect().Contains(pixel), editor.GetPressedButtons()});
        // Taken after Handle, or else the graph's own edit would look like one from outside at the
        // next event.
        if (event.IsMouseEvent()) knownPoints = list->NumberPoints();
    }
    // Set after Handle, as OnMove needs the former position for its step.
    if (event.IsMouseEvent()) lastPosition = pixel;
    SetFlag(GraphDragging, drag.has_value());
    if (outcome >= Outcome::Shown || wasDragging != drag.has_value()) editor.Invalidate();
    // From here on the lock is free, so a listener may look at the list itself.
    if (outcome == Outcome::Modified) SetModified(true);
    if (outcome == Outcome::Changed) OnNotify.Post({this});
    // AnnounceModified stands first, so that a release announces pending changes whatever the
    // outcome was.
    return (event.IsButtonUp() && AnnounceModified()) || outcome != Outcome::Unused;
}

REnvelopeGraph::Outcome REnvelopeGraph::Handle(REnvelopeCanvas& canvas, const Input& input) {
    const RSystemEvent& event = input.event;
    RControlPointList& list = canvas.list;
    switch (event.kind) {
        case RSystemEvent::LeftButtonDown:
            return OnLeftButtonDown(canvas, input);
        case RSystemEvent::RightButtonDown:
            if (!event.Holds(RModifier::Ctrl)) break;
            return canvas.ErasePointsAt(input.pixel.x, input.pixel.x) ? Outcome::Modified : Outcome::Used;
        case RSystemEvent::MiddleButtonDown:
            canvas.DrawAt(input.pixel, input.pixel.x);
            return Outcome::Modified;
        case RSystemEvent::MouseMove:
            return OnMove(canvas, input);
        case RSystemEvent::LeftButtonUp:
            if (!drag) break;
            // Finish matters just for a rectangle, which selects its points now. Other grips did
            // their work in the moves.
            drag->Finish(list, event.modifiers);
            drag.reset();
            return Outcome::Shown;
        case RSystemEvent::LeftDoubleClick:
            return OnDoubleClick(canvas, input);
        case RSystemEvent::MouseWheel:
            // When nothing under the pointer takes the step, the event stays unused and is left to
            // others.
            if (list.drawingMode || !canvas.StepSmoothingAt(input.pixel, WheelDeltaToSteps(event.wheelDelta)))
                break;
            return Outcome::Changed;
        case RSystemEvent::KeyUp:
            if (event.code == RKey::Delete && list.CountSelected() > 0) {
                list.DeleteSelected();
                // The dragged point may have been among those deleted.
                EndDrag();
                return Outcome::Changed;
            }
            if (event.code != 'A' || !event.Holds(RModifier::Ctrl)) break;
            list.SelectAll();
            return Outcome::Shown;
        default:
            break;
    }
    return Outcome::Unused;
}

REnvelopeGraph::Outcome REnvelopeGraph::OnLeftButtonDown(REnvelopeCanvas& canvas, const Input& input) {
    drag.reset();
    if (!input.inPlot) return Outcome::Unused;
    // Drawing needs no drag object. OnMove goes on with it from the pressed buttons alone.
    if (input.event.Holds(RModifier::Ctrl) || canvas.list.drawingMode) {
        canvas.DrawAt(input.pixel, input.pixel.x);
        return Outcome::Modified;
    }
    drag.emplace(canvas, input.pixel, input.event.modifiers);
    return Outcome::Shown;
}

REnvelopeGraph::Outcome REnvelopeGraph::OnDoubleClick(REnvelopeCanvas& canvas, const Input& input) {
    if (!input.inPlot) return Outcome::Unused;
    // The order decides what a double click means: an existing point is deleted, else a handle is
    // reset, else a point is inserted.
    if (canvas.DeletePointAt(input.pixel)) return Outcome::Modified;
    if (canvas.ResetHandleAt(input.pixel)) return Outcome::Changed;
    canvas.list.DeselectAll();
    const std::optional<uint32_t> number = canvas.InsertPointAt(input.pixel);
    // No point was added, but the selection has been dropped, so the picture still has to be
    // redrawn.
    if (!number) return Outcome::Shown;
    // The button is still down after the second press, so the new point can be moved at once.
    drag.emplace(*number);
    return Outcome::Modified;
}

REnvelopeGraph::Outcome REnvelopeGraph::OnMove(REnvelopeCanvas& canvas, const Input& input) {
    if (drag) {
        // Read before the step, as EndDrag destroys the drag that knows the grip.
        const bool selects = drag->GetGrip() == REnvelopeGrip::Rectangle;
        if (!drag->Move(canvas, lastPosition, input.pixel, input.event.modifiers)) EndDrag();
        return selects ? Outcome::Shown : Outcome::Modified;
    }
    // After an interruption the held buttons count as released. Otherwise a broken drag with Ctrl
    // down would turn into drawing.
    const uint8_t buttons = interrupted ? 0 : input.pressedButtons;
    const bool ctrl = input.event.Holds(RModifier::Ctrl);
    if ((buttons & RModifier::MiddleButton) ||
        ((buttons & RModifier::LeftButton) && (ctrl || canvas.list.drawingMode))) {
        // The former x goes along because the mouse skips pixels: from 100 to 112 the stretch in
        // between belongs to the stroke as well.
        canvas.DrawAt(input.pixel, lastPosition.x);
        return Outcome::Modified;
    }
    const bool erases = ctrl && (buttons & RModifier::RightButton);
    return erases && canvas.ErasePointsAt(input.pixel.x, lastPosition.x) ? Outcome::Modified : Outcome::Used;
}

void REnvelopeGraph::EndDrag() {
    drag.reset();
    // Stays set until the next press, so that a button still held does nothing more to the points.
    interrupted = true;
    SetFlag(GraphDragging, false);
}

void REnvelopeGraph::OnCaptureLost(RGraphEditor& editor) {
    EndDrag();
    // No release will follow that could announce the steps made so far.
    AnnounceModified();
    editor.Invalidate();
}

void REnvelopeGraph::ShowMenu(RGraphEditor& editor, RPoint pixel) {
    std::vector<uint32_t> numbers;
    bool canInsert;
    {
        const Access list = GetPoints();
        // Numbers have to be up to date before they are read below. The menu gets them instead of
        // indices, which would go wrong if the list changed while it is open.
        list->NumberPoints();
        const REnvelopeCanvas canvas = MakeCanvas(editor, *list);
        for (const int index : canvas.GetPointsAt(pixel)) numbers.push_back(list->points[index].number);
        canInsert = list->drawingMode || canvas.HitPoint(pixel) < 0;
    }
    REnvelopeGraphMenu(editor, *this, pixel, std::move(numbers), canInsert).ExecuteMenu();
}

std::optional<RStdCursor> REnvelopeGraph::GetCursor(const RGraphEditor& editor, RPoint point) const {
    // During a drag the cursor keeps to the grip, even when the pointer has left the point.
    if (drag) return kGripCursors[static_cast<int>(drag->GetGrip())];
    const uint8_t keys = editor.GetMouseKeyState();
    if (keys & RModifier::Alt) return {};
    // A copy, so that the lock is not held while the grip is searched for.
    RControlPointList list = CopyList();
    if (list.drawingMode) return RStdCursor::Pen;
    const REnvelopeGrip grip = MakeCanvas(editor, list).FindGrip(point).grip;
    if (grip == REnvelopeGrip::Rectangle && (keys & RModifier::Ctrl)) return RStdCursor::Pen;
    return kGripCursors[static_cast<int>(grip)];
}
