/*
 * Drives scroll bars, zoomers and scrolling containers with simulated mouse, wheel and key input,
 * then compares positions, thumb edges and layout sizes. Controls come from an XML description or
 * are added to the fixture's window in code. A position names the start of the visible page, so
 * the page size limits how far it can go. The fixture's notification counter runs on through a
 * test until it is reset. Steps build on each other: most expected positions start from the one
 * before, so a changed step shifts those that follow.
 */
#include "described_window.h"
#include "gui/controls/content_data.h"
#include "gui/controls/scroller.h"
#include "gui/controls/zoomer.h"
#include "gui/layout/side_layout.h"
#include "gui/style/textured_style.h"

using ScrollBarTest = DescribedWindow;
using ZoomerTest = DescribedWindow;
using ScrollerTest = DescribedWindow;

namespace {
// With arrows of 12 pixels the track has two pixels for each unit.
const std::string kBar =
    "<left><scrollbar id='it' tabstop='1' vertical='0' mmin='10' mmax='109' position='60' increase='3' "
    "minclientsizex='224'/></left>";
}  // namespace

TEST_F(ScrollBarTest, KeepsItsPageWithinTheRange) {
    auto& bar = window.Add<RScrollBar>();
    // The arguments are minimum, maximum, position and page. Both ends of the range count, so the
    // highest position is 99 - 10 + 1 = 90 and the requested 95 is cut to that.
    bar.SetRange(0, 99, 95, 10);
    EXPECT_EQ(bar.GetPosition(), 90);
    bar.SetPosition(-5);
    EXPECT_EQ(bar.GetPosition(), 0);
    EXPECT_TRUE(bar.IsEnabled());
    // The range has ten units, so a page of 20 shrinks to 10. Nothing is left to scroll, which
    // puts the position at 0 and disables the bar.
    bar.SetRange(0, 9, 5, 20);
    EXPECT_EQ(std::tuple(bar.GetPosition(), bar.GetPageSize(), bar.IsEnabled()), std::tuple(0, 10, false));
    // These numbers do not fit into an int and are cut to its limits. With a page of 2 the highest
    // position is INT_MAX - 1, and a page step from there must not wrap around.
    bar.LoadState(Parse("<s mmin='-9999999999' mmax='9999999999' pos='9999999999' pagesize='2'/>"));
    bar.PageDown(false);
    EXPECT_EQ(bar.GetPosition(), INT_MAX - 1);
}

TEST_F(ScrollBarTest, AShortThumbGrowsAroundItsMiddleAndStaysOnTheTrack) {
    auto& bar = window.Add<RScrollBar>("it", ROrientation::Horizontal);
    // With arrows of 16 the thumb can lie from pixel 16 to pixel 200.
    bar.size.x = 216;
    const struct {
        // Both edges belong to the thumb, so 103 to 132 is 30 pixels. The natural thumb at
        // position 50 is 108 to 126 and grows to both sides. At positions 0 and 90 growing around
        // the middle would leave the track, so the thumb is pushed back to 16 or 200. A minimum of
        // 500 is cut to the whole track.
        int position, shortest, start, end;
    } cases[] = {
        {50, 0, 108, 126}, {50, 30, 103, 132}, {0, 30, 16, 45}, {90, 30, 171, 200}, {50, 500, 16, 200}};
    for (const auto& c : cases) {
        bar.SetRange(0, 99, c.position, 10);
        bar.ComputeThumb(16, c.shortest);
        EXPECT_EQ(std::pair(bar.GetThumbStart(), bar.GetThumbEnd()), std::pair(c.start, c.end));
    }
}

TEST_F(ScrollBarTest, FollowsArrowsTrackThumbWheelAndKeys) {
    auto& bar = Show<RScrollBar>(kBar);
    ASSERT_EQ(bar.GetWidth(), 224);
    // An increase of 3 is applied twice, 60 - 6 = 54.
    Click(bar, {3, 5});
    EXPECT_EQ(bar.GetPosition(), 54);  // for the press and for the release
    // The thumb covers about 100 to 120 now, so 200 is on the track behind it. The page is 10, and
    // press and release each move by one page: 54 + 20 = 74.
    Click(bar, {200, 5});
    EXPECT_EQ(bar.GetPosition(), 74);
    // At position 74 the thumb starts at 12 + (74 - 10) * 2 = 140, so 145 takes hold of it. Moving
    // 40 pixels back is 20 units. The pointer leaves the bar downwards, which does not end the
    // drag.
    Drag(bar, {145, 5}, {105, 40});
    EXPECT_EQ(bar.GetPosition(), 54);
    Wheel(bar, -2);
    EXPECT_EQ(bar.GetPosition(), 48);
    PressKey(RKey::Left);
    EXPECT_EQ(bar.GetPosition(), 51);
    notifications = 0;
    PressKey(RKey::End);
    // The second press finds the bar at its end, 109 - 10 + 1 = 100, and changes nothing, so one
    // notification is counted.
    PressKey(RKey::End);
    EXPECT_EQ(std::pair(bar.GetPosition(), notifications), std::pair(100, 1));
}

TEST_F(ScrollBarTest, ADragEndsWhenTheBarLosesTheMouse) {
    auto& bar = Show<RScrollBar>(kBar);
    // At position 60 the thumb starts at pixel 112, so this press begins a drag. Disabling the bar
    // has to end it even though the button is still down.
    Press(bar, {120, 5});
    bar.SetEnabled(false);
    bar.SetEnabled(true);
    Release();
    // There is no release here, so the arrow counts once: 60 - 3 = 57.
    Press(bar, {3, 5});
    EXPECT_EQ(bar.GetPosition(), 57);
}

TEST_F(ZoomerTest, ButtonsZoomAroundTheCentreAsFarAsTheyCan) {
    auto& zoomer = Show<RZoomer>("<zoomer id='it' clientlayout='1' vertical='0' minclientsizex='200'/>");
    double end = 0;
    zoomer.boundEnd = &end;
    EXPECT_FALSE(Find("ZoomOut").IsEnabled());
    // A zoom step leaves 0.8 of the page. Around the centre of 0 to 1 that gives 0.1 to 0.9.
    Click("ZoomIn");
    EXPECT_NEAR(zoomer.GetPosition(), 0.1, 1e-12);
    EXPECT_NEAR(end, 0.9, 1e-12);
    EXPECT_EQ(notifications, 1);
    // The click was the first step, so counting starts at 1. After ten steps in all the page is
    // 0.8^10, about 0.107, and the button is still enabled. The eleventh would give about 0.086
    // and is held at the smallest page, 0.1.
    for (int i = 1; i < 11; i++) {
        ASSERT_TRUE(Find("ZoomIn").IsEnabled());
        // The argument is a place in the range, not a share of the view. It equals the present
        // position, so the left end stays where it is.
        zoomer.ZoomInAt(0.1);
    }
    EXPECT_EQ(zoomer.GetPageSize(), 0.1);
    EXPECT_NEAR(zoomer.GetPosition(), 0.1, 1e-12);
    EXPECT_FALSE(Find("ZoomIn").IsEnabled());
    Click("ZoomDefault");
    EXPECT_EQ(std::pair(zoomer.GetPosition(), end), std::pair(0.0, 1.0));
}

TEST_F(ZoomerTest, TheBarMovesTheViewWhichIsStored) {
    auto& zoomer = Show<RZoomer>(
        "<zoomer id='it' clientlayout='1' minclientsizey='200' mmin='-20' mmax='20' pagesize='10' "
        "position='-20'/>");
    RScrollBar& bar = zoomer.GetScrollBar();
    // One step is worth 1.5 here, so -20 becomes -18.5.
    zoomer.StepForward(true);
    Pump();
    EXPECT_NEAR(zoomer.GetPosition(), -18.5, 1e-6);
    // The two arrows take 12 pixels each. The rest stands for the range of 40, so half of it moves
    // the view by 20, from -18.5 to about 1.5. The wide tolerance allows for whole pixels.
    const int track = bar.GetHeight() - 24;
    Drag(bar, {5, 40}, {5, 40 + track / 2});
    EXPECT_NEAR(zoomer.GetPosition(), 1.5, 0.3);
    // Takes hold where the last drag let go and pulls far past the end. The position stops at 20 -
    // 10 = 10.
    Drag(bar, {5, 40 + track / 2}, {5, 900});
    EXPECT_NEAR(zoomer.GetPosition(), 10, 1e-6);

    RXmlItem state;
    zoomer.StoreState(state);
    // This zoomer is given no range of its own, so position and page must both come from the
    // stored state.
    auto& other = window.Add<RZoomer>();
    other.LoadState(state);
    EXPECT_NEAR(other.GetPosition(), 10, 1e-6);
    EXPECT_EQ(other.GetPageSize(), 10);
}

TEST_F(ScrollerTest, MovesWhatIsTooLargeAndStretchesWhatIsNot) {
    auto& scroller = window.AddClient<RScroller>("it", RScroller::kVerticalBar);
    scroller.minimalClientSize.y = 100;
    auto& column = scroller.GetContainer().AddLayout<RLayoutTop>();
    auto& tall = column.Add<RControl>("tall");
    tall.minimalClientSize = {300, 400};
    Show(scroller);
    // Along the scrolled direction the window does not grow to the 400 pixels of the content.
    // Across it there is no bar, so the full width of 300 is required.
    EXPECT_LT(window.GetHeight(), 200);
    EXPECT_GE(tall.GetVisibleRect().Width(), 300);

    const int top = tall.GetWindowOrigin().y;
    // Two wheel steps move the content up by 16 pixels each.
    Wheel(scroller, -2);
    EXPECT_EQ(tall.GetWindowOrigin().y, top - 32);
    // Now everything fits: the offset must return to zero, the bar has nothing to do, and the
    // container is stretched to the whole content area.
    window.Resize({500, 600});
    EXPECT_EQ(tall.GetWindowOrigin().y, top);
    EXPECT_FALSE(scroller.GetVerticalBar().IsEnabled());
    EXPECT_EQ(scroller.GetContainer().size, scroller.GetContentRect().Size());
}

TEST_F(ScrollerTest, AViewerOfAnySizeFactorTakesNoMoreThanHalfTheScreen) {
    RXmlItem twice("c");
    for (const char* factor : {"ResizeX", "ResizeY"}) twice.SetAttribute(factor, 2);
    // Lives outside the loop because each window is given its address and must not outlast it.
    RTexturedStyle style;
    style.Start(twice);
    for (const int lines : {1, 1000}) {
        RString text;
        for (int i = 0; i < lines; i++) text += "many words in a row, ";
        RWindow large(nullptr, {}, "Large");
        large.SetStyle(&style);
        auto& viewer = large.AddClient<RViewer>("it", RContent::CreateText(text, RTextFlags::Left), true);
        large.Show();
        Pump();
        // The bound lies a little above one half, so that it does not depend on the exact size of
        // what surrounds the text.
        EXPECT_LT(viewer.GetHeight(), large.GetMonitorWorkArea().Height() * 0.6);
        EXPECT_LT(viewer.GetWidth(), large.GetMonitorWorkArea().Width() * 0.6);
        EXPECT_EQ(viewer.GetVerticalBar().IsEnabled(), lines > 1);
    }
}

TEST_F(ScrollerTest, AViewerOfALongTextTakesHalfTheScreenAndScrollsToItsEnd) {
    // The first text is one long paragraph that has to be wrapped, the second has a thousand short
    // lines of its own.
    for (const char* piece : {"many words in a row ", "a line\n"}) {
        RString text;
        for (int i = 0; i < 1000; i++) text += piece;
        // The same window serves both rounds, so the first viewer and the minimal size that it
        // caused must go before the next one is measured.
        window.DeleteChildren();
        window.ResetMinimalSize();
        auto& viewer = window.AddClient<RViewer>("it", RContent::CreateText(text, RTextFlags::Left), true);
        window.ResetMinimalSize();
        Show(viewer);
        const RRect screen = window.GetMonitorWorkArea();
        EXPECT_EQ(viewer.minimalClientSize.y, screen.Height() / 2);
        EXPECT_LT(window.GetWidth(), screen.Width() * 0.6);

        viewer.GetVerticalBar().End(true);
        Pump();
        const RControl& shown = Find("static");
        // The text must have the height that its final width needs, or its last lines would be cut
        // off. The visible part then has to reach the last row, which is the height minus one
        // since edges are inclusive.
        EXPECT_GE(shown.GetHeight(), shown.ComputePlasticSize(false, shown.GetWidth()));
        EXPECT_EQ(shown.GetVisibleRect().bottom, shown.GetHeight() - 1);
    }
}
