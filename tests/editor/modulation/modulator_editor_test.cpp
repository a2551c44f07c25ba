/*
 * Drives a modulator's window by simulated clicks and compares three views of the same state: the
 * controls on show, the settings inside the plug-in and the values that the recording host
 * received. The tests open a window from the strip, act on it, and run Idle() where the window has
 * to catch up with the model. Clicks that name no window go to the one in front, so the order in
 * which windows open and close matters. Automate() plays the host's part, and its values do not
 * count as sent by the plug-in.
 */
#include "core/clipboard.h"
#include "gui/controls/tab_set.h"
#include "gui/layout/layout.h"
#include "modulator_fixture.h"

class ModulatorEditor : public ModulatorFixture {
public:
    void ClickTab(RControl& window, RLFOMode mode) {
        // The number of the mode serves as the index of its tab, so the tabs must stand in the
        // order of the RLFOMode values.
        auto& tabs = Find<RTabSet>(window, "Mode");
        Click(tabs, CenterOf(tabs.GetTabRect(static_cast<int>(mode))));
    }
};

TEST_F(ModulatorEditor, EveryNumberIsTheHostParameterOfItsName) {
    // Pairs of a control on the page and the end of its parameter's name.
    const struct {
        // The prefix stands between the modulator's number and the name: "LFO 2 - " + "Follower -
        // " + "Attack" gives "LFO 2 - Follower - Attack".
        const char *page, *prefix;
        std::vector<std::pair<const char*, const char*>> rows;
    } pages[] = {
        {"Normal", "", {{"Frequency/Frequency", "Frequency"}}},
        {"Follower",
         "Follower - ",
         {{"Attack", "Attack"},
          {"Release", "Release"},
          {"Hold", "Hold"},
          {"RMSLength", "RMS length"},
          {"LevelMin", "Level min"},
          {"LevelMax", "Level max"},
          {"LFOAmount", "LFO modulation"},
          {"Threshold", "Threshold"},
          {"Phase", "Phase"},
          {"Interval", "Interval size"},
          {"Minimum", "Bandpass min"},
          {"Maximum", "Bandpass max"},
          {"Q", "Bandpass Q"}}},
        {"Envelope",
         "Envelope - ",
         {{"Threshold On", "Threshold on"},
          {"Threshold Off", "Threshold off"},
          {"RMSLength", "RMS length"},
          {"LFOAmount", "LFO modulation"},
          {"Phase", "Phase"},
          {"Interval", "Interval size"}}},
        {"Random",
         "Randomizer - ",
         {{"Speed", "Speed"},
          {"Smoothness", "Smoothness"},
          {"LFOAmount", "LFO modulation"},
          {"Phase", "Phase"},
          {"Interval", "Interval size"}}},
        {"Pitch",
         "Pitch - ",
         {{"MinFrequency", "Min frequency"},
          {"MaxFrequency", "Max frequency"},
          {"LFOAmount", "LFO modulation"},
          {"MinFrequencyRec", "Min recognized frequency"},
          {"MaxFrequencyRec", "Max recognized frequency"},
          {"Stabilization", "Stabilization"},
          {"Speed", "Speed"},
          {"Accuracy", "Detection accuracy"},
          {"Threshold", "Threshold"},
          {"Octaves", "Shift octaves"},
          {"Semitones", "Shift semitones"},
          {"Cents", "Shift cents"},
          {"Auto-tune/Speed", "Auto-tune speed"},
          {"Depth", "Auto-tune depth"}}},
    };
    for (auto mode : {RValueControlKind::Tracker, RValueControlKind::Knob, RValueControlKind::Button}) {
        SetMode(mode);
        // Pages are matched to the panel's controls by position. A page added to the panel needs
        // an entry at the same place in the table, or the index below runs past its end.
        const auto& shown = Find(OpenWindow(1), "ModePanel").GetLastLayout()->GetControls();
        for (size_t i = 0; i < shown.size(); i++)
            for (const auto& [key, name] : pages[i].rows) {
                const std::string id = std::string("LFO 2 - ") + pages[i].prefix + name;
                SCOPED_TRACE(id);
                // Stops at once if the order of the pages differs, since looking for the keys on a
                // wrong page would only hide the cause.
                ASSERT_EQ(shown[i]->GetName(), pages[i].page);
                auto& control = Find<RControlValue>(*shown[i], key);
                // Tests the way from host to control first. The parameter goes to 0 so that the
                // later move to 1 is a real change.
                Automate(id.c_str(), 0);
                EXPECT_NEAR(control.GetShownRange().high, 0, 1e-9);
                // Drops what earlier rows caused, so that exactly one value is expected from the
                // change of this control.
                host.calls.clear();
                Run([&] { control.SetNormalizedValue(1); });
                const std::vector<double> sent = host.ValuesOf(IndexOf(id.c_str()));
                ASSERT_EQ(sent.size(), 1u);
                EXPECT_NEAR(sent[0], 1, 1e-9);
                // Parameters with steps are left out, because one step of theirs is larger. A
                // continuous one moves by a thousandth of its range, from 1 to 0.999.
                if (control.GetValue()->GetStepCount() > 0) continue;
                Run([&] { control.StepValue(-1); });
                EXPECT_NEAR(control.GetShownRange().high, 0.999, 1e-9);
            }
    }
}

TEST_F(ModulatorEditor, FitsASmallScreenWithButtons) {
    SetMode(RValueControlKind::Button);
    const RPoint size = OpenWindow().GetCurrentSize();
    EXPECT_LE(size.x, 1366);
    EXPECT_LE(size.y, 768);
}

TEST_F(ModulatorEditor, OffersOnlyWhatIsHeard) {
    RControl& window = OpenWindow();
    const auto expectEnabled = [&](std::initializer_list<const char*> paths, bool enabled) {
        for (const char* path : paths) EXPECT_EQ(Find(window, path).IsEnabled(), enabled) << path;
    };
    // The deduced type is std::initializer_list, whose array lives as long as this variable, so
    // the lambda may be given it repeatedly.
    const auto free = {"Frequency/Frequency", "High-speed", "PhaseSyncGroup"};
    expectEnabled(free, true);
    // With synchronization on, the frequency set by hand has no effect, and its controls must be
    // greyed out.
    Click(CaptionButton(Find(window, "Sync"), "enabled"));
    expectEnabled(free, false);

    ClickTab(window, RLFOMode::MidiEnvelope);
    EXPECT_EQ(lfo.settings.mode, RLFOMode::MidiEnvelope);
    const auto levels = {"Threshold On", "Threshold Off", "Envelope/RMSLength"};
    expectEnabled(levels, true);
    // The first choice of this mode makes no use of the thresholds and the RMS length.
    Run([&] { Find<RControlValue>(window, "Envelope/Mode").SetNormalizedValue(0); });
    expectEnabled(levels, false);

    Click(CaptionButton(Find(window, "Envelope/Project"), "enabled"));
    EXPECT_TRUE(lfo.settings.envelopeProject);
    expectEnabled({"Envelope/Project/Phase"}, true);
    // The projection groups of the other pages have switches of their own and must not follow the
    // one of the envelope.
    expectEnabled({"Follower/Project/Phase", "Random/Project/Phase", "Auto-tune/Speed"}, false);
}

TEST_F(ModulatorEditor, PastesAWholeModulatorOrNothing) {
    Aim({"LFO - Rate", "Gain"});
    Automate("LFO 1 - Frequency", 1);
    RControl& source = OpenWindow(0);
    ClickTab(source, RLFOMode::Pitch);
    Click(CaptionButton(source, "ModulatorCopy"));
    RControl& window = OpenWindow(2);
    Click(CaptionButton(window, "ModulatorPaste"));
    Idle();
    // A reference to the live modulator, so the checks after the failed pastes below read its
    // state at that time.
    const RLFO& pasted = plugin.modulation.modulators[2];
    EXPECT_EQ(NamesOf(pasted), "LFO - Rate, Gain");
    EXPECT_EQ(Find<RListBox>(window, "List").GetCount(), 2);
    EXPECT_TRUE(Find(window, "Pitch").IsShown());
    // Pasting moves a parameter of the third modulator, and the host has to hear of it under that
    // modulator's name and not under the source's.
    EXPECT_EQ(host.ValuesOf(IndexOf("LFO 3 - Frequency")), std::vector{1.0});
    EXPECT_TRUE(host.ValuesOf(IndexOf("LFO 1 - Frequency")).empty());

    // The damage is met after the targets were read.
    RXmlItem damaged("Modulator");
    damaged.AddSubItem("Signal").AddSubItem("CustomSample").SetText("00");
    // The same damaged item is offered under the multiparameter's format and under the modulator's
    // own. Both attempts must end in a message and leave targets and mode as they were.
    for (const char* format : {"SundrelMultiParameter", "SundrelModulator"}) {
        Run([&] { damaged.SaveToClipboard(RClipboard::RegisterFormat(format)); });
        Click(CaptionButton(window, "ModulatorPaste"));
        Click("Button");  // of the message
        EXPECT_EQ(NamesOf(pasted), "LFO - Rate, Gain");
        EXPECT_EQ(pasted.settings.mode, RLFOMode::Pitch);
    }
}

TEST_F(ModulatorEditor, RandomKeepsTheTargetsAndShiftUndoesItOnce) {
    // The presets added here hold the Random and Pitch modes, and after the first random click the
    // Normal page is expected to be hidden.
    for (auto mode : {RLFOMode::Random, RLFOMode::Pitch}) {
        lfo.settings.mode = mode;
        lfo.presets.AddPreset(RString::FromInteger(static_cast<int>(mode)));
    }
    // Storing the presets changed the mode, so the modulator goes back to its defaults before the
    // state that Shift has to restore is built up.
    lfo.SetDefaults();
    Aim({"LFO - Rate", "Gain"});
    RShapeSettings& shape = lfo.shape.settings;
    shape.mode = RShapeSettings::Harmonics;  // the wave waits behind them
    shape.shape = 1;
    RControl& window = OpenWindow();
    const auto random = [&](uint8_t keys) {
        Hold(keys);
        Click(CaptionButton(window, "random"));
        // The keys are let go before anything else is clicked, or later clicks would count as made
        // with Shift.
        Hold(0);
        Idle();
    };
    random(0);
    EXPECT_FALSE(Find(window, "ModePanel/Normal").IsShown());
    EXPECT_EQ(NamesOf(lfo), "LFO - Rate, Gain");

    // Changed after the random click on purpose: undoing brings back the targets from before that
    // click, not these.
    Aim({"Saturation"});
    random(RModifier::Shift);
    EXPECT_EQ(host.ValuesOf(IndexOf("LFO 1 - Frequency")).size(), 2u);  // by both clicks
    EXPECT_EQ(shape.mode, RShapeSettings::Harmonics);
    EXPECT_EQ(shape.shape, 1);
    EXPECT_TRUE(Find(window, "ModePanel/Normal").IsShown());
    EXPECT_EQ(NamesOf(lfo), "LFO - Rate, Gain");
    // There is nothing left to undo now, so the second click with Shift must leave this target
    // alone.
    Aim({"Saturation"});
    random(RModifier::Shift);
    EXPECT_EQ(NamesOf(lfo), "Saturation");
}
