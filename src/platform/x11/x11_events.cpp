#include <poll.h>

#include <utility>

#include "platform/keys.h"
#include "platform/x11/clipboard_owner.h"
#include "platform/x11/x11_display.h"

namespace platform::x11 {

namespace {
/// Mice report up to every millisecond; one move in this time is enough, also to draw freehand.
constexpr xcb_timestamp_t kMoveInterval = 16;
/// Most owners of the clipboard answer within this, which saves the wait for a tick.
constexpr int kPromptAnswer = 10;

enum MoveDirection : uint32_t { MoveWithPointer = 8, CancelMove = 11 };

/// Whether a window would stick further out of an area than it does now, on any side.
bool LeadsOutside(const Box& area, Point now, const Box& then) {
    const auto leads = [](int from, int to, int length, int start, int extent) {
        return to < from ? to < start : to > from && to + length > start + extent;
    };
    return leads(now.x, then.x, then.width, area.x, area.width) ||
           leads(now.y, then.y, then.height, area.y, area.height);
}
}  // namespace

void X11Display::Receive() {
    while (RawEvent event{xcb_poll_for_event(connection)})
        if (!paste.Notice(*event)) received.push_back(std::move(event));
}

bool X11Display::IsOvertaken(const xcb_generic_event_t& event) const {
    if (GetType(event) != XCB_MOTION_NOTIFY || received.empty() ||
        GetType(*received.front()) != XCB_MOTION_NOTIFY)
        return false;
    const auto move = EventAs<xcb_motion_notify_event_t>(event);
    const auto next = EventAs<xcb_motion_notify_event_t>(*received.front());
    // With the same number of a request, no warp lies between them.
    return next.sequence == move.sequence && next.event == move.event &&
           next.time / kMoveInterval == move.time / kMoveInterval;
}

std::optional<DisplayEvent> X11Display::NextEvent() {
    for (Receive(); !received.empty();) {
        const RawEvent raw = std::move(received.front());
        received.pop_front();
        if (IsOvertaken(*raw) || keyboard.Notice(*raw)) continue;
        if (std::optional<DisplayEvent> event = Translate(*raw)) return event;
    }
    if (IsLost()) {
        if (windows.empty()) return {};
        return DisplayEvent{DisplayEvent::Destroyed, windows.extract(windows.begin()).key()};
    }
    if (std::optional<DisplayEvent> event = CheckFocus()) return event;
    return CheckPlaces();
}

std::optional<DisplayEvent> X11Display::Translate(const xcb_generic_event_t& raw) {
    switch (GetType(raw)) {
        case XCB_BUTTON_PRESS:
        case XCB_BUTTON_RELEASE:
        case XCB_MOTION_NOTIFY:
            return TranslateMouse(raw);
        case XCB_KEY_PRESS:
        case XCB_KEY_RELEASE:
            return TranslateKey(raw);
        case XCB_LEAVE_NOTIFY: {
            // The window manager's look at each click also counts as leaving.
            const auto left = EventAs<xcb_leave_notify_event_t>(raw);
            if (left.mode == XCB_NOTIFY_MODE_GRAB && grabbing == XCB_NONE) return {};
            return DisplayEvent{DisplayEvent::PointerLeft, left.event};
        }
        case XCB_EXPOSE: {
            const auto exposed = EventAs<xcb_expose_event_t>(raw);
            return DisplayEvent{.kind = DisplayEvent::Exposed,
                                .window = exposed.window,
                                .box = {exposed.x, exposed.y, exposed.width, exposed.height}};
        }
        case XCB_FOCUS_IN:
        case XCB_FOCUS_OUT:
            checkFocusAt = Milliseconds() + kSettleTime;
            return {};
        case XCB_MAP_NOTIFY: {
            const xcb_window_t id = EventAs<xcb_map_notify_event_t>(raw).window;
            Window* window = Find(id);
            if (!window || std::exchange(window->mapped, true)) return {};
            // Some window managers leave room for a frame that this window does not have.
            const uint32_t corner[] = {uint32_t(window->box.x), uint32_t(window->box.y)};
            xcb_configure_window(connection, id, XCB_CONFIG_WINDOW_X | XCB_CONFIG_WINDOW_Y, corner);
            // The window manager gives it the focus, even if a menu of it is open by now.
            if (focused != XCB_NONE) SetInputFocus(focused);
            return {};
        }
        case XCB_CONFIGURE_NOTIFY: {
            Window* window = Find(EventAs<xcb_configure_notify_event_t>(raw).window);
            if (window && window->role == WindowSetup::Free)
                window->checkPlaceAt = Milliseconds() + kSettleTime;
            return {};
        }
        case XCB_DESTROY_NOTIFY:
            return DisplayEvent{DisplayEvent::Destroyed, EventAs<xcb_destroy_notify_event_t>(raw).window};
        case XCB_PROPERTY_NOTIFY: {
            const auto change = EventAs<xcb_property_notify_event_t>(raw);
            if (change.window != hostTop || change.atom != connection.Atom("WM_STATE")) return {};
            constexpr uint32_t kWithdrawn = 0;
            const std::vector<uint32_t> state = connection.GetProperty(hostTop, "WM_STATE").Words();
            if (!state.empty() && state[0] != kWithdrawn) return {};
            return DisplayEvent{DisplayEvent::HostHidden};
        }
        case XCB_CLIENT_MESSAGE: {
            const auto message = EventAs<xcb_client_message_event_t>(raw);
            if (message.type == connection.Atom("WM_PROTOCOLS") &&
                message.data.data32[0] == connection.Atom("WM_DELETE_WINDOW"))
                return DisplayEvent{DisplayEvent::CloseAsked, message.window};
            fileDrop.HandleMessage(message);
            return {};
        }
        case XCB_SELECTION_NOTIFY:
            return fileDrop.Receive(EventAs<xcb_selection_notify_event_t>(raw));
        default:
            return {};  // errors too: they concern windows that have gone
    }
}

std::optional<DisplayEvent> X11Display::TranslateMouse(const xcb_generic_event_t& raw) {
    std::optional<DisplayEvent> event = pointer.Translate(raw);
    if (!event) return event;
    const bool press = event->kind == DisplayEvent::ButtonDown || event->kind == DisplayEvent::DoubleClick;
    if (press) {
        // Who clicks a number two or more times means to type into it, and not to hit what the prompt has
        // under the pointer.
        if (!pointer.HasClickedOn()) openedSinceClick = XCB_NONE;
        const bool isMeantForAnother = openedSinceClick == event->window;
        if (!isMeantForAnother) clicked = event->window;
        clickedAt = Milliseconds();
        handedOver = XCB_NONE;
        BorrowCancelKeys(event->window);
        const Window* window = Find(event->window);
        // Some window managers take the focus away again for a click that came before the window.
        if (isMeantForAnother || (window && window->role == WindowSetup::Free && focused == event->window))
            Focus(event->window);
        if (isMeantForAnother) return DisplayEvent{DisplayEvent::FocusMoved, event->window};
    } else if (!(event->pointer.modifiers & RModifier::Buttons)) {
        ReturnCancelKeys();
    }
    // The desktop would wait for a release that it has missed, and take no other input until then.
    if (event->kind == DisplayEvent::ButtonUp && handedOver != XCB_NONE)
        AskToMove(std::exchange(handedOver, XCB_NONE), CancelMove);
    if (event->window != grabbing) return event;
    const Box& box = windows.at(grabbing).box;
    const Point at = event->position;
    if (!press || (at.x >= 0 && at.y >= 0 && at.x < box.width && at.y < box.height)) return event;
    ReleasePointer();
    return DisplayEvent{DisplayEvent::PressedOutside};
}

DisplayEvent X11Display::TranslateKey(const xcb_generic_event_t& raw) {
    const auto key = EventAs<xcb_key_press_event_t>(raw);
    const bool down = GetType(raw) == XCB_KEY_PRESS;
    if (down) lastKey = key;
    DisplayEvent event{down ? DisplayEvent::KeyDown : DisplayEvent::KeyUp,
                       key.event == keyLender ? keyBorrower : key.event,
                       {key.event_x, key.event_y},
                       {{key.root_x, key.root_y}}};
    // The button's release may have gone elsewhere, and the state of a grabbed key does not tell.
    if (down && key.event == keyLender && !(pointer.Query().modifiers & RModifier::Buttons))
        ReturnCancelKeys();
    keyboard.Translate(key, event);
    // Hosts that forward keys do not tell where the pointer is.
    if (key.response_type != GetType(raw)) event.pointer.screen = pointer.Query().screen;
    return event;
}

/// Some desktops let no program place its windows, but move one under the mouse when they are asked to. True
/// when this one does that from now on.
bool X11Display::CheckMove(xcb_window_t id, Window& window) {
    if (window.checkMoveAt == 0 || Milliseconds() < window.checkMoveAt) return false;
    window.checkMoveAt = 0;
    const Point origin = GetScreenOrigin(id), asked{window.box.x, window.box.y};
    if (mover == Mover::Editor || !(pointer.Query().modifiers & RModifier::LeftButton)) return false;
    if (origin != window.movedFrom) {
        if (origin == asked) mover = Mover::Editor;
        return false;
    }
    if (origin == asked) return false;
    // Every desktop may refuse to move a window out of sight.
    if (mover == Mover::Unknown && LeadsOutside(GetWorkArea(origin), origin, window.box)) return false;
    mover = Mover::Desktop;
    // While our window holds the pointer, as each press makes it do, the desktop cannot follow it.
    xcb_ungrab_pointer(connection, XCB_CURRENT_TIME);
    AskToMove(handedOver = id, MoveWithPointer);
    return true;
}

void X11Display::AskToMove(xcb_window_t window, uint32_t direction) {
    constexpr uint32_t kLeftButton = 1, kFromApplication = 1;
    const Point at = pointer.Query().screen;
    connection.AskWindowManager(window, "_NET_WM_MOVERESIZE",
                                {uint32_t(at.x), uint32_t(at.y), direction, kLeftButton, kFromApplication});
}

std::optional<DisplayEvent> X11Display::CheckPlaces() {
    for (auto& [id, window] : windows) {
        if (CheckMove(id, window)) return DisplayEvent{DisplayEvent::DragTaken, id};
        if (window.checkPlaceAt == 0 || Milliseconds() < window.checkPlaceAt) continue;
        window.checkPlaceAt = 0;
        const auto geometry = connection.Await(xcb_get_geometry_reply, xcb_get_geometry(connection, id));
        if (!geometry) continue;
        const Point origin = GetScreenOrigin(id);
        window.box = {origin.x, origin.y, geometry->width, geometry->height};
        return DisplayEvent{.kind = DisplayEvent::Placed, .window = id, .box = window.box};
    }
    return {};
}

bool X11Display::WriteClipboard(const std::string& format, std::string bytes) {
    return OfferOnClipboard(format, bytes);
}

void X11Display::RequestClipboard(const std::string& format) {
    paste.Begin(format);
    pollfd answer{GetDescriptor(), POLLIN};
    const uint64_t limit = Milliseconds() + kPromptAnswer;
    for (Receive(); !paste.IsDone() && !IsLost() && Milliseconds() < limit; Receive()) poll(&answer, 1, 1);
}

bool X11Display::PollClipboard(std::optional<std::string>& answer) {
    Receive();
    if (paste.IsDone()) answer = paste.TakeAnswer();
    return paste.IsDone() || IsLost();
}

}  // namespace platform::x11
