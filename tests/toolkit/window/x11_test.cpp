/*
 * Exercises windows, menus, the mouse, keys, the clipboard and file drops on a real X server,
 * where a second connection plays the host and command line tools play the other programs. The
 * fixture starts the server, maps the host's windows and embeds an editor in them. Nothing is
 * handled in the background of a test: Until sends what the host has queued, ticks the window
 * system and asks its condition again, so waits go through it or through Linger. Calls that block,
 * such as ShowModal, are started by windows->Run and write their result into a variable that the
 * test watches. Requests that the host makes stay in its buffer until Until, a flush or a call
 * that waits for a reply sends them.
 */
#include <chrono>
#include <fstream>
#include <thread>

#include "core/clipboard.h"
#include "fake_window.h"
#include "gui/lists/menu.h"
#include "gui/raster/alpha_mask.h"
#include "platform/x11/connection.h"
#include "window_fixture.h"
#include "x_server.h"

namespace {

using namespace platform::x11;
using namespace std::chrono_literals;
using enum RSystemEvent::Kind;
// A result that still equals kWaiting means that ShowModal has not returned yet.
constexpr int kWaiting = -1, kCancelled = RNativeWindow::kCancelled;

/// An editor inside the window of a small host, on a real server; another program moves the mouse and types.
struct X11 : testing::Test {
    explicit X11(int depth = 24) : server(depth) {
        // Without this mask the host would hear of no keys, and HostGetsAKey would wait in vain.
        const uint32_t events = XCB_EVENT_MASK_KEY_PRESS;
        xcb_create_window(host, 0, top, host.Root(), 0, 0, 400, 300, 0, XCB_WINDOW_CLASS_INPUT_OUTPUT, 0,
                          XCB_CW_EVENT_MASK, &events);
        // As large as the editor, and without an event mask, so that a key press nobody selects
        // here climbs on to top.
        xcb_create_window(host, 0, parent, top, 20, 30, 300, 200, 0, XCB_WINDOW_CLASS_INPUT_OUTPUT, 0, 0,
                          nullptr);
        // A child that is mapped first appears together with top, not after it.
        xcb_map_window(host, parent);
        xcb_map_window(host, top);
        // Nothing here asks for the focus, it comes from the window manager. Many tests compare
        // the focus with top later, so it has to be settled before the editor is embedded.
        EXPECT_TRUE(Until([&] { return Focus() == top; }));
        editor.Embed(parent);
        // Besides its place and size, this trait is what sets the popup apart from the dialog.
        popup.traits.popup = true;
    }
    // A test may end while a ShowModal still waits, as the one with the popup that outlives its
    // dialog does. That call holds references to members of the fixture, so it has to end before
    // they are destroyed.
    void TearDown() override { windows->EndWaits(); }

    // Gives up after 20 seconds and returns false, so a caller that ignores the result goes on
    // regardless. The condition is asked after a tick and may have side effects, as those that
    // poll the host's events do.
    bool Until(const std::function<bool()>& done) {
        for (const auto limit = std::chrono::steady_clock::now() + 20s;
             std::chrono::steady_clock::now() < limit;) {
            host.Flush();
            windows->Tick();
            if (done()) return true;
            std::this_thread::sleep_for(5ms);
        }
        return false;
    }
    /// Long enough for a late word of the window manager to do its harm.
    void Linger() {
        // The end is computed once, when the lambda is made: started at 1000, the wait is over at
        // the first tick past 1200. Going through Until keeps the windows answering meanwhile,
        // which a plain sleep would not.
        Until([end = windows->Milliseconds() + 200, this] { return windows->Milliseconds() > end; });
    }
    // Asks the server itself, so the answer does not depend on what the window system believes.
    xcb_window_t Focus() { return host.Await(xcb_get_input_focus_reply, xcb_get_input_focus(host))->focus; }
    /// That of a popup lies on its owner: there are desktops that take it from any window that they do not
    /// manage.
    bool HasFocus(FakeWindow& window) {
        // For a popup the owner is dereferenced, so it must have been shown with one before this
        // is asked.
        const RNativeWindow& holder = window.traits.popup ? *window.traits.owner : window.native;
        return window.native.IsActive() && Focus() == holder.GetNativeHandle();
    }
    // Translates the window's own corner into coordinates of the root, whatever frames or parents
    // lie between. The window must still exist, since the reply is read without a check.
    RPoint Origin(uintptr_t window) {
        const auto reply = host.Await(xcb_translate_coordinates_reply,
                                      xcb_translate_coordinates(host, window, host.Root(), 0, 0));
        return {reply->dst_x, reply->dst_y};
    }
    // Fetches an image of one pixel. The server refuses this for a window that is not viewable,
    // and the result is then 0, which differs from the colours the tests wait for, so they simply
    // ask again.
    uint32_t Pixel(xcb_window_t window, RPoint at) {
        const auto image = host.Await(xcb_get_image_reply, xcb_get_image(host, XCB_IMAGE_FORMAT_Z_PIXMAP,
                                                                         window, at.x, at.y, 1, 1, ~0u));
        return image ? *reinterpret_cast<const uint32_t*>(xcb_get_image_data(image.get())) : 0;
    }
    // The top byte carries no colour here and is cut off: 0xFF0A141E and 0x000A141E both give
    // 0x0A141E.
    uint32_t ScreenPixel(RPoint at) { return Pixel(host.Root(), at) & 0xFFFFFF; }
    void Mouse(FakeWindow& window, RPoint point, const std::string& then) {
        // A press made during the pause would not count as an ordinary click, so the pause is
        // waited out first.
        Until([&] { return !windows->AreButtonsPaused(); });
        // The point is relative to the window and may lie outside it: with the window at 30, 40
        // the point 5, 5 becomes 35, 45 on the screen.
        const RPoint at = Origin(window.native.GetNativeHandle()) + point;
        Shell("xdotool mousemove " + std::to_string(at.x) + " " + std::to_string(at.y) + " " + then);
    }
    // Returns while the modal wait goes on. The result is taken by reference and is written when
    // the wait ends, so it has to live that long; the tests pass members of the fixture.
    void ShowModal(FakeWindow& window, FakeWindow& owner, int& result) {
        result = kWaiting;
        windows->Run([&] { result = window.ShowModal(owner); });
        EXPECT_TRUE(Until([&] { return HasFocus(window); }));
        // A window manager may still move the focus after it has arrived once; the test goes on
        // when that is over.
        Linger();
    }
    /// The host takes its place, and only shows what is to be shown.
    void ReplaceWindowManager() {
        // By convention the window manager owns this selection, and the one that loses it steps
        // down.
        xcb_set_selection_owner(host, top, host.Atom("WM_S0"), XCB_CURRENT_TIME);
        const uint32_t asManager = XCB_EVENT_MASK_SUBSTRUCTURE_REDIRECT;
        // The server grants this mask on the root to one client at a time. Until the old manager
        // has let go the checked request returns an error, so it is repeated until none comes
        // back.
        ASSERT_TRUE(Until([&] {
            return !RawEvent(reinterpret_cast<xcb_generic_event_t*>(xcb_request_check(
                host,
                xcb_change_window_attributes_checked(host, host.Root(), XCB_CW_EVENT_MASK, &asManager))));
        }));
    }
    // Takes one event from the host's queue at each turn and drops those that do not match, so
    // what came before the match is gone for later checks. An empty message name accepts any event
    // of that kind.
    bool ManagerGets(int kind, const char* message = "") {
        return Until([&] {
            const RawEvent event{xcb_poll_for_event(host)};
            return event && GetType(*event) == kind &&
                   (!*message || EventAs<xcb_client_message_event_t>(*event).type == host.Atom(message));
        });
    }
    // Stops at the first key press and leaves later ones in the queue. It does not tell which key
    // it was.
    bool HostGetsAKey() {
        return Until([&] {
            const RawEvent event{xcb_poll_for_event(host)};
            return event && GetType(*event) == XCB_KEY_PRESS;
        });
    }

    // The order of these members matters. The server has to run before host and windows connect to
    // it, the two ids come from host, and the fake windows, declared last, are destroyed while the
    // window system and the server still exist.
    TempHome home;
    XServer server;
    Connection host;
    // These are mere numbers until the constructor creates the windows for them.
    const xcb_window_t top = xcb_generate_id(host), parent = xcb_generate_id(host);
    std::unique_ptr<RWindowSystem> windows = RWindowSystem::Open();
    RWindowSystem::Scope current{windows.get()};
    FakeWindow editor{RRect::FromSize({}, {300, 200})};
    // The dialog ends above 140 and the popup begins at 500, so the two do not overlap unless a
    // test moves them.
    FakeWindow dialog{RRect::FromSize({30, 40}, {200, 100})}, popup{RRect::FromSize({60, 500}, {100, 100})};
    int dialogResult = kWaiting, popupResult = kWaiting;
};

TEST_F(X11, TheEditorIsSeenAndGetsTheMouseWhileTheHostKeepsTheKeys) {
    // This is the last pixel of the 300 by 200 editor, so a picture that is too small or shifted
    // fails.
    EXPECT_TRUE(Until([&] { return ScreenPixel(Origin(parent) + RPoint{299, 199}) == 0x0A141E; }));
    EXPECT_EQ(editor.native.GetBounds().TopLeft(), Origin(parent));
    // True marks an event as handled.
    editor.onEvent = [](const RSystemEvent&) { return true; };
    // Button 4 is one notch of the wheel upwards, hence the delta of 120 below. The two right
    // clicks are 1 ms apart, so the second press comes as a double click.
    Mouse(editor, {10, 20}, "click 4 keydown ctrl click --repeat 2 --delay 1 3 keyup ctrl");
    ASSERT_TRUE(Until([&] { return editor.Count(RightButtonUp) == 2; }));
    const RSystemEvent second = *std::ranges::find(editor.events, RightDoubleClick, &RSystemEvent::kind);
    EXPECT_EQ(second.Position(), (RPoint{10, 20}));
    // The state includes the very button that has just gone down.
    EXPECT_EQ(second.modifiers, RModifier::Ctrl | RModifier::RightButton);
    EXPECT_EQ(std::ranges::find(editor.events, MouseWheel, &RSystemEvent::kind)->wheelDelta, 120);
    Linger();
    EXPECT_EQ(Focus(), top);
    EXPECT_EQ(editor.leaves, 0);
    // The editor lies at 20, 30 in the host's window, so the pointer is now at 15, 25 there: out
    // of the editor, but still over the host.
    Mouse(editor, {-5, -5}, "");
    EXPECT_TRUE(Until([&] { return editor.leaves == 1; }));
}

struct X11OfThirtyBits : X11 {
    X11OfThirtyBits() : X11(30) {}
};
TEST_F(X11OfThirtyBits, TheEditorIsSeenAndOpaque) {
    const xcb_window_t window = editor.native.GetNativeHandle();
    // Read from the editor's own window with all 32 bits, as ScreenPixel would cut off the top
    // byte, which is FF for opaque.
    EXPECT_TRUE(Until([&] { return Pixel(window, {299, 199}) == 0xFF0A141E; }));
}

TEST_F(X11, OnlyTheKeysThatCancelADragAreBorrowedFromTheHost) {
    // As in many toolkits, the host's keys go to a window beside the editor.
    const xcb_window_t proxy = xcb_generate_id(host);
    const uint32_t events = XCB_EVENT_MASK_KEY_PRESS;
    xcb_create_window(host, 0, proxy, top, 0, 0, 1, 1, 0, XCB_WINDOW_CLASS_INPUT_OUTPUT, 0, XCB_CW_EVENT_MASK,
                      &events);
    xcb_map_window(host, proxy);
    editor.onEvent = [](const RSystemEvent&) { return true; };
    // The button stays down until the mouseup below, so what is typed in between falls into a
    // drag.
    Mouse(editor, {10, 20}, "mousedown 1");
    ASSERT_TRUE(Until([&] { return editor.Count(LeftButtonDown) == 1; }));
    xcb_set_input_focus(host, XCB_INPUT_FOCUS_PARENT, proxy, XCB_CURRENT_TIME);
    Linger();
    Shell("xdotool key Escape BackSpace a");
    EXPECT_TRUE(HostGetsAKey());
    // Of the three keys Escape and BackSpace come to the editor, while the letter went to the
    // host.
    EXPECT_TRUE(Until([&] { return editor.Count(KeyDown) == 2; }));

    Shell("xdotool mouseup 1");
    ASSERT_TRUE(Until([&] { return editor.Count(LeftButtonUp) == 1; }));
    // Gives the borrowed keys time to go back before Escape is tried again.
    Linger();
    Shell("xdotool key Escape");
    EXPECT_TRUE(HostGetsAKey());
    // Still the two from the drag: without a button held, Escape belongs to the host.
    EXPECT_EQ(editor.Count(KeyDown), 2);
}

TEST_F(X11, AMenuKeepsTheFocusThroughItsSubmenusAndGivesItBack) {
    RMenu menu;
    menu.AddItem("Plain", 1);
    RMenu& more = menu.AddSubmenu("More");
    more.AddItem("First", 2);
    more.AddItem("Second", 3);
    // Aims 9 pixels into the item, clear of its border, and lingers because a submenu opens and
    // closes with a delay.
    const auto pointAt = [&](RMenu& within, int index, const std::string& then) {
        const RPoint at = within.GetScreenOrigin() + within.GetVisibleItemRect(index).TopLeft();
        Shell("xdotool mousemove " + std::to_string(at.x + 9) + " " + std::to_string(at.y + 9) + " " + then);
        Linger();
    };
    Mouse(editor, {10, 10}, "");
    Linger();
    windows->Run([&] { popupResult = menu.ShowModal(nullptr); });
    // The second round finds the submenu open from the first, so it also proves that pointing at
    // the plain item closes it and that it can open again.
    for (int round = 0; round < 2; round++) {
        pointAt(menu, 0, "");
        EXPECT_TRUE(Until([&] { return !more.IsWindowVisible(); }));
        pointAt(menu, 1, "");
        ASSERT_TRUE(Until([&] { return more.IsWindowVisible(); }));
        // Pointing selects the item 0 and the key moves on to 1, so the submenu gets keys although
        // the focus lies on the editor.
        pointAt(more, 0, "key Down");
        EXPECT_TRUE(Until([&] { return more.GetCurrentIndex() == 1; }));
        EXPECT_EQ(Focus(), editor.native.GetNativeHandle());
    }
    pointAt(more, 1, "click 1");
    ASSERT_TRUE(Until([&] { return popupResult == kModalOk; }));
    // ShowModal tells that something was chosen, GetResult what: 3 is the id of "Second", passed
    // up from the submenu to the menu that was shown.
    EXPECT_EQ(menu.GetResult(), 3);
    EXPECT_TRUE(Until([&] { return Focus() == top; }));
}

TEST_F(X11, AKeyThatTheHostForwardsComesWithThePlaceOfThePointer) {
    Mouse(editor, {50, 60}, "");
    Linger();
    const xcb_window_t target = editor.native.GetNativeHandle();
    constexpr xcb_keycode_t kF1 = 67;
    // All coordinates in this event are zero. The place that is expected below can therefore only
    // come from asking where the pointer is.
    host.Send(target, 0,
              xcb_key_press_event_t{XCB_KEY_PRESS, kF1, 0, 0, host.Root(), target, 0, 0, 0, 0, 0, 0, true});
    ASSERT_TRUE(Until([&] { return editor.Count(KeyDown) == 1; }));
    EXPECT_EQ(editor.events.back().Position(), (RPoint{50, 60}));
}

TEST_F(X11, TypingFollowsTheLayoutAndTheHostGetsItsKeysBack) {
    editor.traits.needsKeyboard = true;
    // Key presses and releases are left unhandled, so F5, which types nothing, goes on to the
    // host.
    editor.onEvent = [](const RSystemEvent& event) { return event.kind == Character; };
    Mouse(editor, {10, 10}, "click 1");
    ASSERT_TRUE(Until([&] { return HasFocus(editor); }));
    Shell("xdotool key F5");
    EXPECT_TRUE(HostGetsAKey());

    // By the numbers of the keys: the one that is Y in America, ö, the acute accent, E, and E with AltGr.
    Shell("setxkbmap de && xdotool key 29 47 21 26 keydown 108 key 26 keyup 108 key ctrl+c");
    // Five characters come from the keys: z, ö, é, € and the control character 3. The acute accent
    // types nothing by itself and joins the E that follows it.
    EXPECT_TRUE(Until([&] { return editor.typed.Length() >= 5; }));
    EXPECT_EQ(editor.typed.ToUTF8(), "zöé€\x03");
    // One press and one release: the code follows the layout too, since this key would be Y on an
    // American one.
    EXPECT_EQ(std::ranges::count(editor.events, 'Z', &RSystemEvent::code), 2);

    editor.traits.needsKeyboard = false;
    EXPECT_TRUE(Until([&] { return Focus() == top; }));
    Linger();
    // Giving up the keyboard is no deactivation: the host's window has the focus, and the editor
    // inside it still counts as active.
    EXPECT_TRUE(editor.native.IsActive());
}

TEST_F(X11, ADialogStaysInFrontOfTheHostAndAMenuClosesAtAClickElsewhere) {
    ShowModal(dialog, editor, dialogResult);
    const uintptr_t handle = dialog.native.GetNativeHandle();
    // The owner is the editor, but the hint names the host's top window, as window managers deal
    // with top-level windows and not with children inside them.
    EXPECT_EQ(host.GetProperty(handle, "WM_TRANSIENT_FOR").Words(), std::vector{top});
    EXPECT_EQ(Origin(handle), (RPoint{30, 40}));
    Mouse(editor, {290, 190}, "click 1");
    Linger();
    EXPECT_TRUE(Until([&] { return HasFocus(dialog); }));
    // The click fell on an owner that is blocked by its dialog, and was swallowed.
    EXPECT_EQ(editor.Count(LeftButtonDown), 0);
    // There are window managers that answer a click only now.
    xcb_set_input_focus(host, XCB_INPUT_FOCUS_PARENT, top, XCB_CURRENT_TIME);
    EXPECT_TRUE(Until([&] { return HasFocus(dialog); }));

    // Relative to the dialog at 30, 40 these are 1130, 50 on the screen, far to its right, and 35,
    // 45, inside it. Either click has to close the popup.
    for (const RPoint elsewhere : {RPoint{1100, 10}, RPoint{5, 5}}) {
        ShowModal(popup, dialog, popupResult);
        // Drops what opening the popup has caused, as the whole sequence is compared below.
        popup.events.clear();
        Mouse(popup, {5, 5}, "click 1 key Down");
        EXPECT_TRUE(Until([&] { return popup.Count(KeyUp) == 1; }));
        EXPECT_EQ(popup.TakeKinds(), (std::vector{LeftButtonDown, LeftButtonUp, KeyDown, KeyUp}));
        EXPECT_EQ(popupResult, kWaiting);
        Mouse(dialog, elsewhere, "click 1");
        EXPECT_TRUE(Until([&] { return popupResult == kCancelled && HasFocus(dialog); }));
    }
    // The click at 5, 5 hit the dialog itself, yet it was used up by closing the popup.
    EXPECT_EQ(dialog.Count(LeftButtonDown), 0);

    // The words are a time, left at 0, and the source of the request, where 2 stands for a pager
    // or another tool of the user.
    host.AskWindowManager(handle, "_NET_CLOSE_WINDOW", {0, 2});
    EXPECT_TRUE(Until([&] { return dialogResult == 0 && Focus() == top; }));
}

TEST_F(X11, APopupMakesWayForItsDialogAndOutlivesIt) {
    // Both windows get the same place over the editor, so the popup would be in the way of the
    // dialog if it stayed.
    const RRect overTheHost = RRect::FromSize(Origin(parent), {100, 100});
    popup.native.SetBounds(overTheHost);
    dialog.native.SetBounds(overTheHost);
    ShowModal(popup, editor, popupResult);
    ShowModal(dialog, popup, dialogResult);
    Mouse(dialog, {50, 50}, "click 1");
    EXPECT_TRUE(Until([&] { return dialog.Count(LeftButtonUp) == 1; }));
    const auto look = xcb_get_window_attributes(host, popup.native.GetNativeHandle());
    // Behind the dialog would not do: there are desktops that keep every popup in front.
    EXPECT_EQ(host.Await(xcb_get_window_attributes_reply, look)->map_state, XCB_MAP_STATE_UNMAPPED);

    host.AskWindowManager(dialog.native.GetNativeHandle(), "_NET_CLOSE_WINDOW", {0, 2});
    EXPECT_TRUE(Until([&] { return dialogResult != kWaiting; }));
    Linger();
    EXPECT_EQ(popupResult, kWaiting);
    // It is shown again with its focus, and its own ShowModal has not returned.
    EXPECT_TRUE(HasFocus(popup));
    Mouse(popup, {50, 50}, "click 1");
    EXPECT_TRUE(Until([&] { return popup.Count(LeftButtonUp) == 1; }));
}

TEST_F(X11, AMenuClosesWhenAnotherProgramTakesTheFocus) {
    ShowModal(popup, editor, popupResult);
    xcb_set_input_focus(host, XCB_INPUT_FOCUS_PARENT, top, XCB_CURRENT_TIME);
    EXPECT_TRUE(Until([&] { return popupResult == kCancelled; }));
    // A pointer can be grabbed by one client at a time. Success shows that the closed popup has
    // let go of its own grab.
    const auto grab =
        host.Await(xcb_grab_pointer_reply,
                   xcb_grab_pointer(host, false, top, 0, XCB_GRAB_MODE_ASYNC, XCB_GRAB_MODE_ASYNC, 0, 0, 0));
    EXPECT_EQ(grab->status, XCB_GRAB_STATUS_SUCCESS);
}

TEST_F(X11, WaitsEndWithTheHostsWindowAndWithTheServer) {
    const auto cancels = [&](const std::function<void()>& blow) {
        ShowModal(dialog, editor, dialogResult);
        ShowModal(popup, dialog, popupResult);
        // Changed after the popup has opened, and restored before the next round, because HasFocus
        // and the opening depend on it.
        popup.traits.popup = false;  // or the loss of the focus would end it
        blow();
        const bool ended = Until([&] { return dialogResult == kCancelled && popupResult == kCancelled; });
        popup.traits.popup = true;
        return ended;
    };
    EXPECT_TRUE(cancels([&] { xcb_unmap_window(host, top); }));
    // The editor's own state is unchanged by this; a hidden ancestor does not count.
    EXPECT_TRUE(editor.native.IsVisible());
    xcb_map_window(host, top);
    ASSERT_TRUE(Until([&] { return Focus() == top; }));

    // The server destroys the children along with a window, so the editor's window is gone as
    // well.
    EXPECT_TRUE(cancels([&] { xcb_destroy_window(host, parent); }));
    EXPECT_FALSE(editor.native.IsVisible());
    // Embedding into a window that no longer exists must be survived, and leaves the editor
    // hidden.
    editor.Embed(parent);
    EXPECT_FALSE(editor.native.IsVisible());
    editor.Embed(top);

    EXPECT_TRUE(cancels([&] { server.Kill(); }));
    EXPECT_TRUE(windows->IsLost());
    EXPECT_FALSE(editor.native.IsVisible());
    // dialogResult still holds kCancelled from the round before; the factor proves that this call
    // has returned and written a new value.
    windows->Run([&] { dialogResult = 10 * dialog.ShowModal(editor); });
    EXPECT_EQ(dialogResult, 10 * kCancelled);
    EXPECT_THROW(RClipboard::SetText("lost"), RException);
    // Without a server the result is null rather than an exception.
    EXPECT_FALSE(RWindowSystem::Open());
}

TEST_F(X11, ADragWithWarpsCountsEveryPixelOnce) {
    constexpr RPoint kAnchor{50, 150};
    int way = 0;
    editor.onEvent = [&](const RSystemEvent& event) {
        if (event.kind == LeftButtonDown) {
            editor.native.SetCapture(true);
            windows->SetCursor(RCursor::Invisible());
        }
        if (event.kind == MouseMove && editor.native.HasCapture()) {
            // Counts the way from the anchor, then puts the pointer back there. The move that the
            // warp itself causes is at the anchor and adds 0.
            way += kAnchor.y - event.y;
            EXPECT_TRUE(editor.native.SetCursorPos(kAnchor));
        }
        return true;
    };
    Mouse(editor, kAnchor, "mousedown 1");
    ASSERT_TRUE(Until([&] { return editor.native.HasCapture(); }));
    for (int round = 1; round <= 2; round++) {
        // All five wait before the first is handled.
        Shell("for i in 1 2 3 4 5; do xdotool mousemove_relative -- 0 -10; sleep 0.02; done");
        // Five steps of 10 make 50. They lie at 10, 20, 30, 40 and 50 from the anchor, as no warp
        // comes between them, so adding these distances up would give 150. The exact check after
        // lingering finds anything counted late or twice.
        EXPECT_TRUE(Until([&] { return way >= 50 * round; }));
        Linger();
        EXPECT_EQ(way, 50 * round);
    }
    EXPECT_EQ(editor.native.GetCursorPos(), kAnchor);
}

TEST_F(X11, TheClipboardTravelsToAndFromOtherPrograms) {
    const uint32_t format = RClipboard::RegisterFormat("SundrelColor");
    RClipboard::SetText(u"5 €");
    // Shell holds up this thread, so the answer to the other program cannot depend on a tick.
    EXPECT_EQ(Shell("xclip -selection clipboard -o"), "5 €");  // while the editor gets no tick
    // More than the 262140 bytes that fit into an ordinary request of the X protocol.
    RClipboard::SetData(format, RBuffer(std::vector<uint8_t>(300000, 'x')));
    EXPECT_TRUE(Shell("xclip -selection clipboard -o -t SundrelColor") == std::string(300000, 'x'));
    // Setting the data has replaced the text, so a program that asks for text gets none.
    EXPECT_EQ(Shell("xclip -selection clipboard -o 2>/dev/null"), "");

    const auto owner = [&] {
        return host
            .Await(xcb_get_selection_owner_reply, xcb_get_selection_owner(host, host.Atom("CLIPBOARD")))
            ->owner;
    };
    const auto paste = [&](const std::string& bytes, const std::string& offered, uint32_t wanted) {
        // The temporary stream closes at the end of this line, so the file is complete when the
        // other program reads it.
        std::ofstream(home / "copied") << bytes;
        const xcb_window_t earlier = owner();
        Shell("xclip -selection clipboard -t " + offered + " '" + home / "copied" + "' >/dev/null 2>&1");
        // Reading before the owner has changed would still find the earlier contents.
        Until([&] { return owner() != earlier; });
        std::optional<std::string> pasted;
        windows->Run([&] {
            // Reading waits for the other program, so it runs apart from the loop below that
            // ticks. "nothing" stands for a read that failed, "no answer" for one that has not
            // come back in time.
            pasted = Guarded("paste", std::string("nothing"), [&] {
                if (wanted != format) return RClipboard::GetText().ToUTF8();
                const RBuffer data = RClipboard::GetData(format);
                return std::string(data.Data(), data.Data() + data.Size());
            });
        });
        Until([&] { return pasted.has_value(); });
        return pasted.value_or("no answer");
    };
    EXPECT_EQ(paste("öé", "UTF8_STRING", RClipboard::kUnicodeText), "öé");
    EXPECT_EQ(paste("text", "UTF8_STRING", format), "nothing");
    const std::string large(1500000, 'y');  // comes in pieces
    EXPECT_TRUE(paste(large, "SundrelColor", format) == large);
}

TEST_F(X11, AFreeWindowIsShapedMovedAndMinimized) {
    RAlphaMask mask;
    mask.Create(200, 100);
    // The neighbours 100 and 99 lie on either side of the limit from which a pixel belongs to the
    // shape. With the dialog at 30, 40 they are seen, or not, at 35, 45 and 36, 45.
    mask.At(5, 5) = 100;
    mask.At(6, 5) = 99;
    editor.native.AttachToParentWindow(0);
    dialog.native.SetShape(mask);
    dialog.native.Show();
    EXPECT_TRUE(Until([&] { return ScreenPixel({35, 45}) == 0x0A141E; }));
    EXPECT_NE(ScreenPixel({36, 45}), 0x0A141Eu);

    const uintptr_t handle = dialog.native.GetNativeHandle();
    // Tiling desktops place and size a window by its hints alone.
    const std::vector<uint32_t> hints = host.GetProperty(handle, "WM_NORMAL_HINTS").Words();
    // The first word holds flags; the next four are the place and the size.
    EXPECT_EQ(std::vector(&hints.at(1), &hints.at(5)), (std::vector<uint32_t>{30, 40, 200, 100}));
    dialog.native.SetBounds(RRect::FromSize({70, 80}, {210, 110}));
    EXPECT_TRUE(Until([&] { return Origin(handle) == RPoint{70, 80}; }));
    Shell("xdotool windowmove " + std::to_string(handle) + " 90 600");
    // Another program has moved the window, and the bounds must follow while the size stays 210 by
    // 110.
    EXPECT_TRUE(Until([&] { return dialog.native.GetBounds() == RRect::FromSize({90, 600}, {210, 110}); }));
    EXPECT_EQ(windows->GetWorkArea(RPoint{-50, 5000}), (RRect{0, 0, 1279, 1023}));

    const uint32_t before = ScreenPixel({13, 13});
    // Drawing the same frame twice removes it. One of two neighbouring pixels has to change, which
    // also admits a pattern with gaps.
    windows->DrawDragFrame({10, 10, 50, 50});
    EXPECT_TRUE(Until([&] { return ScreenPixel({20, 13}) != before || ScreenPixel({21, 13}) != before; }));
    windows->DrawDragFrame({10, 10, 50, 50});
    EXPECT_TRUE(Until([&] { return ScreenPixel({20, 13}) == before && ScreenPixel({21, 13}) == before; }));

    dialog.native.Minimize();
    EXPECT_TRUE(Until([&] { return dialog.native.IsMinimized(); }));
    dialog.native.Restore();
    EXPECT_TRUE(Until([&] { return !dialog.native.IsMinimized(); }));
}

TEST_F(X11, OnlyADesktopThatPlacesWindowsItselfIsAskedToMoveTheOneThatIsDragged) {
    ReplaceWindowManager();
    dialog.native.Show();
    ASSERT_TRUE(ManagerGets(XCB_MAP_REQUEST));
    const xcb_window_t handle = dialog.native.GetNativeHandle();
    // As the manager, the host has to map the window itself, since the dialog's own request was
    // redirected to it.
    xcb_map_window(host, handle);
    dialog.onEvent = [&](const RSystemEvent& event) {
        if (event.IsButtonDown()) dialog.native.SetCapture(true);
        return true;
    };
    // Empties the host's queue and keeps the direction, the third word, of each request to move a
    // window.
    const auto takeDirections = [&] {
        std::vector<uint32_t> directions;
        Linger();
        while (const RawEvent event{xcb_poll_for_event(host)}) {
            const auto message = EventAs<xcb_client_message_event_t>(*event);
            if (GetType(*event) == XCB_CLIENT_MESSAGE && message.type == host.Atom("_NET_WM_MOVERESIZE"))
                directions.push_back(message.data.data32[2]);
        }
        return directions;
    };
    // Directions of _NET_WM_MOVERESIZE in the desktop's window manager conventions.
    constexpr uint32_t kMove = 8, kCancel = 11;
    const struct {
        bool hasObeyed;
        RPoint refused;
        std::vector<uint32_t> asked;
    } cases[] = {{false, {60, -20}, {}}, {true, {130, 130}, {}}, {false, {160, 160}, {kMove}}};
    for (const auto& [hasObeyed, refused, asked] : cases) {
        editor.Embed(parent);  // which begins anew
        dialog.capturesLost = 0;
        Mouse(dialog, {50, 50}, "mousedown 1");
        ASSERT_TRUE(Until([&] { return dialog.native.HasCapture(); }));
        if (hasObeyed) {
            dialog.native.SetPosition({100, 100});
            const uint32_t corner[] = {100, 100};
            // The host grants this move by carrying it out; the refused one below is left without
            // an answer.
            xcb_configure_window(host, handle, XCB_CONFIG_WINDOW_X | XCB_CONFIG_WINDOW_Y, corner);
            Linger();
        }
        dialog.native.SetPosition(refused);
        EXPECT_EQ(takeDirections(), asked) << refused.x;
        // Handing the drag over costs the dialog its capture, once in the last case and not at all
        // in the others.
        EXPECT_EQ(dialog.capturesLost, asked.size());
        if (asked.empty()) Shell("xdotool mouseup 1");
    }
    // The button is still down from the last case. The desktop could not take the pointer if the
    // dialog had kept its grab.
    const auto grab =
        host.Await(xcb_grab_pointer_reply,
                   xcb_grab_pointer(host, false, top, 0, XCB_GRAB_MODE_ASYNC, XCB_GRAB_MODE_ASYNC, 0, 0, 0));
    EXPECT_EQ(grab->status, XCB_GRAB_STATUS_SUCCESS);
    // While the host held the pointer, the release would be kept from the dialog. The flush is
    // needed because no Until comes before the next command.
    xcb_ungrab_pointer(host, XCB_CURRENT_TIME);
    host.Flush();
    Shell("xdotool mouseup 1");
    EXPECT_EQ(takeDirections(), std::vector{kCancel});
}

TEST_F(X11, TheRestOfADoubleClickOnlyAsksForTheFocusInADialogThatHasOpenedMeanwhile) {
    const auto giveFocusToHost = [&] {
        xcb_set_input_focus(host, XCB_INPUT_FOCUS_PARENT, top, XCB_CURRENT_TIME);
    };
    // The time is made up, so what counts as a double click does not depend on how fast the test
    // runs.
    const auto press = [&](FakeWindow& window, xcb_timestamp_t time) {
        const xcb_window_t id = window.native.GetNativeHandle();
        host.Send(id, 0,
                  xcb_button_press_event_t{XCB_BUTTON_PRESS, 1, 0, time, host.Root(), id, 0, 99, 99, 9, 9, 0,
                                           true});
        Linger();
    };
    press(editor, 1000);
    ASSERT_EQ(editor.Count(LeftButtonDown), 1);
    dialog.native.Show();
    EXPECT_TRUE(Until([&] { return HasFocus(dialog); }));
    Linger();

    // There are window managers that answer the first click only now, or even later.
    giveFocusToHost();
    press(dialog, 1300);
    EXPECT_TRUE(HasFocus(dialog));
    giveFocusToHost();
    EXPECT_TRUE(Until([&] { return HasFocus(dialog); }));
    for (const xcb_timestamp_t time : {1500, 1700}) press(dialog, time);  // some click more often
    // The presses at 1300, 1500 and 1700 follow one another closely enough to belong to the click
    // at 1000, though that one went to the editor. They bring the focus and no event.
    EXPECT_EQ(dialog.TakeKinds(), std::vector<RSystemEvent::Kind>());

    giveFocusToHost();
    // 500 after the last press a new click begins, and the one at 2400, 200 later, makes it a
    // double click.
    press(dialog, 2200);
    EXPECT_TRUE(HasFocus(dialog));
    EXPECT_EQ(dialog.TakeKinds(), std::vector{LeftButtonDown});
    press(dialog, 2400);
    EXPECT_EQ(dialog.Count(LeftDoubleClick), 1);
}

TEST_F(X11, TheHostGetsTheKeysOfAClosedWindowWithoutTheWindowManager) {
    ReplaceWindowManager();
    dialog.native.Show();
    ASSERT_TRUE(ManagerGets(XCB_MAP_REQUEST));
    xcb_map_window(host, dialog.native.GetNativeHandle());
    ASSERT_TRUE(Until([&] { return HasFocus(dialog); }));
    dialog.native.Hide();
    // Asked at once, without a tick: the focus has to be given back within Hide, as this manager
    // does not do it.
    EXPECT_EQ(Focus(), top);
}

TEST_F(X11, FilesAreDroppedByTheirPaths) {
    const uint32_t target = editor.native.GetNativeHandle();
    editor.traits.acceptsFiles = true;
    // Sources look for this property before they offer anything.
    ASSERT_TRUE(Until([&] { return host.GetProperty(target, "XdndAware").type != XCB_NONE; }));
    const xcb_atom_t list = host.Atom("text/uri-list");
    xcb_set_selection_owner(host, top, host.Atom("XdndSelection"), XCB_CURRENT_TIME);
    // The version, 5, sits in the top byte, and the lowest bit is clear because the types fit into
    // the message.
    host.SendMessage(target, "XdndEnter", {top, 5 << 24, list});
    // The place is packed as x in the upper and y in the lower half: 500, 400 on the screen.
    host.SendMessage(target, "XdndPosition", {top, 0, 500 << 16 | 400});
    host.SendMessage(target, "XdndDrop", {top});
    bool finished = false;
    Until([&] {
        const RawEvent event{xcb_poll_for_event(host)};
        if (event && GetType(*event) == XCB_SELECTION_REQUEST) {
            const auto request = EventAs<xcb_selection_request_event_t>(*event);
            // The bytes have to be in place before the notice is sent, since the receiver reads
            // them when it arrives.
            host.SetBytes(target, request.property, list,
                          "file:///a%20b/%C3%B6\r\n# remark\r\nhttp://far/x\r\nfile://here/c.wav\r\n");
            host.Send(target, 0,
                      xcb_selection_notify_event_t{XCB_SELECTION_NOTIFY, 0, 0, 0, target, request.selection,
                                                   list, request.property});
        }
        return finished = event && GetType(*event) == XCB_CLIENT_MESSAGE &&
                          EventAs<xcb_client_message_event_t>(*event).type == host.Atom("XdndFinished");
    });
    EXPECT_TRUE(finished);
    // %20 and %C3%B6 are decoded to a blank and ö, the remark and the web address are skipped, and
    // the name of the machine before /c.wav is dropped.
    EXPECT_EQ(editor.dropped, (std::vector<RString>{u"/a b/ö", "/c.wav"}));
}

}  // namespace
