#include "control_fixture.h"
#include "failure_message.h"
#include "geometry_printing.h"
#include "gui/controls/static.h"
#include "gui/layout/border_layout.h"
#include "gui/layout/corner_layout.h"
#include "gui/layout/grid_layout.h"
#include "gui/layout/switch_layout.h"
#include "gui/style/style.h"
#include "xml/xml_item.h"

namespace {
constexpr RPoint kFixed{0, 0}, kWide{100, 0}, kHigh{0, 100}, kBoth{100, 100};

class Box : public RControl {
public:
    Box(RControl* parent, RPoint newSize, RPoint ratio = kFixed) : RControl(parent, {}, RControlType::Empty) {
        size = minimalSize = newSize;
        layoutRatio = ratio;
    }
    uint8_t GetResizableDirections() const override { return kStretchBoth; }
};

/// Covers 1200 pixels in whatever shape.
class PlasticBox : public Box {
public:
    explicit PlasticBox(RControl* parent) : Box(parent, {10, 10}) { flags.plastic = true; }
    int ComputePlasticSize(bool, int length) const override { return 1200 / std::max(length, 1); }
};

RXmlItem Element(RArray<RXmlItem::Attribute> attributes) {
    RXmlItem item;
    item.SetAttributes(std::move(attributes));
    return item;
}

class Layouts : public ControlFixture {
protected:
    template <class T, class... Arguments>
    T& Make(int spacing, Arguments... arguments) {
        T& layout = owner.AddLayout<T>(arguments...);
        layout.space = spacing - owner.GetStyle().GetMetric(RStdMetric::DefLayoutSpace);
        return layout;
    }
    RLayoutNeeds Needs() const {
        RLayoutNeeds needs;
        for (const auto& layout : owner.GetLayouts())
            layout->ComputeSize(needs, RLayout::MinimalSizeComputer);
        return needs;
    }
    RPoint NeededSize() const { return Needs().strips + Needs().rest; }

    RControl owner{nullptr, "owner", RControlType::Empty};
    const RRect area{0, 0, 199, 99};
};

TEST_F(Layouts, ASideTakesAStripOffItsEdge) {
    using enum RLayoutSide::Edge;
    const struct {
        RLayoutSide::Edge edge;
        RRect strip, rest;
    } cases[] = {
        {Left, {0, 0, 15, 99}, {20, 0, 199, 99}},
        {Top, {0, 0, 199, 9}, {0, 14, 199, 99}},
        {Right, {184, 0, 199, 99}, {0, 0, 179, 99}},
        {Bottom, {0, 90, 199, 99}, {0, 0, 199, 85}},
    };
    for (const auto& [edge, strip, rest] : cases) {
        auto& side = Make<RLayoutSide>(4, edge);
        side.Add<Box>(RPoint{50, 50}).SetVisible(false);
        EXPECT_EQ(side.Arrange(area), area);
        Box& box = side.Add<Box>(RPoint{16, 10}, kBoth);
        EXPECT_EQ(side.Arrange(area), rest);
        EXPECT_EQ(box.GetRect(), strip);
        EXPECT_EQ(side.GetStretchFlags(), edge == Left || edge == Right ? kStretchY : kStretchX);
    }
}

TEST_F(Layouts, StripsAddUpAndRememberTheSpacingThatNothingNeeds) {
    auto& left = Make<RLayoutLeft>(4);
    left.Add<Box>(RPoint{16, 30});
    left.Add<Box>(RPoint{10, 6});
    EXPECT_EQ(NeededSize(), (RPoint{20, 40}));
    EXPECT_EQ(Needs().gapLeft, 4);

    Make<RLayoutTop>(4).Add<Box>(RPoint{50, 38});
    EXPECT_EQ(NeededSize(), (RPoint{70, 42}));
    EXPECT_EQ(Needs().gapLeft, 0);
    EXPECT_EQ(Needs().gapTop, 2);
}

TEST_F(Layouts, RatiosShareWhatIsFree) {
    auto& column = Make<RLayoutVertical>(5);
    EXPECT_TRUE(column.Arrange(area).IsEmpty());
    Box& first = column.Add<Box>(RPoint{10, 20}, kBoth);
    Box& second = column.Add<Box>(RPoint{30, 20}, RPoint{0, 300});
    column.Arrange({0, 0, 49, 100});
    EXPECT_EQ(first.GetRect(), (RRect{0, 0, 49, 23}));
    EXPECT_EQ(second.GetRect(), (RRect{0, 29, 29, 100}));
    EXPECT_EQ(NeededSize(), (RPoint{35, 85}));

    column.LoadControlFromXml(first, Element({{"space", "7"}}));
    first.SetCollapsed(true);
    first.collapsedSize = {0, 8};
    column.Arrange({0, 0, 49, 100});
    EXPECT_EQ(second.GetRect(), (RRect{0, 20, 29, 100}));
}

TEST_F(Layouts, APlasticControlGetsTheLengthThatItsThicknessNeeds) {
    auto& top = Make<RLayoutTop>(0);
    auto& lone = top.Add<PlasticBox>();
    EXPECT_EQ(top.Arrange(area).top, 6);
    EXPECT_EQ(lone.GetRect(), (RRect{0, 0, 199, 5}));
    owner.minimalClientSize = {40, 0};
    EXPECT_EQ(NeededSize(), (RPoint{40, 30}));

    auto& column = Make<RLayoutVertical>(0);
    column.Add<PlasticBox>();
    Box& below = column.Add<Box>(RPoint{1, 1}, kBoth);
    column.Arrange({0, 0, 59, 99});
    EXPECT_EQ(below.GetRect(), (RRect{0, 20, 59, 99}));
}

TEST_F(Layouts, AGridFitsColumnsAndRowsAndLeavesWhatIsBelow) {
    auto& grid = Make<RLayoutGrid>(4, 2);
    EXPECT_EQ(grid.Arrange(area), area);
    grid.Add<Box>(RPoint{40, 10});
    Box& field = grid.Add<Box>(RPoint{40, 20}, kWide);
    grid.Add<Box>(RPoint{90, 90}).SetVisible(false);
    grid.SkipCells(1);
    Box& label = grid.Add<Box>(RPoint{30, 10});
    EXPECT_EQ(grid.Arrange(area), (RRect{0, 38, 199, 99}));
    EXPECT_EQ(field.GetRect(), (RRect{44, 0, 199, 19}));
    EXPECT_EQ(label.GetRect(), (RRect{0, 24, 29, 33}));
    EXPECT_EQ(NeededSize(), (RPoint{84, 38}));
    EXPECT_EQ(grid.GetStretchFlags(), kStretchX);
}

TEST_F(Layouts, SpansWidenTheirColumnsAndSkipTheirCells) {
    auto& grid = Make<RLayoutGrid>(0, 3);
    grid.Add<Box>(RPoint{30, 10});
    Box& second = grid.Add<Box>(RPoint{40, 10});
    Box& tall = grid.Add<Box>(RPoint{5, 10}, kHigh);
    grid.LoadControlFromXml(tall, Element({{"vspan", "9"}}));
    grid.LoadControlFromXml(grid.Add<Box>(RPoint{101, 10}), Element({{"hspan", "2"}}));
    grid.SkipCells(1);
    auto& text = grid.Add<PlasticBox>();
    text.layoutRatio = kWide;
    grid.SetHSpan(text, 2);
    grid.Arrange(area);
    EXPECT_EQ(second.position.x, 46);
    EXPECT_EQ(tall.GetRect(), (RRect{101, 0, 105, 30}));
    EXPECT_EQ(text.GetRect(), (RRect{0, 20, 100, 30}));
}

TEST_F(Layouts, AGridFillsTheHeightAndGroupsColumnsWhenAsked) {
    auto& grid = Make<RLayoutGrid>(5);
    grid.LoadFromXml(Element({{"columns", "4"}, {"verticalfill", "1"}, {"columnspancount", "2"}}));
    grid.Add<Box>(RPoint{10, 20});
    Box& grouped = grid.Add<Box>(RPoint{10, 20}, kWide);
    grid.Add<Box>(RPoint{10, 20});
    grid.Add<Box>(RPoint{25, 20});
    grid.Add<Box>(RPoint{10, 1}, kHigh);
    grid.AppendRow();
    Box& last = grid.Add<Box>(RPoint{10, 1}, kHigh);
    grid.Arrange({0, 0, 199, 109});
    EXPECT_EQ(grouped.GetWidth(), 25);
    EXPECT_EQ(last.GetRect(), (RRect{0, 70, 9, 109}));
}

TEST_F(Layouts, AGridGoesOnSoundlyAfterControlsHaveLeft) {
    auto& grid = Make<RLayoutGrid>(0, 2);
    const auto add = [&]() -> Box& { return grid.Add<Box>(RPoint{10, 10}); };
    owner.DeleteChild(add());
    Box &first = add(), &dropped = add();
    owner.DeleteChild(add());
    Box& next = add();
    grid.Arrange(area);
    EXPECT_EQ(dropped.position, (RPoint{10, 0}));
    EXPECT_EQ(next.position, (RPoint{0, 10}));

    grid.SetColumns(1);
    EXPECT_FALSE(dropped.IsLayoutManaged());
    owner.DeleteChild(first);
    Box& last = add();
    grid.Arrange(area);
    EXPECT_EQ(next.position, (RPoint{0, 0}));
    EXPECT_EQ(last.position, (RPoint{0, 10}));
    EXPECT_EQ(FailureMessage([&] { grid.SetRowCount(-1); }), "Index out of range.");
}

TEST_F(Layouts, ACornerLayoutFramesTheRest) {
    auto& frame = Make<RLayoutCorner>(2);
    const auto add = [&](const char* target, RPoint size, RPoint ratio) -> Box& {
        Box& box = owner.Add<Box>(size, ratio);
        frame.LoadControlFromXml(box, Element({{"target", target}}));
        return box;
    };
    Box& corner = add("corner3", {16, 16}, kFixed);
    Box& bar = add("RIGHT", {5, 30}, kBoth);
    EXPECT_EQ(frame.Arrange({0, 0, 99, 99}), (RRect{0, 0, 81, 81}));
    EXPECT_EQ(corner.GetRect(), (RRect{84, 84, 99, 99}));
    EXPECT_EQ(bar.GetRect(), (RRect{84, 0, 99, 81}));
    EXPECT_EQ(NeededSize(), (RPoint{18, 48}));

    owner.DeleteChild(corner);
    owner.DeleteChild(bar);
    EXPECT_EQ(frame.Arrange(area), area);
    EXPECT_EQ(FailureMessage([&] { add("middle", {}, {}); }), "Invalid target for corner layout.");
}

TEST_F(Layouts, ASwitchShowsOneAndAsksRoomForAll) {
    auto& pages = Make<RLayoutSwitch>(4);
    Box& large = pages.Add<Box>(RPoint{80, 10}, kBoth);
    Box& narrow = pages.Add<Box>(RPoint{50, 20}, kHigh);
    EXPECT_TRUE(pages.Arrange(area).IsEmpty());
    pages.ShowOnly(&narrow);
    EXPECT_FALSE(large.IsVisible());
    EXPECT_EQ(pages.Arrange(area), (RRect{53, 0, 199, 99}));
    EXPECT_EQ(narrow.GetRect(), (RRect{0, 0, 49, 99}));
    EXPECT_EQ(NeededSize(), (RPoint{80, 20}));
    pages.ShowOnly(nullptr);
    EXPECT_EQ(pages.Arrange(area), area);
}

TEST_F(Layouts, ABorderKeepsItsMargins) {
    auto& border = Make<RLayoutOccupyBorder>(0, 10, 10, 10, 10);
    EXPECT_EQ(border.Arrange({0, 0, 15, 15}), (RRect{10, 10, 10, 10}));
    border.LoadFromXml(Element({{"y1", "3"}}));
    EXPECT_EQ(border.Arrange(area), (RRect{10, 3, 189, 96}));
    border.LoadFromXml(Element({{"y2", "5"}}));
    EXPECT_EQ(Needs().strips, (RPoint{20, 8}));
    EXPECT_THROW(border.Add<Box>(RPoint{}), RException);
}

TEST_F(Layouts, AFormRowGivesItsLabelRoomAndTheControlTheRest) {
    RWindow window(nullptr, {}, "Form", {300, 100});
    auto& gain = AddLabeled<RStatic>(window, "A rather long caption", "gain", "0 dB");
    auto& pan = AddLabeled<RStatic>(window, "Pan", "pan", "Centre");
    window.Show();
    auto& label = Find<RStatic>(window, "gainLabel");
    EXPECT_GE(label.GetWidth(), label.GetContentSize().x);
    EXPECT_GT(gain.position.x, label.GetRect().right);
    EXPECT_EQ(gain.GetRect().right, window.GetFullContentRect().right);
    EXPECT_EQ(pan.position.x, gain.position.x);
    EXPECT_GT(pan.position.y, gain.GetRect().bottom);
    gain.SetVisible(false);
    EXPECT_FALSE(label.IsVisible());
}
}  // namespace
