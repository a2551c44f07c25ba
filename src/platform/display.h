#pragma once
#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <vector>

namespace platform {

/// 0 is no window.
using WindowId = uintptr_t;

struct Point {
    int x = 0, y = 0;
    friend bool operator==(const Point&, const Point&) = default;
};
struct Box {
    int x = 0, y = 0, width = 0, height = 0;
};

struct CursorImage {
    int width = 0, height = 0;
    Point hotspot;
    std::vector<uint32_t> pixels;  ///< alpha in the highest byte, then red, green, blue, multiplied by it
};

/// Where a window lies, and how far the user may size it through the desktop.
struct Placement {
    Box box;
    Point minimalSize, maximalSize;
};

struct WindowSetup {
    enum Role {
        Free,      ///< managed by the desktop, without its frame
        Popup,     ///< unknown to the desktop; holds the pointer while it has the focus
        Child,     ///< inside another of ours
        Embedded,  ///< inside the host's
    };
    Role role = Free;
    WindowId parent = 0;  ///< of the last two roles
    WindowId owner = 0;   ///< what the first two stay in front of
    Placement placement;
    std::string title;
    bool inTaskbar = false;
    bool framed = false;  ///< a free window gets the desktop's frame after all
};

struct PointerState {
    Point screen;
    uint8_t modifiers = 0;  ///< `RModifier`
};

struct DisplayEvent {
    enum Kind {
        ButtonDown,
        DoubleClick,
        ButtonUp,
        Motion,
        Wheel,
        KeyDown,
        KeyUp,
        Dropped,
        // The kinds above tell where the pointer is.
        PressedOutside,  ///< of all our windows, while a popup held the pointer
        PointerLeft,
        FocusMoved,  ///< to the window, or away from ours; never for what `Focus` and `ReturnFocus` did
        Exposed,
        Placed,
        DragTaken,  ///< the desktop goes on moving the window; the release may never come
        CloseAsked,
        HostHidden,
        Destroyed,  ///< with the host's window, or with the connection
    };
    Kind kind = Motion;
    WindowId window = 0;
    Point position;  ///< of the pointer in the window
    PointerState pointer;
    uint8_t button = 0;  ///< its `RModifier`
    int wheelDelta = 0;
    uint32_t key = 0;  ///< `RKey`
    std::string text;  ///< what the key types, in UTF-8
    Box box;
    std::vector<std::string> paths;
};

/// The name under which the clipboard holds plain text.
inline constexpr const char* kClipboardText = "UTF8_STRING";

/// One connection to a desktop. No operation fails: those on a window that has gone, and all on a lost
/// connection, do nothing.
class Display {
public:
    virtual ~Display() = default;

    virtual const char* GetName() const = 0;
    virtual uint64_t Milliseconds() const = 0;
    virtual int GetDescriptor() const = 0;
    virtual bool IsLost() const = 0;
    /// Never waits.
    virtual std::optional<DisplayEvent> NextEvent() = 0;
    virtual Box GetWorkArea(std::optional<Point> near) = 0;

    /// A window exists only while it is shown.
    virtual WindowId OpenWindow(const WindowSetup& setup) = 0;
    virtual void CloseWindow(WindowId window) = 0;
    virtual void Place(WindowId window, const Placement& placement) = 0;
    /// Makes the host's windows around an embedded one fit its new size.
    virtual void ResizeHostWindows(WindowId /*embedded*/, Point /*size*/) {}
    virtual Point GetScreenOrigin(WindowId window) = 0;
    virtual void SetTitle(WindowId window, const std::string& title) = 0;
    virtual void SetShape(WindowId window, std::span<const Box> parts) = 0;
    virtual void SetMinimized(WindowId window, bool minimized) = 0;
    virtual bool IsMinimized(WindowId window) = 0;
    virtual void SetAcceptsFiles(WindowId window, bool accepts) = 0;
    /// Shows an area of a picture of the window's size, whose pixels are blue, green, red and a spare byte.
    virtual void PutPixels(WindowId window, const void* picture, int pictureWidth, const Box& area) = 0;
    virtual void InvertFrame(const Box& frame, int thickness) = 0;

    /// Brings the window to the front and has the keys sent to it.
    virtual void Focus(WindowId window) = 0;
    /// Leaves the keys to whoever had them before an embedded window took them.
    virtual void ReturnFocus() = 0;
    /// Hands the last key that was pressed on to the host.
    virtual void PassKeyToHost(WindowId embedded) = 0;

    virtual PointerState QueryPointer() = 0;
    /// False when the desktop does not allow it.
    virtual bool WarpPointer(Point screen) = 0;
    /// Ends a popup's hold on the pointer.
    virtual void ReleasePointer() = 0;
    /// Null is the desktop's arrow.
    virtual void SetCursor(const std::shared_ptr<const CursorImage>& image) = 0;
    virtual std::string GetTitleUnderPointer() = 0;

    virtual bool WriteClipboard(const std::string& format, std::string bytes) = 0;
    virtual void RequestClipboard(const std::string& format) = 0;
    /// True when the answer to the last request is there; it is empty when the owner has no such format.
    virtual bool PollClipboard(std::optional<std::string>& answer) = 0;
};

/// The user's desktop; null when there is none.
std::unique_ptr<Display> OpenDisplay();

}  // namespace platform
