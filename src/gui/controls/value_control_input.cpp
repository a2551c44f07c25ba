// Mouse, wheel and keys of all value controls.
#include "gui/controls/value_control.h"
#include "gui/style/style.h"
#include "gui/window/system_event.h"

// The wheel is handled before the manners part ways, so it works for choosers too, and it is
// consumed even if the value cannot move. With 2 wheel steps and `stepsPerNotch` at 3, the value
// is asked to move 6 steps.
bool RControlValue::OnSystemEvent(const RSystemEvent& event) {
    const Manner manner = GetManner();
    if (event.kind == RSystemEvent::MouseWheel) {
        StepValue(WheelDeltaToSteps(event.wheelDelta) * manner.stepsPerNotch, MeansSecond(event));
        return true;
    }
    const bool used = manner.choosesOnly ? HandleChooserInput(event) : HandleInput(event, manner);
    return used || RControlContent::OnSystemEvent(event);
}

bool RControlValue::HandleChooserInput(const RSystemEvent& event) {
    if (event.kind == RSystemEvent::LeftButtonUp) {
        // The menu opens on release and only inside the frame, so a press can still be called off
        // by sliding away before letting go.
        if (!HasChoices() || !GetFrameRect().Contains(ToOwn(event.Position()))) return false;
        ShowChoiceMenu();
        return true;
    }
    const bool down = event.kind == RSystemEvent::KeyDown;
    if (event.code == RKey::Up || event.code == RKey::Down) {
        // Only the press of a key changes something. Its release is consumed too, so that the base
        // does not receive half of a keystroke.
        if (down) IncrementValue(event.code == RKey::Up ? 1 : -1);
        return true;
    }
    if (event.code != RKey::Enter || !HasChoices()) return false;
    if (down) ShowChoiceMenu();
    return true;
}

bool RControlValue::HandleInput(const RSystemEvent& event, const Manner& manner) {
    if (event.IsButtonDown() || event.kind == RSystemEvent::LeftDoubleClick)
        return OnButtonDown(event, manner);
    if (event.IsButtonUp()) return OnButtonUp(event, manner);
    switch (event.kind) {
        case RSystemEvent::MouseMove:
            if (!drag) return false;
            OnDragMove(event, manner);
            return true;
        case RSystemEvent::KeyDown:
        case RSystemEvent::KeyUp:
            return OnKey(event, manner);
        // No release follows these. A control whose mouse is taken away is told that it has left.
        case RSystemEvent::MouseLeave:
        case RSystemEvent::Hidden:
            // Answering false after ending the drag lets the base class see the event as well.
            EndDrag();
            return false;
        default:
            return false;
    }
}

bool RControlValue::OnButtonDown(const RSystemEvent& event, const Manner& manner) {
    const bool right = event.kind == RSystemEvent::RightButtonDown, ctrl = event.Holds(RModifier::Ctrl);
    const bool asks = AsksForText(ToOwn(event.Position()), event.modifiers);
    // A press during a drag belongs to that drag, so its release must not count as a click.
    // `BeginDrag` sets the flag too, and it outlasts `EndDrag` for `OnButtonUp` to read.
    pressIsSpent = drag.has_value();

    if (event.kind == RSystemEvent::MiddleButtonDown) {
        if (!manner.middleButtonTurns) return false;
        BeginDrag(event, false);
    } else if (event.kind == RSystemEvent::LeftDoubleClick && manner.doubleClickAsks) {
        if (!textEditEnabled) return false;
        pressIsSpent = true;
        AskValue();
    } else if (manner.follows) {
        // Where the value follows the pointer, Ctrl is tested first and gives a relative drag,
        // which does not make the value jump to the pointer.
        if (ctrl) {
            BeginDrag(event, false);
        } else if (asks) {
            // The release opens the prompt.
        } else if (right && !GetValue(true)) {
            ResetToDefault();
        } else {
            BeginDrag(event, true);
            // Applying the position at once makes a plain click set the value, without waiting for
            // the mouse to move.
            OnDragMove(event, manner);
        }
    } else if (right) {
        // Ctrl with the right button still resets a cycling control, whose plain right click means
        // the previous choice.
        manner.cycles && !ctrl ? StepChoice(-1) : ResetToDefault();
    } else if (!asks && !manner.opensMenu && !manner.cycles) {
        BeginDrag(event, false);
    }
    return true;
}

bool RControlValue::OnButtonUp(const RSystemEvent& event, const Manner& manner) {
    // Only the button that holds the drag ends it. Letting go of another one leaves it running.
    if (drag && drag->button == event.GetButton()) EndDrag();
    const bool left = event.kind == RSystemEvent::LeftButtonUp;
    if (event.kind == RSystemEvent::MiddleButtonUp) return manner.middleButtonTurns;
    // A right release matters only if there is a second value, for which it may open the prompt.
    // With one value, the right press has already done its work.
    if (!left && !GetValue(true)) return false;
    if (pressIsSpent) return true;

    // With Ctrl held a cycling control does not step, and the click goes on to the menu or prompt
    // tests below.
    if (manner.cycles && !event.Holds(RModifier::Ctrl))
        StepChoice(1);
    else if (manner.opensMenu)
        ShowChoiceMenu();
    else if (AsksForText(ToOwn(event.Position()), event.modifiers))
        AskValue(!left);
    return true;
}

void RControlValue::OnDragMove(const RSystemEvent& event, const Manner& manner) {
    const RPoint point = ToOwn(event.Position());
    if (drag->follows)
        return SetNormalizedValue(GetStyle().GetTrackerValueAt(*this, point.x),
                                  drag->button == RModifier::RightButton);

    // Fine turning is one step for each pixel. Moving up 5 pixels gives 5 steps, against 20 with
    // the default `stepsPerPixel` of 4.
    const bool fine = event.Holds(RModifier::Ctrl) || (GetPressedButtons() & RModifier::MiddleButton);
    // Screen y grows downwards, so moving up counts as positive. This has to be worked out before
    // the anchor may change below. If the pointer cannot be put back, the anchor moves to it, and
    // the next event counts only new pixels.
    const int pixels = drag->anchor.y - point.y;
    // With the pointer put back, a drag never meets the edge of the screen.
    if (point != drag->anchor && !SetMousePosition(drag->anchor)) drag->anchor = point;
    StepValue(pixels * (fine ? 1 : manner.stepsPerPixel), MeansSecond(event));
}

bool RControlValue::OnKey(const RSystemEvent& event, const Manner& manner) {
    const bool down = event.kind == RSystemEvent::KeyDown;
    switch (event.code) {
        case RKey::Home:
        case RKey::End:
            if (down) SetNormalizedValue(event.code == RKey::End ? 1 : 0, MeansSecond(event));
            return true;
        case RKey::Left:
        case RKey::Down:
        case RKey::Right:
        case RKey::Up:
            if (down)
                StepValue(event.code == RKey::Right || event.code == RKey::Up ? 1 : -1, MeansSecond(event));
            return true;
        case RKey::Escape:
        case RKey::Backspace:
            // Without a drag there is nothing to restore, and the keys are left to the base class.
            if (!drag || !manner.escapeRestores) return false;
            if (down) RestoreDragStart();
            return true;
        default:
            return false;
    }
}

bool RControlValue::AsksForText(RPoint point, uint8_t modifiers) const {
    return textEditEnabled && ((modifiers & RModifier::Shift) || GetTextRect().Contains(point));
}

bool RControlValue::MeansSecond(const RSystemEvent& event) const {
    // Alt is ignored when there is no second value, so the gesture then falls to the first.
    return event.Holds(RModifier::Alt) && GetValue(true);
}

void RControlValue::BeginDrag(const RSystemEvent& event, bool follows) {
    pressIsSpent = true;
    // A further press takes over the button and anchor but keeps the start values, so Escape
    // returns to the state before the first press.
    if (!drag) {
        drag.emplace();
        for (const bool end : {false, true})
            if (const RValue* value = GetValue(end)) drag->start[end] = value->GetNormalized();
        Invalidate();  // also a dial, which ignores the hovering mouse, shows that it is held
    }
    drag->follows = follows;
    drag->button = event.GetButton();
    drag->anchor = ToOwn(event.Position());
}

void RControlValue::EndDrag() {
    if (!drag) return;
    drag.reset();
    Invalidate();
}

void RControlValue::RestoreDragStart() {
    // A copy, so that nothing below depends on the drag still being there. Both ends are put back
    // before the single announcement, and the drag itself goes on.
    const std::array<double, 2> start = drag->start;
    bool changed = false;
    for (const bool end : {false, true}) {
        RValue* value = GetValue(end);
        if (value && value->GetNormalized() != start[end]) changed |= value->SetNormalized(start[end]);
    }
    if (changed) Announce();
}

RStdCursor RControlValue::GetCursorAt(RPoint point, const RCursor*& custom) const {
    const Manner manner = GetManner();
    if (manner.choosesOnly)
        return HasChoices() ? RStdCursor::Link : RControlContent::GetCursorAt(point, custom);
    // `GetMouseKeyState` stands in for the modifiers of an event, so the cursor already turns into
    // a link while Shift is held over editable text.
    if (manner.opensMenu || manner.cycles || AsksForText(point, GetMouseKeyState())) return RStdCursor::Link;
    if (drag) return drag->follows ? RStdCursor::Arrow : RStdCursor::Hollow;
    return manner.follows ? RControlContent::GetCursorAt(point, custom) : RStdCursor::ArrowUD;
}
