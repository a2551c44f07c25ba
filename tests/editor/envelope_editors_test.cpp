/*
 * Tests the windows and controls that edit envelopes, step sequences and ADSR curves. They work
 * directly on the settings of the plug-in's first modulator, so a test can click in a plot and
 * read the result from the shape or the curve at once. OK keeps such edits, and cancel has to take
 * them back, unless other settings were loaded meanwhile. Edits also have to reach the host as
 * parameter values, and automation has to show in the plots.
 */
#include "editor/owned_window.h"
#include "editor/shapes/adsr_editor.h"
#include "editor/shapes/envelope_editor.h"
#include "editor/shapes/step_sequencer_editor.h"
#include "editor_fixture.h"
#include "gui/controls/selector.h"
#include "gui/graphs/graph_editor.h"
#include "plugin/parameters/envelope_parameters.h"

namespace {

class CurveEditors : public EditorFixture, public REventTarget {
protected:
    /// A place in a plot, as fractions from its bottom left corner.
    static RPoint At(const RGraphEditor& plot, double x, double y) {
        return {plot.MapX().ToPaintedPixel(x), plot.MapY().ToPaintedPixel(y)};
    }
    template <class Control, class... Arguments>
    Control& ShowInWindow(Arguments&&... arguments) {
        // Set inside Run and used right after it. The reference that is returned is good only
        // while the window holds the control.
        Control* control = nullptr;
        Run([&] {
            control = &window.Create(&Editor(), "Holder", "Holder", RPoint{500, 400})
                           .template AddClient<Control>("it", std::forward<Arguments>(arguments)...);
            control->SetCaption("Shape", RCaptionType::Small);
            control->OnNotify.Connect(this, &CurveEditors::OnChanged);
            window->Show();
        });
        return *control;
    }
    void AskForEnvelope() {
        // The editor lives on the stack of this call. ShowModal is still waiting when Run returns
        // to the test, and a click on OK or cancel lets it finish.
        Run([this] { REnvelopeEditor("shape", "Edit signal shape", shape.envelope).ShowModal(&Editor()); });
    }
    RStepSequencerEditor& ShowSteps() {
        Run([this] {
            steps.Create(modulator.shape).OnNotify.Connect(this, &CurveEditors::OnChanged);
            steps->ShowModeless(&Editor());
        });
        return *steps.Get();
    }
    void OnChanged(const ROnNotifyParams&) { changes++; }

    // These references point into the plug-in, which the base class creates first and destroys
    // last, so they hold for the whole test.
    RLFO& modulator = plugin.modulation.modulators[0];
    RShapeSettings& shape = modulator.shape.settings;
    RADSR& adsr = modulator.envelope.adsr;
    int changes = 0;
    ROwnedWindow<RWindow> window;
    ROwnedWindow<RStepSequencerEditor> steps;
};

TEST_F(CurveEditors, TheEnvelopeWindowKeepsEditsUnlessItIsCancelled) {
    const int before = shape.envelope.points.Count();
    for (const char* button : {"okbutton", "cancelbutton"}) {
        AskForEnvelope();
        EXPECT_EQ(Top().GetName(), "shape");
        auto& plot = Find<RGraphEditor>("graph");
        const int count = shape.envelope.points.Count();
        // The place depends on the number of points, so the second pass does not hit the point
        // added by the first: with 2 points it is 0.2, with 3 it is 0.3.
        DoubleClick(plot, At(plot, 0.1 * count, 0.9));
        EXPECT_EQ(shape.envelope.points.Count(), count + 1);
        Click(button);
        // The first pass adds a point and keeps it. The second goes up to before + 2 and is
        // cancelled, which leads back to before + 1.
        EXPECT_EQ(shape.envelope.points.Count(), before + 1) << button;
    }
}

TEST_F(CurveEditors, TheMenusStepSequencerMakesStairsWithinTheCurvesRange) {
    RControlPointList curve;
    curve.AddEndPoints(0, 1);
    auto& plot = Find<RGraphEditor>(ShowInWindow<REnvelopeEditorControl>(&curve), "Graph");
    Click(plot, At(plot, 0.2, 0.9), RModifier::RightButton);
    Click("StepSequencer");
    EXPECT_FALSE(FindOrNull(Top(), "Types"));
    auto& bars = Find<RGraphEditor>("graph");
    // With eight steps, 0.3 * 8 = 2.4 falls into step 2. The curve runs from 0 to 1, so the height
    // gives the level 0.25 directly.
    Click(bars, At(bars, 0.3, 0.25));
    Click("okbutton");

    EXPECT_EQ(&Top(), window.Get());
    ASSERT_EQ(curve.points.Count(), 8);
    for (int i = 0; i < 8; i++) {
        EXPECT_EQ(curve.points[i].x, i / 8.0);
        EXPECT_NEAR(curve.points[i].y, i == 2 ? 0.25 : 0, 0.01);
        EXPECT_EQ(curve.points[i].type, GraphStairs);
    }
    EXPECT_GT(changes, 0);
    // The control points to the local curve, while the window belongs to the fixture and would
    // outlive it. It must therefore be closed before the test returns.
    window.Close();
    Pump();
}

TEST_F(CurveEditors, TheControlIsEnabledByACurveAndLoadsPresetsIntoIt) {
    auto& control = ShowInWindow<REnvelopeEditorControl>();
    EXPECT_FALSE(control.IsEnabled());
    control.SetList(&shape.transform);
    EXPECT_TRUE(control.IsEnabled());
    shape.transform.points[0].y = 0.75;
    // Stores the curve that is being edited, with its first point at 0.75, as the preset that the
    // buttons below load.
    control.parts.presets.AddPreset({});

    RControlPointList& other = plugin.modulation.modulators[1].shape.settings.transform;
    for (RControlPointList* curve : {&shape.amplitudeTransform, &other}) {  // the first has another range
        control.SetList(curve);
        Click(CaptionButton(control, "presetnext"));
    }
    // The preset does not fit this curve's range, so the curve keeps its -1 and no change is told.
    // The single notification comes from the other curve.
    EXPECT_EQ(shape.amplitudeTransform.points[0].y, -1);
    EXPECT_EQ(other.points[0].y, 0.75);
    EXPECT_EQ(changes, 1);
}

TEST_F(CurveEditors, StagesAreHeardSentAndFollowAutomation) {
    auto& editor = ShowInWindow<RADSREditor>(adsr);
    const double length = adsr.GetCurve().maxX;
    Click(Find(editor, "EditorNormal/Hold"), {20, 5});
    EXPECT_GT(adsr.hold, 0);
    // Hold is in seconds and the curve's x axis in samples, hence the sample rate.
    EXPECT_NEAR(adsr.GetCurve().maxX, length + adsr.hold * adsr.sampleRate, 1e-6);
    const std::vector<double> sent = host.ValuesOf(IndexOf("LFO 1 - Envelope - Hold"));
    ASSERT_FALSE(sent.empty());
    // The host gets a position from 0 to 1, and the time is ten times its fourth power: 0.5 stands
    // for 0.625 seconds.
    EXPECT_NEAR(10 * std::pow(sent.back(), 4), adsr.hold, 1e-9);

    auto& plot = Find<RGraphEditor>(editor, "EditorNormal/envelope");
    // Taken before the automation; a longer delay moves the curve, so the same place must then be
    // painted differently.
    const RColor before = PixelAt(plot, At(plot, 0.51, 0.1));
    Automate("LFO 1 - Envelope - Delay", 1);
    EXPECT_NE(PixelAt(plot, At(plot, 0.51, 0.1)), before);
    EXPECT_EQ(Find<RControlValue>(editor, "Delay").GetShownRange().high, 1);
}

TEST_F(CurveEditors, ADrawnAttackIsHeardDuringTheDrag) {
    auto& editor = ShowInWindow<RADSREditor>(adsr);
    Click(CaptionButton(editor, "CustomShape"));
    ASSERT_TRUE(adsr.customShape);
    auto& parts = Find<RSelector>("Selector");
    auto& plot = Find<RGraphEditor>("EditorCustom/envelope");
    Click(parts);

    Press(plot, At(plot, 0.5, 1));
    for (const double level : {0.8, 0.6}) {
        MoveTo(plot, At(plot, 0.5, level));
        // Idles with the button still down, so the curve that is played has to follow each move
        // and not wait for the release.
        Idle();
        EXPECT_NEAR(adsr.GetCurve().points[1].y, level, 0.01);
    }
    Release();

    Click(CaptionButton(editor, "CustomShape"));
    EXPECT_FALSE(plot.IsShown());
    // Switching the custom shape off hides its plot but keeps what was drawn.
    EXPECT_NEAR(adsr.customAttack.points[1].y, 0.6, 0.01);
}

TEST_F(CurveEditors, StepsTakeTheChosenTypeAndCancelTakesEverythingBack) {
    const RShapeSettings::Steps before = shape.steps;
    RStepSequencerEditor& editor = ShowSteps();
    auto& plot = Find<RGraphEditor>("graph");
    Click("Type5");
    Click(plot, At(plot, 0.3, 0.25));
    // A second click on the type takes the choice back, so the next click in the plot sets a level
    // and leaves the type at 0.
    Click("Type5");
    Click(plot, At(plot, 0.9, 0.25));
    EXPECT_EQ(shape.steps.types[2], 5);
    EXPECT_EQ(shape.steps.types[7], 0);
    // Levels run from -1 to 1, so a quarter of the height is 0.25 * 2 - 1 = -0.5. The place 0.9 *
    // 8 = 7.2 lies in step 7.
    EXPECT_NEAR(shape.steps.levels[7], -0.5, 0.01);
    EXPECT_EQ(changes, 2);

    Click(CaptionButton(editor, "StepBaseLowest"));
    Click(plot, At(plot, 0.9, 0.25), RModifier::RightButton);
    EXPECT_EQ(shape.steps.levels[7], 0);
    Click("RandomValues");
    Click("RandomShapes");
    EXPECT_NE(shape.steps.levels[0], before.levels[0]);
    // Only steps 0 to 7 are in use, and the random commands must not touch those behind them.
    EXPECT_EQ(shape.steps.levels[8], before.levels[8]);
    Click(Find("Count"), {30, 5});
    EXPECT_NE(shape.steps.count, before.count);

    // Starts again from 0, so that the count shows cancel telling everything it takes back as one
    // change.
    changes = 0;
    Click("cancelbutton");
    EXPECT_TRUE(shape.steps == before);
    EXPECT_EQ(changes, 1);
}

TEST_F(CurveEditors, StepPresetsAreLimitedAndComeBack) {
    RStepSequencerEditor& editor = ShowSteps();
    RXmlItem foreign("preset"), stored("preset");
    // Each value lies beyond its limit and is cut to it: the count to 32, the level to 1 and the
    // type to 36. Index 31 is the last step.
    foreign.SetAttribute("Count", 500);
    foreign.SetAttribute("Item31", 7);
    foreign.SetAttribute("Types31", 99);
    Run([&] { editor.LoadPreset(foreign); });
    EXPECT_EQ(shape.steps.count, 32);
    EXPECT_EQ(shape.steps.levels[31], 1);
    EXPECT_EQ(shape.steps.types[31], 36);

    const RShapeSettings::Steps loaded = shape.steps;
    editor.StorePreset(stored);
    Click("cancelbutton");
    // The capture calls ShowSteps while the lambda is being made, before the outer Run starts, so
    // the two Run calls are not nested.
    Run([&, &again = ShowSteps()] { again.LoadPreset(stored); });
    EXPECT_TRUE(shape.steps == loaded);
}
TEST_F(CurveEditors, PointsThatAreHostParametersAreSentAndFollowed) {
    auto points = std::make_unique<ParameterEnvelope>(shape.envelope);
    points->name = "Curve";
    plugin.AddAutomationAdapter(std::move(points));
    // The names of the new parameters can be looked up only after the map is rebuilt.
    plugin.RebuildAutomationMap();
    const int secondX = IndexOf("Curve - Point 2 X");
    const double before = plugin.GetParameter(secondX);
    AskForEnvelope();
    auto& plot = Find<RGraphEditor>("graph");
    DoubleClick(plot, At(plot, 0.1, 0.9));
    ASSERT_FALSE(host.ValuesOf(secondX).empty());
    // Names count points from 1. The new point at 0.1 becomes point 2, so that parameter now
    // reports its position.
    EXPECT_NEAR(host.ValuesOf(secondX).back(), 0.1, 0.01);

    const RColor filled = PixelAt(plot, At(plot, 0.11, 0.7));
    host.calls.clear();
    Automate("Curve - Point 2 Y", 0.5);
    EXPECT_NE(PixelAt(plot, At(plot, 0.11, 0.7)), filled);
    // A value that came from the host must not be sent back to it.
    EXPECT_TRUE(host.calls.empty());

    Click("cancelbutton");
    // Cancel removes the point, so the parameter has its old value again and the host is told so,
    // once.
    EXPECT_EQ(host.ValuesOf(secondX), std::vector{before});
}

TEST_F(CurveEditors, CancelLeavesSettingsAloneThatCameMeanwhile) {
    const RShapeSettings first = shape;
    shape.steps.levels[0] = 0.25;
    shape.envelope.points.Insert(1, {.x = 0.01, .y = 0.25});
    // Saved with the changed level and the extra point; each half below first goes back to the
    // original settings and then loads this while an editor is open.
    const RXmlItem other = SaveState();
    const auto reset = [&] {
        shape.steps = first.steps;
        shape.envelope = first.envelope;
    };

    reset();
    AskForEnvelope();
    LoadState(other);
    Click("cancelbutton");
    // The extra point was loaded, not drawn, so cancel must leave it.
    EXPECT_EQ(shape.envelope.points.Count(), first.envelope.points.Count() + 1);

    reset();
    ShowSteps();
    auto& bars = Find<RGraphEditor>("graph");
    Press(bars, At(bars, 0.01, 0.9));
    LoadState(other);
    MoveBy({1, 1});
    Release();
    EXPECT_EQ(shape.steps.levels[0], 0.25) << "the drag has ended";
    // Asks for level 0.8 in step 0. Cancel has to return to the loaded 0.25, not to the level from
    // before the load, and a mere refresh in between must not make it forget that.
    Click(bars, At(bars, 0.01, 0.9));
    plugin.editorListener->Refresh();  // as the preset of a filter does
    Idle();
    Click("cancelbutton");
    EXPECT_EQ(shape.steps.levels[0], 0.25);
}

}  // namespace
