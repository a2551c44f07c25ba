/*
 * Carries window events down the tree of controls and decides who uses them. Mouse events follow
 * the pointer, or the chain of `captureChild` links while a press holds the mouse; keys follow the
 * path to the root's `focusedControl`. The style and `PreviewEvent` can take an event first, then
 * it goes to a child or to `HandleItself`, and `FinishDispatch` offers what is left to shortcuts
 * and receivers. A result of true means used and ends the search. Hover, capture and
 * `pressedButtons` are updated together along the way, since routing and clicks depend on them.
 */
#include "gui/controls/control.h"
#include "gui/controls/control_window.h"
#include "gui/controls/tablet_mode.h"
#include "gui/style/style.h"
#include "gui/window/window_system.h"

namespace {
ROnKeyboardShortcutParams ShortcutOf(RControl& control, const RSystemEvent& event, uint8_t stage) {
    const uint8_t keys = event.modifiers & ~RModifier::Buttons;
    return {&control, event.code, keys, event.x, event.y, stage};
}

/// Whether a shortcut of the control takes the key; a press has its handlers called.
bool OfferToShortcuts(RControl& control, const RSystemEvent& event, uint8_t stage) {
    if (event.kind == RSystemEvent::KeyDown)
        return control.OnKeyboardShortcut.Post(ShortcutOf(control, event, stage));
    return event.kind == RSystemEvent::KeyUp &&
           control.OnKeyboardShortcut.HasShortcut(event.code, event.modifiers, stage);
}

RSystemEvent AtPointer(const RControl& control, RSystemEvent::Kind kind) {
    const RPoint pointer = control.GetMousePosition();
    return {kind, pointer.x, pointer.y, control.GetMouseKeyState()};
}
}  // namespace

// Whatever is called on an event's way may delete the control. The event then counts as used.

bool RControl::DispatchEvent(const RSystemEvent& event) {
    if (event.IsMouseEvent()) return DispatchMouseEvent(event);
    const RWeakPtr<RControl> self = this;
    const bool handled = DispatchOtherEvent(event);
    // `self` is tested first because the dispatch may have deleted this control. At the root, F1
    // opens help for the deepest control under the pointer, whatever `handled` says.
    if (self && !parent && flags.f1Help && event.kind == RSystemEvent::KeyDown && event.code == RKey::F1) {
        ShowHelp(false, &FindDeepestChildAt(event.Position()));
        return true;
    }
    return handled;
}

bool RControl::DispatchMouseEvent(const RSystemEvent& event) {
    const RWeakPtr<RControl> self = this, target = FindChildAt(event.Position());
    // Hover is settled before routing, so the control the pointer left is told before the new one
    // gets the event. The handlers called on the way may delete `this` or the target, hence the
    // weak pointers.
    if (event.kind <= RSystemEvent::MouseWheel) UpdateHover(target);
    if (!self || GetStyle().PreviewEvent(*this, event)) return true;

    bool handled = false;
    const bool previewed = PreviewEvent(target, event);
    if (!self) return true;
    if (!previewed && captureChild) {
        handled = captureChild->DispatchEvent(event);
    } else if (!previewed) {
        // A disabled target still gets the event when the deepest control under the pointer is
        // enabled. While this control itself holds the capture, no child is asked.
        const bool routed = target && target->flags.receivesMouse && target->IsShown() &&
                            !HasMouseCapture() &&
                            (target->IsEnabled() || target->FindDeepestChildAt(event.Position()).IsEnabled());
        if ((routed && target->DispatchEvent(event)) || !self) return true;
        // A disabled control only passes events on to its caption bar.
        if ((enabled || !parent) && (!event.IsButtonUp() || (pressedButtons & event.GetButton())))
            handled = HandleItself(event);
        if (self && !routed) UpdateCursor(ToOwn(event.Position()));
    }
    if (!self || FinishDispatch(event, handled) || !self) return true;
    // A press that goes back to the window unused would move it.
    return event.IsButtonDown() && !flags.ignoresChildrenSetting && root->flags.movedByTitleOnly;
}

bool RControl::DispatchOtherEvent(const RSystemEvent& event) {
    // Some hosts hand on their keys while the pointer is over the editor. Nobody there means the button that
    // was clicked last.
    const bool types = focusedControl && focusedControl->WantsKeyboard();
    // The event is reported as unused before the style, a shortcut or a control has seen it, which
    // leaves Enter and Space to the host.
    if (attachedToHost && !types && (event.code == RKey::Enter || event.code == RKey::Space)) return false;

    const RWeakPtr<RControl> self = this;
    if (GetStyle().PreviewEvent(*this, event)) return true;
    RWeakPtr<RControl> next;
    if (event.kind <= RSystemEvent::Character) {
        // Climbs from the focused control to the child of this one that lies on its path. With
        // root, panel and edit field, the root finds the panel and the panel finds the field. The
        // field finds nothing and handles the key itself.
        for (RControl* control = GetFocusedControl(); control; control = control->parent)
            if (control->parent == this) next = control;
        if (PreviewEvent(next, event) || !self) return true;
    }
    const bool handled = next ? next->DispatchEvent(event) : HandleItself(event);
    return !self || FinishDispatch(event, handled);
}

// Runs once the children and the control itself have had the event, so shortcuts of stage 0 are
// tried from the focused control outwards. Those of stage 1 are tried in `PreviewEvent`, from the
// root inwards, and so come before a child sees the key.
bool RControl::FinishDispatch(const RSystemEvent& event, bool handled) {
    if (handled || OfferToShortcuts(*this, event, 0)) return true;
    // The loop runs over a copy because a receiver may change the list, for instance through
    // `AddUnhandledEventReceiver`. Receivers are asked in the order of registration until one uses
    // the event.
    for (const RWeakPtr<RControl>& receiver : std::vector(unhandledEventReceivers))
        if (receiver && receiver->OnUnhandledEvent(event)) return true;
    return false;
}

// The order of steps matters. A press sets focus, capture and `pressedButtons` before
// `OnSystemEvent`; a release clears its button after it, so the handler still finds the button
// recorded. Clicks are posted last, and nothing of the control is read after them, as they may
// delete it.
bool RControl::HandleItself(const RSystemEvent& event) {
    const RWeakPtr<RControl> self = this;
    const uint8_t button = event.GetButton();
    const ROnClickParams click{this, event.x, event.y};
    const auto inside = [&] { return frameRect.Contains(ToOwn(event.Position())); };
    const auto redraw = [&] {
        if (flags.hoverRedraw && !flags.transparentToCursor) Invalidate();
    };

    if (event.IsButtonDown() || event.IsDoubleClick()) {
        const bool leftPress = event.kind == RSystemEvent::LeftButtonDown;
        if (event.IsButtonDown()) SetFocus();
        if (!self) return true;
        if (leftPress && flags.clickable && inside()) OnLeftPress.Post(click);
        // `noCaptureOnPress` spares a single left press alone; the other buttons and double clicks
        // capture the mouse regardless.
        if (!leftPress || !flags.noCaptureOnPress) SetMouseCapture();
        if (!self) return true;
        // `DispatchMouseEvent` handles a release where this bit is set, so a button pressed
        // elsewhere and let go here gives no click.
        pressedButtons |= button;
        redraw();
    } else if (event.kind == RSystemEvent::MouseEnter) {
        redraw();
    } else if (event.kind == RSystemEvent::FocusIn || event.kind == RSystemEvent::FocusOut) {
        if (!flags.transparentToCursor) Invalidate();
    } else if (event.kind == RSystemEvent::WindowFocus && root->window) {
        // Must be set before `UpdateMouseCursor`, because `UpdateCursor` reads it to choose
        // between the control's cursor and the plain arrow.
        root->window->focused = event.focusGained;
        if (event.focusGained) UpdateMouseCursor();
    }

    const bool handled = OnSystemEvent(event);
    if (!self) return true;

    // Indexed below by the event kind modulo 3, so the numbering of the button kinds has to match
    // the order left, right, middle.
    REvent<ROnClickParams>* const clicks[] = {&OnClick, &OnRightClick, &OnMiddleClick};
    REvent<ROnClickParams>* const doubleClicks[] = {&OnDoubleClick, &OnRightDoubleClick,
                                                    &OnMiddleDoubleClick};
    if (event.IsButtonUp()) {
        // A drag goes on when another button comes and goes.
        pressedButtons &= event.modifiers & ~button;
        // With left and right held, letting go of left keeps the right bit as long as the event's
        // modifiers still list it, and the capture stays. It ends when no bit remains.
        if (!pressedButtons) ReleaseMouseCapture();
        redraw();
        const bool ownAffair = flags.postsOwnClick && button == RModifier::LeftButton;
        // Dragging off the frame before the release cancels the click.
        if (inside() && !ownAffair) clicks[event.kind % 3]->Post(click);
    } else if (event.IsDoubleClick()) {
        if (inside()) doubleClicks[event.kind % 3]->Post(click);
    } else if (event.kind == RSystemEvent::MouseLeave) {
        // A release that follows the leave finds no button recorded and is not taken for the end
        // of a press here.
        pressedButtons = 0;
        redraw();
    }
    return handled;
}

// Mouse positions count from the window's corner, so they are shifted between the two windows.
// With this window at (100, 50) and the target's at (300, 80), the point (250, 60) becomes (50,
// 30).
bool RControl::ForwardEventTo(RControl& target, const RSystemEvent& event) {
    RSystemEvent moved = event;
    if (event.IsMouseEvent()) {
        const RPoint shift = root->GetScreenOrigin() - target.root->GetScreenOrigin();
        moved.x += shift.x;
        moved.y += shift.y;
    }
    return target.DispatchEvent(moved);
}

bool RControl::PreviewEvent(RControl*, const RSystemEvent& event) {
    // When the drag uses the event, `DispatchMouseEvent` passes it neither to a child nor to
    // `HandleItself`.
    if (event.IsMouseEvent()) return window && ContinueFrameDrag(event);
    if (event.kind == RSystemEvent::Character) return false;
    if (!parent) UpdateMouseCursor();  // modifier keys change what a click would do
    return OfferToShortcuts(*this, event, 1);
}

void RControl::AddUnhandledEventReceiver() {
    auto& receivers = root->unhandledEventReceivers;
    // Drops receivers that were deleted, and this control's earlier entry too. Registering twice
    // thus leaves one entry, moved to the end.
    std::erase_if(receivers, [&](RControl* receiver) { return !receiver || receiver == this; });
    receivers.push_back(this);
}

void RControl::UpdateHover(RControl* child) {
    // Hover stands still during a capture or a window drag, so controls the pointer merely crosses
    // are not entered.
    if (captureChild || HasMouseCapture() || (window && window->IsDragging())) return;
    const RWeakPtr<RControl> self = this, next = child;
    if (hoverChild && hoverChild != child) hoverChild->OnMouseLeave();
    if (!self) return;
    // Leaving the old child may have deleted the new one; `next` is then null, where `child` would
    // dangle.
    hoverChild = next;
    // Parents are entered before their children: a child enters when the event is dispatched to it
    // in turn.
    if (!hovered) OnMouseEnter();
}

void RControl::OnMouseEnter() {
    hovered = true;
    if (parent) parent->hoverChild = this;
    HandleItself(AtPointer(*this, RSystemEvent::MouseEnter));
}

void RControl::OnMouseLeave() {
    const RWeakPtr<RControl> self = this;
    // The innermost control leaves first, while its parents still count as hovered.
    if (hoverChild) hoverChild->OnMouseLeave();
    if (!self) return;
    hovered = false;
    hoverChild = captureChild = nullptr;
    if (parent && parent->hoverChild == this) parent->hoverChild = nullptr;
    HandleItself(AtPointer(*this, RSystemEvent::MouseLeave));
}

void RControl::OnCaptureLost() {
    const RWeakPtr<RControl> self = this;
    if (window) window->EndDrag();
    // The link is cut before the call, so the child no longer counts as holding the capture while
    // its handlers run.
    if (RControl* child = std::exchange(captureChild, nullptr)) child->OnCaptureLost();
    if (self) OnMouseLeave();
}

void RControl::EndCaptureWithin() {
    if (!captureChild && !pressedButtons && !HasMouseCapture()) return;
    const RWeakPtr<RControl> above = parent ? parent : this;
    // Noted before `OnCaptureLost` runs handlers that may change the links. A capture that runs
    // through a sibling is left alone.
    const bool held = !parent || parent->captureChild == this;
    OnCaptureLost();
    if (above && held) above->ReleaseMouseCapture();
}

bool RControl::IsLeftPressed() const {
    return pressedButtons & RModifier::LeftButton;
}

void RControl::SetMouseCapture() {
    // The release will come here alone, so no other control may go on waiting for it.
    for (RControl* child = std::exchange(captureChild, nullptr); child;
         child = std::exchange(child->captureChild, nullptr))
        child->pressedButtons = 0;
    const RWeakPtr<RControl> self = this;
    // Links the path from the root down to this control. For a button in a panel, the root points
    // to the panel and the panel to the button. The button has no `captureChild` itself, which is
    // how `HasMouseCapture` tells the holder from the controls above it.
    for (RControl* control = this; control->parent; control = control->parent) {
        RControl& above = *control->parent;
        // A sibling still hovered has to leave now, because `UpdateHover` does nothing once the
        // capture stands.
        if (above.hoverChild && above.hoverChild != control) above.hoverChild->OnMouseLeave();
        if (!self) return;
        above.captureChild = above.hoverChild = control;
        above.pressedButtons = 0;
    }
    if (root->window) root->window->native.SetCapture(true);
}

void RControl::ReleaseMouseCapture() {
    for (RControl* control = this; control; control = control->parent) control->captureChild = nullptr;
    if (root->window && root->window->native.HasCapture()) root->window->native.SetCapture(false);
}

bool RControl::HasMouseCapture() const {
    return parent && parent->captureChild == this && !captureChild;
}

RStdCursor RControl::GetCursorAt(RPoint point, const RCursor*& custom) const {
    if (!parent) {
        // The root answers for the window frame. Left and top together give `Size`, left alone
        // gives `ArrowLR`, and no edge gives the plain arrow.
        const uint8_t edges = HitTestFrame(point);
        const bool sideways = edges & (kEdgeLeft | kEdgeRight), upright = edges & (kEdgeTop | kEdgeBottom);
        if (sideways) return upright ? RStdCursor::Size : RStdCursor::ArrowLR;
        return upright ? RStdCursor::ArrowUD : RStdCursor::Arrow;
    }
    if (flags.clickable) return RStdCursor::Link;
    return flags.transparentToCursor ? parent->GetCursorAt(point + GetOffsetInParent(), custom)
                                     : RStdCursor::Arrow;
}

void RControl::UpdateCursor(RPoint own) {
    if (!root->window) return;
    RWindowSystem& system = GetWindowSystem();
    RStdCursor kind = RStdCursor::Arrow;
    const RCursor* cursor = nullptr;
    // An override of the window system wins over the controls. A cursor set through `cursor` wins
    // over the style's cursor for `kind`.
    if (system.GetCursorOverride() != RWindowSystem::kNoCursorOverride)
        kind = static_cast<RStdCursor>(system.GetCursorOverride());
    else if ((root->window->focused || root->attachedToHost) && !root->GetBlockingModal())
        kind = GetCursorAt(own, cursor);  // a window inside the host's seldom has the focus
    if (!cursor) cursor = GetStyle().GetCursor(kind);
    if (cursor) system.SetCursor(*cursor);
}

void RControl::UpdateMouseCursor() {
    if (!IsWindowVisible()) return;
    const RPoint pointer = GetMousePosition();
    RControl* control = root;
    while (control->captureChild) control = control->captureChild;
    // Without a capture the control under the pointer decides. If it is disabled, its nearest
    // enabled ancestor does, or failing that the root.
    if (control == root) {
        if (!root->HitTest(pointer)) return;
        control = &root->FindDeepestChildAt(pointer);
        while (control->parent && !control->IsEnabled()) control = control->parent;
    }
    control->UpdateCursor(control->ToOwn(pointer));
}

bool RControl::OnDropFiles(const RArray<RString>& files) {
    return parent && parent->OnDropFiles(files);
}

// In window coordinates, or (0, 0) when the root has no window.
RPoint RControl::GetMousePosition() const {
    return root->window ? root->window->native.GetCursorPos() : RPoint{};
}

bool RControl::SetMousePosition(RPoint own) {
    return !tabletMode && root->window && root->window->native.SetCursorPos(own + windowOrigin);
}

uint8_t RControl::GetMouseKeyState() const {
    return root->window ? GetWindowSystem().GetMouseKeyState() : 0;
}

// A native window at (100, 50) and a `windowOrigin` of (20, 30) give (120, 80). Without a window
// the root's `position` takes the place of the native corner.
RPoint RControl::GetScreenOrigin() const {
    return (root->window ? root->window->native.GetBounds().TopLeft() : root->position) + windowOrigin;
}

void RControl::SetTimer(int milliseconds) {
    // Zero or a negative time stops the timer. Otherwise an existing `RTimer` is started again
    // rather than replaced.
    if (milliseconds < 1) return KillTimer();
    if (!timer) timer = std::make_shared<RTimer>();
    // The callback holds a bare `this`, so the timer must not outlive the control.
    static_cast<RTimer*>(timer.get())->Start(milliseconds, [this] { OnTimer(); });
}

void RControl::KillTimer() {
    timer.reset();
}
