/*
 * Draws random settings through the modulation fixture and checks how far a draw may move a
 * parameter and what it has to leave alone. The tests share the fixture's plug-in, its first
 * modulator and its first multiparameter; most aim one of these at a parameter, draw and compare
 * values. One test draws while a second thread plays. The last one writes a list of active presets
 * to disk before it creates a second instance, which has to pick the list up on its own.
 */
#include <thread>

#include "core/file.h"
#include "core/random.h"
#include "modulation_fixture.h"
#include "xml/xml_binary.h"

namespace {

using RandomSettings = ModulationTest;

TEST_F(RandomSettings, MoveParametersAsFarAsWanted) {
    plugin->GenerateRandomSettings(0);
    // A draw of strength 0 leaves the default, 5 in the range 1 to 200, which is (5 - 1) / (200 -
    // 1) = 4 / 199.
    EXPECT_EQ(Get("Rate"), 4 / 199.0);
    Set("Rate", 0.95);
    for (int i = 0; i < 50; i++) {
        const double last = Get("Rate");
        plugin->GenerateRandomSettings(0.1);
        // The strength is a distance on the scale from 0 to 1, counted from the value before this
        // draw. The 1e-9 allows for rounding.
        EXPECT_NEAR(Get("Rate"), last, 0.1 + 1e-9);
    }
    plugin->assignments.AttachController("Rate");
    plugin->GenerateRandomSettings(1);
    EXPECT_EQ(Get("MultiParameter 1"), 0.5) << "it would move others";
    // Comparing addresses demands that the attached record stays on and that the draw has switched
    // on none of the others.
    for (const RController& record : plugin->assignments.controllers)
        EXPECT_EQ(record.enabled.IsOn(), &record == &plugin->assignments.controllers[0]);
}

TEST_F(RandomSettings, MoveOnlyNamedMultiParameters) {
    knob.name = "Wobble";
    Aim(knob.targets, "Rate");
    plugin->GenerateRandomSettingsForMultiParameters(1);
    EXPECT_NE(Get("MultiParameter 1"), 0.5);
    EXPECT_EQ(Get("MultiParameter 2"), 0.5);
    // The target keeps its full range of 0 to 1, so Rate takes the value of the multiparameter
    // unchanged.
    EXPECT_NEAR(Get("Rate"), Get("MultiParameter 1"), 1e-9);
}

TEST_F(RandomSettings, GiveModulatorsSomethingToMove) {
    Set("Rate", 0.25);
    Aim(lfo.targets, "Rate");
    lfo.SetEnabled(true);
    std::set<int> running;
    for (int seed = 0; seed < 40; seed++) {
        RRandom::Seed(seed * 104729);
        plugin->modulation.RandomizeAll();
        int count = 0;
        for (RLFO& modulator : plugin->modulation.modulators) {
            if (!modulator.IsEnabled()) continue;
            // Disabled modulators do not raise the count, so a gap shows: if 0 and 2 ran, index 2
            // would meet count 1.
            EXPECT_EQ(modulator.index, count++) << "the first ones run";
            // Checked before Play moves the targets. From the second seed on, this also shows that
            // the draw did not take a modulated value for the parameter's own.
            for (int i = 0; i < modulator.targets.GetCount(); i++)
                EXPECT_EQ(modulator.targets.Get(i).valueBackup,
                          plugin->GetParameter(modulator.targets.Get(i).parameterIndex));
        }
        running.insert(count);
        Play(1000);
    }
    // Four modulators allow five counts, 0 to 4; forty seeds have to bring up four of them.
    EXPECT_EQ(running.size(), 4u);
    plugin->modulation.RestoreModulatorTargetValues();
    EXPECT_EQ(Get("Rate"), 0.25);
}

TEST_F(RandomSettings, KeepInMindWhatModulatorsWillMove) {
    std::map<int, double> own;
    for (const auto& [id, value] :
         {std::pair{"Output gain", 0.25}, {"Rate", 0.5}, {"Smoothness", 0.75}, {"Side-chain", 0}}) {
        // Differing values make a backup that was taken from the wrong parameter visible.
        own[Find(id)] = value;
        Set(id, value);
    }
    for (RLFO& modulator : plugin->modulation.modulators) {
        Aim(modulator.targets, "Rate");
        modulator.SetEnabled(true);
    }
    for (const char* preset : {"one", "two"}) lfo.presets.AddPreset(preset);
    std::atomic<bool> done = false;
    std::thread player([&] {
        while (!done) Play(64);
    });
    for (int i = 0; i < 30; i++) plugin->modulation.RandomizeEnabled();
    done = true;
    // The targets are read without a lock below, so the player has to be finished first.
    player.join();
    for (const RLFO& modulator : plugin->modulation.modulators)
        for (int i = 0; i < modulator.targets.GetCount(); i++) {
            const RTargetParameter& target = modulator.targets.Get(i);
            // A target outside the four parameters makes at() throw, which fails the test too.
            EXPECT_EQ(target.valueBackup, own.at(target.parameterIndex)) << target.parameterName.ToUTF8();
        }
}

TEST_F(RandomSettings, MixStoredPresets) {
    EXPECT_EQ(plugin->GenerateRandomSettingsSmart(), 0);
    for (double rate : {0.25, 0.75}) {
        Set("Rate", rate);
        plugin->GetPresets().AddPreset(RString::FromDouble(rate, 2));
    }
    Set("Rate", 0);
    EXPECT_EQ(plugin->GenerateRandomSettingsSmart(), 2);
    // The presets hold 0.25 and 0.75, so a mix of them cannot leave Rate at 0.
    EXPECT_NE(Get("Rate"), 0);
    EXPECT_TRUE(plugin->activePresets.isEditing);
}

TEST_F(RandomSettings, DamagedPresetsHurtNobody) {
    RXmlItem damaged("preset");
    // Promises packed settings that the text does not contain, so unpacking fails whenever a draw
    // picks this preset.
    damaged.SetAttribute("compressed", 1);
    damaged.SetText("zz");
    for (int i = 0; i < 2; i++) lfo.presets.GetLibrary().AddPreset({}, damaged);
    for (int i = 0; i < 20; i++) EXPECT_NO_THROW(plugin->GenerateRandomSettings(1));
}

TEST_F(RandomSettings, ActivePresetsComeFromTheUsersFolder) {
    EXPECT_EQ(plugin->activePresets.GetCount(), 0);
    RXmlItem list("list");
    list.SetAttribute("NamePrefix", "Live ");
    for (double rate : {0.25, 0.75}) {
        Set("Rate", rate);
        // A multiparameter that moves nothing is left out of stored settings, hence the target as
        // well as the name.
        knob.name = "Wobble";
        Aim(knob.targets, "Rate");
        plugin->activePresets.isEditing = true;
        RXmlItem settings("settings");
        plugin->StoreSettings(RXmlContext::Store(settings));
        RXmlItem& preset = list.AddSubItem("preset");
        preset.SetAttribute("Name", rate < 0.5 ? "slow" : "fast");
        SaveToItemText(preset, settings, true);
    }
    // This entry still counts as a preset but has no settings that could be loaded.
    list.AddSubItem("preset").SetText("damaged");
    list.SaveToFile(
        RPath::Combine(RFile::GetSystemPath(RFile::SystemPath::userdata), "Brivokelpresets.active"));

    // A new instance starts with the first one.
    const auto other = Create();
    const int rate = Find(*other, "Rate");
    ASSERT_EQ(other->activePresets.GetCount(), 3);
    EXPECT_EQ(other->activePresets.GetName(1), "Live fast");
    EXPECT_EQ(other->GetParameter(rate), 0.25);
    const RController& proposal = other->assignments.controllers[1];
    EXPECT_EQ(proposal.parameter.GetName(), "MultiParameter 1");
    EXPECT_EQ(proposal.controller, 21);
    // The named multiparameter gets a controller proposed, but the record stays off until somebody
    // enables it.
    EXPECT_FALSE(proposal.enabled.IsOn());

    // The order matters: preset 2 is the damaged one, so Rate keeps the 0.75 of preset 1, although
    // the current index moves on to 2.
    for (const auto& [index, expected] : {std::pair{1, 0.75}, {2, 0.75}, {0, 0.25}}) {
        other->activePresets.current = index;
        other->LoadActivePreset();
        EXPECT_EQ(other->GetParameter(rate), expected) << index;
        EXPECT_EQ(other->activePresets.current, index);
        EXPECT_FALSE(other->activePresets.isEditing);
    }
}

}  // namespace
