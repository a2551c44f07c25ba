/*
 * Shows a peak scale and three level meters in one window, feeds them through the meter group they
 * share and reads the outcome back from the screen. Feed hands the group a block of equal samples
 * and then moves the clock on, so that the meters have caught up before anything is checked. Lit
 * and Readout look at the two results, the coloured rows of a bar and the text on its button,
 * while CountPaint counts how often the window paints. The last test leaves that window alone and
 * checks a lying bar pixel by pixel.
 */
#include <cmath>

#include "control_fixture.h"
#include "gui/controls/button.h"
#include "gui/graphs/bar_meter.h"
#include "gui/graphs/peak_meter.h"
#include "gui/graphs/static_axis.h"
#include "gui/layout/side_layout.h"
#include "gui/lists/menu.h"

namespace {
struct Meters : ControlFixture, REventTarget {
    Meters() {
        group.Setup(2, 48000);
        window.flags.autoSaveState = false;
        auto& row = window.AddLayout<RLayoutHorizontal>();
        row.Add<RPeakMeter::AxisdB>();
        row.Add<RPeakMeter::PeakMeter>("In", group, RMeterGroup::In);
        row.Add<RPeakMeter::PeakMeter>("Out", group, RMeterGroup::Out);
        row.Add<RPeakMeter::GainReductionMeterLogarithmic>("R", group);
        window.OnPaint.Connect(this, &Meters::CountPaint);
        window.Show();
        Advance(100);
    }
    void CountPaint(const ROnNotifyParams&) { paints++; }
    // Each channel points to the same block, so they all carry the same peak. The count sets how
    // much time passes for the meters: at 48000 Hz, 4800 samples are 0.1 s.
    void Feed(RMeterGroup::Slot slot, float peak, int count = 4) {
        const std::vector<float> block(count, peak);
        const std::vector<const float*> channels(group.GetChannelCount(), block.data());
        group.FeedBlock(slot, channels.data(), count);
        Advance(50);
    }
    std::string Readout(const RString& meter) {
        return Find<RButton>(window, meter + "/Content").GetContent().GetText().ToUTF8();
    }
    /// The segments of a colour from the bottom, as fractions of the track.
    std::vector<double> Lit(const RString& path, RStdColor color) {
        const RControl& bar = Find(window, path);
        const RBitmap picture = Picture(window);
        // The picture is of the whole window, so the bar's own rectangle has to be moved by its
        // origin first.
        const RRect rect = bar.GetFrameRect().Moved(bar.GetWindowOrigin());
        std::vector<double> found;
        // Only the leftmost column is read, from the bottom row upwards. So front() is the lowest
        // row of the colour and back() the highest, and both need at least one match.
        for (int y = rect.bottom; y >= rect.top; y--)
            if (picture.At(rect.left, y) == bar.GetColor(color))
                found.push_back((rect.bottom - y) / (rect.Height() - 1.0));
        return found;
    }

    RMeterGroup group;
    RWindow window{nullptr, "meters", "Meters", {100, 500}};
    int paints = 0;
};
}  // namespace

TEST_F(Meters, BarsRiseOnTheScaleBesideThemAndLeaveAMark) {
    const RControl &axis = Find(window, "dB"), &bar = Find(window, "In/Channel1");
    // The scale is a control of its own, so its marks fit the bar only while both have the same
    // top and height.
    EXPECT_EQ(axis.GetWindowOrigin().y + axis.GetFrameRect().top,
              bar.GetWindowOrigin().y + bar.GetFrameRect().top);
    EXPECT_EQ(axis.GetFrameRect().Height(), bar.GetFrameRect().Height());

    Feed(RMeterGroup::Out, 1e-15f);  // what silence is inside the plug-in
    Feed(RMeterGroup::In, 0.25);
    // A peak of 0.25 reaches half of the track, as on a square root scale, while the readout is in
    // decibels: 20 * log10(0.25) is -12.04.
    EXPECT_NEAR(Lit("In/Channel1", RStdColor::Shape).back(), 0.5, 0.005);
    EXPECT_TRUE(Lit("Out/Channel1", RStdColor::Shape).empty());
    EXPECT_EQ(Readout("In") + " " + Readout("Out"), "-12.0 silence");

    Feed(RMeterGroup::In, 1);
    // The full bar is red only in its upper part, so the lowest red row shows where that part
    // begins.
    EXPECT_NEAR(Lit("In/Channel1", RStdColor::Red).front(), 0.9, 0.005);
    // These 14400 samples are 0.3 s of silence. The bar falls from 1 to exp(-0.25), about 0.78,
    // which is below the red part, so the single red row that remains is the mark at the old peak.
    Feed(RMeterGroup::In, 0, 14400);
    EXPECT_NEAR(Lit("In/Channel1", RStdColor::Shape).back(), std::exp(-0.25), 0.005);
    EXPECT_EQ(Lit("In/Channel1", RStdColor::Red).size(), 1u);
}

TEST_F(Meters, AGainHangsFromTheTop) {
    // A gain of 0.5 lights the track from 1 + log10(0.5) = 0.699 up to the top. A gain of 0 fills
    // it down to the bottom, and that channel decides the readout.
    group.gains = {0.5, 0};
    group.FeedGains(64);
    Advance(50);
    EXPECT_NEAR(Lit("R/Channel0", RStdColor::Shape).front(), 0.699, 0.005);
    EXPECT_NEAR(Lit("R/Channel0", RStdColor::Shape).back(), 1, 0.005);
    EXPECT_EQ(Lit("R/Channel1", RStdColor::Shape).front(), 0);
    EXPECT_EQ(Readout("R"), "silence");
}

TEST_F(Meters, OnlyWhatMovesIsPaintedAndNothingIsLeftBehind) {
    // The peaks jump up and down across the red limit. After each one the picture made of partial
    // paints must equal a complete repaint, pixel for pixel, or an old segment or mark was left
    // standing.
    for (const float peak : {0.1f, 0.85f, 0.f, 2.f, 0.f, 0.81f, 0.f, 0.3f}) {
        Feed(RMeterGroup::Out, peak, 60000);
        const RBitmap piecemeal = Picture(window);
        window.RepaintNow();
        EXPECT_TRUE(std::ranges::equal(piecemeal.GetPixels(), Picture(window).GetPixels())) << peak;
    }
    // About two seconds of the same level let bar and mark settle, so that the ten blocks after it
    // have nothing left to move.
    Feed(RMeterGroup::Out, 0.3f, 100000);
    paints = 0;
    for (int i = 0; i < 10; i++) Feed(RMeterGroup::Out, 0.3f, 512);
    EXPECT_EQ(paints, 0);
    Feed(RMeterGroup::Out, 0.5);
    // The change shows in two channels and still has to arrive as a single paint of the window.
    EXPECT_EQ(paints, 1);
}

TEST_F(Meters, AreFedOnlyWhileTheyShow) {
    EXPECT_TRUE(group.IsActive());
    window.HideWindow();
    EXPECT_FALSE(group.IsActive());
    window.Show();
    Advance(100);
    EXPECT_TRUE(group.IsActive());
    window.DeleteChildren();
    EXPECT_FALSE(group.IsActive());
}

TEST_F(Meters, AClickResetsAllReadoutsAndWithCtrlOne) {
    Feed(RMeterGroup::In, 0.5);
    Feed(RMeterGroup::Out, 0.5);
    Hold(RModifier::Ctrl);
    Click("In/Content");
    Advance(50);
    // With Ctrl only the clicked meter is reset. The other keeps 20 * log10(0.5) = -6.02 until the
    // plain click, which reaches it although it lands on the first meter.
    EXPECT_EQ(Readout("In") + " " + Readout("Out"), "silence -6.02");
    Hold(0);
    Click("In/Content");
    Advance(50);
    EXPECT_EQ(Readout("Out"), "silence");
}

TEST_F(Meters, FollowTheChannelsAndOfferAChoiceAmongMoreThanEight) {
    RControl& bar = Find(window, "Out/Channel1");
    EXPECT_FALSE(Find(window, "Out/Channel2").IsVisible());
    RightClick(bar);
    // Two channels leave nothing to choose, so the window itself is the only one shown and no menu
    // has opened.
    EXPECT_EQ(CountShownWindows(), 1);

    group.Setup(10, 48000);
    Advance(100);
    EXPECT_GE(Find(window, "R/Channel7").GetVisibleRect().Width(), 10);
    RightClick(bar);
    auto& menu = dynamic_cast<RMenu&>(Top());
    // Eight of ten channels fit, so the first one shown can be 0, 1 or 2. That makes three items,
    // and the last of them selects channel 2.
    EXPECT_TRUE(menu.GetItem(2) && !menu.GetItem(3));
    Click(menu, menu.GetVisibleItemRect(2).TopLeft() + RPoint{5, 5});
    EXPECT_EQ(group.GetFirstChannel(), 2);
}

TEST_F(Meters, ALyingBarLightsWholeSegments) {
    RWindow other(nullptr, "", "Bar");
    auto& bar = other.Add<RBarMeter>("bar");
    const RColor color{0, 0, 200};
    bar.AddRange({.from = 0.5, .to = 7, .color = {.own = color}});
    bar.AddRange({.from = NAN, .to = 0.2, .color = {.own = color}});
    other.Show();
    // Growing by the difference between control and frame makes the frame itself 101 pixels wide,
    // so that pixel 50 lies exactly at 0.5 and pixel 100 at the end.
    bar.Resize(bar.size - bar.GetFrameRect().Size() + RPoint{101, 10});
    const RPoint start = bar.GetFrameRect().TopLeft();
    // The range that ends at 7 is cut at the end of the bar, and the one that starts at NAN paints
    // nothing, which pixel 0 shows. Pixel 51 is dark because it falls into the gap between two
    // segments.
    for (const auto& [x, lit] : {std::pair{0, false}, {48, false}, {50, true}, {51, false}, {100, true}})
        EXPECT_EQ(PixelAt(bar, start + RPoint{x, 5}) == color, lit) << x;

    EXPECT_EQ(ShadeSegmentColor(color), (RColor{0, 0, 136}));
    EXPECT_EQ(ShadeSegmentColor({}), (RColor{64, 64, 64}));
}
