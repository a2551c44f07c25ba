/*
 * Takes the desktop's events one at a time and turns them into calls on the right window's client.
 * `Handle` stores the pointer, finds the window and picks a handler; mouse events go to the window
 * with the capture and keys to an open popup, if there is one. `active`, `capture` and
 * `keyboardTaken` are the shared state, changed before clients are told, so that handlers that
 * call back in see the new values. As a client may destroy its window, handlers that still need
 * the window afterwards test a copy of its `alive` flag.
 */
#include "gui/window/window_events.h"

#include "core/path.h"
#include "gui/window/display_geometry.h"
#include "gui/window/window_system.h"

using Native = platform::DisplayEvent;

namespace {

constexpr int kButtonPause = 100;

/// The kind for a button, given that for the left one.
RSystemEvent::Kind ForButton(RSystemEvent::Kind left, uint8_t button) {
    // Counts on the order left, right, middle in `Kind`: `LeftDoubleClick` is 6, and 2 more for
    // the middle button gives 8, `MiddleDoubleClick`.
    const int offset = button == RModifier::RightButton ? 1 : button == RModifier::MiddleButton ? 2 : 0;
    return static_cast<RSystemEvent::Kind>(left + offset);
}

RSystemEvent::Kind GetMouseKind(const Native& event) {
    switch (event.kind) {
        case Native::ButtonDown:
            return ForButton(RSystemEvent::LeftButtonDown, event.button);
        case Native::DoubleClick:
            return ForButton(RSystemEvent::LeftDoubleClick, event.button);
        case Native::ButtonUp:
            return ForButton(RSystemEvent::LeftButtonUp, event.button);
        case Native::Wheel:
            return RSystemEvent::MouseWheel;
        default:
            return RSystemEvent::MouseMove;
    }
}

}  // namespace

RNativeWindow* RWindowEvents::Find(platform::WindowId handle) const {
    const auto found = std::ranges::find(system.windows, handle, &RNativeWindow::handle);
    // Hidden windows have handle 0, so a search for 0 would find one of them.
    return handle == 0 || found == system.windows.end() ? nullptr : *found;
}

void RWindowEvents::Handle(const Native& event) {
    // Relies on the order of the platform's kinds: those up to `Dropped` bring a pointer state,
    // and the others must not overwrite it.
    if (event.kind <= Native::Dropped) pointer = event.pointer;
    RNativeWindow* window = Find(event.window);
    // These three come before the null check, since they matter without a window of ours; a null
    // one here means that the focus went elsewhere.
    if (event.kind == Native::FocusMoved) return HandleFocus(window);
    if (event.kind == Native::PressedOutside) return SetActive(nullptr);
    if (event.kind == Native::HostHidden) return system.EndWaits();
    if (!window) return;

    switch (event.kind) {
        case Native::KeyDown:
        case Native::KeyUp:
            return HandleKey(active && active->popup ? *active : *window, event);
        case Native::Dropped:
            return HandleDrop(*window, event.paths);
        case Native::PointerLeft:
            // During a capture the window still gets the mouse outside its bounds, so leaving is
            // not reported; `HandleMouse` makes up for it at the release.
            if (mouseEnabled && window != capture) window->client.OnMouseLeave();
            return;
        case Native::Exposed:
            return window->Invalidate(FromDisplay(event.box));
        case Native::Placed:
            return HandlePlaced(*window, FromDisplay(event.box));
        case Native::DragTaken:
            // Goes through `SetCapture` rather than `DropCapture`, so that the client learns that
            // its drag is over.
            if (window == capture) SetCapture(nullptr);
            return;
        case Native::CloseAsked:
            return window->RequestClose();
        case Native::Destroyed:
            // The desktop window went along with its container, so `Shut` resets the handle and
            // the window counts as hidden.
            if (window->IsEmbedded()) window->Shut();
            return system.EndWaits();
        default:
            return HandleMouse(capture ? *capture : *window, event);
    }
}

// A press first corrects the recorded position: with the pointer at (500, 300) on the screen and
// (20, 10) in the window, the window must be at (480, 290). Then come activation, delivery, and
// what a release or press leaves to do.
void RWindowEvents::HandleMouse(RNativeWindow& window, const Native& native) {
    const auto alive = window.alive;
    const bool presses = native.kind == Native::ButtonDown || native.kind == Native::DoubleClick;
    // Some desktops put a window elsewhere than asked and never say so.
    if (presses && !capture && !window.IsEmbedded() && !window.parent)
        window.Adopt(FromDisplay(native.pointer.screen) - FromDisplay(native.position), window.size);
    if (!*alive) return;
    // A window that is being dragged is already elsewhere than the event believes.
    const bool asReported = window.handle == native.window && (&window != capture || window.IsEmbedded());
    // When the capture sends the event to another window than the desktop named, the reported
    // position counts from the wrong corner; the pointer's screen position is used instead.
    const RPoint at = asReported ? FromDisplay(native.position) : window.GetCursorPos();
    RSystemEvent event{GetMouseKind(native), at.x, at.y, native.pointer.modifiers};
    event.wheelDelta = native.wheelDelta;

    const bool press = event.IsButtonDown() || event.IsDoubleClick();
    if (press && mouseEnabled && &window != active && &window != capture) {
        // The click that closes a menu does nothing else; one on a blocked window leads to what blocks it.
        const bool blocked = window.client.IsBlocked();
        // `blocked` was read before this, because a popup that loses the focus may close and end
        // the modal state that blocked the window.
        if (active && active->popup && !window.client.HasPopupAt(at)) SetActive(&window);
        if (!*alive) return;
        if (blocked && !window.popup) return window.client.ActivateWindow();
    }

    // The desktop reports moves outside while a button is down or a menu is open.
    const bool inside = RRect::FromSize({}, window.size).Contains(at);
    // Events outside the window are dropped unless it has the capture.
    const bool used = (inside || &window == capture) && DeliverMouse(window, event);
    // A double click that was not used is sent once more as a plain press, so that controls
    // without double clicks get every press of a fast series. Paused buttons count as used and are
    // not repeated.
    if (!used && *alive && event.IsDoubleClick()) {
        event.kind = ForButton(RSystemEvent::LeftButtonDown, native.button);
        DeliverMouse(window, event);
    }
    if (!*alive) return;
    // The button came up outside after a drag whose leaving was held back, so the client is told
    // now.
    if (event.IsButtonUp() && !capture && window.IsVisible() &&
        !RRect::FromSize({}, window.size).Contains(at))
        window.client.OnMouseLeave();
    // The desktop gives the keys to the host's window at every click.
    else if (press && active == &window && window.IsEmbedded())
        UpdateKeyboard(true);
}

// Says whether the event is dealt with. A disabled or blocked window gets just a new cursor. An
// inactive one is activated first by a press, or by a move if its traits ask for that; otherwise
// an embedded window still gets the event and others do not.
bool RWindowEvents::DeliverMouse(RNativeWindow& window, const RSystemEvent& event) {
    const auto alive = window.alive;
    RWindowClient& client = window.client;
    if (!window.IsVisible()) return false;
    if (!mouseEnabled || client.IsBlocked()) {
        client.UpdateMouseCursor();
        return false;
    }
    if (&window != active && &window != capture && !client.HasPopupAt(event.Position())) {
        if (event.IsButtonDown() || event.IsDoubleClick() || client.GetWindowTraits().mouseWhileInactive) {
            client.ActivateWindow();
            if (!*alive) return false;
        } else if (!window.IsEmbedded()) {  // which seldom has the focus
            client.UpdateMouseCursor();
            return false;
        }
    }
    // Returning true lets the event vanish, the wheel included, while plain moves still get
    // through.
    if (event.kind != RSystemEvent::MouseMove && AreButtonsPaused()) return true;
    return Guarded("RWindowEvents::DeliverMouse", false, [&] { return client.DispatchEvent(event); });
}

void RWindowEvents::HandleKey(RNativeWindow& window, const Native& native) {
    if (!keyboardEnabled) return;
    const auto alive = window.alive;
    const RPoint at = window.GetCursorPos();
    const auto deliver = [&](const char* operation, RSystemEvent::Kind kind, uint32_t code,
                             char16_t character) {
        // Once a handler has closed the window, the rest of the key counts as used, so that the
        // host does not get it as well.
        if (!*alive || !window.IsVisible()) return true;
        // False leaves the key to the host while a modal window blocks the editor.
        if (window.IsEmbedded() && window.client.IsBlocked()) return false;
        const RSystemEvent event{kind, at.x, at.y, native.pointer.modifiers, code, character};
        return Guarded(operation, true, [&] { return window.client.DispatchEvent(event); });
    };

    if (native.kind == Native::KeyUp) {
        deliver("Processing keyboard event RSystemEvent::KeyUp", RSystemEvent::KeyUp, native.key, 0);
        return;
    }
    bool used = native.key != RKey::None && deliver("Processing keyboard event RSystemEvent::KeyDown",
                                                    RSystemEvent::KeyDown, native.key, 0);
    // Characters are delivered even when the key itself was used, as `|=` does not skip its right
    // side.
    for (const char16_t character : RString::FromUTF8(native.text).ToWide())
        used |= deliver("Processing keyboard event RSystemEvent::Character", RSystemEvent::Character, 0,
                        character);
    if (used || !*alive) return;
    // A window that stays open beside the editor leaves the host its keys just as the editor does. But
    // whoever deletes something there means what is selected in it, and not in the song.
    const bool cuts = native.key == 'X' && (native.pointer.modifiers & RModifier::Ctrl);
    const bool deletes = cuts || native.key == RKey::Delete || native.key == RKey::Backspace;
    // With the focus in a free window, Ctrl+X therefore stays there, while in the embedded one an
    // unused Ctrl+X still goes to the host.
    const bool beside = !deletes && !window.popup && !window.loop->running && !window.client.IsBlocked();
    const auto editor = std::ranges::find_if(
        system.windows, [](RNativeWindow* other) { return other->IsEmbedded() && other->IsVisible(); });
    if ((window.IsEmbedded() || beside) && editor != system.windows.end())
        system.display->PassKeyToHost((*editor)->handle);
}

void RWindowEvents::HandleFocus(RNativeWindow* window) {
    // After this line a null `window` implies that `active` is set, which the popup test below
    // relies on.
    if (window == active) return;
    // The desktop has moved the focus, so `UpdateKeyboard` must ask for it again if it is still
    // wanted.
    keyboardTaken = false;
    // The mixers of some hosts take the focus as soon as the pointer is over them.
    if (!window && active->popup &&
        RString::FromUTF8(system.display->GetTitleUnderPointer()).FindNoCase("mixer") >= 0)
        return active->client.ActivateWindow();
    if (window && window->client.IsBlocked()) {
        const auto alive = window->alive;
        // The popup hears of its loss first and can close before the blocking window comes
        // forward.
        if (active && active->popup) SetActive(window);
        if (*alive) window->client.ActivateWindow();
        return;
    }
    SetActive(window);
}

void RWindowEvents::HandlePlaced(RNativeWindow& window, const RRect& bounds) {
    if (&window == capture) return;  // we are dragging it, and the report is behind
    window.Adopt(bounds.TopLeft(), bounds.Size());
}

void RWindowEvents::HandleDrop(RNativeWindow& window, const std::vector<std::string>& paths) {
    std::vector<RString> files;
    for (const std::string& path : paths) files.push_back(RPath::MakeAbsolute(RString::FromUTF8(path)));
    if (!window.client.IsBlocked()) window.client.DropFiles(files);
}

// The earlier window is told before the new one, and its handler may activate or destroy windows.
void RWindowEvents::SetActive(RNativeWindow* window) {
    RNativeWindow* earlier = std::exchange(active, window);
    if (earlier == window) return;
    if (earlier) {
        RSystemEvent lost{RSystemEvent::WindowFocus};
        lost.otherWindow = window ? &window->client : nullptr;
        earlier->client.DispatchEvent(lost);
    }
    // `active` is compared before `window` is used: if the handler closed that window, `Forget`
    // has cleared `active` and the pointer may no longer be valid.
    if (!window || active != window || window->client.IsBlocked()) return;
    RSystemEvent gained{RSystemEvent::WindowFocus};
    gained.focusGained = true;
    window->client.DispatchEvent(gained);
}

// An embedded window takes the keyboard from the host once when its need begins and returns it
// once when the need ends; `keyboardTaken` remembers which. `takeAgain` repeats the request even
// if nothing changed. Other windows want the keyboard whenever they are active, but ask for it
// only with `takeAgain`.
void RWindowEvents::UpdateKeyboard(bool takeAgain) {
    if (!active) return;
    const bool embedded = active->IsEmbedded();
    const bool wanted = !embedded || active->client.GetWindowTraits().needsKeyboard;
    if (wanted && (takeAgain || (embedded && !keyboardTaken))) system.display->Focus(active->handle);
    if (!wanted && (takeAgain || keyboardTaken)) system.display->ReturnFocus();
    keyboardTaken = embedded && wanted;
}

void RWindowEvents::SetCapture(RNativeWindow* window) {
    RNativeWindow* earlier = std::exchange(capture, window);
    if (earlier && earlier != window) earlier->client.OnCaptureLost();
}

void RWindowEvents::DropCapture(const RNativeWindow& window) {
    if (capture == &window) capture = nullptr;
}

// Calls no client, since the window may be in its destructor.
void RWindowEvents::Forget(const RNativeWindow& window) {
    DropCapture(window);
    if (active != &window) return;
    active = nullptr;
    keyboardTaken = false;
}

platform::PointerState RWindowEvents::GetPointer() const {
    // The last event's pointer is preferred, so that positions match the event being handled; the
    // desktop is asked only while none is stored.
    return pointer ? *pointer : system.display->QueryPointer();
}

void RWindowEvents::PauseButtons() {
    buttonsPausedUntil = system.Milliseconds() + kButtonPause;
}

bool RWindowEvents::AreButtonsPaused() const {
    // Paused at 5000 ms, buttons are ignored at 5099 and work again at 5100.
    return system.Milliseconds() < buttonsPausedUntil;
}
