/*
 * Tests the row of modulator buttons in the editor: learning targets, the boxes that switch a
 * modulator on, the common menu and the windows behind the buttons. A click on a button means two
 * things, since it opens the window normally but ends learning while that runs. Many checks
 * therefore count the shown windows, where the editor itself is one. Others compare a parameter's
 * own value with the one it has while a modulator moves it.
 */
#include "core/random.h"
#include "editor/presets/preset_window.h"
#include "gui/controls/check_box.h"
#include "modulator_fixture.h"

class ModulatorStrip : public ModulatorFixture {
public:
    std::string Caption(int index) { return ModulatorButton(index).GetContent().GetText().ToUTF8(); }
    // Row 0 flips the common switch, rows 1 and 2 randomize, and row 3 opens the presets.
    void Command(int row) {
        Click(Find(Editor(), "LFOMenu"));
        Choose(row);
    }
};

TEST_F(ModulatorStrip, ALearnedControlMovesByItselfAndComesBack) {
    OpenWindow();
    Click(Find(ModulatorButton(0), "Menu"));
    Choose(0);
    EXPECT_EQ(Caption(0), "REC");
    EXPECT_EQ(CountShownWindows(), 1) << "learning closes the modulator's window";

    auto& slider = Find<RControlValue>(Editor(), "F1");
    // While learning, the control that is moved becomes the target.
    Drag(slider, {10, 8}, {60, 8});
    Click(ModulatorButton(0));
    EXPECT_EQ(Caption(0), "Modulator 1");
    EXPECT_EQ(CountShownWindows(), 1);
    EXPECT_EQ(NamesOf(lfo), "Filter 1 - Frequency");

    // The value that belongs to the user. It has to return once the modulator is switched off.
    const double own = Get("Filter 1 - Frequency");
    Click(Find(Editor(), "enable0"));
    EXPECT_EQ(CountShownWindows(), 1) << "the box is not the button";
    Play();
    Idle();
    EXPECT_LT(Get("Filter 1 - Frequency"), own);
    EXPECT_NEAR(slider.GetShownRange().high, Get("Filter 1 - Frequency"), 1e-6);

    Click(Find(Editor(), "enable0"));
    EXPECT_NEAR(Get("Filter 1 - Frequency"), own, 1e-9);
    EXPECT_EQ(host.ValuesOf(IndexOf("LFO 1 - Enabled")), (std::vector<double>{1, 0}));
}

TEST_F(ModulatorStrip, ClearsBeforeLearningAndShowsWhatOthersDo) {
    Aim({"LFO - Rate", "Gain"});
    const RXmlItem state = SaveState();
    RightClick(ModulatorButton(0));
    Choose(1);
    // The one left is the empty target that a cleared list keeps.
    EXPECT_EQ(lfo.targets.GetCount(), 1);
    RightClick(Find(ModulatorButton(0), "Menu"));
    EXPECT_FALSE(lfo.targets.IsLearning());
    EXPECT_EQ(CountShownWindows(), 1) << "ending shows no menu";

    RightClick(ModulatorButton(0));
    Choose(0);
    // Loading a state ends learning as well, which the caption shows by no longer being "REC".
    LoadState(state);
    EXPECT_EQ(Caption(0), "Modulator 1");
    Automate("LFO 3 - Enabled", 1);
    EXPECT_TRUE(Find<RCheckBox>(Editor(), "enable2").IsChecked());
}

TEST_F(ModulatorStrip, TheCommonSwitchKeepsWhatWasSetWhileItWasOff) {
    Aim({"LFO - Rate"});
    lfo.SetEnabled(true);
    // The list is evaluated before the loop, so the first round expects the original value and the
    // second the 0.125 that was set while the switch was off. The 0.9 set while it was on is
    // dropped both times.
    for (const double own : {Get("LFO - Rate"), 0.125}) {
        Automate("LFO - Rate", 0.9);
        Command(0);
        EXPECT_FALSE(plugin.modulation.modulatorsEnabled);
        EXPECT_NEAR(Get("LFO - Rate"), own, 1e-9);
        Automate("LFO - Rate", 0.125);
        Command(0);
    }
    // The common switch is off from here on. Switching off the modulator itself must then not
    // bring back an older value over the 0.75.
    Command(0);
    Automate("LFO - Rate", 0.75);
    Click(Find(Editor(), "enable0"));
    EXPECT_EQ(Get("LFO - Rate"), 0.75);
}

TEST_F(ModulatorStrip, TheMenuRandomizesAndOpensPresets) {
    auto& modulators = plugin.modulation.modulators;
    modulators[3].SetEnabled(true);
    // Randomizes the modulator that is switched on and leaves the first one, which is off, without
    // targets.
    Command(2);
    EXPECT_NE(NamesOf(modulators[3]), "");
    EXPECT_EQ(NamesOf(lfo), "");
    EXPECT_TRUE(Find<RCheckBox>(Editor(), "enable3").IsChecked());

    Aim({"Saturation"});
    Automate("Saturation", 0.75);
    RRandom::Seed(1);  // gives the first modulator new targets
    Command(1);
    EXPECT_EQ(Get("Saturation"), 0.75) << "nothing had moved it";
    EXPECT_FALSE(Find<RCheckBox>(Editor(), "enable3").IsChecked());
    EXPECT_EQ(host.ValuesOf(IndexOf("LFO 4 - Enabled")), (std::vector{1.0, 0.0}));
    Command(3);
    EXPECT_TRUE(dynamic_cast<RPresetWindow*>(&Top()));
}

TEST_F(ModulatorStrip, KeepsOneWindowForEachModulatorUntilTheEditorCloses) {
    OpenWindow(3);
    EXPECT_EQ(OpenWindow(3).GetCaption(), "Modulator 4");
    Click(Find(OpenWindow(0), "add"));
    // The editor, two modulator windows and the chooser opened by "add". The second click on the
    // same button added no window.
    EXPECT_EQ(CountShownWindows(), 4);
    CloseEditor();
    OpenEditor();
    EXPECT_EQ(CountShownWindows(), 1);
    // The chooser was closed without a choice, so no target was added.
    EXPECT_EQ(lfo.targets.GetCount(), 1);
}
