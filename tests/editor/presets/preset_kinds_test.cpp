#include "editor/shapes/envelope_editor.h"
#include "editor/shapes/step_sequencer_editor.h"
#include "gui/controls/check_box.h"
#include "gui/controls/color_editor.h"
#include "gui/controls/value_control.h"
#include "gui/dialogs/style_configuration.h"
#include "gui/lists/menu.h"
#include "gui/style/shared_style.h"
#include "gui/style/textured_style.h"
#include "preset_fixture.h"

namespace {

struct PresetKinds : PresetUser<EditorFixture> {
    /// In the window that is open. Kinds with pictures ask for no name.
    void Store() {
        Command("listbox", "add");
        if (FindOrNull(Top(), "Editor") && FindOrNull(Top(), "Ok")) Answer("Mine");
    }
    void Load() {
        Command("listbox", "load");
        Idle();
        Click("closebutton");
    }
    void Store(RControl& owner) {
        ClickCaption(owner, "presetbutton");
        Store();
    }
    void Load(RControl& owner) {
        ClickCaption(owner, "presetbutton");
        Load();
    }
    void ChooseFromMenu(int row) {
        auto& menu = dynamic_cast<RMenu&>(Top());
        Click(menu, menu.GetVisibleItemRect(row).TopLeft() + RPoint{8, 8});
    }
};

}  // namespace

TEST_F(PresetKinds, ThoseOfThePluginReachHostAndControls) {
    Automate("Filter 1 - Frequency", 0.25);
    const std::string stored = TextOf("Filter 1 - Frequency");
    Store(Editor());
    Store(PanelOfFilter(0));
    Automate("Filter 1 - Frequency", 0.75);

    const auto expectLoaded = [&](const char* parameter, const char* control) {
        EXPECT_EQ(TextOf(parameter), stored);
        EXPECT_EQ(Find<RControlValue>(control).GetValue()->GetText().ToUTF8(), stored);
        const std::vector<double> sent = host.ValuesOf(IndexOf(parameter));
        EXPECT_NEAR(sent.empty() ? -1 : sent.back(), 0.25, 1e-6) << parameter;
    };
    Load(PanelOfFilter(1));  // both filters have the same presets, also while one is off
    expectLoaded("Filter 2 - Frequency", "F2");
    ClickCaption(Editor(), "presetnext");
    Idle();
    expectLoaded("Filter 1 - Frequency", "F1");
    Automate("Filter 1 - Frequency", 0.75);
    Load(Editor());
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

TEST_F(PresetKinds, AllModulatorsComeBack) {
    const auto openPresets = [&] {
        Click(Find(Editor(), "LFOMenu"));
        ChooseFromMenu(3);
    };
    RLFO& modulator = plugin.modulation.modulators[2];
    modulator.SetEnabled(true);
    modulator.settings.mode = RLFOMode::Pitch;
    openPresets();
    Store();
    modulator.SetEnabled(false);
    modulator.settings.mode = RLFOMode::Normal;
    Click("lfo2");
    RControl& window = Top();
    openPresets();
    const RWeakPtr<RControl> shown = &window;
    Load();
    EXPECT_TRUE(Find<RCheckBox>(Editor(), "enable2").IsChecked());
    ASSERT_TRUE(shown);
    EXPECT_TRUE(Find(*shown, "ModePanel/Pitch").IsShown());
}

TEST_F(PresetKinds, MIDISettingsComeBack) {
    RController& row = plugin.assignments.controllers[0];
    row.parameter.Assign(plugin, "Filter 1 - Frequency");
    row.enabled.value = true;
    row.controller = 74;
    ClickCaption(Editor(), "settings");
    ChooseFromMenu(1);
    RControl& window = Top();
    Store(window);
    row.controller = 3;
    Load(window);
    EXPECT_EQ(Find<RControlContent>(window, "Controllers/Controller").GetContent().GetText(),
              "74 - Brightness");
}
