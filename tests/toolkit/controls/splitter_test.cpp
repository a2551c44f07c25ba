/*
 * Checks how a splitter divides its area among cells and how dragging a separator changes that
 * division. Each test builds a grid of two columns from a description, drags at points computed
 * from the first cell's rectangle, and reads the cell sizes back. Shares can also come from a
 * stored state, and they pass through the same minimal sizes as a drag.
 */
#include "gui/controls/splitter.h"

#include "described_window.h"

namespace {
class SplitterTest : public DescribedWindow {
protected:
    // Inside its frame there are 400 pixels for the columns, and a separator of 5.
    RSplitter& ShowSplitter(const std::string& cells, int rows = 1) {
        return Show<RSplitter>(
            "<splitter id='it' clientlayout='1' background='1' minclientsizex='405' minclientsizey='205' "
            "columns='2' rows='" +
            std::to_string(rows) + "'>" + cells + "</splitter>");
    }
    std::pair<int, int> Widths() { return {Find("a").GetWidth(), Find("b").GetWidth()}; }
    // The right edge is inclusive, so 3 pixels on is the middle of the 5 pixel separator. It is
    // computed from the present layout and must be called again after each drag.
    RPoint BesideFirst() { return {Find("a").GetRect().right + 3, Find("a").GetRect().top + 10}; }
};
}  // namespace

TEST_F(SplitterTest, SharesByRatioAndKeepsMinimalSizesWhileDragged) {
    auto& splitter = ShowSplitter(
        "<container id='a' layoutratiox='30'/><container id='b' layoutratiox='70' minclientsizex='99'/>");
    // The 400 pixels are divided 30 to 70.
    EXPECT_EQ(Widths(), std::pair(120, 280));
    EXPECT_EQ(Find("a").GetRect().TopLeft(), splitter.GetContentRect().TopLeft());
    Drag(splitter, BesideFirst(), BesideFirst() + RPoint{50, 0});
    EXPECT_EQ(Widths(), std::pair(170, 230));
    // The pointer goes far beyond the window, but the second cell is held at 100 pixels by its
    // minimal size.
    Drag(splitter, BesideFirst(), {900, 20});
    EXPECT_EQ(Widths(), std::pair(300, 100));

    RXmlItem state;
    splitter.StoreState(state);
    EXPECT_EQ(state.GetAttribute("columns1").ToUTF8(), "100");
    // Stored numbers are shares, not pixels: 10 to 30 becomes 100 to 300. A share that would leave
    // the second cell 10 pixels gives way to its minimum. The sum of the last pair overflows a
    // double, and the columns must still come out equal.
    for (const auto& [stored, widths] : {std::pair("<s columns0='10' columns1='30'/>", std::pair(100, 300)),
                                         {"<s columns0='390' columns1='10'/>", {300, 100}},
                                         {"<s columns0='1e308' columns1='1e308'/>", {200, 200}}}) {
        splitter.LoadState(Parse(stored));
        window.Refresh();
        EXPECT_EQ(Widths(), widths) << stored;
    }
}

TEST_F(SplitterTest, ACrossingMovesBothSeparatorsAndTheEdgesMoveNone) {
    // Three containers leave the fourth cell of the grid empty.
    auto& splitter = ShowSplitter("<container id='a'/><container id='b'/><container/>", 2);
    const RRect first = Find("a").GetRect(), area = splitter.GetContentRect();
    // Two pixels past both inclusive edges lies inside the vertical and the horizontal separator
    // at once.
    const RPoint crossing{first.right + 2, first.bottom + 2};
    const RCursor* custom = nullptr;
    EXPECT_EQ(splitter.GetCursorAt(crossing, custom), RStdCursor::Size);
    EXPECT_EQ(splitter.GetCursorAt(BesideFirst(), custom), RStdCursor::ArrowLR);
    // One drag changes both directions: the first cell goes from 200 by 100 to 170 by 120.
    Drag(splitter, crossing, crossing + RPoint{-30, 20});
    EXPECT_EQ(Find("a").size, (RPoint{170, 120}));

    window.Resize(window.size + RPoint{1, 1});  // leaves a pixel over
    // The area was copied before the window grew, so one past its corner is the added pixel. No
    // separator may answer there.
    EXPECT_EQ(splitter.GetCursorAt({area.right + 1, area.bottom + 1}, custom), RStdCursor::Arrow);
}
