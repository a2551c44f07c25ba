#pragma once
#include <gtest/gtest.h>

#include <functional>
#include <memory>
#include <string>

#include "gui/raster/bitmap.h"
#include "gui/window/bitmap_display.h"
#include "gui/window/window_system.h"
#include "temp_folder.h"

/// Points HOME, and with it the data folders, to an empty folder for a scope.
class TempHome : public TempFolder {
public:
    TempHome();
    ~TempHome();

private:
    std::vector<std::pair<const char*, std::optional<std::string>>> earlier;
};

/// A window system on a desktop in memory, and a person who uses it. The test plays the host, outside the
/// editor's stack: it may make and change controls directly, but only code that it starts with `Run` or with
/// an event can wait in a dialog. Every gesture is handled completely before it returns.
///
/// Waits end in `TearDown`, before the members of a derived fixture go. Where a dialog that uses a test's
/// local variables may still be waiting at its end, call `EndWaits` first.
class WindowFixture : public testing::Test {
public:
    WindowFixture();
    ~WindowFixture() override;
    void TearDown() override { EndWaits(); }

    /// Any number does as a window of the host.
    static constexpr uintptr_t kHostWindow = 0x7000;

    /// On the editor's stack, until it ends or waits. An exception that leaves it fails the test.
    void Run(std::function<void()> work);
    /// Handles what is pending, while the clock stands still.
    void Pump();
    void Advance(int milliseconds);
    void EndWaits() { windowSystem.EndWaits(); }

    /// The shown window in front of all others; throws when there is none.
    RNativeWindow& TopWindow();
    int CountShownWindows();
    RBitmap Picture(RNativeWindow& window);
    /// Makes the folders on the way.
    void SavePicture(RNativeWindow& window, const std::string& path);

    /// Keys that stay down during the following gestures, as `RModifier` bits.
    void Hold(uint8_t keys);

    // Points are in the window. Presses first wait out the pause that follows a hidden window.
    void MoveTo(RNativeWindow& window, RPoint point);
    /// From where the pointer is, which the editor may have changed.
    void MoveBy(RPoint distance);
    void Press(RNativeWindow& window, RPoint point, uint8_t button = RModifier::LeftButton);
    void Release(uint8_t button = RModifier::LeftButton);
    void Click(RNativeWindow& window, RPoint point, uint8_t button = RModifier::LeftButton);
    void DoubleClick(RNativeWindow& window, RPoint point, uint8_t button = RModifier::LeftButton);
    void Drag(RNativeWindow& window, RPoint from, RPoint to, uint8_t button = RModifier::LeftButton);
    /// Positive notches turn away from the user.
    void Wheel(RNativeWindow& window, RPoint point, int notches);
    void MoveOutside();
    /// On another program, which gets the focus.
    void ClickOutside();
    void DropFiles(RNativeWindow& window, RPoint point, const std::vector<std::string>& paths);
    void CloseFromDesktop(RNativeWindow& window);

    // Keys go to the active window, or else to the one in front.
    /// Down, its character if it has one, and up.
    void PressKey(uint32_t key, uint8_t modifiers = 0);
    void Type(const RString& text);

    TempHome home;
    RWindowSystem windowSystem{std::make_unique<RBitmapDisplay>()};
    RBitmapDisplay& display = static_cast<RBitmapDisplay&>(windowSystem.GetDisplay());

private:
    void Send(platform::DisplayEvent event);
    void SendButton(platform::DisplayEvent::Kind kind, uint8_t button);
    void SendKey(uint32_t key, uint8_t modifiers, const RString& text);
    void WaitForButtons();

    RWindowSystem::Scope current{&windowSystem};
    platform::WindowId hovered = 0;
};
