/*
 * Turns X motion and button events into display events, moves the pointer and makes cursors. Warp
 * notes its target and request number; Follow uses them to tell events from before and after the
 * warp, so that the believed position runs on without a jump. Translate passes each event through
 * Follow, then drops motions that lead nowhere, makes wheel events of the wheel's buttons and has
 * IsDoubleClick judge the other presses. Events must come in the order in which the server sent
 * them.
 */
#include "platform/x11/pointer.h"

#include <xcb/render.h>

#include <utility>

#include "platform/keys.h"
#include "platform/x11/keyboard.h"

namespace platform::x11 {

namespace {

constexpr xcb_timestamp_t kDoubleClickTime = 400;
constexpr int kDoubleClickDistance = 4;
constexpr int kWheelNotch = 120;
constexpr int kLargestCursor = 250;

// These are X's button numbers; a wheel notch arrives as a press and a release of button 4 or 5.
enum Button { Left = 1, Middle, Right, WheelAway, WheelTowards };

// Each axis counts alone: (14, 6) is still near (10, 10), while (15, 10) is apart from it.
bool IsApart(Point a, Point b) {
    return std::abs(a.x - b.x) > kDoubleClickDistance || std::abs(a.y - b.y) > kDoubleClickDistance;
}

xcb_render_pictformat_t FindAlphaFormat(const Connection& connection) {
    if (!connection.Has(xcb_render_id)) return XCB_NONE;
    const auto reply =
        connection.Await(xcb_render_query_pict_formats_reply, xcb_render_query_pict_formats(connection));
    if (!reply) return XCB_NONE;
    // Looks for pixels with alpha in the top byte and red at bit 16, the form in which
    // CreateCursor sends its image.
    for (const auto& format :
         std::span(xcb_render_query_pict_formats_formats(reply.get()), reply->num_formats))
        if (format.depth == 32 && format.direct.alpha_shift == 24 && format.direct.alpha_mask == 0xFF &&
            format.direct.red_shift == 16)
            return format.id;
    return XCB_NONE;
}

}  // namespace

/// An event from before a warp counts by how far it lies from the one before it. Taken at its word, it would
/// add the whole way since the last warp once more.
Point Pointer::Follow(Point reported, uint32_t request) {
    // An event carries the number of the last request that the server had handled, so one at or
    // past a warp's number comes after that warp. The signed difference holds when numbers wrap: 2
    // - 0xFFFFFFFE is 4.
    for (; !warps.empty() && static_cast<int32_t>(request - warps.front().request) >= 0; warps.pop_front())
        lastReported = warps.front().target;
    const Point from = std::exchange(lastReported, reported);
    if (warps.empty()) return reported;
    // After a report of (100, 100) and a warp to (500, 500), a late event at (103, 100) gives
    // (503, 500).
    return {believed.x + reported.x - from.x, believed.y + reported.y - from.y};
}

bool Pointer::IsDoubleClick(const Press& press) {
    const Press first = std::exchange(lastPress, press);
    // This ignores the window and holds for a third click too. A double click also needs the same
    // window and a first press that was none itself: presses 200 ms apart give single, double,
    // single, double.
    hasClickedOn = first.button == press.button && press.time - first.time <= kDoubleClickTime &&
                   !IsApart(press.screen, first.screen);
    lastPress.isDoubleClick = hasClickedOn && first.window == press.window && !first.isDoubleClick;
    return lastPress.isDoubleClick;
}

std::optional<DisplayEvent> Pointer::Translate(const xcb_generic_event_t& raw) {
    // Motion, press and release share one layout, so one type reads them all. The full request
    // number is taken from the raw event, since this type has only its low 16 bits.
    const auto mouse = EventAs<xcb_button_press_event_t>(raw);
    const Point screen = Follow({mouse.root_x, mouse.root_y}, raw.full_sequence);
    // Warp has already set believed to its target, so the motion that the server reports for the
    // warp itself counts as no move.
    const bool moved = std::exchange(believed, screen) != screen;
    DisplayEvent event{DisplayEvent::Motion,
                       mouse.event,
                       {mouse.event_x + screen.x - mouse.root_x, mouse.event_y + screen.y - mouse.root_y},
                       {screen, ToModifiers(mouse.state)}};
    if (GetType(raw) == XCB_MOTION_NOTIFY) return moved ? std::optional(event) : std::nullopt;

    const bool down = GetType(raw) == XCB_BUTTON_PRESS;
    if (down && (mouse.detail == WheelAway || mouse.detail == WheelTowards)) {
        event.kind = DisplayEvent::Wheel;
        event.wheelDelta = mouse.detail == WheelAway ? kWheelNotch : -kWheelNotch;
        return event;
    }
    // Drops the wheel's releases and the buttons above 5.
    if (mouse.detail < Left || mouse.detail > Right) return {};
    constexpr uint8_t kButtons[] = {RModifier::LeftButton, RModifier::MiddleButton, RModifier::RightButton};
    event.button = kButtons[mouse.detail - Left];
    // The state is that before the event.
    uint8_t& held = event.pointer.modifiers;
    held = down ? held | event.button : held & ~event.button;
    event.kind = !down                                                            ? DisplayEvent::ButtonUp
                 : IsDoubleClick({mouse.event, mouse.detail, mouse.time, screen}) ? DisplayEvent::DoubleClick
                                                                                  : DisplayEvent::ButtonDown;
    return event;
}

PointerState Pointer::Query() const {
    const auto reply =
        connection.Await(xcb_query_pointer_reply, xcb_query_pointer(connection, connection.Root()));
    return reply ? PointerState{{reply->root_x, reply->root_y}, ToModifiers(reply->mask)} : PointerState{};
}

bool Pointer::Warp(Point screen) {
    // The places before and after are compared because a warp can go without effect and without an
    // error. It failed if the pointer is not at the target and has not left its old place.
    const auto before = xcb_query_pointer(connection, connection.Root());
    const uint32_t request =
        xcb_warp_pointer(connection, XCB_NONE, connection.Root(), 0, 0, 0, 0, screen.x, screen.y).sequence;
    const Point now = Query().screen;
    const auto earlier = connection.Await(xcb_query_pointer_reply, before);
    if (!earlier || (now != screen && now == Point{earlier->root_x, earlier->root_y})) return false;
    warps.push_back({request, screen});
    believed = screen;
    // Two drags of a knob begin at the same place, and are no double click.
    if (IsApart(lastReported, screen)) lastPress = {};
    return true;
}

xcb_cursor_t Pointer::CreateCursor(const CursorImage& image) const {
    const xcb_render_pictformat_t format = FindAlphaFormat(connection);
    // The pixels travel in one request, at the largest size 250 * 250 * 4 = 250,000 bytes; a
    // higher limit has to mind the server's longest request.
    if (format == XCB_NONE || image.width > kLargestCursor || image.height > kLargestCursor) return XCB_NONE;
    const uint32_t pixmap = xcb_generate_id(connection), context = xcb_generate_id(connection),
                   picture = xcb_generate_id(connection), cursor = xcb_generate_id(connection);
    xcb_create_pixmap(connection, 32, pixmap, connection.Root(), image.width, image.height);
    xcb_create_gc(connection, context, pixmap, 0, nullptr);
    xcb_put_image(connection, XCB_IMAGE_FORMAT_Z_PIXMAP, pixmap, context, image.width, image.height, 0, 0, 0,
                  32, image.pixels.size() * sizeof(uint32_t),
                  reinterpret_cast<const uint8_t*>(image.pixels.data()));
    xcb_render_create_picture(connection, picture, pixmap, format, 0, nullptr);
    xcb_render_create_cursor(connection, cursor, picture, image.hotspot.x, image.hotspot.y);
    // The server keeps what the cursor needs, so its sources can go at once; the cursor itself is
    // left to the caller to free.
    xcb_render_free_picture(connection, picture);
    xcb_free_gc(connection, context);
    xcb_free_pixmap(connection, pixmap);
    return cursor;
}

}  // namespace platform::x11
