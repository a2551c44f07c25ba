/*
 * Drives an envelope editor with mouse and keys and compares the resulting curve with expected
 * places. The graph edits the list that the fixture owns, so a test may change points directly,
 * act through the editor and read the list back with Get. Each test starts from the same four
 * points, whose first and last are locked in x. Tests that change the points or the plot's
 * settings by hand call graph.Update before they rely on the picture or the mouse.
 */
#include "gui/graphs/envelope_graph.h"

#include "graph_window.h"
#include "gui/controls/check_box.h"
#include "gui/controls/selector.h"
#include "gui/lists/menu.h"

namespace {
using Places = std::vector<std::pair<int, int>>;

/// A curve with fixed ends in a plot of 400 by 200 steps, so that places are pixels.
class EnvelopeGraph : public GraphWindow {
public:
    // The axis has its lines at the quarters, which are 100 steps apart in the plot. The list is
    // connected before Set fills it, because Set already updates the graph.
    EnvelopeGraph() {
        quarters.SetRange(0, 100, 25);
        editor.axisX.renderer = &quarters;
        graph.SetList(&list);
        graph.OnNotify.Connect(this, &EnvelopeGraph::OnChanged);
        editor.AddGraph(graph);
        Set({{0, 0}, {100, 100}, {200, 160}, {400, 40}});
        Show();
    }
    // Replaces the whole curve, along with flags, types and bends left by earlier steps. It needs
    // at least one point, since the first and last get their lock without a check.
    void Set(const Places& places) {
        list.points.Clear();
        for (const auto& [x, y] : places) list.points.Append({.x = x / 400.0, .y = y / 200.0});
        list.points[0].flags |= RGraphPoint::XLocked;
        list.points.Last().flags |= RGraphPoint::XLocked;
        graph.Update();
    }
    Places Get() const {
        Places places;
        for (const RGraphPoint& point : list.points)
            places.emplace_back(RoundToPixel(point.x * 400), RoundToPixel(point.y * 200));
        return places;
    }
    void DragIn(RPoint from, RPoint to, uint8_t button = RModifier::LeftButton) {
        Press(editor, InPlot(from.x, from.y), button);
        MoveTo(editor, InPlot(to.x, to.y));
        Release(button);
    }
    RControl& OpenMenu(int x, int y) {
        Click(editor, InPlot(x, y), RModifier::RightButton);
        return Top();
    }
    // Stores and loads the present curve. The points keep their values, so whatever changes
    // afterwards comes from an action that should have ended.
    void LoadSameCurve() {
        RXmlItem preset("preset");
        graph.StorePreset(preset);
        graph.LoadPreset(preset);
    }
    void OnChanged(const ROnNotifyParams&) { changes++; }

    RAxisRendererPercents quarters;
    RControlPointList list;
    REnvelopeGraph graph;
    int changes = 0;
};

TEST_F(EnvelopeGraph, DragsMoveWhatIsUnderThePointer) {
    const struct {
        const char* what;
        RPoint from, to;
        Places expected;
    } cases[] = {
        {"a point", {104, 100}, {120, 30}, {{0, 0}, {120, 30}, {200, 160}, {400, 40}}},
        {"stops at its neighbour", {100, 100}, {300, 250}, {{0, 0}, {200, 200}, {200, 160}, {400, 40}}},
        {"an end only up and down", {400, 40}, {350, 90}, {{0, 0}, {100, 100}, {200, 160}, {400, 90}}},
        {"a segment", {125, 115}, {125, 95}, {{0, 0}, {100, 80}, {200, 140}, {400, 40}}},
        {"nothing", {100, 107}, {120, 30}, {{0, 0}, {100, 100}, {200, 160}, {400, 40}}},
    };
    for (const auto& row : cases) {
        Set({{0, 0}, {100, 100}, {200, 160}, {400, 40}});
        DragIn(row.from, row.to);
        EXPECT_EQ(Get(), row.expected) << row.what;
    }
}

TEST_F(EnvelopeGraph, HandlesBendAndSmoothUntilADoubleClickResetsThem) {
    // The handle is in the middle of the segment from (100, 100) to (200, 160). Pulling it 40 of
    // the plot's 200 steps gives 0.2, with a negative sign for this direction.
    DragIn({150, 130}, {150, 170});
    EXPECT_NEAR(list.points[1].c, -0.2, 1e-9);
    // A straight segment would have 0.65 here. The double click must then hit the bent curve, so
    // its height is taken from the list.
    const double bent = ValueAt(list, 0.375);
    EXPECT_GT(bent, 0.66);  // towards the pointer
    DoubleClick(editor, InPlot(150, RoundToPixel(bent * 200)));
    EXPECT_EQ(list.points[1].c, 0);

    list.points[2].type = GraphFree1;
    // This type bends in both directions, measured in halves of the segment: 50 of 100 steps
    // across and 30 of 60 in height both make 0.5.
    DragIn({300, 100}, {350, 130});
    EXPECT_NEAR(list.points[2].cx, 0.5, 1e-9);
    EXPECT_NEAR(list.points[2].c, -0.5, 1e-9);

    // The pointer ends 25 steps from the point, half of the 50 that stand for full smoothing.
    DragIn({107, 100}, {125, 100});
    EXPECT_NEAR(list.points[1].smoothX1, 0.5, 1e-9);
    // Without this flag the two sides are smoothed separately. The left one goes to 40 / 50 = 0.8
    // while the right one keeps 0.5, and the wheel then takes 0.1 from both.
    list.points[1].flags &= ~RGraphPoint::OneSmoothing;
    DragIn({80, 100}, {60, 100});
    MoveTo(editor, InPlot(100, 100));
    Wheel(*window.GetNativeWindow(), editor.GetWindowOrigin() + InPlot(100, 100), -2);
    EXPECT_NEAR(list.points[1].smoothX1, 0.7, 1e-9);
    EXPECT_NEAR(list.points[1].smoothX2, 0.4, 1e-9);
    DoubleClick(editor, InPlot(112, 100));
    EXPECT_EQ(list.points[1].smoothX1 + list.points[1].smoothX2, 0);
    // None of the double clicks on handles was taken for one that adds or removes a point.
    EXPECT_EQ(list.points.Count(), 4);
}

TEST_F(EnvelopeGraph, ASelectionIsMovedAndDeletedWithoutItsFixedPoints) {
    // A drag that starts on empty ground selects what its rectangle encloses, here the two inner
    // points.
    DragIn({60, 190}, {250, 80});
    DragIn({100, 100}, {130, 90});
    EXPECT_EQ(Get(), (Places{{0, 0}, {130, 90}, {230, 150}, {400, 40}}));
    EXPECT_EQ(PixelAt(editor, InPlot(230, 150)).blue, 0);  // selected points are green

    Hold(RModifier::Shift);
    // With Shift the pointer's 100 steps move the selection by 4.
    DragIn({130, 90}, {230, 90});
    Hold(0);
    EXPECT_EQ(Get(), (Places{{0, 0}, {134, 90}, {234, 150}, {400, 40}}));

    PressKey('A', RModifier::Ctrl);
    PressKey(RKey::Delete);
    // The ends were selected by Ctrl+A as well, but points locked in x are not deleted.
    EXPECT_EQ(Get(), (Places{{0, 0}, {400, 40}}));
}

TEST_F(EnvelopeGraph, DoubleClicksAddAndRemovePointsWithinTheLimits) {
    DoubleClick(editor, InPlot(100, 100));
    DoubleClick(editor, InPlot(300, 20));
    EXPECT_EQ(Get(), (Places{{0, 0}, {200, 160}, {300, 20}, {400, 40}}));

    list.snapToGridX = true;  // which takes this one to the very end
    DoubleClick(editor, InPlot(398, 150));
    // The new point snaps to x = 400 and is put before the locked end, which has to stay last
    // although both share one place.
    EXPECT_EQ(Get(), (Places{{0, 0}, {200, 160}, {300, 20}, {400, 150}, {400, 40}}));

    // With five points and both limits at five, neither the removal nor the addition below may
    // happen.
    graph.minimumPoints = graph.maximumPoints = 5;
    DoubleClick(editor, InPlot(200, 160));
    DoubleClick(editor, InPlot(50, 160));
    EXPECT_EQ(list.points.Count(), 5);
}

TEST_F(EnvelopeGraph, ThePenReplacesWhatItPassesAndTheEraserRemovesIt) {
    Press(editor, InPlot(50, 20), RModifier::MiddleButton);
    for (const int x : {90, 130, 170}) MoveTo(editor, InPlot(x, 20));
    Release(RModifier::MiddleButton);
    // The old point at 100 lay under the stroke and is gone. Of the stroke itself the start and
    // the end remain.
    EXPECT_EQ(Get(), (Places{{0, 0}, {50, 20}, {170, 20}, {200, 160}, {400, 40}}));

    Hold(RModifier::Ctrl);
    // Ctrl makes the left button a pen too. Beyond the plot it sets the height of the locked end
    // instead of adding a point.
    DragIn({180, 70}, {450, 70});
    EXPECT_EQ(Get(), (Places{{0, 0}, {50, 20}, {170, 20}, {180, 70}, {400, 70}}));
    // The eraser goes by x alone, since it passes 20 steps away from the points at 50 and 170. The
    // first end stays, and a drag with the right button opens no menu.
    DragIn({175, 0}, {-20, 0}, RModifier::RightButton);
    EXPECT_EQ(Get(), (Places{{0, 0}, {180, 70}, {400, 70}}));
    EXPECT_EQ(CountShownWindows(), 1);
}

TEST_F(EnvelopeGraph, ChangesAreToldAtOnceOrOnRelease) {
    for (const bool atOnce : {true, false}) {
        graph.notifiesAtOnce = atOnce;
        Press(editor, InPlot(100, 100));
        changes = 0;
        MoveTo(editor, InPlot(90, 90));
        MoveTo(editor, InPlot(100, 100));
        EXPECT_EQ(changes, atOnce ? 2 : 0);
        Release();
        // The point is back where it began, yet the release still tells of one change.
        EXPECT_EQ(changes, atOnce ? 2 : 1);
    }
}

TEST_F(EnvelopeGraph, APresetEndsTheDragThePenAndTheMenu) {
    const Places before = Get();
    for (const uint8_t button : {RModifier::LeftButton, RModifier::MiddleButton}) {
        Press(editor, InPlot(100, 100), button);
        LoadSameCurve();
        Picture(editor);
        MoveTo(editor, InPlot(150, 20));
        MoveTo(editor, InPlot(160, 20));
        Release(button);
        EXPECT_EQ(Get(), before);
    }

    OpenMenu(100, 100);
    ASSERT_EQ(CountShownWindows(), 2);
    LoadSameCurve();
    // The menu is not closed within LoadPreset itself, so some time has to pass first.
    Advance(100);
    EXPECT_EQ(CountShownWindows(), 1);
}

TEST_F(EnvelopeGraph, TheMenuChangesThePointsThatItWasOpenedFor) {
    // The click hits the segment between the second and third point, so the menu is for these two.
    EXPECT_EQ(OpenMenu(125, 115).GetCaption(), "Properties of 2 points");
    auto& types = Find<RSelector>("Value");
    Click(types, types.GetItemRect(GraphSaw).TopLeft() + RPoint{9, 9});
    Click("Locked");
    Click("okbutton");
    for (int i = 0; i < 4; i++) EXPECT_EQ(list.points[i].type, i == 1 || i == 2 ? GraphSaw : GraphMode2);
    DragIn({100, 100}, {120, 20});
    EXPECT_EQ(Get()[1], std::pair(100, 100));
    // Otherwise the next menu could still be for both points.
    list.DeselectAll();

    EXPECT_EQ(OpenMenu(200, 160).GetCaption(), "Point properties");
    EXPECT_FALSE(FindOrNull(Top(), "Insert"));
    EXPECT_TRUE(Find<RCheckBox>("Locked").IsChecked());
    // The lock stops a drag but not this command: the point at 200 is missing from the list below.
    Click("Clear");
    EXPECT_EQ(OpenMenu(300, 190).GetCaption(), "Properties of all points");
    Click("Insert");
    EXPECT_EQ(Get(), (Places{{0, 0}, {100, 100}, {300, 190}, {400, 40}}));
    OpenMenu(20, 190);
    Click("Clear");
    EXPECT_EQ(Get(), (Places{{0, 0}, {400, 40}}));
}

TEST_F(EnvelopeGraph, DistributingASelectionKeepsTheCurveInOrder) {
    Set({{0, 0}, {40, 100}, {80, 160}, {400, 40}});
    // The selected points lie at 0, 40 and 400, so the middle one moves to 200. That takes it past
    // the unselected point at 80, and the two change places in the list.
    for (const int i : {0, 1, 3}) list.points[i].flags |= RGraphPoint::Selected;
    OpenMenu(300, 190);
    Click("Distribute");
    EXPECT_EQ(Get(), (Places{{0, 0}, {80, 160}, {200, 100}, {400, 40}}));
    EXPECT_GT(changes, 0);
}

TEST_F(EnvelopeGraph, TheGridMenuSetsTheLinesThatPointsSnapTo) {
    OpenMenu(300, 190);
    EXPECT_FALSE(FindOrNull(Top(), "SnaptogridY"));
    Click(Find("SnaptogridX"), {8, 8});
    Click("SnaptogridX/Menu");
    auto& lines = dynamic_cast<RMenu&>(Top());
    Click(lines, lines.GetVisibleItemRect(4).TopLeft() + RPoint{9, 9});
    Click("okbutton");
    EXPECT_EQ(list.overrideUnitsX, 6);
    editor.axisX.subdivisions = 0;
    graph.Update();
    Picture(editor);
    DragIn({100, 100}, {145, 100});
    // The axis's own quarters would have pulled 145 back to 100. Arriving at 160 shows that the
    // units chosen in the menu take their place.
    EXPECT_EQ(Get()[1], std::pair(160, 100));
}

TEST_F(EnvelopeGraph, FillsFromTheBaseAndSurvivesAnyView) {
    HideGrid();
    graph.fillBase = 0.5;
    graph.Update();
    // The curve is at 154 here and the base at 100, so 130 lies between them and 60 does not. At x
    // = 30 the curve runs below the base, and the filling reaches down to it.
    EXPECT_TRUE(IsPainted(InPlot(210, 130)));
    EXPECT_FALSE(IsPainted(InPlot(210, 60)));
    EXPECT_TRUE(IsPainted(InPlot(30, 70)));

    // A range without span would mean a division by zero for a careless conversion to pixels.
    // Drawing and dragging have to get through it.
    list.maxX = list.minX;
    list.ValidatePoints();
    graph.Update();
    DragIn({0, 0}, {50, 50});
    EXPECT_FALSE(IsPainted(InPlot(210, 190)));
}

TEST_F(EnvelopeGraph, PreviewsShowOnlyPresetsOfTheSameRanges) {
    Set({{0, 100}, {400, 100}});
    RXmlItem preset("preset");
    graph.StorePreset(preset);
    const auto preview = graph.CreatePreview(preset, editor);
    ASSERT_TRUE(preview);
    const RBitmap& picture = *std::get<const RBitmap*>((*preview)->image);
    EXPECT_GT(picture.At(20, 23).alpha, 200);
    EXPECT_EQ(picture.At(20, 10).alpha, 0);

    // The preset was stored with the old lower limit, so its heights no longer fit this list.
    list.minY = -1;
    EXPECT_FALSE(graph.CreatePreview(preset, editor));
}
}  // namespace
