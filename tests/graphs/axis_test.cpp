/*
 * Checks which labels the axis renderers produce, how a layout thins them out and keeps them
 * inside its rectangle, and where a grid snaps. Label positions are fractions of the axis from 0
 * to 1, independent of pixels until Layout is given a rectangle and a text measure.
 */
#include <gtest/gtest.h>

#include <cmath>

#include "geometry_printing.h"
#include "gui/graphs/axis_renderer.h"
#include "gui/graphs/grid_snap.h"
#include "pixel_drawer.h"

namespace {
/// "text@value", the value in thousandths.
std::string Describe(const RAxisRenderer& axis) {
    std::string all;
    for (const RLabelRecord& label : axis.GetLabels())
        all += label.text.GetText().ToUTF8() + "@" + std::to_string(std::lround(label.value * 1000)) + " ";
    return all;
}

std::string Decibels(double minimum, double maximum, int step, bool unit) {
    RAxisRendererVolumedBValues axis;
    axis.SetRange(minimum, maximum, step, unit);
    return Describe(axis);
}
}  // namespace

TEST(Axis, EachKindHasItsLabels) {
    EXPECT_EQ(Decibels(-20, 0, 6, true), "-18 dB@100 -12 dB@400 -6 dB@700 0 dB@1000 ");
    // -5 lies 5 / 10.4 along the range, hence 481, but 0 stands on the end itself and not at 962.
    EXPECT_EQ(Decibels(-10, 0.4, 5, false), "-10@0 -5@481 0@1000 ");
    EXPECT_EQ(Decibels(3, 3, 1, false), "3@1000 ");
    EXPECT_EQ(Decibels(0, 5, 0, false), "");

    RAxisRendererPercents percents;
    percents.SetRange(0, 10, 1);
    percents.SetRange(-100, 100, 100);
    EXPECT_EQ(Describe(percents), "-100%@0 0%@500 100%@1000 ");

    // The range is given in powers of ten: 2 to 3 is 100 to 1000 Hz, and 200 lies at log10(2) =
    // 0.301.
    EXPECT_EQ(Describe(RAxisRendererFrequencyLog({2, 3})), "100@0 200@301 500@699 1k@1000 ");
    EXPECT_EQ(RAxisRendererFrequencyLog().GetLabels().size(), 10u);

    const std::string volume = Describe(RAxisRendererVolumedB());
    // A label stands at the square root of its gain, 10^(dB / 40), so -120 dB comes to 0.001 and
    // -6 dB to 0.708.
    EXPECT_TRUE(volume.starts_with("silence@0 -120 dB@1 ")) << volume;
    EXPECT_TRUE(volume.ends_with("-24 dB@251 -18 dB@355 -12 dB@501 -6 dB@708 0 dB@1000 ")) << volume;
}

TEST(Axis, EndLabelsStayInsideAndCrowdedOnesGo) {
    PixelDrawer drawer;
    RAxisRendererIntegers axis;
    axis.SetRange(0, 4, 1);
    const RPoint size = axis.GetLabels()[0].text->GetSize(drawer);
    ASSERT_EQ(size, (RPoint{14, 18}));

    const RAxisLayout lying = axis.Layout(drawer, {10, 0, 110, 20}, false, 12);
    // The middles lie 25 pixels apart. Label 1 would begin at 28, less than 12 after label 0 ends
    // at 23, so labels 1 and 3 go.
    ASSERT_EQ(lying.visible.size(), 3u);
    EXPECT_EQ(lying.visible[0].rect, (RRect{10, 0, 23, 20}));
    EXPECT_EQ(lying.visible[1].rect, (RRect{53, 0, 66, 20}));
    EXPECT_EQ(lying.visible[2].rect, (RRect{97, 0, 110, 20}));

    const RAxisLayout upright = axis.Layout(drawer, {0, 10, 30, 410}, true, 10, {0.5, 1});
    // Labels 0 and 1 lie below the view but keep their places in the list, so index 3 is the label
    // at 0.75, halfway up.
    EXPECT_EQ(upright.visible[3].pixel, 210);
    EXPECT_EQ(upright.visible[4].rect, (RRect{0, 10, 30, 27}));
}

TEST(Axis, MinorFrequenciesGiveWayToLabelsThatDidNotFit) {
    PixelDrawer drawer;
    const RAxisRendererFrequencyLog axis;
    const auto frequencies = [&](int width) {
        std::vector<long> found;
        for (const auto& line : axis.Layout(drawer, {0, 0, width, 20}, false, 10).extraLines)
            found.push_back(std::lround(20 * std::pow(1000, line.pixel / width)));
        return found;
    };
    EXPECT_EQ(frequencies(3000), (std::vector<long>{30, 40, 60, 70, 80, 90, 300, 400, 600, 700, 800, 900,
                                                    3000, 4000, 6000, 7000, 8000, 9000}));
    // The eight inner labels find no room here and become lines, listed from right to left,
    // without any minor frequencies.
    EXPECT_EQ(frequencies(100), (std::vector<long>{10000, 5000, 2000, 1000, 500, 200, 100, 50}));
}

TEST(GridSnap, TakesTheNearestLineOrEnd) {
    RGridSnap grid;
    EXPECT_EQ(grid.Snap(0.3), 0.3);
    grid.Add(0.5);
    grid.Add(0.25);
    // Once there are lines, the ends 0 and 1 attract too. 0.375 is equally far from 0.25 and 0.5
    // and goes up.
    for (const auto& [from, to] :
         {std::pair{-1.0, 0.0}, {0.1, 0}, {0.2, 0.25}, {0.375, 0.5}, {0.8, 1}, {2, 1}})
        EXPECT_EQ(grid.Snap(from), to) << from;
}
