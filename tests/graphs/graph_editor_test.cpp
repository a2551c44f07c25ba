/*
 * Tests what a graph editor does for any graph: painting order, mouse routing, zooming, grids,
 * labels, the hover label and stored state. The graphs are mostly marks that count their paints
 * and presses, which shows who was asked and who was left out. The view is a part of the whole
 * from 0 to 1 on both axes, apart from the ranges in which the graphs give their values. Changes
 * made through a zoomer need a Pump before the editor shows them.
 */
#include <cmath>

#include "graph_window.h"
#include "gui/controls/zoomer.h"
#include "gui/graphs/axis_renderer.h"
#include "gui/layout/xml_loader.h"
#include "gui/raster/drawer.h"
#include "xml/xml_attributes.h"

namespace {
/// A square around the middle of its range, which takes presses on itself.
struct Mark : RGraphWithRanges {
    explicit Mark(RColor own) { color = own; }

    RGraphArea GetRange() const override { return {{-10, 10}, {100, 200}}; }
    // One pixel grown by three on each side gives a square of 7 by 7. It is worked out anew on
    // each call and so follows the view.
    RRect GetRect() const { return RRect::FromSize(ToPaintedPixel({0, 150}), {1, 1}).Grown(3, 3); }
    void Paint(RGraphEditor&, RDrawer& drawer) override {
        drawer.FillRectangle(GetRect(), GetColor(drawer));
        paints++;
    }
    bool OnMouseEvent(RGraphEditor& editor, const RSystemEvent& event) override {
        // The event comes in other coordinates than the rectangle, hence ToOwn. Returning false
        // leaves the press to the next graph or to the editor.
        if (!event.IsButtonDown() || !GetRect().Contains(editor.ToOwn(event.Position()))) return false;
        presses++;
        return true;
    }
    bool StoreXML(RXmlItem& item) const override {
        item.SetAttribute("presses", presses);
        return true;
    }
    void LoadXML(const RXmlItem& item) override { ReadAttribute(item, "presses", presses); }

    int paints = 0, presses = 0;
};

constexpr RColor kRed{.red = 255}, kGreen{.green = 255};

struct GraphEditor : GraphWindow {
    // Compares minimum and maximum of both axes. An empty area stands for the whole view, 0 to 1.
    void ExpectView(RGraphArea expected) {
        for (const auto axis : {&RGraphArea::x, &RGraphArea::y}) {
            EXPECT_NEAR((editor.GetView().*axis).minimum, (expected.*axis).minimum, 1e-6);
            EXPECT_NEAR((editor.GetView().*axis).maximum, (expected.*axis).maximum, 1e-6);
        }
    }

    Mark red{kRed}, green{kGreen};
};
}  // namespace

TEST_F(GraphEditor, TheFirstGraphLiesOnTopAndIsAskedFirst) {
    editor.AddGraph(red);
    editor.AddGraph(green);
    Show();
    // The range was not set by the test but comes from the marks.
    EXPECT_EQ(editor.axisY.range, (RGraphRange{100, 200}));
    const RPoint middle = InPlot(200, 100);
    EXPECT_EQ(red.ToPaintedPixel({0, 150}), middle);
    EXPECT_EQ(PixelAt(editor, middle), kRed);
    Click(editor, middle);
    EXPECT_EQ(std::pair(red.presses, green.presses), std::pair(1, 0));

    // The foreground flag lifts green above red although it was added later, and a graph that is
    // not editable gets no presses.
    green.SetFlag(GraphForeground);
    red.SetFlag(GraphEditable, false);
    editor.Update();
    Click(editor, middle);
    EXPECT_EQ(PixelAt(editor, middle), kGreen);
    EXPECT_EQ(std::pair(red.presses, green.presses), std::pair(1, 1));
}

TEST_F(GraphEditor, AGraphMayEndBeforeItsEditor) {
    auto mark = std::make_unique<Mark>(kRed);
    editor.AddGraph(*mark);
    editor.AddGraph(green);
    Show();
    // The editor refers to graphs that it does not own. Painting and clicking afterwards must not
    // reach the one that has ended.
    mark.reset();
    Wheel(editor, 1);
    Click(editor, green.GetRect().TopLeft());
    EXPECT_EQ(green.presses, 1);
}

TEST_F(GraphEditor, AnOverlayIsPaintedAloneAndLetsTheMouseThrough) {
    red.SetFlag(GraphOwnOverlay);
    editor.AddGraph(green);
    editor.AddGraph(red);
    Show({301, 251});
    const RPoint middle = InPlot(150, 125);
    // The corners of the 7 by 7 square, which would miss if the overlay were shifted by one pixel.
    for (const int dx : {-3, 3}) EXPECT_EQ(PixelAt(editor, middle + RPoint{dx, dx}), kRed);

    // Counting starts after the first picture. The request then paints red once and leaves green
    // as it was.
    red.paints = green.paints = 0;
    RequestGraphRepaint(editor, red);
    Advance(60);
    EXPECT_EQ(std::pair(red.paints, green.paints), std::pair(1, 0));
    Click(editor, middle);
    EXPECT_EQ(green.presses, 1);
}

TEST_F(GraphEditor, AltZoomsIntoARectangleAndWithCtrlDragsTheView) {
    editor.AddGraph(red);
    Show();
    Hold(RModifier::Alt);
    Drag(editor, InPlot(100, 50), InPlot(100, 150));  // without width
    ExpectView({});
    Drag(editor, InPlot(200, 100), InPlot(100, 200));
    ExpectView({{0.25, 0.5}, {0.5, 1}});
    // The drag began right on the mark, but with Alt the editor keeps the press for itself.
    EXPECT_EQ(red.presses, 0);
    // The middle of the whole is now the right end and the lower end of the view.
    EXPECT_EQ(red.ToPaintedPixel({0, 150}), InPlot(400, 0));

    Hold(RModifier::Alt | RModifier::Ctrl);
    // The pointer moves 200 of 400 steps to the left, half of a view that is 0.25 wide, so the
    // view goes 0.125 to the right. In height it goes down by half of 0.5.
    Drag(editor, InPlot(300, 50), InPlot(100, 150));
    ExpectView({{0.375, 0.625}, {0.25, 0.75}});

    editor.ShowZoomers(true, false);
    // Both keys are still held, but without the vertical zoomer the press reaches the graph.
    Click(editor, red.GetRect().TopLeft());
    EXPECT_EQ(red.presses, 1);
}

TEST_F(GraphEditor, WheelAndKeysMoveTheView) {
    Show();
    const RPoint at = editor.GetWindowOrigin() + InPlot(100, 200);
    window.DispatchEvent({.kind = RSystemEvent::MouseWheel, .x = at.x, .y = at.y, .wheelDelta = 360});
    // The view shrinks to 0.8 around the pointer, which stays where it is: 0.25 - 0.25 * 0.8 =
    // 0.05, and the upper end remains at 1.
    ExpectView({{0.05, 0.85}, {0.2, 1}});
    Hold(RModifier::Alt);
    DoubleClick(editor, InPlot(100, 200));
    ExpectView({});

    Hold(0);
    Type("3");
    // The width is now 0.75 * 0.75 = 0.5625, centred on 0.5. An arrow key moves the view by 0.15
    // of that width.
    ExpectView({{0.21875, 0.78125}, {0.21875, 0.78125}});
    PressKey(RKey::Right);
    PressKey(RKey::Down);
    const double step = 0.15 * 0.5625;
    ExpectView({{0.21875 + step, 0.78125 + step}, {0.21875 - step, 0.78125 - step}});
}

TEST_F(GraphEditor, TheGridOfARendererSnapsUntilTheViewIsTooNarrow) {
    RAxisRendererIntegers axis;
    axis.SetRange(0, 2, 1);
    editor.axisX.renderer = &axis;
    editor.axisY.subdivisions = 0;
    Show();
    // The lines are the eighths between the two ends, so 0.4 goes to 3 / 8, which is pixel 150.
    EXPECT_EQ(editor.GetGridX().GetLineCount(), 7);
    EXPECT_EQ(editor.SnapX(0.4), 0.375);
    EXPECT_EQ(editor.SnapY(0.4), 0.4);
    EXPECT_TRUE(IsPainted(InPlot(150, 50)));
    EXPECT_FALSE(IsPainted(InPlot(151, 50)));

    // A tenth of the range fills the plot now, and the value passes unchanged.
    editor.GetZoomerX().SetRange(0, 1, 0, 0.1, true);
    Pump();
    EXPECT_EQ(editor.SnapX(0.4), 0.4);
}

TEST_F(GraphEditor, WithoutARendererLabelsAndGridAreEven) {
    std::vector<double> labels;
    editor.SetFormatX([&](double value) { return labels.push_back(value), RString("x"); });
    editor.axisX.range = {0, 10};
    editor.axisY.subdivisions = 0;
    Show({600, 100});
    // Show has already asked for labels, so the list is emptied to catch a single repaint.
    labels.clear();
    editor.RepaintNow();
    // The ends come first, which gives them their room before the labels between them.
    EXPECT_EQ(labels, (std::vector<double>{0, 10, 1, 2, 3, 4, 5, 6, 7, 8, 9}));

    const RBitmap picture = Picture(editor);
    const RPoint start = editor.GetWindowOrigin() + InPlot(0, 50);
    // The map is sorted by shade, so the counts come out from the darkest to the lightest.
    // Together they are the 599 pixels looked at.
    std::map<int, int> pixelsByRed;
    for (int x = 1; x < 600; x++) pixelsByRed[picture.At(start.x + x, start.y).red]++;
    std::vector<int> counts;
    for (const auto& [red, count] : pixelsByRed) counts.push_back(count);
    EXPECT_EQ(counts, (std::vector<int>{520, 60, 19}));  // ground, minor lines, major lines
}

TEST_F(GraphEditor, TheHoverLabelChangesSidesAtTheEdgeAndLeavesWithTheMouse) {
    HideGrid();
    RPointF asked;
    editor.pointFormatter = [&](RPointF value) { return asked = value, RString("label"); };
    editor.showsMousePosition = true;
    editor.AddGraph(red);
    Show();
    const RBitmap plain = Picture(editor);
    MoveTo(editor, InPlot(100, 150));
    // A quarter of -10 to 10 is -5, and three quarters of 100 to 200 is 175.
    EXPECT_EQ(std::pair(asked.x, asked.y), std::pair(-5.0, 175.0));
    EXPECT_TRUE(IsPainted(InPlot(120, 150)));
    MoveTo(editor, InPlot(390, 150));
    EXPECT_TRUE(IsPainted(InPlot(370, 150)));
    EXPECT_FALSE(IsPainted(InPlot(120, 150)));
    MoveOutside();
    EXPECT_TRUE(std::ranges::equal(Picture(editor).GetPixels(), plain.GetPixels()));
}

TEST_F(GraphEditor, StateHoldsTheViewAndEachGraph) {
    editor.AddGraph(red);
    editor.AddGraph(green);
    Show();
    editor.ZoomInAt(InPlot(0, 0));
    red.presses = 1;
    green.presses = 2;
    RXmlItem state;
    EXPECT_TRUE(editor.StoreState(state));
    // Without its item the first graph has nothing to load and keeps its 7, while the second still
    // finds its own by number.
    state.RemoveSubItems("graph0");

    editor.ZoomOutAt(InPlot(0, 0));
    red.presses = green.presses = 7;
    editor.LoadState(state);
    EXPECT_EQ(std::pair(red.presses, green.presses), std::pair(7, 2));
    // The stored view begins at 0 and is 0.8 wide, so the middle lies at 0.5 / 0.8 = 0.625 of the
    // plot: 250 of 400 and 125 of 200.
    EXPECT_EQ(green.ToPaintedPixel({0, 150}), InPlot(250, 125));
}

TEST_F(GraphEditor, APlotOfOnePixelAndRangesWithoutSpanDoNoHarm) {
    editor.AddGraph(red);
    editor.axisX.range = {NAN, INFINITY};
    editor.axisY.range = {1, 1};
    Show();
    // Takes off all of the plot but one pixel, whatever room the editor uses around it.
    editor.size = editor.size - Plot().Size() + RPoint{1, 1};
    editor.Update();
    ASSERT_EQ(Plot().Size(), (RPoint{1, 1}));
    editor.ZoomInAt(Plot().TopLeft());
    Pump();
    ExpectView({{0, 0.8}, {0, 0.8}});
    EXPECT_EQ(red.ToPaintedPixel({3, 120}), Plot().TopLeft());
}

TEST_F(GraphEditor, ComesFromADescriptionAndExplainsOnlyTheZoomItHas) {
    // The loader can make an editor from its element name once the creator is registered.
    RGraphEditor::RegisterCreator();
    RXmlItem description;
    description.AddSubItem("grapheditor").SetAttribute("id", "made");
    RXmlLoader::CreateChildren(window, description, false);
    auto& made = Find<RGraphEditor>(window, "made");
    // Both zoomers give four lines of explanation, the vertical one alone gives one, and none
    // gives none.
    for (const auto& [x, y, lines] : {std::tuple{true, true, 4}, {false, true, 1}, {false, false, 0}}) {
        made.ShowZoomers(x, y);
        RXmlItem info;
        made.Describe(info);
        EXPECT_EQ(info.GetSubItems().Count(), lines);
    }
}
