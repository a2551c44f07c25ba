#include "editor/shapes/envelope_editor.h"
#include "editor/shapes/step_sequencer_editor.h"
#include "gui/controls/color_editor.h"
#include "gui/controls/value_control.h"
#include "gui/style/shared_style.h"
#include "gui/style/style_configuration.h"
#include "gui/style/textured_style.h"
#include "preset_fixture.h"

namespace {

struct PresetKinds : PresetUser<EditorFixture> {
    /// Kinds with pictures ask for no name.
    void Store(RControl& owner) {
        ClickCaption(owner, "presetbutton");
        Command("listbox", "add");
        if (FindOrNull(Top(), "Editor") && FindOrNull(Top(), "Ok")) Answer("Mine");
    }
    void Load(RControl& owner) {
        ClickCaption(owner, "presetbutton");
        Command("listbox", "load");
        Click("closebutton");
        Idle();
    }
};

}  // namespace

TEST_F(PresetKinds, ThoseOfThePluginReachHostAndControls) {
    Automate("Filter 1 - Frequency", 0.25);
    const std::string stored = TextOf("Filter 1 - Frequency");
    Store(Editor());
    Store(Find("Group4"));
    Automate("Filter 1 - Frequency", 0.75);

    const auto expectLoaded = [&](const char* parameter, const char* control) {
        EXPECT_EQ(TextOf(parameter), stored);
        EXPECT_EQ(Find<RControlValue>(control).GetValue()->GetText().ToUTF8(), stored);
        const std::vector<double> sent = host.ValuesOf(IndexOf(parameter));
        EXPECT_NEAR(sent.empty() ? -1 : sent.back(), 0.25, 1e-6) << parameter;
    };
    Load(Find("Group22"));  // both filters have the same presets, also while one is off
    expectLoaded("Filter 2 - Frequency", "F2");
    ClickCaption(Editor(), "presetnext");
    Idle();
    expectLoaded("Filter 1 - Frequency", "F1");
}

TEST_F(PresetKinds, AColorComesBack) {
    const RColor azure{255, 128, 0, 200};
    RWindow window(&Editor(), {}, "Color");
    auto& editor = window.AddClient<RColorEditor>("color", RColor(azure));
    editor.SetCaption("Color");
    window.ShowModeless();
    Store(editor);
    editor.SetColor(RColor{0, 0, 255});
    Load(editor);
    EXPECT_EQ(editor.GetColorValue(), azure);
}

TEST_F(PresetKinds, TheColorsOfAStyleComeBack) {
    RTexturedStyle& style = GetSharedStyle();
    const RColor usual = style.GetMainColor(2);
    Run([&] { style.ShowConfiguration(&Editor()); });
    Pump();
    RControl& colors = *Find("maincoloreditor0").GetParent();
    Store(colors);
    style.SetMainColor(2, usual.Inverted());
    Load(colors);
    EXPECT_EQ(style.GetMainColor(2), usual);
}

TEST_F(PresetKinds, AnEnvelopeComesBack) {
    RControlPointList& curve = plugin.modulation.modulators[0].shape.settings.transform;
    curve.points[0].y = 0.75;
    Run([&] { REnvelopeEditor("shape", "Shape", curve).ShowModal(&Editor()); });
    Pump();
    RControl& editor = Top();
    Store(editor);
    curve.points[0].y = 0.25;
    Load(editor);
    EXPECT_EQ(curve.points[0].y, 0.75);
}

TEST_F(PresetKinds, StepsComeBack) {
    RSignalGenerator& generator = plugin.modulation.modulators[0].shape;
    generator.settings.steps.levels[1] = 0.75;
    Run([&] { RStepSequencerEditor(generator).ShowModal(&Editor()); });
    Pump();
    RControl& editor = Top();
    Store(editor);
    generator.settings.steps.levels[1] = 0.25;
    Load(editor);
    EXPECT_EQ(generator.settings.steps.levels[1], 0.75);
}

TEST_F(PresetKinds, AShapeComesBack) {
    RControl& editor = Find("signaleditor");
    Automate("Shape - Shape", 11 / 15.0);
    Store(editor);
    Automate("Shape - Shape", 0);
    Load(editor);
    EXPECT_EQ(Find<RControlValue>(editor, "Shape").GetContent().GetText(), "Rectangle");
    EXPECT_EQ(host.ValuesOf(IndexOf("Shape - Shape")), std::vector{11 / 15.0});
}

TEST_F(PresetKinds, AModulatorComesBackWithoutItsTargets) {
    RLFO& modulator = plugin.modulation.modulators[0];
    Click("lfo0");
    RControl& window = Top();
    modulator.settings.mode = RLFOMode::Pitch;
    Store(window);
    modulator.settings.mode = RLFOMode::Normal;
    modulator.targets.InsertTarget(1, RTargetParameter());
    Load(window);
    EXPECT_TRUE(Find(window, "ModePanel/Pitch").IsShown());
    EXPECT_EQ(modulator.targets.GetCount(), 2);
}
