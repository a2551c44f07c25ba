#pragma once
#include <deque>

#include "platform/clock.h"
#include "platform/x11/keyboard.h"
#include "platform/x11/pointer.h"
#include "platform/x11/transfers.h"

namespace platform::x11 {

/// With eight bits a colour, red in the third byte.
struct Visual {
    xcb_visualid_t id;
    uint8_t depth;
};

/// The desktop of an X server and its window manager.
class X11Display final : public Display {
public:
    X11Display(std::unique_ptr<Connection> opened, Visual visual);

    const char* GetName() const override { return "X11"; }
    uint64_t Milliseconds() const override { return platform::Milliseconds(); }
    int GetDescriptor() const override { return xcb_get_file_descriptor(connection); }
    bool IsLost() const override { return connection.IsBroken(); }

    // x11_windows.cpp
    Box GetWorkArea(std::optional<Point> near) override;
    WindowId OpenWindow(const WindowSetup& setup) override;
    void CloseWindow(WindowId window) override;
    void Place(WindowId window, const Placement& placement) override;
    void ResizeHostWindows(WindowId embedded, Point size) override;
    Point GetScreenOrigin(WindowId window) override;
    void SetTitle(WindowId window, const std::string& title) override;
    void SetShape(WindowId window, std::span<const Box> parts) override;
    void SetMinimized(WindowId window, bool minimized) override;
    bool IsMinimized(WindowId window) override;
    void SetAcceptsFiles(WindowId window, bool accepts) override;
    void PutPixels(WindowId window, const void* picture, int pictureWidth, const Box& area) override;
    void InvertFrame(const Box& frame, int thickness) override;
    void SetCursor(const std::shared_ptr<const CursorImage>& image) override;
    std::string GetTitleUnderPointer() override;

    // x11_focus.cpp
    void Focus(WindowId window) override;
    void ReturnFocus() override;
    void PassKeyToHost(WindowId embedded) override;
    void ReleasePointer() override;

    // x11_events.cpp
    std::optional<DisplayEvent> NextEvent() override;
    PointerState QueryPointer() override { return pointer.Query(); }
    bool WarpPointer(Point screen) override { return pointer.Warp(screen); }
    bool WriteClipboard(const std::string& format, std::string bytes) override;
    void RequestClipboard(const std::string& format) override;
    bool PollClipboard(std::optional<std::string>& answer) override;

private:
    struct Window {
        WindowSetup::Role role;
        xcb_window_t parent, owner;
        Box box;
        bool mapped = false, acceptsFiles = false;
        xcb_window_t focusBefore = XCB_NONE;  ///< whom it took the focus from
        uint64_t checkPlaceAt = 0;
        uint64_t keepsFocusUntil = 0;
        Point movedFrom;
        uint64_t checkMoveAt = 0;
    };
    /// The window manager answers in several steps; only where things come to rest matters.
    static constexpr int kSettleTime = 50;
    static constexpr int kWindowManagerDelay = 700;  // at most, on a busy machine
    /// Some desktops give the focus to nobody until a closed window has faded out.
    static constexpr int kFadeTime = 2000;
    /// Longer than it takes to move a window.
    static constexpr int kMoveDelay = 150;

    Window* Find(WindowId window);
    void DescribeToWindowManager(xcb_window_t window, const WindowSetup& setup);
    void SetSizeHints(xcb_window_t window, const Placement& placement);
    void ShowOwningPopup(const Window& dialog, bool show);
    xcb_window_t FindManagedOwner(xcb_window_t owner);
    xcb_window_t WatchHost();

    xcb_window_t FindFocusHolder(xcb_window_t window);
    xcb_window_t QueryFocus();
    void SetInputFocus(xcb_window_t window);
    void GiveFocusBack(xcb_window_t window);
    std::optional<DisplayEvent> CheckFocus();
    void BorrowCancelKeys(xcb_window_t window);
    void ReturnCancelKeys();

    void Receive();
    bool IsOvertaken(const xcb_generic_event_t& event) const;
    std::optional<DisplayEvent> Translate(const xcb_generic_event_t& raw);
    std::optional<DisplayEvent> TranslateMouse(const xcb_generic_event_t& raw);
    DisplayEvent TranslateKey(const xcb_generic_event_t& raw);
    std::optional<DisplayEvent> CheckPlaces();
    bool CheckMove(xcb_window_t id, Window& window);
    void AskToMove(xcb_window_t window, uint32_t direction);

    std::unique_ptr<Connection> ownedConnection;
    Connection& connection = *ownedConnection;
    Keyboard keyboard{connection};
    Pointer pointer{connection};
    Paste paste{connection};
    FileDrop fileDrop{connection};
    Visual visual;
    xcb_colormap_t colormap;
    xcb_gcontext_t drawing = XCB_NONE;

    std::map<xcb_window_t, Window> windows;
    std::deque<RawEvent> received;
    xcb_window_t hostTop = XCB_NONE;
    xcb_window_t focused = XCB_NONE;  // the one of ours that has the keys, or is about to get them
    xcb_window_t grabbing = XCB_NONE;
    xcb_window_t keyLender = XCB_NONE, keyBorrower = XCB_NONE;
    uint64_t checkFocusAt = 0;
    xcb_window_t clicked = XCB_NONE;
    uint64_t clickedAt = 0;
    xcb_window_t openedSinceClick = XCB_NONE;  // a free one; of several quick clicks the first counts
    /// Who moves a window under the mouse. A drag has to show it, anew each time the editor opens.
    enum class Mover { Unknown, Editor, Desktop } mover = Mover::Unknown;
    xcb_window_t handedOver = XCB_NONE;  // to the desktop, since the last press
    xcb_key_press_event_t lastKey{};
    std::shared_ptr<const CursorImage> cursorImage;
    xcb_cursor_t cursor = XCB_NONE;
};

}  // namespace platform::x11
