#include <xkbcommon/xkbcommon-keysyms.h>

#include <ranges>
#include <utility>

#include "platform/x11/x11_display.h"

namespace platform::x11 {

/// Window managers that serve X programs on another desktop take the focus from any window they do not know.
/// So that of a popup lies on the nearest owner that is none.
xcb_window_t X11Display::FindFocusHolder(xcb_window_t window) {
    xcb_window_t holder = window;
    for (const Window* known = Find(window); known && known->role == WindowSetup::Popup; known = Find(holder))
        holder = known->owner;
    if (Find(holder) || holder == window) return holder;
    for (const auto& [id, other] : windows)
        if (other.role == WindowSetup::Embedded) return id;
    return window;
}

xcb_window_t X11Display::QueryFocus() {
    const auto reply = connection.Await(xcb_get_input_focus_reply, xcb_get_input_focus(connection));
    if (!reply) return XCB_NONE;
    if (focused != XCB_NONE && reply->focus == FindFocusHolder(focused)) return focused;
    // A menu has it again as soon as its submenu is gone.
    for (const auto& [id, window] : windows | std::views::reverse)
        if (window.role == WindowSetup::Popup && window.focusBefore != XCB_NONE &&
            reply->focus == FindFocusHolder(id))
            return id;
    return reply->focus;
}

void X11Display::SetInputFocus(xcb_window_t window) {
    xcb_set_input_focus(connection, XCB_INPUT_FOCUS_PARENT, FindFocusHolder(window), XCB_CURRENT_TIME);
    connection.Flush();
}

void X11Display::Focus(WindowId id) {
    Window* window = Find(id);
    if (!window) return;
    const xcb_window_t holder = QueryFocus();
    const Window* ours = Find(holder);
    // A menu that takes the focus back from its submenu still owes it to whoever had it first.
    if (holder != id && !(ours && ours->focusBefore == id)) window->focusBefore = holder;
    focused = id;
    if (id != keyBorrower) ReturnCancelKeys();

    if (window->role == WindowSetup::Popup) {
        // Our other windows go on getting their own events. The keyboard is never held: were the host to
        // stall, the whole desktop would.
        const auto request =
            xcb_grab_pointer(connection, true, grabbing = id,
                             XCB_EVENT_MASK_BUTTON_PRESS | XCB_EVENT_MASK_BUTTON_RELEASE |
                                 XCB_EVENT_MASK_POINTER_MOTION | XCB_EVENT_MASK_LEAVE_WINDOW,
                             XCB_GRAB_MODE_ASYNC, XCB_GRAB_MODE_ASYNC, XCB_NONE, XCB_NONE, XCB_CURRENT_TIME);
        xcb_discard_reply(connection, request.sequence);
    } else {
        ReleasePointer();
    }
    if (!window->mapped || holder == id) return connection.Flush();

    if (window->role == WindowSetup::Free) {
        // The window manager takes its time, and would then take the focus from a menu that has opened
        // meanwhile. So it is asked only where it has to be.
        constexpr uint32_t kFromApplication = 1, kAbove = XCB_STACK_MODE_ABOVE;
        if (ours)
            xcb_configure_window(connection, id, XCB_CONFIG_WINDOW_STACK_MODE, &kAbove);
        else
            connection.AskWindowManager(id, "_NET_ACTIVE_WINDOW", {kFromApplication, XCB_CURRENT_TIME});
    }
    SetInputFocus(id);
}

void X11Display::GiveFocusBack(xcb_window_t id) {
    const bool hadFocus = QueryFocus() == id;
    if (focused == id) focused = XCB_NONE;
    const Window* window = Find(id);
    if (!window) return;
    if (Window* owner = Find(window->owner); owner && window->role == WindowSetup::Free)
        owner->keepsFocusUntil = Milliseconds() + kWindowManagerDelay;
    if (!hadFocus) return;
    if (window->role == WindowSetup::Free) {
        // Not every window manager does this for a window that has taken the focus by itself.
        const xcb_window_t owner = FindManagedOwner(window->owner);
        if (const xcb_window_t heir = owner != XCB_NONE ? owner : WatchHost()) SetInputFocus(heir);
        return;
    }
    if (Find(window->focusBefore)) return SetInputFocus(window->focusBefore);
    // Of these two, the last that can still take the focus keeps it.
    for (const xcb_window_t heir : {WatchHost(), window->focusBefore})
        if (heir != XCB_NONE && heir != id) SetInputFocus(heir);
}

void X11Display::ReturnFocus() {
    ReleasePointer();
    focused = XCB_NONE;
    for (auto& [id, window] : windows) {
        if (window.role != WindowSetup::Embedded) continue;
        if (Find(window.focusBefore)) window.focusBefore = XCB_NONE;
        GiveFocusBack(id);
    }
}

std::optional<DisplayEvent> X11Display::CheckFocus() {
    if (checkFocusAt == 0 || Milliseconds() < checkFocusAt) return {};
    checkFocusAt = 0;
    const Window* awaited = Find(focused);
    if (const Window* holds = Find(FindFocusHolder(focused)); holds && !holds->mapped) return {};
    xcb_window_t holder = QueryFocus();
    // The window manager knows no popup. When the dialog of one has gone, it gives the focus to some other
    // window, and it may raise the owner above the popup.
    if (awaited && awaited->role == WindowSetup::Popup &&
        (holder == focused ||
         Milliseconds() < awaited->keepsFocusUntil + (holder == XCB_NONE ? kFadeTime : 0))) {
        constexpr uint32_t kAbove = XCB_STACK_MODE_ABOVE;
        for (const auto& [id, window] : windows)
            if (window.role == WindowSetup::Popup)
                xcb_configure_window(connection, id, XCB_CONFIG_WINDOW_STACK_MODE, &kAbove);
        SetInputFocus(focused);
        return {};
    }
    // Some window managers give the focus to what was clicked only after we have given it to another window.
    if (awaited && awaited->role == WindowSetup::Free && focused != clicked && holder != focused &&
        Milliseconds() < clickedAt + kWindowManagerDelay) {
        SetInputFocus(focused);
        return {};
    }
    if (!Find(holder)) holder = XCB_NONE;
    if (std::exchange(focused, holder) == holder) return {};
    ReleasePointer();
    return DisplayEvent{DisplayEvent::FocusMoved, holder};
}

void X11Display::ReleasePointer() {
    if (std::exchange(grabbing, XCB_NONE) == XCB_NONE) return;
    xcb_ungrab_pointer(connection, XCB_CURRENT_TIME);
    connection.Flush();
}

/// Escape and Backspace take a drag back, so an embedded window gets them while a button is down in it.
/// Taking the focus instead would cost the host the release of every key that is held, and leave its notes
/// hanging.
void X11Display::BorrowCancelKeys(xcb_window_t id) {
    const Window* window = Find(id);
    if (!window || window->role != WindowSetup::Embedded || keyLender != XCB_NONE) return;
    const xcb_setup_t& setup = *xcb_get_setup(connection);
    const int count = setup.max_keycode - setup.min_keycode + 1;
    const auto layout = connection.Await(xcb_get_keyboard_mapping_reply,
                                         xcb_get_keyboard_mapping(connection, setup.min_keycode, count));
    if (!layout || layout->keysyms_per_keycode == 0) return;
    keyLender = connection.FindTopWindow(id);
    keyBorrower = id;
    for (int i = 0; i < count && keyLender != XCB_NONE; i++) {
        const xcb_keysym_t key =
            xcb_get_keyboard_mapping_keysyms(layout.get())[i * layout->keysyms_per_keycode];
        if (key == XKB_KEY_Escape || key == XKB_KEY_BackSpace)
            xcb_grab_key(connection, false, keyLender, XCB_MOD_MASK_ANY, setup.min_keycode + i,
                         XCB_GRAB_MODE_ASYNC, XCB_GRAB_MODE_ASYNC);
    }
    connection.Flush();
}

void X11Display::ReturnCancelKeys() {
    if (keyLender == XCB_NONE) return;
    xcb_ungrab_key(connection, XCB_GRAB_ANY, std::exchange(keyLender, XCB_NONE), XCB_MOD_MASK_ANY);
    connection.Flush();
}

void X11Display::PassKeyToHost(WindowId embedded) {
    // One that was sent has come from the host, which would only send it again.
    const bool sent = lastKey.response_type != XCB_KEY_PRESS;
    const xcb_window_t top = sent ? xcb_window_t{XCB_NONE} : connection.FindTopWindow(embedded);
    if (top == XCB_NONE) return;
    xcb_key_press_event_t key = lastKey;
    key.event = top;
    key.child = XCB_NONE;
    connection.Send(top, XCB_EVENT_MASK_KEY_PRESS, key);
    key.response_type = XCB_KEY_RELEASE;
    connection.Send(top, XCB_EVENT_MASK_KEY_RELEASE, key);
}

}  // namespace platform::x11
