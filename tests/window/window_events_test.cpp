#include <future>

#include "core/clipboard.h"
#include "fake_window.h"
#include "gui/window/control_invalidator.h"
#include "window_fixture.h"
#include "xml/xml_item.h"

namespace {

using enum RSystemEvent::Kind;
using Kinds = std::vector<RSystemEvent::Kind>;

// The editor is embedded in the host window from the start, while the other window is shown by the
// tests that need it.
struct WindowEvents : WindowFixture {
    WindowEvents() { editor.Embed(kHostWindow); }
    FakeWindow editor{RRect::FromSize({}, {200, 100})}, other;
};

TEST_F(WindowEvents, ADoubleClickThatNobodyTakesComesAgainAsAPress) {
    DoubleClick(editor.native, {5, 5}, RModifier::MiddleButton);
    EXPECT_EQ(editor.TakeKinds(),
              (Kinds{MiddleButtonDown, MiddleButtonUp, MiddleDoubleClick, MiddleButtonDown, MiddleButtonUp}));
    // Once the double click is taken, no second press follows, only the release.
    editor.onEvent = [](const RSystemEvent&) { return true; };
    DoubleClick(editor.native, {5, 5});
    EXPECT_EQ(editor.TakeKinds(), (Kinds{LeftButtonDown, LeftButtonUp, LeftDoubleClick, LeftButtonUp}));
}

TEST_F(WindowEvents, WithoutTheFocusOnlyTheEditorHearsMovesAndWheel) {
    other.native.Show();
    ClickOutside();
    for (FakeWindow* window : {&editor, &other}) {
        Wheel(window->native, {5, 5}, 1);
        // One move and one wheel event make 2 for the editor; the other window gets neither.
        EXPECT_EQ(window->Count(MouseMove) + window->Count(MouseWheel), window == &editor ? 2 : 0);
    }
    Click(editor.native, {5, 5});
    // Drops earlier events, so that front() below is the press that brings the focus.
    other.events.clear();
    Click(other.native, {5, 5});
    EXPECT_EQ(editor.events.back().otherWindow, &other);
    EXPECT_TRUE(other.events.front().focusGained);
    EXPECT_EQ(other.TakeKinds(), (Kinds{LeftButtonDown, LeftButtonUp}));
}

TEST_F(WindowEvents, ButtonsPauseAfterAWindowWasHiddenButMovesDoNot) {
    other.native.Show();
    other.native.Hide();
    // The releases come 99 and 100 ms after hiding. Only the second gets through, while both moves
    // do.
    for (const int wait : {99, 1}) {
        Advance(wait);
        MoveTo(editor.native, {5, 5});
        Release();
    }
    EXPECT_EQ(editor.Count(MouseMove), 2);
    EXPECT_EQ(editor.Count(LeftButtonUp), 1);
}

TEST_F(WindowEvents, TheCaptureBringsEventsFromEverywhereUntilAnotherWindowIsActivated) {
    other.native.Show();
    editor.native.SetCapture(true);
    MoveTo(editor.native, {1, 1});
    MoveTo(other.native, {5, 5});
    // Positions stay relative to the capturing window: the other one lies at 200, 100, so its
    // point 5, 5 becomes 205, 105.
    EXPECT_EQ(editor.events.back().Position(), (RPoint{205, 105}));
    EXPECT_EQ(editor.leaves + other.Count(MouseMove), 0);
    other.native.Activate();
    EXPECT_EQ(editor.capturesLost, 1);
}

TEST_F(WindowEvents, AClickHitsAWindowThatTheDesktopHasMovedWithoutAWord) {
    other.onEvent = [&](const RSystemEvent& event) {
        if (event.IsButtonDown()) other.native.SetCapture(true);
        return true;
    };
    other.native.Show();
    // Moves the window in the display only, so no event tells the program. The point 55 is then 5
    // inside the window, and the press must find that out before the release is reported.
    display.windows.at(other.native.GetNativeHandle()).setup.placement.box.x += 50;
    Click(other.native, {55, 5});
    const auto release = std::ranges::find(other.events, LeftButtonUp, &RSystemEvent::kind);
    ASSERT_NE(release, other.events.end());
    EXPECT_EQ(release->Position(), (RPoint{5, 5}));
}

TEST_F(WindowEvents, AMenuLosesItsFocusToAClickOnItsOwnerButNotToAMixer) {
    other.traits.popup = true;
    int result = 0;
    Run([&] { result = other.ShowModal(editor); });
    // With this title under the pointer, the click outside leaves the menu open and focused.
    display.titleUnderPointer = "Song - MIXER";
    ClickOutside();
    EXPECT_EQ(result, 0);
    EXPECT_EQ(display.focus, other.native.GetNativeHandle());
    Click(editor.native, {5, 5});
    EXPECT_EQ(result, 2);
    // The click that closes the menu is used up and does not reach its owner.
    EXPECT_EQ(editor.TakeKinds(), Kinds{});
    EXPECT_EQ(display.focus, 0u);
}

TEST_F(WindowEvents, KeysThatAreNotUsedGoToTheHostUnlessInputIsOff) {
    editor.onEvent = [](const RSystemEvent& event) { return event.character == 'a'; };
    Type("a b");
    // The a is used; the space and the b go on to the host.
    EXPECT_EQ(display.keysPassedToHost, 2);
    other.native.Show();
    Type(" ");
    PressKey(RKey::Delete);
    PressKey('X', RModifier::Ctrl);
    // With another window shown, just one of the three keys is passed on.
    EXPECT_EQ(display.keysPassedToHost, 3);
    other.native.Hide();
    Run([&] { other.ShowModal(editor); });
    // While a dialog waits, an unused key stays with the program.
    Type(" ");
    other.native.EndModal(1);
    Pump();
    EXPECT_EQ(display.keysPassedToHost, 3);
    windowSystem.SetInputEnabled(false, false);
    editor.events.clear();
    Type("b");
    Click(editor.native, {5, 5});
    EXPECT_TRUE(editor.events.empty());
    EXPECT_EQ(display.keysPassedToHost, 3);
}

TEST_F(WindowEvents, AWindowMayDestroyItselfOrThrowInAHandler) {
    auto doomed = std::make_unique<FakeWindow>();
    doomed->native.Show();
    doomed->onEvent = [&](const RSystemEvent& event) {
        // The handler destroys its own window and then reports the event as unused, which would
        // normally send another press. Nothing may touch the window after that.
        if (event.IsDoubleClick()) doomed.reset();
        return false;
    };
    DoubleClick(doomed->native, {5, 5});
    EXPECT_FALSE(doomed);
    editor.onEvent = [](const RSystemEvent& event) {
        return event.IsButtonDown() ? throw RException("no") : false;
    };
    Click(editor.native, {5, 5});
    // An exception from the press must not keep the release from arriving.
    EXPECT_EQ(editor.Count(LeftButtonUp), 1);
}

TEST_F(WindowEvents, MaximizingFillsTheWorkAreaAndRestoringGoesBack) {
    const RRect before = other.native.GetBounds();
    other.native.Maximize();
    // A second call must not overwrite the bounds to restore with the maximized ones.
    other.native.Maximize();
    // The right and bottom edges belong to the rectangle, so 0 to 1919 is 1920 pixels wide.
    EXPECT_EQ(other.native.GetBounds(), (RRect{0, 0, 1919, 1079}));
    EXPECT_EQ(other.toldSize, (RPoint{1920, 1080}));
    other.native.Restore();
    EXPECT_EQ(other.native.GetBounds(), before);
}

TEST_F(WindowEvents, RequestsToPaintAreGatheredUntilTheTick) {
    // Gets the first painting out of the way before counting.
    Pump();
    editor.paints = 0;
    // Lies wholly outside the 200 by 100 window, so there is nothing to paint.
    editor.native.Invalidate({500, 500, 600, 600});
    Pump();
    EXPECT_EQ(editor.paints, 0);
    // Two separate areas of one pixel each, painted together once.
    for (int i : {0, 50}) editor.native.Invalidate({i, i, i, i});
    Pump();
    EXPECT_EQ(editor.paints, 1);
    EXPECT_EQ(Picture(editor.native).At(199, 99), (RColor{30, 20, 10, 255}));
}

TEST_F(WindowEvents, TimersKeepTheirPeriodsAndOneThatIsDueMayBeDestroyed) {
    int beats = 0, doomedBeats = 0;
    RTimer timer;
    auto doomed = std::make_unique<RTimer>();
    timer.Start(25, [&] {
        // The fourth beat comes at 100 ms, just when the other timer is due for the second time.
        // Destroying it then must prevent that beat, so it has counted only the one at 50.
        if (++beats == 4) doomed.reset();
    });
    doomed->Start(50, [&] { doomedBeats++; });
    Advance(100);
    EXPECT_EQ(beats, 4);
    EXPECT_EQ(doomedBeats, 1);
    // Missed periods are not made up for: a minute gives one beat instead of 2400.
    display.now += 60000;  // the host stalls
    Pump();
    EXPECT_EQ(beats, 5);
}

TEST_F(WindowEvents, AnEventThatPostsItselfForEverDoesNotHoldTheHost) {
    struct Restless : REventTarget {
        // Each delivery posts the next, so Pump has to return while an event is still waiting.
        void Again(const ROnNotifyParams&) { rounds += event.Post({}); }
        REvent<ROnNotifyParams> event;
        int rounds = 0;
    } restless;
    restless.event.Connect(&restless, &Restless::Again);
    restless.event.Post({});
    Pump();
    EXPECT_GT(restless.rounds, 1);
}

TEST_F(WindowEvents, MarksFromAnotherThreadGiveOneRepaintOfTheLastArea) {
    std::vector<RRect> areas;
    RControlInvalidator invalidator;
    // Marked before there is a target, and not repeated once there is one.
    invalidator.InvalidateWholeControl();
    invalidator.SetTarget([&](const RRect& area) { areas.push_back(area); });
    Advance(100);
    std::async(std::launch::async, [&] {
        invalidator.InvalidateWholeControl();
        // Replaces the mark for the whole control, and its left edge is cut from -1 to 0.
        invalidator.InvalidateRect({-1, 2, 30, 40});
    }).get();
    Advance(200);
    EXPECT_EQ(areas, (std::vector<RRect>{{0, 2, 30, 40}}));
}

TEST_F(WindowEvents, ACursorsPixelIsOpaqueFromTheThresholdOn) {
    RBitmap picture(2, 1);
    picture.At(0, 0) = {1, 2, 3, 99};
    picture.At(1, 0) = {1, 2, 3, 100};
    windowSystem.SetCursor(RCursor(picture, {}, 100));
    // Alpha 99 lies below the threshold of 100 and clears the whole pixel; 100 becomes full alpha.
    // The first colour component ends up in the lowest byte.
    EXPECT_EQ(display.cursor->pixels, (std::vector<uint32_t>{0, 0xFF030201}));
}

TEST_F(WindowEvents, TheClipboardHoldsOneFormatAtATime) {
    const uint32_t format = RClipboard::RegisterFormat("Color");
    EXPECT_EQ(RClipboard::RegisterFormat("Color"), format);
    // The bytes are little-endian UTF-16: AC 20 is the euro sign, followed by a terminator. The x
    // behind it is cut off, which leaves 4 bytes.
    RClipboard::SetData(RClipboard::kUnicodeText, RBuffer({0xAC, 0x20, 0, 0, 'x', 0}));
    // Empty data does not displace the text.
    RClipboard::SetData(format, {});
    EXPECT_EQ(RClipboard::GetText(), u"€");
    EXPECT_EQ(RClipboard::GetData(RClipboard::kUnicodeText).Size(), 4);

    RXmlItem copied, pasted;
    copied.SetName("color");
    EXPECT_THROW(pasted.LoadFromClipboard(format), RException);
    copied.SaveToClipboard(format);
    // The stored XML must not contain a terminating null.
    EXPECT_EQ(display.clipboard.find('\0'), std::string::npos);
    pasted.LoadFromClipboard(format);
    EXPECT_EQ(pasted.GetName(), "color");
    // Copying the item has replaced the text.
    EXPECT_THROW(RClipboard::GetText(), RException);
}

}  // namespace
