/*
 * Stands in for a real display by recording what it is told and replaying what it is given. The
 * public members are the controls: fill `events`, `now` or `pointer` beforehand and look at
 * `windows`, `focus` or `cursor` afterwards. Requests with no effect on this data, such as pixels
 * and shapes, are dropped.
 */
#pragma once
#include <deque>
#include <map>

#include "platform/display.h"

/// A desktop that exists only in memory, for pictures of windows and for tests: it shows nothing, its events
/// are invented, and its clock stands still unless it is set.
class RBitmapDisplay : public platform::Display {
public:
    using WindowId = platform::WindowId;
    using Point = platform::Point;
    using Box = platform::Box;

    // The setup is kept up to date: Place and SetTitle write into it.
    struct Window {
        platform::WindowSetup setup;
        bool minimized = false;
    };

    // Taken from the front by NextEvent; the display adds none itself, not even when the pointer
    // is warped.
    std::deque<platform::DisplayEvent> events;
    // In milliseconds. Waiting for time to pass needs someone to raise it.
    uint64_t now = 1000;
    Box workArea{0, 0, 1920, 1080};
    Point hostOrigin{100, 100};  ///< of every window of the host
    platform::PointerState pointer;
    // When false, WarpPointer fails and leaves the pointer where it is.
    bool allowsWarps = true;
    std::string titleUnderPointer;

    std::map<WindowId, Window> windows;
    // 0 while no window has the focus. Closing the focused window resets it, but Focus does not
    // check that the window exists.
    WindowId focus = 0;
    int keysPassedToHost = 0;
    std::shared_ptr<const platform::CursorImage> cursor;
    std::string clipboardFormat, clipboard;

    const char* GetName() const override { return "Bitmap"; }
    uint64_t Milliseconds() const override { return now; }
    int GetDescriptor() const override { return -1; }
    bool IsLost() const override { return false; }
    std::optional<platform::DisplayEvent> NextEvent() override;
    // One work area serves all points.
    Box GetWorkArea(std::optional<Point>) override { return workArea; }

    WindowId OpenWindow(const platform::WindowSetup& setup) override;
    void CloseWindow(WindowId window) override;
    void Place(WindowId window, const platform::Placement& placement) override;
    Point GetScreenOrigin(WindowId window) override;
    void SetTitle(WindowId window, const std::string& title) override {
        windows.at(window).setup.title = title;
    }
    void SetShape(WindowId, std::span<const Box>) override {}
    void SetMinimized(WindowId window, bool minimized) override { windows.at(window).minimized = minimized; }
    bool IsMinimized(WindowId window) override { return windows.at(window).minimized; }
    void SetAcceptsFiles(WindowId, bool) override {}
    void PutPixels(WindowId, const void*, int, const Box&) override {}
    void InvertFrame(const Box&, int) override {}

    void Focus(WindowId window) override { focus = window; }
    void ReturnFocus() override { focus = 0; }
    void PassKeyToHost(WindowId) override { keysPassedToHost++; }

    platform::PointerState QueryPointer() override { return pointer; }
    bool WarpPointer(Point screen) override;
    void ReleasePointer() override {}
    void SetCursor(const std::shared_ptr<const platform::CursorImage>& image) override { cursor = image; }
    std::string GetTitleUnderPointer() override { return titleUnderPointer; }

    bool WriteClipboard(const std::string& format, std::string bytes) override;
    // Only notes the format; the comparison with the clipboard happens in PollClipboard, so a
    // later write can still answer the request.
    void RequestClipboard(const std::string& format) override { requestedFormat = format; }
    bool PollClipboard(std::optional<std::string>& answer) override;

private:
    WindowId lastId = 0;
    std::string requestedFormat;
};
