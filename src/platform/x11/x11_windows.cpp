/*
 * Opens, places, describes and closes windows over one X connection, and sets their titles,
 * shapes, cursors and pixels. OpenDisplay picks a visual first; the X11Display constructor makes
 * the colormap and graphics context from it that OpenWindow and PutPixels depend on. OpenWindow
 * enters a window into `windows` once the server has accepted it, gives a top-level window its
 * properties, and maps it last. Later calls such as Place and CloseWindow look the record up there
 * and do nothing for an unknown id. Requests are queued, so methods that must show an effect at
 * once end with a flush.
 */
#include <xcb/randr.h>
#include <xcb/shape.h>

#include <algorithm>
#include <climits>

#include "platform/keys.h"
#include "platform/x11/x11_display.h"

namespace platform::x11 {

namespace {

// Bytes of a pixel at both depths that FindVisual accepts; at depth 24 the fourth byte is spare.
constexpr size_t kPixelSize = 4;
/// Larger requests are slow, and one that is too large costs the connection.
constexpr size_t kStripSize = 250000;
// The iconic state of the ICCCM: sent with WM_CHANGE_STATE to minimize, and found in the first
// word of WM_STATE afterwards.
constexpr uint32_t kIconic = 3;

constexpr uint32_t kEvents =
    XCB_EVENT_MASK_KEY_PRESS | XCB_EVENT_MASK_KEY_RELEASE | XCB_EVENT_MASK_BUTTON_PRESS |
    XCB_EVENT_MASK_BUTTON_RELEASE | XCB_EVENT_MASK_POINTER_MOTION | XCB_EVENT_MASK_LEAVE_WINDOW |
    XCB_EVENT_MASK_EXPOSURE | XCB_EVENT_MASK_STRUCTURE_NOTIFY | XCB_EVENT_MASK_FOCUS_CHANGE;

// X refuses a window of width or height 0, and its lengths have 16 bits: 0 becomes 1, and 40000
// becomes 32767.
uint32_t ToLength(int length) {
    return std::clamp(length, 1, SHRT_MAX);
}

// Lengths are clamped, but positions are merely narrowed to 16 bits, so callers have to keep them
// between -32768 and 32767. An empty box comes out as one pixel.
xcb_rectangle_t ToRectangle(const Box& box) {
    return {int16_t(box.x), int16_t(box.y), uint16_t(ToLength(box.width)), uint16_t(ToLength(box.height))};
}

/// Screens of other depths than 24 have only the one with an alpha channel.
std::optional<Visual> FindVisual(const xcb_screen_t& screen) {
    // Depth 24 is searched for through the whole list before 32 gets its turn, whatever the order
    // in which the server lists its depths.
    for (const uint8_t wanted : {24, 32})
        for (auto depth = xcb_screen_allowed_depths_iterator(&screen); depth.rem; xcb_depth_next(&depth)) {
            if (depth.data->depth != wanted) continue;
            // PutPixels copies colours without converting them, so a visual counts only if red
            // lies in bits 16 to 23.
            for (const auto& visual : std::span(xcb_depth_visuals(depth.data), depth.data->visuals_len))
                if (visual._class == XCB_VISUAL_CLASS_TRUE_COLOR && visual.red_mask == 0xFF0000)
                    return Visual{visual.visual_id, wanted};
        }
    return {};
}

// Horizontal and vertical distance added up, 0 for a point inside. The last pixel still belongs to
// the box: with x 0 and width 1920, a point at 1930 is 1930 - 1919 = 11 away.
int GetDistance(const Box& box, Point point) {
    return std::max({box.x - point.x, point.x - (box.x + box.width - 1), 0}) +
           std::max({box.y - point.y, point.y - (box.y + box.height - 1), 0});
}

// Gives the monitor closest to the point, or the primary one without a point. The whole screen
// serves as the answer when RandR is absent, fails or lists no monitor.
Box FindMonitor(const Connection& connection, std::optional<Point> near) {
    Box best{0, 0, connection.Screen().width_in_pixels, connection.Screen().height_in_pixels};
    if (!connection.Has(xcb_randr_id)) return best;
    const auto reply = connection.Await(xcb_randr_get_monitors_reply,
                                        xcb_randr_get_monitors(connection, connection.Root(), true));
    if (!reply) return best;
    int least = INT_MAX;
    for (auto each = xcb_randr_get_monitors_monitors_iterator(reply.get()); each.rem;
         xcb_randr_monitor_info_next(&each)) {
        const Box monitor{each.data->x, each.data->y, each.data->width, each.data->height};
        // Without a point the primary monitor counts as 0 and the others as 1, so the first in the
        // list wins if none is primary.
        const int distance = near ? GetDistance(monitor, *near) : !each.data->primary;
        // Equal distances keep the earlier monitor.
        if (distance >= least) continue;
        least = distance;
        best = monitor;
    }
    return best;
}

}  // namespace

X11Display::X11Display(std::unique_ptr<Connection> opened, Visual visual)
    : ownedConnection(std::move(opened)), visual(visual), colormap(xcb_generate_id(connection)) {
    // The chosen visual may differ from that of the root window, and X demands a colormap made for
    // the same visual as the window.
    xcb_create_colormap(connection, XCB_COLORMAP_ALLOC_NONE, colormap, connection.Root(), visual.id);
    // A graphics context works only with drawables of the depth it was created for. The root may
    // have another depth than our windows, so a pixmap of one pixel stands for them; the context
    // does not need it afterwards.
    const xcb_pixmap_t sample = xcb_generate_id(connection);
    xcb_create_pixmap(connection, visual.depth, sample, connection.Root(), 1, 1);
    xcb_create_gc(connection, drawing = xcb_generate_id(connection), sample, 0, nullptr);
    xcb_free_pixmap(connection, sample);
}

// Null for a window that was not opened here or is closed already. The pointer leads into
// `windows` and must not be used after its entry is erased.
X11Display::Window* X11Display::Find(WindowId window) {
    const auto found = windows.find(window);
    return found == windows.end() ? nullptr : &found->second;
}

// Cuts the monitor down to the desktop's work area, which spans all monitors. With a work area of
// 3840 by 1050 at 0, 30, a monitor of 1920 by 1080 at 1920, 0 yields 1920 by 1050 at 1920, 30.
Box X11Display::GetWorkArea(std::optional<Point> near) {
    const Box monitor = FindMonitor(connection, near);
    const std::vector<uint32_t> free = connection.GetProperty(connection.Root(), "_NET_WORKAREA").Words();
    // The property holds four numbers for each desktop, of which the first desktop's are taken;
    // without them the monitor counts as free.
    if (free.size() < 4) return monitor;
    const int left = std::max<int>(monitor.x, free[0]), top = std::max<int>(monitor.y, free[1]);
    const int right = std::min<int>(monitor.x + monitor.width, free[0] + free[2]);
    const int bottom = std::min<int>(monitor.y + monitor.height, free[1] + free[3]);
    // A work area that does not touch this monitor would give a negative size, so the whole
    // monitor is used then.
    return left < right && top < bottom ? Box{left, top, right - left, bottom - top} : monitor;
}

// Returns 0 when the server refuses the window or the connection is lost; nothing has been
// recorded by then.
WindowId X11Display::OpenWindow(const WindowSetup& setup) {
    const bool inside = setup.role == WindowSetup::Child || setup.role == WindowSetup::Embedded;
    const xcb_window_t window = xcb_generate_id(connection),
                       parent = inside ? setup.parent : connection.Root();
    const xcb_rectangle_t box = ToRectangle(setup.placement.box);
    // With a border pixel and a colormap of its own it fits into a parent of any depth.
    const uint32_t values[] = {
        0, XCB_GRAVITY_NORTH_WEST, setup.role == WindowSetup::Popup, kEvents, colormap, cursor};
    const auto request =
        xcb_create_window_checked(connection, visual.depth, window, parent, box.x, box.y, box.width,
                                  box.height, 0, XCB_WINDOW_CLASS_INPUT_OUTPUT, visual.id,
                                  XCB_CW_BORDER_PIXEL | XCB_CW_BIT_GRAVITY | XCB_CW_OVERRIDE_REDIRECT |
                                      XCB_CW_EVENT_MASK | XCB_CW_COLORMAP | XCB_CW_CURSOR,
                                  values);
    // The check waits for the server, so a bad parent shows up here and not as a stray error
    // later. It reports no error on a broken connection, hence the second test.
    if (Owned<xcb_generic_error_t>(xcb_request_check(connection, request)) || IsLost()) return 0;

    windows[window] = {setup.role, parent, static_cast<xcb_window_t>(setup.owner), setup.placement.box,
                       setup.role != WindowSetup::Free};
    if (!inside) DescribeToWindowManager(window, setup);
    if (setup.role == WindowSetup::Embedded) mover = Mover::Unknown;
    if (setup.role == WindowSetup::Free) openedSinceClick = window;
    ShowOwningPopup(windows[window], false);
    // Mapped after the properties are set, because window managers read them when a window asks to
    // be mapped.
    xcb_map_window(connection, window);
    SetTitle(window, setup.title);
    return window;
}

/// The window manager puts nothing in front of a popup, so a popup has to make way for its own dialog. Not
/// every desktop lets it go behind.
void X11Display::ShowOwningPopup(const Window& dialog, bool show) {
    const Window* owner = Find(dialog.owner);
    if (dialog.role != WindowSetup::Free || !owner || owner->role != WindowSetup::Popup) return;
    // Unmapping keeps the popup and its record, so that CloseWindow can bring it back when the
    // dialog goes.
    if (!show) return void(xcb_unmap_window(connection, dialog.owner));
    constexpr uint32_t kAbove = XCB_STACK_MODE_ABOVE;
    xcb_configure_window(connection, dialog.owner, XCB_CONFIG_WINDOW_STACK_MODE, &kAbove);
    xcb_map_window(connection, dialog.owner);
}

void X11Display::DescribeToWindowManager(xcb_window_t window, const WindowSetup& setup) {
    // Called even where an owner of our own is found below, since it also renews `hostTop` and the
    // events asked of it.
    const xcb_window_t host = WatchHost();
    xcb_window_t owner = FindManagedOwner(setup.owner);
    if (owner == XCB_NONE) owner = host;
    if (owner != XCB_NONE) connection.SetWords(window, "WM_TRANSIENT_FOR", XCB_ATOM_WINDOW, {owner});

    const char* type = setup.role == WindowSetup::Popup ? "_NET_WM_WINDOW_TYPE_POPUP_MENU"
                       : owner != XCB_NONE              ? "_NET_WM_WINDOW_TYPE_DIALOG"
                                                        : "_NET_WM_WINDOW_TYPE_NORMAL";
    connection.SetWords(window, "_NET_WM_WINDOW_TYPE", XCB_ATOM_ATOM, {connection.Atom(type)});
    // A popup is opened with override-redirect, so the window manager does not manage it and the
    // hints below would have no reader.
    if (setup.role == WindowSetup::Popup) return;

    // A modal owner keeps all that is not modal behind it; but a modal window takes the focus from the whole
    // host.
    const xcb_atom_t modal = connection.Atom("_NET_WM_STATE_MODAL");
    std::vector<uint32_t> states;
    if (owner != XCB_NONE &&
        std::ranges::count(connection.GetProperty(owner, "_NET_WM_STATE").Words(), modal))
        states.push_back(modal);
    if (!setup.inTaskbar) states.push_back(connection.Atom("_NET_WM_STATE_SKIP_TASKBAR"));
    // Written directly because the window is not mapped yet; afterwards the state belongs to the
    // window manager and is changed by asking it.
    connection.SetWords(window, "_NET_WM_STATE", XCB_ATOM_ATOM, states);

    constexpr uint32_t kDecorationsGiven = 2, kInputGiven = 1;
    // The first word tells which of the others count: here the third, the decorations, where 1
    // asks for a frame and 0 for none.
    connection.SetWords(window, "_MOTIF_WM_HINTS", connection.Atom("_MOTIF_WM_HINTS"),
                        {kDecorationsGiven, 0, setup.framed, 0, 0});
    // Only the input field is marked as given; it asks the window manager to hand the keyboard
    // focus to this window.
    connection.SetWords(window, "WM_HINTS", XCB_ATOM_WM_HINTS, {kInputGiven, true, 0, 0, 0, 0, 0, 0, 0});
    // With this protocol the close button sends a message; without it the window manager may cut
    // the whole connection.
    connection.SetWords(window, "WM_PROTOCOLS", XCB_ATOM_ATOM, {connection.Atom("WM_DELETE_WINDOW")});
    constexpr char kClass[] = "RWindow\0RWindow";
    // The property is two strings, instance and class, each with its closing null. `sizeof` counts
    // the last null as well: 7 + 1 + 7 + 1 = 16 bytes.
    connection.SetBytes(window, XCB_ATOM_WM_CLASS, XCB_ATOM_STRING, {kClass, sizeof kClass});
    SetSizeHints(window, setup.placement);
}

void X11Display::SetSizeHints(xcb_window_t window, const Placement& placement) {
    // Positions of the words within the 18 of WM_SIZE_HINTS. Words 9 to 16 hold increments, aspect
    // ratios and base size; they stay 0, and no flag declares them given.
    enum Field {
        Given = 0,
        Left,
        Top,
        Width,
        Height,
        MinimalWidth,
        MinimalHeight,
        MaximalWidth,
        MaximalHeight,
        Gravity = 17,
        Count
    };
    enum : uint32_t { UserPosition = 1, UserSize = 2, Minimum = 16, Maximum = 32, HasGravity = 512 };
    std::vector<uint32_t> hints(Count);
    hints[Given] = UserPosition | UserSize | Minimum | Maximum | HasGravity;
    hints[Left] = placement.box.x;
    hints[Top] = placement.box.y;
    hints[Width] = ToLength(placement.box.width);
    hints[Height] = ToLength(placement.box.height);
    hints[MinimalWidth] = ToLength(placement.minimalSize.x);
    hints[MinimalHeight] = ToLength(placement.minimalSize.y);
    // A maximal size of 0 turns into 1 here and does not mean unlimited; lengths from 32767 up are
    // the widest limit.
    hints[MaximalWidth] = ToLength(placement.maximalSize.x);
    hints[MaximalHeight] = ToLength(placement.maximalSize.y);
    hints[Gravity] = XCB_GRAVITY_STATIC;  // a position means the window, not a frame around it
    connection.SetWords(window, "WM_NORMAL_HINTS", XCB_ATOM_WM_SIZE_HINTS, hints);
}

/// The window manager ignores an owner that it does not know.
xcb_window_t X11Display::FindManagedOwner(xcb_window_t owner) {
    // Takes no more steps than there are windows, so even owners that form a circle come to an
    // end.
    for (size_t steps = windows.size(); steps > 0; steps--) {
        const Window* known = Find(owner);
        // Above an embedded window come the host's own, which DescribeToWindowManager gets from
        // WatchHost instead.
        if (!known || known->role == WindowSetup::Embedded) break;
        if (known->role == WindowSetup::Free) return owner;
        // Climbs from a child to its parent and from a popup to its owner: a child within a popup
        // of a free window leads to that free window in two steps.
        owner = known->role == WindowSetup::Popup ? known->owner : known->parent;
    }
    return XCB_NONE;
}

/// Finds the host's window around the editor, and asks to be told when it is hidden. Hosts make and change
/// that window after the editor has opened, so it is looked up anew each time.
xcb_window_t X11Display::WatchHost() {
    hostTop = XCB_NONE;
    for (const auto& [id, window] : windows)
        if (window.role == WindowSetup::Embedded) hostTop = connection.FindTopWindow(id);
    const uint32_t events = XCB_EVENT_MASK_PROPERTY_CHANGE;
    // An event mask is kept for each client, so this leaves alone what the host has selected on
    // its own window. Minimizing shows up as a change of a property.
    if (hostTop != XCB_NONE) xcb_change_window_attributes(connection, hostTop, XCB_CW_EVENT_MASK, &events);
    return hostTop;
}

// Climbs from the parent of the embedded window to the top one, giving each the new size plus the
// frames passed so far. If the parent was 500 by 300 inside a window of 510 by 340, a new size of
// 600 by 400 makes them 600 by 400 and 610 by 440.
void X11Display::ResizeHostWindows(WindowId embedded, Point size) {
    constexpr int kLargestFrame = 80;  // what adds more holds other things as well, and is left alone
    const Window* known = Find(embedded);
    if (!known) return;
    const xcb_window_t top = connection.FindTopWindow(embedded);
    Point frame;
    for (xcb_window_t window = known->parent; frame.x <= kLargestFrame && frame.y <= kLargestFrame;) {
        const auto tree = connection.Await(xcb_query_tree_reply, xcb_query_tree(connection, window));
        // The root window has no parent, so the climb ends before resizing it.
        if (!tree || tree->parent == XCB_NONE) return;
        // Both sizes are fetched before the request below changes one of them; otherwise their
        // difference would not be the frame.
        const auto inner = connection.Await(xcb_get_geometry_reply, xcb_get_geometry(connection, window));
        const auto outer =
            connection.Await(xcb_get_geometry_reply, xcb_get_geometry(connection, tree->parent));
        const uint32_t lengths[] = {ToLength(size.x + frame.x), ToLength(size.y + frame.y)};
        xcb_configure_window(connection, window, XCB_CONFIG_WINDOW_WIDTH | XCB_CONFIG_WINDOW_HEIGHT, lengths);
        if (!inner || !outer || window == top) return;
        // Frames add up on the way; an outer window smaller than its content must not make the sum
        // negative.
        frame = {std::max(frame.x + outer->width - inner->width, 0),
                 std::max(frame.y + outer->height - inner->height, 0)};
        window = tree->parent;
    }
}

void X11Display::CloseWindow(WindowId window) {
    const Window* closing = Find(window);
    if (!closing) return;
    // The popup returns before the focus does, as X refuses the focus to a window that is not
    // viewable.
    ShowOwningPopup(*closing, true);
    GiveFocusBack(window);
    // Takes the window out of the chain of focus: if B would return it to A, and C to B, then
    // closing B makes C return it to A.
    for (auto& [id, other] : windows)
        if (other.focusBefore == window) other.focusBefore = closing->focusBefore;
    if (grabbing == window) grabbing = XCB_NONE;
    if (keyBorrower == window) ReturnCancelKeys();
    if (closing->role == WindowSetup::Embedded) hostTop = XCB_NONE;
    // `closing` points into this entry, so whatever needs the role, owner or earlier focus has to
    // come before.
    windows.erase(window);
    // Awaited, as the host may destroy the parent next.
    std::free(xcb_request_check(connection, xcb_destroy_window_checked(connection, window)));
}

// Moves and resizes through the server, except when a desktop that moves windows itself takes over
// a drag: then only the record changes.
void X11Display::Place(WindowId window, const Placement& placement) {
    Window* known = Find(window);
    if (!known) return;
    const bool moves = known->box.x != placement.box.x || known->box.y != placement.box.y;
    const bool resizes = known->box.width != placement.box.width || known->box.height != placement.box.height;
    // Handing over needs a free window that changes its position but not its size while the left
    // button is down.
    const bool handsOver = mover == Mover::Desktop && moves && !resizes && known->role == WindowSetup::Free &&
                           (pointer.Query().modifiers & RModifier::LeftButton);
    // While a check is pending, further moves leave it as it is, so `movedFrom` stays the origin
    // from before the first of them. It has to be asked for before the window is configured.
    if (moves && known->role == WindowSetup::Free && known->checkMoveAt == 0) {
        known->movedFrom = GetScreenOrigin(window);
        known->checkMoveAt = Milliseconds() + (handsOver ? 0 : kMoveDelay);
    }
    known->box = placement.box;
    if (handsOver) return;  // some desktops would answer by putting it back into the middle
    // Each new placement puts a pending check off, so it falls due only after the window has been
    // left alone for kSettleTime.
    if (known->checkPlaceAt != 0) known->checkPlaceAt = Milliseconds() + kSettleTime;
    // The limits go ahead of the new size, because a window manager may hold the size to the old
    // ones.
    if (known->role == WindowSetup::Free) SetSizeHints(window, placement);
    // Negative positions travel as two's complement, -10 as 0xFFFFFFF6, and the server reads them
    // back as signed.
    const uint32_t values[] = {uint32_t(known->box.x), uint32_t(known->box.y), ToLength(known->box.width),
                               ToLength(known->box.height)};
    xcb_configure_window(
        connection, window,
        XCB_CONFIG_WINDOW_X | XCB_CONFIG_WINDOW_Y | XCB_CONFIG_WINDOW_WIDTH | XCB_CONFIG_WINDOW_HEIGHT,
        values);
    connection.Flush();
}

// Asks the server where the window's corner lies on the root, whatever frames are around it. A
// failure gives 0, 0, which looks like a real origin.
Point X11Display::GetScreenOrigin(WindowId window) {
    const auto reply =
        connection.Await(xcb_translate_coordinates_reply,
                         xcb_translate_coordinates(connection, window, connection.Root(), 0, 0));
    return reply ? Point{reply->dst_x, reply->dst_y} : Point{};
}

void X11Display::SetTitle(WindowId window, const std::string& title) {
    // Window managers that do not know the newer property fall back on WM_NAME.
    for (const char* property : {"_NET_WM_NAME", "WM_NAME"})
        connection.SetBytes(window, connection.Atom(property), connection.Atom("UTF8_STRING"), title);
    connection.Flush();
}

void X11Display::SetShape(WindowId window, std::span<const Box> parts) {
    if (!connection.Has(xcb_shape_id)) return;
    std::vector<xcb_rectangle_t> rectangles;
    for (const Box& part : parts) rectangles.push_back(ToRectangle(part));
    constexpr size_t kAtOnce = kStripSize / sizeof(xcb_rectangle_t);
    // The first batch replaces the old shape and later ones add to it. A rectangle takes 8 bytes,
    // so 40000 of them go as 31250 and 8750. Without parts nothing is sent, and the shape stays.
    for (size_t done = 0; done < rectangles.size(); done += kAtOnce)
        xcb_shape_rectangles(connection, done == 0 ? XCB_SHAPE_SO_SET : XCB_SHAPE_SO_UNION,
                             XCB_SHAPE_SK_BOUNDING, XCB_CLIP_ORDERING_UNSORTED, window, 0, 0,
                             std::min(kAtOnce, rectangles.size() - done), &rectangles[done]);
    connection.Flush();
}

void X11Display::SetMinimized(WindowId window, bool minimized) {
    if (minimized) return connection.AskWindowManager(window, "WM_CHANGE_STATE", {kIconic});
    // Mapping a minimized window is how a client asks for it back.
    xcb_map_window(connection, window);
    connection.Flush();
}

bool X11Display::IsMinimized(WindowId window) {
    // The window manager writes this property; a window that lacks it counts as not minimized.
    const std::vector<uint32_t> state = connection.GetProperty(window, "WM_STATE").Words();
    return !state.empty() && state[0] == kIconic;
}

void X11Display::SetAcceptsFiles(WindowId window, bool accepts) {
    Window* known = Find(window);
    if (!known || known->acceptsFiles == accepts) return;
    // The assignment records the new value and passes it on in one go.
    fileDrop.Advertise(window, known->acceptsFiles = accepts);
    connection.Flush();
}

// Copies an area of the picture to the same place in the window. `pictureWidth` is the length of a
// picture row in pixels; nothing is clipped, so the area must lie within the picture.
void X11Display::PutPixels(WindowId window, const void* picture, int pictureWidth, const Box& area) {
    // Keeps the division below from a zero row size, and leaves room for at least one row: the
    // widest takes 131068 of the 250000 bytes.
    if (area.width < 1 || area.width > SHRT_MAX) return;
    const size_t rowSize = area.width * kPixelSize;
    const int rowsAtOnce = kStripSize / rowSize;
    std::vector<uint8_t> strip;
    // An area 1000 pixels wide has rows of 4000 bytes, so 62 fit at once, and 150 rows go as 62,
    // 62 and 26.
    for (int top = area.y; top < area.y + area.height; top += rowsAtOnce) {
        const int rows = std::min(rowsAtOnce, area.y + area.height - top);
        strip.clear();
        for (int y = top; y < top + rows; y++) {
            const auto* row =
                static_cast<const uint8_t*>(picture) + (size_t(y) * pictureWidth + area.x) * kPixelSize;
            strip.insert(strip.end(), row, row + rowSize);
        }
        // Where the window has an alpha channel, the spare byte is it.
        for (size_t alpha = kPixelSize - 1; alpha < strip.size(); alpha += kPixelSize) strip[alpha] = 0xFF;
        xcb_put_image(connection, XCB_IMAGE_FORMAT_Z_PIXMAP, window, drawing, area.width, rows, area.x, top,
                      0, visual.depth, strip.size(), strip.data());
    }
    connection.Flush();
}

// Draws on the root window across whatever is on the screen. Inverting twice restores the pixels,
// so a second call with the same frame removes the outline if nothing was redrawn in between.
void X11Display::InvertFrame(const Box& frame, int thickness) {
    const xcb_gcontext_t inverting = xcb_generate_id(connection);
    // The values must follow the order of the mask bits. Without the subwindow mode, windows on
    // the root would cut the outline off.
    const uint32_t values[] = {XCB_GX_INVERT, XCB_LINE_STYLE_ON_OFF_DASH,
                               XCB_SUBWINDOW_MODE_INCLUDE_INFERIORS, 1};
    xcb_create_gc(connection, inverting, connection.Root(),
                  XCB_GC_FUNCTION | XCB_GC_LINE_STYLE | XCB_GC_SUBWINDOW_MODE | XCB_GC_DASH_LIST, values);
    // Each ring lies one pixel further inside: for x 10 and width 100 the first reaches from 10 to
    // 109, the second from 11 to 108.
    for (int k = 0; k < thickness; k++) {
        // An outline is one pixel wider than its rectangle.
        const xcb_rectangle_t ring =
            ToRectangle({frame.x + k, frame.y + k, frame.width - 1 - 2 * k, frame.height - 1 - 2 * k});
        xcb_poly_rectangle(connection, connection.Root(), inverting, 1, &ring);
    }
    xcb_free_gc(connection, inverting);
    connection.Flush();
}

void X11Display::SetCursor(const std::shared_ptr<const CursorImage>& image) {
    if (image == cursorImage) return;
    // Holding on to the image also keeps its address from being used by another one, which the
    // comparison above relies on.
    cursorImage = image;
    // Windows may still show the old cursor; the server keeps it until they let go of it.
    if (cursor != XCB_NONE) xcb_free_cursor(connection, cursor);
    // Without an image the windows take on the cursor of their parent.
    cursor = image ? pointer.CreateCursor(*image) : xcb_cursor_t{XCB_NONE};
    for (const auto& [id, window] : windows)
        xcb_change_window_attributes(connection, id, XCB_CW_CURSOR, &cursor);
    connection.Flush();
}

// Goes down from the root, one child under the pointer at a time, to the first window with a
// WM_STATE. This passes the window manager's frames, which carry no title of the application.
std::string X11Display::GetTitleUnderPointer() {
    for (xcb_window_t window = connection.Root();;) {
        const auto reply = connection.Await(xcb_query_pointer_reply, xcb_query_pointer(connection, window));
        // Reached the innermost window, or the pointer is on another screen: there is no title to
        // give.
        if (!reply || (window = reply->child) == XCB_NONE) return {};
        if (connection.GetProperty(window, "WM_STATE").type != XCB_NONE)
            return connection.GetProperty(window, "_NET_WM_NAME").bytes;
    }
}

}  // namespace platform::x11

// Null when there is no connection to a server, or when the screen has no visual that PutPixels
// could draw to.
std::unique_ptr<platform::Display> platform::OpenDisplay() {
    auto connection = std::make_unique<x11::Connection>();
    if (connection->IsBroken()) return nullptr;
    const std::optional<x11::Visual> visual = x11::FindVisual(connection->Screen());
    return visual ? std::make_unique<x11::X11Display>(std::move(connection), *visual) : nullptr;
}
