/*
 * Drives the shape editor inside the plugin editor through simulated mouse and key input and
 * compares three things after an edit: the settings, the curve that the generator yields, and the
 * values that the recording host received. Tests start from a plain sine, which is why so many of
 * them end by asking for a sine again after a cancel or a loaded state. The helpers find controls
 * by path, by child order or by axis position, while sound files are written to a temporary folder
 * that the file dialog then opens. A last test builds editors from a description, apart from the
 * effect.
 */
#include "editor/shapes/signal_generator_editor.h"

#include <sys/stat.h>

#include <cmath>
#include <fstream>
#include <numbers>

#include "../editor_fixture.h"
#include "editor/shapes/envelope_editor.h"
#include "effect/settings/settings_presets.h"
#include "gui/controls/button.h"
#include "gui/controls/edit.h"
#include "gui/controls/static.h"
#include "gui/graphs/axis_renderer.h"
#include "gui/graphs/graph_editor.h"
#include "gui/layout/xml_loader.h"
#include "gui/lists/menu.h"
#include "product/effect.h"

namespace {

class SignalGeneratorEditorTest : public EditorFixture {
protected:
    enum ModeButton { ShapeButton, ConvertButton, HarmonicsButton };

    RSignalGeneratorEditor& Shapes() { return Find<RSignalGeneratorEditor>(Editor(), "signaleditor"); }
    template <class T = RControl>
    T& In(const char* path) {
        return Find<T>(Shapes(), path);
    }
    RButton& Button(ModeButton which) {
        // The mode buttons are told apart only by their order among the direct children, so the
        // enumeration must follow that order.
        std::vector<RButton*> buttons;
        for (RControl& child : Shapes().GetChildren())
            if (auto* button = dynamic_cast<RButton*>(&child)) buttons.push_back(button);
        return *buttons.at(which);
    }
    /// The one behind a depth.
    RControl& EditButton(const char* depth) {
        // The edit buttons share one name, so the search first finds the depth and then goes on to
        // the next "edit" after it. The depth must be a child of the row with such a button behind
        // it.
        const auto& row = In("Trackers").GetChildren();
        int i = 0;
        while (row[i]->GetName() != depth) i++;
        while (row[i]->GetName() != "edit") i++;
        return *row[i];
    }
    // Takes a position in axis values and gives the pixel at which a click hits it, so tests need
    // not know the size of a graph.
    static RPoint PlaceIn(RGraphEditor& graph, RPointF fractions) {
        return {graph.MapX().ToHitPixel(fractions.x), graph.MapY().ToHitPixel(fractions.y)};
    }
    void ClickAt(RGraphEditor& graph, RPointF fractions) { Click(graph, PlaceIn(graph, fractions)); }
    // A fixed spot near the left end, so the tracker must not already stand at the value belonging
    // to it.
    void ClickTrack(RControl& tracker) { Click(tracker, {12, 5}); }

    /// Whether blocks read just the shape that the settings describe.
    bool IsHeard() {
        // A second generator is given the same content and read at about a hundred phases. The
        // comparison is exact, so a curve that was not rebuilt after a change of settings shows up
        // as a difference.
        const auto fresh = std::make_unique<RSignalGenerator>();
        fresh->CopyFrom(generator);
        for (double phase = 0; phase < 1; phase += 0.01)
            if (fresh->LookupLinear(phase) != generator.LookupLinear(phase)) return false;
        return true;
    }
    bool IsSine() {
        // Measured against the mathematical sine instead of another generator, hence the tolerance
        // of 0.002.
        for (double phase = 0; phase < 1; phase += 0.01)
            if (std::abs(generator.LookupLinear(phase) - std::sin(2 * std::numbers::pi * phase)) > 0.002)
                return false;
        return true;
    }
    bool HostKnows(const char* parameter) {
        // Only the last value sent counts, and a parameter that was never sent gives false even if
        // its value is right.
        const std::vector<double> values = host.ValuesOf(IndexOf(parameter));
        return !values.empty() && values.back() == plugin.GetParameter(IndexOf(parameter));
    }

    /// Half a second of 441 Hz, with a third harmonic.
    std::string WriteTone() {
        constexpr int32_t kFrames = 22050;
        // Two 16-bit fields share one number where needed: 1 | 1 << 16 is PCM with one channel, 2
        // | 16 << 16 is two bytes a frame at 16 bits. This relies on a little-endian machine. The
        // sizes come to 44100 bytes of data and 44136 for the outer chunk.
        const int32_t format[] = {16, 1 | 1 << 16, 44100, 2 * 44100, 2 | 16 << 16},
                      sizes[] = {36 + 2 * kFrames, 2 * kFrames};
        std::ofstream file(disk / "tone.wav", std::ios::binary);
        const auto put = [&](const auto& data) {
            file.write(reinterpret_cast<const char*>(&data), sizeof(data));
        };
        file << "RIFF", put(sizes[0]), file << "WAVEfmt ", put(format), file << "data", put(sizes[1]);
        for (int i = 0; i < kFrames; i++) {
            // One period takes 100 frames, and 44100 / 100 gives 441 Hz.
            const double angle = 2 * std::numbers::pi * i / 100;
            // The sum stays within 20000, so it fits 16 bits. The third harmonic has a quarter of
            // the amplitude of the first.
            put(static_cast<int16_t>(16000 * std::sin(angle) + 4000 * std::sin(3 * angle)));
        }
        return disk / "tone.wav";
    }
    void ChooseOnlyFileIn(const TempFolder& folder) {
        // No file is picked by name, so the folder must hold exactly one that the dialog can
        // offer.
        Click("path");
        Find<REdit>("path").SetText(RString::FromFileName(folder.Path()));
        PressKey(RKey::Enter);
        Click("ok");
    }
    void ChooseDamagedFile() {
        const TempFolder folder;
        // The stream is a temporary, so the file is written and closed before the dialog looks at
        // the folder.
        std::ofstream(folder / "damaged.wav") << "RIFF, but no sound";
        ChooseOnlyFileIn(folder);
        EXPECT_TRUE(Find<RStatic>("Info").GetContent().GetText().StartsWithNoCase("Invalid file contents"));
        Click("Button");
    }

    // References into the effect that the editor shows, so edits made through controls are visible
    // here without fetching anything again.
    RSignalGenerator& generator = Editor().GetEffect().shape;
    RShapeSettings& settings = generator.settings;
    TempFolder disk;
};

TEST_F(SignalGeneratorEditorTest, EverySettingIsHeardAtOnceAndReachesItsHostParameter) {
    // Each control has to pass three steps: the parameter changes, the generator yields the new
    // curve, and the host hears of the final value.
    const auto check = [&](RControl& tracker, const char* parameter) {
        SCOPED_TRACE(parameter);
        const double before = plugin.GetParameter(IndexOf(parameter));
        ClickTrack(tracker);
        EXPECT_NE(plugin.GetParameter(IndexOf(parameter)), before);
        EXPECT_TRUE(IsHeard());
        EXPECT_TRUE(HostKnows(parameter));
    };
    check(In("Shape"), "Shape - Shape");
    check(In("EnvelopeDepth"), "Shape - Custom morph");
    check(In("StepDepth"), "Shape - Step sequencer");
    check(In("Smoothness"), "Shape - Smoothness");
    // The remaining controls are not part of the shape editor itself, so they are looked up with
    // Find instead of In.
    Click(In("Advanced"));
    check(Find("Phase"), "Shape - Transformations - Phase");
    check(Find("Skew"), "Shape - Transformations - Skew");
    check(Find("FullSkew"), "Shape - Transformations - Full skew");
    check(Find("Halve"), "Shape - Transformations - Halve");
    // The control numbers run one ahead of the parameter numbers: control 5 belongs to Level 4 and
    // Phase 4.
    check(Find("Harmonics/2"), "Shape - Shape harmonics - Level 1");
    check(Find("Harmonics/5"), "Shape - Shape harmonics - Level 4");
    check(Find("Harmonics/5phase"), "Shape - Shape harmonics - Phase 4");
}

TEST_F(SignalGeneratorEditorTest, ShowsAutomationWhileNothingPlays) {
    RControl& viewer = In("Viewer");
    const RPoint underTheEdge{20, 20};
    const RColor empty = PixelAt(viewer, underTheEdge);
    Automate("Shape - Shape", 11 / 15.0);
    EXPECT_EQ(In<RControlValue>("Shape").GetContent().GetText(), "Rectangle");
    EXPECT_NE(PixelAt(viewer, underTheEdge), empty);
    // A value that came from the host must not be sent back to it.
    EXPECT_TRUE(host.calls.empty());
}

TEST_F(SignalGeneratorEditorTest, ThePictureMovesThePhaseUntilOtherSettingsArrive) {
    const RXmlItem state = SaveState();
    RControl& viewer = In("Viewer");
    const int quarter = viewer.GetWidth() / 4;
    Press(viewer, {10, 30});
    MoveBy({quarter, 0});
    EXPECT_NEAR(settings.operations.phase, 0.25, 0.01);
    // A drag to the right delays the curve: position 0.5 now reads the sine at 0.5 - 0.25 = 0.25,
    // which is its peak.
    EXPECT_NEAR(generator.LookupLinear(0.5), 1, 0.01);
    EXPECT_TRUE(HostKnows("Shape - Transformations - Phase"));
    LoadState(state);
    // The state arrived with the mouse button still down. The rest of the drag must have no
    // effect, or the phase would leave 0 and the sine would be lost.
    MoveBy({quarter, 0});
    Release();
    EXPECT_TRUE(IsSine());

    // A notch is worth 0.01, so three give -0.03. Another 200 would lead to -2.03, but the phase
    // stops at -1.
    Wheel(viewer, -3);
    EXPECT_NEAR(settings.operations.phase, -0.03, 1e-9);
    Wheel(viewer, -200);
    EXPECT_EQ(settings.operations.phase, -1);
    DoubleClick(viewer, {10, 30});
    EXPECT_EQ(settings.operations.phase, 0);
}

TEST_F(SignalGeneratorEditorTest, TheMenuChoosesAWholeShape) {
    const RXmlItem state = SaveState();
    Automate("Shape - Shape", 0.3);
    RightClick(In("Viewer"));
    auto& menu = dynamic_cast<RMenu&>(Top());
    Click(menu, menu.GetVisibleItemRect(12).TopLeft() + RPoint{10, 10});
    EXPECT_EQ(TextOf("Shape - Shape"), "Saw");
    EXPECT_TRUE(IsHeard() && HostKnows("Shape - Shape"));

    RightClick(In("Viewer"));
    EXPECT_EQ(CountShownWindows(), 2);
    // Loading a state also closes the open menu, which leaves just the editor window.
    LoadState(state);
    EXPECT_EQ(CountShownWindows(), 1);
    EXPECT_TRUE(IsSine());
}

TEST_F(SignalGeneratorEditorTest, ConvertsAShapeToHarmonicsThatCanBeDrawn) {
    const RXmlItem state = SaveState();
    Click(Button(ShapeButton));
    EXPECT_TRUE(Button(ShapeButton).IsSwitched());
    // Written past the controls on purpose: unless the conversion replaces every level, these
    // would turn the sine into something else.
    settings.harmonics.magnitudes.fill(1);
    Click(Button(ConvertButton));
    EXPECT_TRUE(IsSine());
    EXPECT_TRUE(Button(HarmonicsButton).IsSwitched() && !Button(ConvertButton).IsVisible());
    EXPECT_FALSE(In("Viewer").IsShown());

    // The count runs from 1 to 256, so 7 / 255 selects 8 harmonics. Eight columns have nine
    // borders, hence nine labels.
    In<RControlValue>("Count").SetNormalizedValue(7 / 255.0);
    auto& magnitudes = In<RGraphEditor>("Magnitudes");
    EXPECT_EQ(magnitudes.axisX.renderer->GetLabels().size(), 9u);
    // 2.5 / 8 is the middle of the third column, which is index 2.
    ClickAt(magnitudes, {2.5 / 8, 0.75});
    ClickAt(In<RGraphEditor>("Phases"), {2.5 / 8, 0.25});
    EXPECT_NEAR(settings.harmonics.magnitudes[2], 0.75, 0.05);
    EXPECT_NEAR(settings.harmonics.phases[2], 0.25, 0.05);
    EXPECT_TRUE(IsHeard() && !IsSine());
    In<RControlValue>("Count").SetNormalizedValue(1);
    const RHarmonics::Levels before = settings.harmonics.magnitudes;
    // With 256 columns the test does not work out which one is hit and only asks that some level
    // changed.
    ClickAt(magnitudes, {0.9, 0.5});
    EXPECT_NE(settings.harmonics.magnitudes, before);

    LoadState(state);
    EXPECT_TRUE(In("Viewer").IsShown() && Button(ConvertButton).IsVisible() && !magnitudes.IsShown());
}

TEST_F(SignalGeneratorEditorTest, CancelTakesBackWhatWasDrawnAndHeard) {
    Automate("Shape - Custom morph", 1);
    const double before = generator.LookupLinear(0.5);
    Click(EditButton("EnvelopeDepth"));
    auto& curve = Find<RGraphEditor>("graph");
    DoubleClick(curve, PlaceIn(curve, {0.5, 0.9}));
    // The graph runs from 0 to 1 and the sound from -1 to 1, so a point at 0.9 is heard as 2 * 0.9
    // - 1 = 0.8.
    EXPECT_NEAR(generator.LookupLinear(0.5), 0.8, 0.05);
    Click("cancelbutton");
    EXPECT_EQ(generator.LookupLinear(0.5), before);

    constexpr const char* kSecondStep = "Shape - Step sequencer - Value 2";
    Automate("Shape - Step sequencer", 1);
    Click(EditButton("StepDepth"));
    // The middle of the second of eight steps; its height 0.75 is heard as 0.5.
    ClickAt(Find<RGraphEditor>("graph"), {1.5 / 8, 0.75});
    EXPECT_NEAR(generator.LookupLinear(1.5 / 8), 0.5, 0.05);
    EXPECT_TRUE(HostKnows(kSecondStep));
    Click("RandomShapes");
    EXPECT_TRUE(IsHeard());
    Click("cancelbutton");
    EXPECT_EQ(generator.LookupLinear(1.5 / 8), -1);
    // Cancelling is a change too, so the host must receive the restored value and not keep the
    // drawn one.
    EXPECT_TRUE(HostKnows(kSecondStep));
}

TEST_F(SignalGeneratorEditorTest, APresetTellsTheHostWhatItChanged) {
    const auto other = std::make_unique<RSignalGenerator>();
    other->settings.operations.skew = 0.5;
    RSignalGeneratorPresets(*other).manager.AddPreset("Skewed");
    Click(CaptionButton(Shapes(), "presetnext"));
    EXPECT_EQ(settings.operations.skew, 0.5);
    EXPECT_TRUE(HostKnows("Shape - Transformations - Skew"));
    // Only the skew differs from the current settings, so a single value is sent and not one for
    // each parameter.
    EXPECT_EQ(host.Count(RecordingHost::Call::Value), 1);
}

TEST_F(SignalGeneratorEditorTest, CancelKeepsTheStepsOfAPresetThatWasLoadedMeanwhile) {
    const auto other = std::make_unique<RSignalGenerator>();
    other->settings.steps.count = 5;
    RSignalGeneratorPresets(*other).manager.AddPreset("Five steps");
    Click(EditButton("StepDepth"));
    Click("RandomValues");
    Click(CaptionButton(Shapes(), "presetnext"));
    // From here on these levels are what cancel returns to, not those from when the step window
    // was opened.
    const auto loaded = settings.steps.levels;
    Click("RandomValues");
    Click("cancelbutton");
    EXPECT_EQ(settings.steps.count, 5);
    EXPECT_EQ(settings.steps.levels, loaded);
}

TEST_F(SignalGeneratorEditorTest, ASoundFileBecomesALayerAndADamagedOneChangesNothing) {
    Click(In("Advanced"));
    // A second click must not open a second window: the count stays at the editor plus one.
    Click(In("Advanced"));
    EXPECT_EQ(CountShownWindows(), 2);
    EXPECT_FALSE(Find("Depth").IsEnabled());
    WriteTone();
    Click(CaptionButton(Find("CustomSample"), "Load"));
    ChooseOnlyFileIn(disk);
    ASSERT_TRUE(Find("Depth").IsEnabled());
    ClickTrack(Find("Depth"));
    EXPECT_TRUE(IsHeard() && !IsSine());

    const RShape loaded = settings.custom.shape;
    Click(CaptionButton(Find("CustomSample"), "Load"));
    ChooseDamagedFile();
    EXPECT_EQ(settings.custom.shape, loaded);
}

TEST_F(SignalGeneratorEditorTest, ATransformationIsHeardWhileItIsSwitchedOn) {
    Click(In("Advanced"));
    auto& control = Find<REnvelopeEditorControl>("AmplitudeTransform");
    RGraphEditor& curve = control.parts.graphEditor;
    EXPECT_FALSE(curve.IsEnabled());
    Click(CaptionButton(control, "Enabled"));
    DoubleClick(curve, PlaceIn(curve, {0.5, 0.75}));
    // The sine is 0 at phase 0, which is the middle of the input axis. Raised to 0.75 there, it is
    // heard as 2 * 0.75 - 1 = 0.5.
    EXPECT_NEAR(generator.LookupLinear(0), 0.5, 0.05);
    Click(CaptionButton(control, "Enabled"));
    EXPECT_TRUE(IsSine());
}

TEST_F(SignalGeneratorEditorTest, GeneratesHarmonicsFromSeedsAndFiles) {
    RHarmonics& harmonics = settings.harmonics;
    Click(Button(HarmonicsButton));
    Hold(RModifier::Ctrl);
    Click(In("ModeHarmonics/Random"));
    Hold(0);
    EXPECT_NE(harmonics.slope, -0.5);
    // With Ctrl held the random change stays within 0.1 of the old slope; the extra 0.0001 allows
    // for rounding.
    EXPECT_NEAR(harmonics.slope, -0.5, 0.1001);

    // Assigns only the base part, so the settings return to their defaults while the other members
    // of the harmonics stay.
    static_cast<RHarmonicsSettings&>(harmonics) = {};
    Click(In("Generator"));
    // The seed button is pressed twice, as each press has to give new levels.
    for (const char* control : {"NewSeed", "NewSeed", "Fullness"}) {
        const RHarmonics::Levels before = harmonics.magnitudes;
        ClickTrack(Find(control));
        EXPECT_TRUE(harmonics.magnitudes != before && IsHeard()) << control;
    }
    EXPECT_EQ(Find<REdit>("Log").GetText(), "Sample not loaded or too short.");

    const std::string tone = WriteTone();
    Click("File");
    ChooseOnlyFileIn(disk);
    Click("File");
    ChooseDamagedFile();
    EXPECT_TRUE(Find<REdit>("Log").GetText().StartsWithNoCase("Sample analyzed"));
    EXPECT_EQ(harmonics.sampleFilePath.ToUTF8(), tone);
    // The amplitudes stand at 4000 to 16000, and the root of 0.25 is 0.5. The damaged file chosen
    // after the tone has not disturbed this.
    EXPECT_NEAR(harmonics.magnitudes[2], 0.5, 0.03);  // the root of the amplitude
    EXPECT_TRUE(IsHeard());
}

TEST_F(SignalGeneratorEditorTest, ReloadsTheStoredSampleOnlyFromARegularFile) {
    // Opening a pipe for reading blocks until somebody writes to it, so a loader that did not
    // check the kind of file would hang here.
    ASSERT_EQ(mkfifo((disk / "pipe.wav").c_str(), 0600), 0);
    Click(Button(HarmonicsButton));
    for (const std::string& path : {disk / "pipe.wav", disk / "missing.wav", WriteTone()}) {
        settings.harmonics.sampleFilePath = RString::FromFileName(path);
        Click(In("Generator"));
        EXPECT_EQ(CountShownWindows(), 2);
        EXPECT_EQ(settings.harmonics.GetSample().Length() > 0, path.ends_with("tone.wav"));
    }
}

TEST_F(SignalGeneratorEditorTest, ADescribedEditorHasItsOwnGeneratorAndKeepsItInItsState) {
    RWindow window(nullptr, {}, "Described");
    const auto describe = [&](const char* type) -> RSignalGeneratorEditor& {
        RXmlItem description("window");
        description.AddSubItem("signalgeneratoreditor").SetAttribute("type", RString(type));
        RXmlLoader::CreateChildren(window, description, false);
        const auto& children = window.GetChildren();
        // The window gathers the editors of all calls, so the newest is the last child.
        return dynamic_cast<RSignalGeneratorEditor&>(*children[children.Count() - 1]);
    };
    RXmlItem state("state");
    describe("full SAW").StoreState(state);
    RSignalGeneratorEditor& second = describe("Triangle");
    // The loaded state outranks the described type: the triangle takes over the shape of the first
    // editor, stored as 13.
    second.LoadState(state);
    EXPECT_EQ(second.GetGenerator().settings.shape, 13);
    EXPECT_THROW(describe("Exponential"), RException);
    EXPECT_TRUE(IsSine());
}

}  // namespace
