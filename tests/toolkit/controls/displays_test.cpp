/*
 * Checks controls that only display something, mostly by comparing pixels after the window is
 * shown. The tests share nothing but the fixture's small window, and colours that depend on the
 * theme are compared with each other instead of with fixed values.
 */
#include "control_fixture.h"
#include "gui/controls/color_box.h"
#include "gui/controls/panel_gradient.h"
#include "gui/controls/progress_bar.h"

namespace {
class Displays : public ControlFixture {
public:
    RWindow window{nullptr, {}, "Displays", {200, 150}};
};

TEST_F(Displays, AProgressBarRoundsItsPercentage) {
    const struct {
        double minimum, maximum, value;
        // The value is not limited to the range: (25 - 10) / (20 - 10) gives 150%. An empty range
        // counts as complete, which avoids a division by zero.
        const char* text;
    } cases[] = {{0, 100, 33.5, "34%"}, {0, 100, 33.4, "33%"}, {10, 20, 25, "150%"}, {5, 5, 0, "100%"}};
    for (const auto& [minimum, maximum, value, text] : cases) {
        RProgressBar& bar = window.Add<RProgressBar>("bar", minimum, maximum);
        bar.SetValue(value);
        EXPECT_EQ(bar.GetText(), text);
    }
}

TEST_F(Displays, AProgressBarRepaintsTheStripThatChanged) {
    RProgressBar& bar = window.AddClient<RProgressBar>("bar");
    window.Resize({1000, 150});
    window.Show();
    // 19.6 and 20.4 both read as 20%, so the text stays the same and only the strip around one
    // fifth of the width changes. The wide window makes that strip several pixels.
    bar.SetValue(19.6);
    const RPoint ahead{bar.GetWidth() / 5, 4};
    const RColor empty = PixelAt(bar, ahead);
    bar.SetValue(20.4);
    EXPECT_NE(PixelAt(bar, ahead), empty);
}

TEST_F(Displays, AColorBoxFillsAllButItsMargin) {
    RColorBox& box = window.AddClient<RColorBox>("box");
    box.explicitColor = RColor{.red = 255};
    box.margin = 3;
    box.minimalClientSize = {20, 20};
    window.Show();
    EXPECT_EQ(PixelAt(box, {3, 3}), *box.explicitColor);
    // One pixel further left lies in the margin of 3 and shows the background.
    const RColor ground = PixelAt(box, {2, 3});
    EXPECT_NE(ground, *box.explicitColor);
    box.SetOpacity(0);
    EXPECT_NEAR(PixelAt(box, {3, 3}).red, ground.red, 1);
}

TEST_F(Displays, AGradientRunsInsideItsEdges) {
    RPanelGradient& panel = window.AddClient<RPanelGradientBlack>("gradient");
    panel.minimalClientSize = {100, 100};
    const RColor green{.green = 255};
    panel.topEdge = panel.leftEdge = RPanelGradient::Shade{.explicitColor = green};
    window.Show();
    EXPECT_EQ(PixelAt(panel, {9, 0}), green);
    EXPECT_EQ(PixelAt(panel, {0, 9}), green);
    EXPECT_NEAR(PixelAt(panel, {1, 1}).green, 64, 2);
    EXPECT_NEAR(PixelAt(panel, {1, panel.GetHeight() - 1}).green, 0, 1);
}

TEST_F(Displays, ACaptionTurnsWhiteWithoutThoseThatShareIt) {
    const RContentDataPtr shared = RString("Heading");
    RStatic& heading = window.Add<RStatic>("heading", shared);
    window.Show();
    // Makes the heading's text white and its borders 5 wide, on a copy of the content.
    SetExtentCopy(heading);
    EXPECT_EQ(heading.GetContent()->explicitTextColor, (RColor{255, 255, 255}));
    EXPECT_FALSE(shared->explicitTextColor);

    // Without its borders the content is smaller by 2 * 5 in both directions.
    const RPoint padded = heading.GetContentSize();
    heading.EditContent().SetExtent({0, 0});
    EXPECT_EQ(padded, heading.GetContentSize() + RPoint(10, 10));
}
}  // namespace
