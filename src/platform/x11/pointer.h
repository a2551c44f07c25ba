#pragma once
#include <deque>

#include "platform/display.h"
#include "platform/x11/connection.h"

namespace platform::x11 {

/// Follows the mouse: which press is a double click, and where events lie that a warp has overtaken.
class Pointer {
public:
    explicit Pointer(Connection& connection) : connection(connection) {}

    /// For presses, releases and moves, which share one form. Nothing for a move that goes nowhere, and for
    /// buttons without a meaning.
    std::optional<DisplayEvent> Translate(const xcb_generic_event_t& raw);
    /// Whether the last press came soon after another one at its place, in whichever window.
    bool HasClickedOn() const { return hasClickedOn; }
    PointerState Query() const;
    bool Warp(Point screen);
    /// The caller frees it; none when the server cannot show such cursors.
    xcb_cursor_t CreateCursor(const CursorImage& image) const;

private:
    struct PendingWarp {
        uint32_t request;
        Point target;
    };
    struct Press {
        xcb_window_t window = XCB_NONE;
        uint8_t button = 0;
        xcb_timestamp_t time = 0;
        Point screen;
        bool isDoubleClick = false;
    };

    Point Follow(Point reported, uint32_t request);
    bool IsDoubleClick(const Press& press);

    Connection& connection;
    std::deque<PendingWarp> warps;  // that no event has seen yet
    Point lastReported, believed;
    Press lastPress;
    bool hasClickedOn = false;
};

}  // namespace platform::x11
