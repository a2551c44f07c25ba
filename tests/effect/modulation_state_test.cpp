/*
 * Checks how modulators, multiparameters and MIDI assignments are written to XML and read back, in
 * whole states, presets and snapshots. Some cases compare the text of two saves, others load small
 * handwritten items with missing, old, damaged or extreme values and look at the resulting fields.
 * The last ones play sound before and after a load, because what a modulator hears and where it
 * stands in its course must carry on or start anew as the case demands.
 */
#include "core/random.h"
#include "modulation_fixture.h"

namespace {

// Its Load for single objects hides the one of the base class, so tests that load a whole plug-in
// have to name ShellTest::Load.
class ModulationState : public ModulationTest {
protected:
    // Further arguments go on to the object's own ReadWriteXML, whose list differs between
    // modulators, multiparameters and assignments.
    static RXmlItem Store(auto& object, auto... arguments) {
        RXmlItem item("item");
        object.ReadWriteXML(RXmlContext::Store(item), arguments...);
        return item;
    }
    static void Load(auto& object, const std::string& text, auto... arguments) {
        RXmlItem item = Parse(text);
        object.ReadWriteXML(RXmlContext::Load(item), arguments...);
    }
};

TEST_F(ModulationState, EverythingComesBack) {
    RRandom::Seed(5);
    for (RLFO& modulator : plugin->modulation.modulators) {
        Aim(modulator.targets, "Rate").shape.points = {{.x = 0, .y = 1}, {.x = 1, .y = 0.5}};
        Aim(modulator.targets, "Smoothness").valueBackup = 0.5;
        // Modes and groups depend on the index, so that a mix-up between modulators would show in
        // the text.
        modulator.settings.mode = static_cast<RLFOMode>(modulator.index + 1);
        modulator.settings.phaseSyncGroup = modulator.index;
        modulator.settings.autoTune = modulator.settings.maximize = true;
    }
    for (RMultiParameter& multiParameter : plugin->modulation.multiParameters) {
        Aim(multiParameter.targets, "Output gain");
        Aim(multiParameter.targets, "Rate").bankValues[7] = 0.125;
        multiParameter.mode = static_cast<RMultiParameterMode>(multiParameter.index);
        multiParameter.bankCount = 8;
        multiParameter.name = "Knob " + RString::FromInteger(multiParameter.index);
    }
    plugin->assignments.AttachController("Rate");
    plugin->assignments.noteControllers[31].enabled.value = true;
    plugin->assignments.presetController.channel = 3;
    // Drawn values are unlikely to equal a default, which would hide a parameter that is not
    // restored.
    for (int i = 0; i < plugin->GetParameterCount(); i++)
        if (plugin->IsParameterRandomizable(i)) plugin->SetParameter(i, RRandom::NextUnit(), false);

    const auto other = Create();
    const RXmlItem state = Save(*plugin);
    ShellTest::Load(*other, state);
    // Equal texts cannot reveal a value that neither save contains, so one bank value is also
    // checked directly.
    EXPECT_EQ(Text(Save(*other)), Text(state));
    EXPECT_EQ(other->modulation.multiParameters[3].targets.Get(1).bankValues[7], 0.125f);

    // A state from before modulators resets everything.
    const RXmlItem fresh = Save(*Create());
    ShellTest::Load(*other, Parse("<settings/>"));
    EXPECT_FALSE(other->modulation.modulators[3].targets.IsInUse());
    for (const char* list : {"LFOs", "MultiParameters", "Controllers", "NoteControllers"})
        EXPECT_EQ(Text(*Save(*other).FindSubItem(list)), Text(*fresh.FindSubItem(list))) << list;
}

TEST_F(ModulationState, MissingKeysMeanOtherValuesThanNewModulatorsHave) {
    // A new modulator stores the keys whose absence would be read as something else. It starts
    // with a speed of 0.75, for example, while a missing speed means 1, so the key has to be
    // there.
    lfo.SetDefaults();
    const RXmlItem fresh = Store(lfo, false);
    std::string sections;
    for (const RXmlItem& section : fresh.GetSubItems()) sections += section.GetName().ToUTF8() + " ";
    EXPECT_EQ(sections, "MIDIReset Envelope MIDIEnvelope AudioEnvelope Random Pitch Signal Sync ");
    const auto keys = [&](const char* section) {
        std::string list;
        for (const auto& attribute : fresh.FindSubItem(section)->GetAttributes())
            list += (attribute.name + "=" + attribute.value + " ").ToUTF8();
        return list;
    };
    EXPECT_EQ(keys("Envelope"), "FollowerMode=Logarithmic Project=0 RMSLength=0 ");
    EXPECT_EQ(keys("AudioEnvelope"), "Project=0 Threshold=Audio ");
    EXPECT_EQ(keys("Random"), "Project=0 ");
    EXPECT_EQ(keys("Pitch"), "MaxFrequencyRec=3.30102999566 Speed=0.75 Stabilization=0.01 Threshold=0.1 ");

    // With no keys at all, the follower is linear and the random source follows the project,
    // unlike in a new modulator. The first target is on and reaches up to 1.
    Load(lfo, "<item/>", true);
    EXPECT_EQ(lfo.settings.followerMode, RLFOFollowerMode::Linear);
    EXPECT_TRUE(lfo.settings.randomProject);
    EXPECT_EQ(lfo.settings[Settings::PitchSpeed], 1);
    EXPECT_TRUE(lfo.targets.Get(0).enabled);
    EXPECT_EQ(lfo.targets.Get(0).records[RTargetParameter::MaxValue].value, 1);
}

TEST_F(ModulationState, OlderFormsAreUnderstood) {
    const struct {
        // An Enabled attribute of the envelope overrules the mode: 1 turns Normal into Envelope
        // and 0 turns Pitch into Normal. Names are matched without regard to case, and an unknown
        // one means Normal.
        const char* text;
        RLFOMode mode;
    } modes[] = {{"<item Mode='Normal'><Envelope Enabled='1'/></item>", RLFOMode::Envelope},
                 {"<item Mode='Pitch'><Envelope Enabled='0'/></item>", RLFOMode::Normal},
                 {"<item Mode='midi envelope'/>", RLFOMode::MidiEnvelope},
                 {"<item Mode='?'/>", RLFOMode::Normal}};
    for (const auto& c : modes) {
        Load(lfo, c.text, false);
        EXPECT_EQ(lfo.settings.mode, c.mode) << c.text;
    }

    // One target in the attributes of its owner.
    Aim(lfo.targets, "Smoothness"), Aim(lfo.targets, "Output gain");
    Load(lfo, "<item ParameterName='Rate' Value='0.25' FullRange='2'/>", true);
    ASSERT_EQ(lfo.targets.GetCount(), 1);
    EXPECT_EQ(lfo.targets.Get(0).parameterIndex, Find("Rate"));
    EXPECT_EQ(lfo.targets.Get(0).rangeMode, RRangeMode::UpOnly);

    // A range that the host knows otherwise, and sends again behind the state.
    Load(lfo, "<item Parameter2Value='0.25'><Parameter/><Parameter Value='0.75'/></item>", true);
    // The host's record says 0.25 while the target itself was stored with 0.75.
    RPluginParameterInfo& known = lfo.targets.GetRecord(1, RTargetParameter::Value);
    EXPECT_EQ(known.value, 0.25);
    // Sending the known value again is no change by the host, so the sync must keep the target's
    // 0.75.
    known.value = 0.25;
    lfo.targets.SyncTargetParameterValues();
    EXPECT_EQ(lfo.targets.Get(1).records[RTargetParameter::Value].value, 0.75);

    RNoteController notes;
    // The Logarithmic attribute wins over the mode, so 0 makes this linear and not a switch.
    RXmlItem item = Parse("<item Mode='Switch' Logarithmic='0'/>");
    notes.ReadWriteXML(RXmlContext::Load(item), *plugin);
    EXPECT_EQ(notes.mode, RNoteControllerMode::Linear);
    RController controller;
    // The controller reads the same item, which has none of its range keys, and so shows what
    // their absence means.
    controller.ReadWriteXML(RXmlContext::Load(item), *plugin);
    EXPECT_EQ(controller.maxValue.value, 0);
    EXPECT_EQ(controller.rangeMode, RRangeMode::UpOnly);
}

TEST_F(ModulationState, HostileValuesAreLimited) {
    Load(lfo,
         "<item Frequency='-5' PhaseSyncGroup='99'><MIDIReset Phase='-3.25'/><Envelope PhaseShift='-9' "
         "IntervalSize='nan' Attack='1e99'/><Parameter ParameterName='Rate' Value='7' FullRange='-8' "
         "ValueBackup='9'/></item>",
         true);
    // Numbers beyond a limit stop at it, and one that is not a number becomes 0.5 here.
    EXPECT_EQ(lfo.settings[Settings::Frequency], 0.001);
    EXPECT_EQ(lfo.settings[Settings::FollowerPhase], 0);
    EXPECT_EQ(lfo.settings[Settings::FollowerInterval], 0.5);
    EXPECT_EQ(lfo.settings[Settings::FollowerAttack], 1);
    EXPECT_EQ(lfo.settings.phaseSyncGroup, 4);
    // A phase wraps around instead of stopping: -3.25 plus 4 turns is 0.75.
    EXPECT_EQ(lfo.RMIDIResetProcessor::phase, 0.75);
    EXPECT_EQ(lfo.targets.Get(0).records[RTargetParameter::Value].value, 1);
    EXPECT_EQ(lfo.targets.Get(0).valueBackup, 1);

    // Far longer than 32 banks need at eight digits each, so the surplus has to be ignored.
    const std::string long_(4000, '7');
    const struct {
        const char* count;
        int banks;
        std::string text;
        float first, last;  // of the banks
    } cases[] = {
        {"2000000000", 32, "0000003F0000A03F", 0.5, 0.5},
        {"1", 2, "0000C07F000080BF", 0.5, 0},  // not a number, and -1
        {"-1", 2, "", 0.5, 0.5},
        {"32", 32, long_, 1, 1},
    };
    // The bank count is held between 2 and 32. Banks that the text does not reach, or whose value
    // is not a number, are at 0.5, and others are limited to 0 to 1.
    for (const auto& c : cases) {
        Load(knob, std::string("<item Mode='Banks' Value='9' BankCount='") + c.count +
                       "'><Parameter ParameterName='Rate'>" + c.text + "</Parameter></item>");
        EXPECT_EQ(knob.bankCount, c.banks);
        EXPECT_EQ(knob.targets.Get(0).bankValues[0], c.first);
        EXPECT_EQ(knob.targets.Get(0).bankValues[c.banks - 1], c.last);
        // The knob's value of 9 is limited to 1, which selects the last bank, so the rate must
        // take that bank's value.
        knob.UpdateTargets(false);
        EXPECT_EQ(Get("Rate"), c.last);
    }
    // Text that is not made of hexadecimal digits throws and is not skipped.
    EXPECT_THROW(Load(knob, "<item Mode='Banks'><Parameter>xy</Parameter></item>"), RException);
}

TEST_F(ModulationState, ADamagedModulatorCostsNoOther) {
    for (RLFO& modulator : plugin->modulation.modulators) Aim(modulator.targets, "Rate");
    RXmlItem state = Save(*plugin);
    RXmlItem& first = state.GetRequiredSubItem("LFOs").GetRequiredSubItem("LFO0");
    // The sample of the first modulator becomes unreadable. The new plug-in has no targets of its
    // own, so each one in use must come from the state, even that of the damaged modulator.
    first.GetRequiredSubItem("Signal").GetOrAddSubItem("CustomSample").SetText("zz");
    const auto other = Create();
    ShellTest::Load(*other, state);
    for (const RLFO& modulator : other->modulation.modulators) EXPECT_TRUE(modulator.targets.IsInUse());
}

TEST_F(ModulationState, BanksAreStoredAsPlainNumbers) {
    // Only the second bank is set; the first keeps its initial 0.5. Each takes eight digits in the
    // text, which is written in Banks mode alone.
    Aim(knob.targets, "Rate").bankValues[1] = 1;
    knob.mode = RMultiParameterMode::Banks;
    knob.bankCount = 2;
    EXPECT_EQ(Store(knob).FindSubItem("Parameter")->GetText(), "0000003F0000803F");
    knob.mode = RMultiParameterMode::Normal;
    EXPECT_EQ(Store(knob).FindSubItem("Parameter")->GetText(), "");
}

TEST_F(ModulationState, PresetsOfOneModulatorKeepItsTargets) {
    Aim(lfo.targets, "Rate");
    lfo.SetEnabled(true);
    lfo.settings.hiSpeed = true;
    // Stored through one modulator and loaded through another below, so the modulators must share
    // one list of presets.
    lfo.presets.AddPreset("Fast");
    plugin->modulation.presets.AddPreset("All");

    RLFO& other = plugin->modulation.modulators[1];
    Aim(other.targets, "Smoothness");
    // Loading has to end the learning, or the next parameter moved would still be taken as a
    // target.
    other.targets.StartLearning(false);
    ASSERT_TRUE(other.presets.LoadPresetAt(0));
    EXPECT_FALSE(other.targets.IsLearning());
    EXPECT_TRUE(other.settings.hiSpeed);
    // The settings come over, but neither the switch nor the target of the modulator that was
    // stored.
    EXPECT_FALSE(other.IsEnabled());
    EXPECT_EQ(other.targets.Get(0).parameterName, "Smoothness");

    // This preset covers all modulators and was stored before the second one was aimed, so loading
    // it must switch that target off again.
    ASSERT_TRUE(plugin->modulation.presets.LoadPresetAt(0));
    EXPECT_FALSE(other.targets.Get(0).enabled);
    EXPECT_TRUE(lfo.IsEnabled());
}

TEST_F(ModulationState, PresetsHoldWhatIsSwitchedOffOrOnlyNamed) {
    auto& all = plugin->modulation.multiParameters;
    // None of these targets is on, yet the modes set below must still be found in the preset.
    for (RParameterToEditContainer* targets : {&lfo.targets, &all[0].targets})
        Aim(*targets, "Rate").enabled = false;
    lfo.settings.mode = RLFOMode::Random;
    all[0].mode = RMultiParameterMode::Banks;
    // Each of the three has a single text and nothing else set, so any one of these fields alone
    // must be reason enough to store it.
    all[1].name = all[2].group = all[3].info = "Sweep";
    RXmlItem preset;
    plugin->StorePreset(preset);
    ASSERT_TRUE(plugin->LoadPreset(preset));
    EXPECT_EQ(lfo.settings.mode, RLFOMode::Random);
    EXPECT_EQ(all[0].mode, RMultiParameterMode::Banks);
    for (const RString& text : {all[1].name, all[2].group, all[3].info}) EXPECT_EQ(text, "Sweep");
}

TEST_F(ModulationState, ALoadedFollowerIsHeardAtOnce) {
    const auto levelAfterLoading = [&](const char* attack) {
        // A second of silence lets the follower fall, so both attack modes start from the same
        // level.
        Play(48000);
        Load(lfo,
             "<item Enabled='1' Mode='Envelope'><Envelope Attack='0.05' Project='0'><Advanced AttackMode='" +
                 std::string(attack) +
                 "'/></Envelope><Parameter ParameterName='Rate' FullRange='2' Value='0'/></item>",
             true);
        // After about 21 ms of full level the slowest mode must lag the fastest by more than 0.1,
        // which it cannot if the mode from the load is not yet in use.
        Play(1000, 1);
        return Get("Rate");
    };
    EXPECT_LT(levelAfterLoading("Slowest") + 0.1, levelAfterLoading("Fastest"));
}

TEST_F(ModulationState, APresetInterruptsNoSource) {
    Aim(lfo.targets, "Rate");
    lfo.SetEnabled(true);
    // The first mode in the loop follows the sound and the second the held note, so both kinds of
    // source are tested.
    lfo.settings.envelopeMode = RLFOEnvelopeMode::Midi;
    for (RLFOMode mode : {RLFOMode::Envelope, RLFOMode::MidiEnvelope}) {
        lfo.settings.mode = mode;
        PlayNote(60, true);
        Play(48000, 0.5);
        const double before = Get("Rate");
        EXPECT_GT(before, 0.4);
        RXmlItem preset;
        lfo.StorePreset(preset);
        // Loads the modulator's own settings back while the source goes on. A restart would drop
        // the level, and 32 samples are too few to recover it.
        ASSERT_TRUE(lfo.LoadPreset(preset));
        Play(32, 0.5);
        EXPECT_NEAR(Get("Rate"), before, 1e-3) << int(mode);
        PlayNote(60, false);
    }
    // Even after a load in the middle of a note, its release must have been noticed, so the level
    // falls to zero.
    Play(48000);
    EXPECT_NEAR(Get("Rate"), 0, 1e-3) << "the note is over";
}

TEST_F(ModulationState, AVerseAfterABreakSoundsAsTheFirstOne) {
    const struct {
        const char* what;
        std::function<void(RLFO& modulator)> makeBreak;
        // Tells whether the modulator should begin its course again after the break instead of
        // going on from where it was.
        bool startsAnew;
    } cases[] = {
        {"a new modulator", [](RLFO& modulator) { modulator.SetDefaults(); }, true},
        {"one without a target", [](RLFO& modulator) { modulator.targets.Clear(); }, true},
        {"one whose target is off", [](RLFO& modulator) { modulator.targets.Get(0).enabled = false; }, true},
        {"the same one", [](RLFO&) {}, false},
        {"one that is off", [](RLFO& modulator) { modulator.SetEnabled(false); }, false},
        {"all off", [this](RLFO&) { plugin->modulation.SetModulatorsEnabled(false); }, false},
        {"one whose two targets are off",
         [](RLFO& modulator) {
             // Switched off before it is copied, so both targets are off.
             modulator.targets.Get(0).enabled = false;
             modulator.targets.InsertTarget(1, modulator.targets.Get(0));
         },
         false},
        {"one that leads others",
         [](RLFO& modulator) { modulator.targets.Clear(), modulator.settings.phaseSyncGroup = 1; }, false},
    };
    Aim(lfo.targets, "Rate");
    lfo.SetEnabled(true);
    const RXmlItem verse = Save(*plugin);
    for (const auto& c : cases) {
        // Clears what the case before left, since the cases share one plug-in.
        lfo.SetDefaults();
        ShellTest::Load(*plugin, verse);
        // Taken before the break is made, so that snapshot 0 holds the verse and the changed state
        // becomes snapshot 1.
        const RXmlItem settings = plugin->BackUpSettings();
        Play(20000);
        c.makeBreak(lfo);
        plugin->MoveToSnapshot(1, settings);
        // The break is the current state in the first pass and is recalled as a snapshot in the
        // second. Both ways must lead to the same result.
        for (const char* breakIs : {"made by hand", "a snapshot"}) {
            Play(50000);
            plugin->SwitchSnapshot(0);
            Play(32);
            // A course that starts anew is at 0.5, and 32 samples hardly move it. One that went on
            // is elsewhere by then.
            EXPECT_EQ(std::abs(Get("Rate") - 0.5) < 1e-3, c.startsAnew) << c.what << ", " << breakIs;
            Play(20000);
            plugin->SwitchSnapshot(1);
        }
    }
}

TEST_F(ModulationState, MultiParametersChangePlaces) {
    auto& all = plugin->modulation.multiParameters;
    for (RMultiParameter& each : all) each.name = RString::FromInteger(each.index);
    // The first one is taken out and put in at place 2, so the two between move up and the last
    // stays: 0123 becomes 1203.
    plugin->modulation.MoveMultiParameter(0, 2);
    RString order;
    for (RMultiParameter& each : all) order += each.name;
    EXPECT_EQ(order, "1203");
}

}  // namespace
