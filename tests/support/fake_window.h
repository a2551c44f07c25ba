/*
 * Stands in for a real top-level window: it owns a native window, receives its callbacks, and
 * records them in public members for tests to read. Tests steer it through the same members, such
 * as the traits, the colour and the event handler. A modal window and its owner are linked by the
 * blocker pointer, which decides whether the owner is blocked and where its activation goes.
 */
#pragma once
#include <functional>

#include "gui/raster/bitmap.h"
#include "gui/window/window_system.h"

/// A top-level control that only notes what happens to it.
class FakeWindow final : public RWindowClient {
public:
    explicit FakeWindow(const RRect& bounds = RRect::FromSize({300, 200}, {200, 100}),
                        const RString& title = "Fake")
        : native(RWindowSystem::Current(), *this, title, false, bounds.TopLeft(), bounds.Size()) {}

    void Embed(uintptr_t hostWindow) {
        native.AttachToParentWindow(hostWindow);
        native.Show();
    }
    int ShowModal(FakeWindow& owner) {
        traits.owner = &owner.native;
        // Set before the window is shown, so the owner already counts as blocked when the modal
        // loop begins.
        owner.blocker = this;
        native.Show();
        const int result = native.RunModalLoop();
        native.Hide();
        // Cleared before the owner is activated, because ActivateWindow would otherwise pass the
        // activation back to this window.
        owner.blocker = nullptr;
        owner.ActivateWindow();
        return result;
    }
    /// The kinds that came since the last call, without moves and changes of the focus.
    std::vector<RSystemEvent::Kind> TakeKinds() {
        std::vector<RSystemEvent::Kind> kinds;
        // Takes the whole list away, including the kinds that are filtered out, so Count starts
        // from zero afterwards.
        for (const RSystemEvent& event : std::exchange(events, {}))
            if (event.kind != RSystemEvent::MouseMove && event.kind != RSystemEvent::WindowFocus)
                kinds.push_back(event.kind);
        return kinds;
    }
    int Count(RSystemEvent::Kind kind) const { return std::ranges::count(events, kind, &RSystemEvent::kind); }

    RWindowTraits GetWindowTraits() override { return traits; }
    bool IsBlocked() override { return blocker != nullptr; }
    bool HasPopupAt(RPoint) override { return false; }
    bool DispatchEvent(const RSystemEvent& event) override {
        events.push_back(event);
        if (event.kind == RSystemEvent::Character) typed += event.character;
        // A popup that loses the focus ends its modal loop with result 2, unless a window it
        // opened itself is blocking it.
        if (event.kind == RSystemEvent::WindowFocus && !event.focusGained && traits.popup && !blocker)
            native.EndModal(2);
        // Calls a copy, so a handler may replace or clear onEvent while it runs. Without a
        // handler, the event counts as not handled.
        return onEvent && std::function(onEvent)(event);
    }
    void PaintWindow(RBitmap& picture, bool) override {
        paints++;
        std::ranges::fill(picture.GetPixels(), color);
    }
    // Follows the chain of blockers to the innermost modal window and activates that one.
    void ActivateWindow() override { blocker ? blocker->ActivateWindow() : native.Activate(); }
    void UpdateMouseCursor() override {}
    void OnMouseLeave() override { leaves++; }
    void OnCaptureLost() override { capturesLost++; }
    void OnNativeMoved(RPoint) override {}
    void OnNativeResized(RPoint size) override { toldSize = size; }
    void CloseWindow() override { native.Hide(); }
    bool DropFiles(const std::vector<RString>& paths) override {
        dropped = paths;
        return true;
    }

    RWindowTraits traits;
    std::function<bool(const RSystemEvent&)> onEvent;
    RColor color{30, 20, 10, 0};
    FakeWindow* blocker = nullptr;

    std::vector<RSystemEvent> events;
    RString typed;
    std::vector<RString> dropped;
    RPoint toldSize;
    int paints = 0, leaves = 0, capturesLost = 0;
    // Declared last, so it is created after the members its callbacks use and destroyed before
    // them.
    RNativeWindow native;
};
