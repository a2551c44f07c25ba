/*
 * Keeps the keyboard focus, a single `focusedControl` at the root, and moves it through the tree
 * in the order of the children. The search for the next control flattens the tree and wraps
 * around. A change of focus sends `FocusOut` to the old control and then `FocusIn` to the new one,
 * and either may trigger further changes. The default key handling at the end turns Tab, the
 * arrows and Escape into such moves or into closing the window.
 */
#include "gui/controls/control.h"
#include "gui/controls/control_window.h"

namespace {
void ListTree(RControl& control, std::vector<RControl*>& list) {
    list.push_back(&control);
    for (RControl& child : control.GetChildren()) ListTree(child, list);
}

RControl& FindFocusable(RControl& from, bool backwards) {
    std::vector<RControl*> order;
    ListTree(from.GetRoot(), order);
    if (backwards) std::reverse(order.begin(), order.end());
    const auto place = std::find(order.begin(), order.end(), &from);
    // Starts the search just after `from` and puts `from` last. With A, B, C, D and B as the
    // start, the order is C, D, A, B; backwards it is A, D, C, B.
    if (place != order.end()) std::rotate(order.begin(), place + 1, order.end());
    const auto found = std::find_if(order.begin(), order.end(), std::mem_fn(&RControl::IsFocusable));
    // When nothing is focusable the start itself comes back, so a caller has to test the result,
    // as `GiveFocusAway` does.
    return found == order.end() ? from : **found;
}
}  // namespace

bool RControl::IsFocusable() const {
    if (!flags.tabStop || !flags.receivesMouse || !IsEnabled()) return false;
    // The focus can be placed before a window has sizes.
    return IsShown() || (!IsLaidOut() && !IsWindowVisible());
}

void RControl::SetFocus() {
    const RWeakPtr<RControl> self = this;
    if (window && IsWindowVisible() && !window->native.IsActive()) ActivateWindow();
    // Activating the window can run handlers, so `self` and the focus are tested after it.
    if (!self || HasFocus() || !IsFocusable()) return;
    // The new control is recorded before the old one hears of its loss, so handlers of `FocusOut`
    // already see the new state.
    if (RControl* previous = std::exchange(root->focusedControl, this))
        previous->DispatchEvent({.kind = RSystemEvent::FocusOut});
    // A handler of `FocusOut` may have deleted this control or moved the focus on; `FocusIn` would
    // then be untrue.
    if (self && HasFocus()) DispatchEvent({.kind = RSystemEvent::FocusIn});
}

/// For a control that is hidden or disabled: keys must not reach it, even when no other control can take
/// them.
void RControl::GiveFocusAway() {
    if (!ContainsFocus()) return;
    RControl& next = NextFocusable();
    if (next.IsFocusable()) return next.SetFocus();
    std::exchange(root->focusedControl, nullptr)->DispatchEvent({.kind = RSystemEvent::FocusOut});
}

RControl& RControl::NextFocusable() {
    return FindFocusable(*this, false);
}

RControl& RControl::PreviousFocusable() {
    return FindFocusable(*this, true);
}

// Tab and the arrows count as used on release as well as on press. `FinishDispatch` therefore
// offers them to no shortcut of stage 0, while those of stage 1 have had their turn before.
bool RControl::OnSystemEvent(const RSystemEvent& event) {
    if (event.kind == RSystemEvent::WindowFocus) {
        if (!event.focusGained && window && flags.closesOnFocusLoss && runsAsWindow && !window->appearing &&
            !FindModalWindow())
            EndModal(kModalCancel);
        return false;
    }
    if (event.kind != RSystemEvent::KeyDown && event.kind != RSystemEvent::KeyUp) return false;
    const bool pressed = event.kind == RSystemEvent::KeyDown;
    switch (event.code) {
        case RKey::Tab:
            if (pressed) event.Holds(RModifier::Shift) ? MoveFocusPrevious() : MoveFocusNext();
            return true;
        case RKey::Left:
        case RKey::Up:
            if (pressed) MoveFocusPrevious();
            return true;
        case RKey::Right:
        case RKey::Down:
            if (pressed) MoveFocusNext();
            return true;
        case RKey::Escape:
            if (!root->flags.closeOnEscape) return false;
            if (pressed) root->TryClose();
            return true;
        default:
            return false;
    }
}
