#pragma once
#include "gui/window/system_event.h"
#include "platform/display.h"

class RNativeWindow;
class RWindowSystem;

/// Turns what the desktop reports into calls on the windows' clients, and knows which window has the focus
/// and which the mouse.
class RWindowEvents {
public:
    explicit RWindowEvents(RWindowSystem& system) : system(system) {}

    void Handle(const platform::DisplayEvent& event);

    /// Moves the focus among our windows and tells both.
    void SetActive(RNativeWindow* window);
    RNativeWindow* GetActive() const { return active; }
    /// Lets the active window have the keys; an embedded one only while somebody types in it.
    void UpdateKeyboard(bool takeAgain);
    void SetCapture(RNativeWindow* window);
    void DropCapture(const RNativeWindow& window);
    RNativeWindow* GetCapture() const { return capture; }
    /// The window is no longer on the screen.
    void Forget(const RNativeWindow& window);

    /// As of the last event of this tick, or else as it is now.
    platform::PointerState GetPointer() const;
    void SetPointer(std::optional<platform::PointerState> state) { pointer = state; }
    void PauseButtons();
    bool AreButtonsPaused() const;

    bool mouseEnabled = true, keyboardEnabled = true;

private:
    RNativeWindow* Find(platform::WindowId handle) const;
    void HandleMouse(RNativeWindow& window, const platform::DisplayEvent& event);
    bool DeliverMouse(RNativeWindow& window, const RSystemEvent& event);
    void HandleKey(RNativeWindow& window, const platform::DisplayEvent& event);
    void HandleFocus(RNativeWindow* window);
    void HandlePlaced(RNativeWindow& window, const RRect& bounds);
    void HandleDrop(RNativeWindow& window, const std::vector<std::string>& paths);

    RWindowSystem& system;
    RNativeWindow* active = nullptr;
    RNativeWindow* capture = nullptr;
    std::optional<platform::PointerState> pointer;
    uint64_t buttonsPausedUntil = 0;
    bool keyboardTaken = false;
};
