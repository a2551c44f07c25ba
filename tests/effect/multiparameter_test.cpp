/*
 * Checks the knob that moves several parameters at once, either between two ends or over a row of
 * stored banks. Setting the knob chooses where its targets should go; in the gliding modes they
 * get there only as samples are played, while banks act at once. The tests also follow the knob
 * through text conversion, saved states, snapshots and copying, and let the plugin even out the
 * loudness of banks and presets by playing a signal through it.
 */
#include "effect/settings/snapshot_morph.h"
#include "modulation_fixture.h"

namespace {

class MultiParameter : public ModulationTest {
protected:
    // Makes Rate the first target and Smoothness the second. The number of banks comes from the
    // first list, so the second should be as long, or its values and the count no longer fit
    // together.
    void UseBanks(std::initializer_list<float> first, std::initializer_list<float> second) {
        knob.mode = RMultiParameterMode::Banks;
        knob.bankCount = static_cast<int>(first.size());
        std::copy(first.begin(), first.end(), Aim(knob.targets, "Rate").bankValues.begin());
        std::copy(second.begin(), second.end(), Aim(knob.targets, "Smoothness").bankValues.begin());
    }
    // Returns only the banks in use, as bankValues can hold more than bankCount.
    std::vector<float> Banks(int target) const {
        const auto& banks = knob.targets.Get(target).bankValues;
        return {banks.begin(), banks.begin() + knob.bankCount};
    }
};

TEST_F(MultiParameter, GlidesAsASwitch) {
    Aim(knob.targets, "Rate");
    // The parameter is squared and scaled to 60 seconds, so the root of 1/60 comes out as one
    // second.
    Set("MultiParameter 1 - Switch time", std::sqrt(1.0 / 60));  // one second
    Set("MultiParameter 1", 0);
    knob.mode = RMultiParameterMode::Switch;
    const auto play = [&](double seconds) {
        Play(static_cast<int>(seconds * kRate));
        return Get("Rate");
    };
    EXPECT_EQ(play(0.1), 0);
    Set("MultiParameter 1", 1);
    EXPECT_NEAR(play(0.25), 0.25, 0.01);
    Set("MultiParameter 1", 0);
    // It had reached 0.25 and goes back from there, so an eighth of a second later it is at 0.125.
    // Had it started again from the far end, it would be near 0.875.
    EXPECT_NEAR(play(0.125), 0.125, 0.01) << "it turned round";
    Set("MultiParameter 1", 1);
    EXPECT_EQ(play(1), 1);

    // A trigger comes back by itself.
    knob.mode = RMultiParameterMode::Trigger;
    // The switch was left at 1, so the new mode first has to bring it down before it can be
    // pressed.
    EXPECT_EQ(play(1.1), 0);
    Set("MultiParameter 1", 1);
    EXPECT_NEAR(play(0.75), 0.75, 0.01);
    // The knob itself springs back while the glide is still rising. After 1.5 seconds in all, the
    // target has gone up for one second and down for half of one, which gives the 0.5 below.
    EXPECT_EQ(Get("MultiParameter 1"), 0);
    EXPECT_NEAR(play(0.75), 0.5, 0.01);
    EXPECT_EQ(play(1), 0);

    // No time at all.
    Set("MultiParameter 1 - Switch time", 0);
    knob.mode = RMultiParameterMode::Switch;
    Set("MultiParameter 1", 1);
    EXPECT_EQ(play(0.01), 1);
}

TEST_F(MultiParameter, AStoredGlideGoesOn) {
    Aim(knob.targets, "Rate");
    Set("MultiParameter 1 - Switch time", std::sqrt(1.0 / 60));  // one second
    knob.mode = RMultiParameterMode::Switch;
    Set("MultiParameter 1", 0);
    Play(1000);
    Set("MultiParameter 1", 1);
    Play(static_cast<int>(kRate / 2));
    const double reached = Get("Rate");
    ASSERT_NEAR(reached, 0.5, 0.01);

    RXmlItem state = Save(*plugin);
    // Removing the attributes changes the state for good, so the older form must come second.
    // Without a stored position the glide counts as finished: Rate first shows the stored 0.5 and
    // then goes straight to 1, instead of reaching 0.75 after another quarter of a second.
    for (bool isOlder : {false, true}) {
        RXmlItem& stored = state.GetRequiredSubItem("MultiParameters").GetRequiredSubItem("MultiParameter0");
        if (isOlder)
            for (const char* key : {"SwitchPosition", "SwitchFalling"}) stored.RemoveAttribute(key);
        // Moves everything away from the stored state, so that Load has something to bring back.
        Set("MultiParameter 1", 0);
        Play(static_cast<int>(kRate));
        Load(*plugin, state);
        EXPECT_NEAR(Get("Rate"), reached, 1e-9) << "nothing moves before a block";
        Play(static_cast<int>(kRate / 4));
        EXPECT_NEAR(Get("Rate"), isOlder ? 1 : 0.75, 0.01);
    }
}

TEST_F(MultiParameter, MorphingTakesTheEndOfAGlideThatItsSnapshotWasLeftIn) {
    Aim(knob.targets, "Rate");
    knob.mode = RMultiParameterMode::Switch;
    Set("MultiParameter 1", 0);
    plugin->MoveToSnapshot(1, plugin->BackUpSettings());
    for (const int snapshot : {0, 1}) {
        Set("MultiParameter 1", 1);
        Play(12000);
        plugin->SwitchSnapshot(snapshot);
    }
    plugin->SwitchSnapshot(0);
    Play(48000);
    // Nothing is played after the morph, so Rate must stand at the end of the glide straight away
    // and not at the point where the snapshot was left.
    RSnapshotMorph(*plugin).ApplyMorph(1, 0);
    EXPECT_EQ(Get("Rate"), 1);
}

TEST_F(MultiParameter, MovesOverBanks) {
    UseBanks({0, 0.25, 0.75, 1}, {0, 0.25, 0.75, 1});
    knob.targets.Get(1).interpolate = false;
    const struct {
        double value, blended, nearest;
        const char* text;
    } cases[] = {
        {0, 0, 0, "1.00"}, {0.5, 0.5, 0.75, "2.50"}, {0.25, 0.1875, 0.25, "1.75"}, {1, 1, 1, "4.00"}};
    const int index = Find("MultiParameter 1");
    for (const auto& c : cases) {
        Set("MultiParameter 1", c.value);
        EXPECT_EQ(Get("Rate"), c.blended);
        EXPECT_EQ(Get("Smoothness"), c.nearest);
        EXPECT_EQ(plugin->GetParameterValueName(index), c.text);
        EXPECT_NEAR(plugin->ParseParameterValueName(index, c.text), c.value, 1e-9);
    }

    knob.bankCount = 32;
    // Here 31 gaps give 1 + 0.5 * 31 = 16.50. The value is passed in, so the knob itself stays at
    // 1 for the check in hertz below.
    EXPECT_EQ(plugin->GetParameterValueNameFrom01(index, 0.5), "16.50");
    knob.bankCount = 4;

    // In the first parameter's own unit: its rate goes from 1 to 200 Hz.
    knob.valueMode = RMultiParameterValueMode::ByFirstParameter;
    EXPECT_EQ(plugin->GetParameterValueName(index), "200 Hz");
    EXPECT_NEAR(plugin->ParseParameterValueName(index, "100.5 Hz"), 0.5, 1e-9);
}

TEST_F(MultiParameter, ShowsTheFirstParametersUnit) {
    RTargetParameter& target = Aim(knob.targets, "Rate");
    target.records[RTargetParameter::Value].value = 0.2;
    target.records[RTargetParameter::MaxValue].value = 0.6;
    knob.valueMode = RMultiParameterValueMode::ByFirstParameter;
    const int index = Find("MultiParameter 1");
    Set("MultiParameter 1", 0.5);
    // The knob covers 0.2 to 0.6 of Rate, so its middle is 0.4, or 1 + 0.4 * 199 = 80.6 Hz. Its
    // upper end is 120.4 Hz; 150 Hz lies beyond that, and parsing then returns the current
    // position.
    EXPECT_EQ(plugin->GetParameterValueName(index), plugin->GetParameterValueName(Find("Rate")));
    EXPECT_NEAR(plugin->ParseParameterValueName(index, "120.4 Hz"), 1, 1e-6);
    EXPECT_EQ(plugin->ParseParameterValueName(index, "150 Hz"), 0.5) << "out of reach";

    // A knob that moves itself must not run in circles.
    target.parameterIndex = index;
    EXPECT_EQ(plugin->GetParameterValueName(index), "40.0%");
    Set("MultiParameter 1", 0.75);
    EXPECT_EQ(plugin->ParseParameterValueName(index, "50%"), 0.75);
}

TEST_F(MultiParameter, ArrangesBanks) {
    using Values = std::vector<float>;
    UseBanks({0.25, 0.75, 0.5, 0}, {0, 0.25, 0.5, 0.75});
    // Sorts by the first target, from high to low, and moves whole banks: the second target
    // follows the same order, so values that belong together stay together.
    knob.SortBanks(0, true);
    EXPECT_EQ(Banks(0), (Values{0.75, 0.5, 0.25, 0}));
    EXPECT_EQ(Banks(1), (Values{0.25, 0.5, 0, 0.75}));
    knob.ReverseBanks();
    EXPECT_EQ(Banks(0), (Values{0, 0.25, 0.5, 0.75}));
    // The bank is taken out first and then put in at its new place, so the ones between move up by
    // one.
    knob.MoveBank(0, 2);
    EXPECT_EQ(Banks(0), (Values{0.25, 0.5, 0, 0.75}));
    EXPECT_EQ(Get("Rate"), 0) << "the moved bank is chosen";
    knob.MoveBank(3, 1);
    EXPECT_EQ(Banks(0), (Values{0.25, 0.75, 0.5, 0}));
    // Places outside the four banks change nothing.
    knob.MoveBank(-1, 1), knob.MoveBank(0, 4);
    EXPECT_EQ(Banks(0), (Values{0.25, 0.75, 0.5, 0}));

    Set("Rate", 0.125);
    // Stores what the targets hold now. Bank 3 is loaded in between so that the 0.125 has to come
    // from the bank and not from a Rate that never moved.
    knob.SaveBank(2);
    knob.LoadBank(3);
    EXPECT_EQ(Get("Rate"), 0);
    knob.LoadBank(2);
    EXPECT_EQ(Get("Rate"), 0.125);
}

TEST_F(MultiParameter, MakesBanksEquallyLoud) {
    knob.mode = RMultiParameterMode::Banks;
    knob.bankCount = 2;
    Aim(knob.targets, "Smoothness").bankValues[1] = 1;
    // This reference is used after another target is added below, so the list must not move its
    // entries when it grows.
    const auto& gains = Aim(knob.targets, "Output gain").bankValues;
    knob.targets.Get(1).bankValues[0] = 0.25f;  // -12 dB
    auto& switched = Aim(knob.targets, "LFO 1 - Enabled").bankValues;
    EffectOf(*plugin).depth = 0;
    Signal tone(48000);
    for (size_t i = 0; i < tone.size(); i++) tone[i] = static_cast<float>(0.3 * std::sin(i * 0.05));
    plugin->ComputeAutoGain(knob, [&](int) {
        for (int second = 0; second < 4; second++) PlayThrough(*plugin, {{0, tone}, {1, tone}}, 48000);
    });
    EXPECT_NEAR(gains[0], 0.5, 0.02);
    EXPECT_NEAR(gains[1], 0.5, 0.02);
    // Only the gains may be adjusted; the banks of other targets have to survive the run.
    EXPECT_EQ(knob.targets.Get(0).bankValues[1], 1);
    EXPECT_FALSE(plugin->gainCompensation);

    // Nothing plays, so nothing is known.
    switched[0] = 0.25f;  // a bank that is stored again holds the nearest position
    plugin->ComputeAutoGain(knob, [](int) {});
    EXPECT_NEAR(gains[0], 0.5, 0.02);
    EXPECT_EQ(switched[0], 0.25f);
}

TEST_F(MultiParameter, MakesStoredPresetsEquallyLoud) {
    EffectOf(*plugin).depth = 0;
    Set("Smoothness", 0);
    for (double gain : {0.25, 0.75}) {
        Set("Output gain", gain);
        plugin->GetPresets().AddPreset("Preset");
    }
    // Without a signal there is no loudness to compare, so no preset is adjusted and the count is
    // 0.
    EXPECT_EQ(plugin->ComputeAutoGainOfPresets([](int, int) { return true; }), 0) << "nothing plays";
    const Signal noise = Noise(5 * 48000);
    const auto listen = [&](int, int) {
        PlayThrough(*plugin, {{0, noise}, {1, noise}}, 5 * 48000);
        return true;
    };
    EXPECT_EQ(plugin->ComputeAutoGainOfPresets(listen), 2);
    for (int preset : {0, 1}) {
        ASSERT_TRUE(plugin->GetPresets().LoadPresetAt(preset));
        EXPECT_NEAR(Get("Output gain"), 0.5, 0.02) << preset;
    }
}

TEST_F(MultiParameter, TakesOverAnotherOne) {
    RMultiParameter& second = plugin->modulation.multiParameters[1];
    for (const char* id : {"Output gain", "Side-chain", "Rate"}) Aim(second.targets, id);
    UseBanks({0.25f, 0.5f, 1}, {0.75f, 0, 0});
    knob.name = "Sweep";
    second = knob;
    // Resetting the source shows that the copy has targets and banks of its own.
    knob.SetDefaults();
    EXPECT_EQ(second.name, "Sweep");
    EXPECT_EQ(second.targets.GetCount(), 2);
    // The first bank is chosen through the second knob's own parameter, which the assignment must
    // leave in place. Output gain stays at 0.5, because the three earlier targets were replaced
    // and not added to.
    Set("MultiParameter 2", 0);
    EXPECT_NEAR(Get("Rate"), 0.25, 1e-9);
    EXPECT_NEAR(Get("Smoothness"), 0.75, 1e-9);
    EXPECT_EQ(Get("Output gain"), 0.5);
}

}  // namespace
