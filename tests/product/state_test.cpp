/*
 * Saves, loads and swaps settings in several ways and checks that sound, parameters and other data
 * come back, even from damaged or older states. Most tests save a state, change or replace the
 * instance, load it again and compare. Where parameters cannot show the result, the tests reach
 * through the shell to the effect, its modulators, controller assignments and preset managers.
 * These live in the plug-in instance, so references to them end with Renew and have to be fetched
 * again.
 */
#include "effect/plugin_shell.h"
#include "effect/settings/settings_presets.h"
#include "plugin/effects/modulation_plugin_base.h"
#include "product/parameters.h"
#include "product_fixture.h"

namespace {

class State : public ProductTest {
protected:
    // Depends on the seed alone, not on the member generator, so a seed stands for the same
    // settings wherever it is used.
    void SetEverything(unsigned seed) {
        std::minstd_rand random(seed);
        std::uniform_real_distribution<double> position;
        for (int index : GetEffectParameters()) plugin->SetParameter(index, position(random), false);
    }
    // Does not restart the processing. Two equal results from one instance therefore also need
    // Load to clear what was played before.
    std::vector<Signal> Listen() { return Play(Noise(5000), {512, 100}); }
    RSundrelAudioEffectPlugin& GetShell() { return static_cast<RSundrelAudioEffectPlugin&>(*plugin); }
    RPlugin& GetEffect() { return GetShell().GetEffect(); }
    // Unlike SetEverything it includes the parameters of the shell, and it draws from the member
    // generator, so successive calls give different values.
    void MoveAll() {
        for (int i = 0; i < plugin->GetParameterCount(); i++)
            plugin->SetParameter(i, std::uniform_real_distribution<double>()(random), false);
    }
    /// The ways in which settings come back that others have replaced.
    std::vector<std::pair<const char*, std::function<void()>>> GetRoundTrips() {
        // The steps look up the plug-in when they run, not when the list is made, so they also
        // work on an instance that Renew has built in the meantime.
        return {{"song",
                 [this] {
                     const RXmlItem state = Save();
                     MoveAll();
                     Load(state);
                 }},
                {"new instance",
                 [this] {
                     const RXmlItem state = Save();
                     Renew();
                     Load(state);
                 }},
                {"snapshots", [this] {
                     // Leaving snapshot 0 has to keep its settings. What MoveAll then changes
                     // belongs to snapshot 1 and must not show after the return.
                     GetShell().SwitchSnapshot(1);
                     MoveAll();
                     GetShell().SwitchSnapshot(0);
                 }}};
    }

    std::minstd_rand random{1};
};

TEST_F(State, BringsBackTheSound) {
    for (int seed = 1; seed < 10; seed++) {
        SetEverything(seed);
        RXmlItem state = Save();
        // Odd seeds have the follower's equalizer on and even ones off, so both ways are covered.
        state.SetAttribute("FollowerEqEnabled", seed % 2);
        Load(state);
        const auto sound = Listen();
        SetEverything(99);
        // Proves that the other settings can be heard; otherwise the comparisons that follow would
        // pass even if Load did nothing.
        EXPECT_NE(Listen(), sound);
        Load(state);
        EXPECT_EQ(Listen(), sound) << seed;
        Renew();
        Load(state);
        EXPECT_EQ(Listen(), sound) << seed;
    }
}

/// Also those that nothing uses: a song may automate them later, or switch on what they belong to.
TEST_F(State, BringsBackEveryParameter) {
    const auto moveAll = [&] { MoveAll(); };
    const auto addTargets = [&] {
        for (RLFO& modulator : GetShell().modulation.modulators) {
            RTargetParameter target;
            // Assigned directly in the modulator, so that the host never sets the target's values
            // unless moveAll follows.
            target.AssignParameter(*plugin, IndexOf("Gain"));
            target.records[RTargetParameter::Range].value = 0.25;
            modulator.targets.InsertTarget(0, target);
        }
    };
    const auto hideMore = [&] {
        for (RLFO& modulator : GetShell().modulation.modulators) {
            // Selects other modes after everything has moved. The parameters that these modes
            // leave unused must still be stored.
            modulator.shape.settings.mode = RShapeSettings::Harmonics;
            modulator.envelope.adsr.customShape = true;
        }
    };
    const std::pair<const char*, std::vector<std::function<void()>>> cases[] = {
        {"as delivered", {}},
        {"all moved", {moveAll}},
        {"targets that the host never moved", {addTargets}},
        {"targets that it moved", {addTargets, moveAll}},
        {"other modes", {moveAll, hideMore}},
    };
    for (const auto& [name, steps] : cases)
        for (const auto& [road, comeBack] : GetRoundTrips()) {
            SCOPED_TRACE(std::string(name) + ", " + road);
            Renew();
            for (const auto& step : steps) step();
            // A modulator that nobody touched writes no entry, so the list is empty only for the
            // case without steps.
            EXPECT_EQ(Save().GetRequiredSubItem("LFOs").GetSubItems().IsEmpty(), steps.empty());
            std::vector<double> saved;
            for (int i = 0; i < plugin->GetParameterCount(); i++) saved.push_back(plugin->GetParameter(i));
            comeBack();
            int lost = 0;
            for (int i = 0; i < plugin->GetParameterCount(); i++) {
                const std::string id = plugin->GetParameterID(i).ToUTF8();
                // These are left out, as they are not expected to keep a value.
                if (id.starts_with("Preset trigger") || id.ends_with("Reserved")) continue;
                // The count goes up only for a real difference, and only the first parameter lost
                // is named, so that one fault does not flood the report.
                if (std::abs(plugin->GetParameter(i) - saved[i]) > 1e-4 && lost++ == 0) ADD_FAILURE() << id;
            }
            EXPECT_EQ(lost, 0);
        }
}

/// What is no parameter, and not in use either.
TEST_F(State, BringsBackWhatWaitsForItsUse) {
    for (const auto& [road, comeBack] : GetRoundTrips()) {
        SCOPED_TRACE(road);
        Renew();
        // Fetches the shape anew on every call, since one of the round trips replaces the instance
        // and a kept reference would dangle.
        const auto getShape = [&]() -> RShapeSettings& {
            return static_cast<RModulationPluginBaseSyncSimple&>(GetEffect()).shape.settings;
        };
        // Written straight into the data of the shape, two modulators and the assignments, past
        // the parameters, so only the state itself can carry them.
        getShape().harmonics.magnitudes[5] = 0.5f;
        GetShell().modulation.modulators[1].settings.mode = RLFOMode::Random;
        GetShell().modulation.modulators[2].envelope.adsr.customAttack.points[1].y = 0.25;
        GetShell().assignments.Propose(3, "Gain", 21);
        comeBack();
        EXPECT_EQ(getShape().harmonics.magnitudes[5], 0.5f);
        EXPECT_EQ(GetShell().modulation.modulators[1].settings.mode, RLFOMode::Random);
        EXPECT_EQ(GetShell().modulation.modulators[2].envelope.adsr.customAttack.points[1].y, 0.25);
        const RController& learned = GetShell().assignments.controllers[3];
        EXPECT_EQ(learned.parameter.GetIndex(), IndexOf("Gain"));
        EXPECT_EQ(learned.controller, 21);
    }
}

TEST_F(State, ListsOfStrangersEndSomewhere) {
    RXmlItem state = Save();
    RXmlItem& modulator = state.GetRequiredSubItem("LFOs").AddSubItem("LFO0");
    RXmlItem& envelope = modulator.AddSubItem("Signal").AddSubItem("Envelope");
    // More points and targets than are accepted: of 10000 points 8192 remain, and of 2100 targets
    // 2048. The rest is dropped and loading still succeeds.
    for (int i = 0; i < 10000; i++) envelope.AddSubItem("Point").SetAttribute("x", i / 9999.0);
    for (int i = 0; i < 2100; i++) modulator.AddSubItem("Parameter").SetAttribute("ParameterName", "Gain");
    Load(state);
    const RLFO& loaded = GetShell().modulation.modulators[0];
    EXPECT_EQ(loaded.targets.GetCount(), 2048);
    EXPECT_EQ(loaded.shape.settings.envelope.points.Count(), 8192);
}

/// Puts a text into every attribute of a state.
void Damage(RXmlItem& item, const RString& text) {
    // Works on a list of its own, which has to be set again for the item to change. Names stay as
    // they are, and the sub-items follow by recursion.
    RArray<RXmlItem::Attribute> attributes = item.GetAttributes();
    for (RXmlItem::Attribute& attribute : attributes) attribute.value = text;
    item.SetAttributes(attributes);
    for (RXmlItem& sub : item.GetSubItems()) Damage(sub, text);
}

TEST_F(State, DamageStaysWithinLimits) {
    SetEverything(1);
    for (const char* text : {"", "nan", "-1e300", "1e300", "99999999999", "-7", "x"}) {
        // Saves anew for each text. After the first round the state therefore starts from what the
        // previous damage has left.
        RXmlItem state = Save();
        // Its own limits belong to the shell.
        const RString factor = state.GetAttribute("upsampling");
        Damage(state, text);
        state.SetAttribute("upsampling", factor);
        Load(state);
        for (const Signal& output : Listen())
            for (float sample : output) ASSERT_TRUE(std::isfinite(sample)) << text;
    }
}

TEST_F(State, ADamagedShapeCostsNothingElse) {
    Set("Filter 1 - Type", "HP 24");
    RXmlItem state = Save();
    RXmlItem& shape = state.GetRequiredSubItem("shape");
    // Only the custom sample is spoilt. The filter type and the modulators' switch, which lie
    // outside the shape, must load as if nothing had happened.
    shape.GetOrAddSubItem("CustomSample").SetText("zz");
    state.GetOrAddSubItem("LFOs").SetAttribute("Enabled", "0");
    // Moves the type away from the saved one, so that finding HP 24 later proves that the state
    // was loaded.
    Set("Filter 1 - Type", "Peak");
    Load(state);
    EXPECT_EQ(TextOf("Filter 1 - Type"), "HP 24");
    EXPECT_EQ(Save().GetRequiredSubItem("LFOs").GetAttribute("Enabled"), "0");

    // What the host shows of the shape is heard.
    Set("Filter 1 - Frequency range", "50%");
    state = Save();
    state.GetRequiredSubItem("shape").SetAttribute("value", 1);
    Load(state);
    // The sound of the undamaged state is the reference. With the sample spoilt, the shape must
    // fall back to its value of 1, the triangle, both in the text and in the sound.
    const auto sound = Listen();
    state.GetRequiredSubItem("shape").GetOrAddSubItem("CustomSample").SetText("zz");
    Renew();
    Load(state);
    EXPECT_EQ(TextOf("Shape - Shape"), "Triangle");
    EXPECT_EQ(Listen(), sound);
}

TEST_F(State, OlderStatesNameTheShapeByNumber) {
    RXmlItem state = Save();
    // Without the sub-item, the attribute of the same name is the only thing that tells the shape.
    state.RemoveSubItems("shape");
    state.SetAttribute("shape", "1");
    Load(state);
    EXPECT_EQ(TextOf("Shape - Shape"), "Triangle");
}

TEST_F(State, KnowsThePresetThatEachFilterCameFrom) {
    // Finds the manager through the panel of the given filter, counted from 0, in the current
    // instance, so it can be used again after Renew. The cast throws if the panel has presets of
    // another kind.
    const auto manager = [&](int filter) -> RPresetManager& {
        RPluginParameterInfo& panel =
            GetEffect().description.parameters[Parameters::PlaceOf(filter, Parameters::FilterPanel)];
        return dynamic_cast<RPresetManagerPluginGroup&>(*panel.presets).manager;
    };
    // Reads the library afresh and gives the place of the current preset in it, or -1 if there is
    // none.
    const auto current = [&](int filter) {
        const RXmlItem root = manager(filter).GetLibrary().Read();
        return manager(filter).FindCurrentPreset(CollectPresets(root));
    };
    for (const char* name : {"Thin", "Acid", "Deep"}) {
        // Makes any two presets differ: Thin and Deep share the type but not the frequency, Acid
        // and Deep the frequency but not the type.
        Set("Filter 1 - Type", name[0] == 'A' ? "Comb 1" : "Comb 3");
        Set("Filter 1 - Frequency", name[0] == 'T' ? "100" : "200");
        manager(0).AddPreset(RString(name));
    }
    manager(0).LoadPresetAt(1);
    // The second filter loads what the first one added, so both must draw on the same library.
    manager(1).LoadPresetAt(2);
    GetShell().SwitchSnapshot(1);
    // Gives the first filter another preset within snapshot 1. Back in snapshot 0 it must name its
    // former one again.
    manager(0).LoadPresetAt(2);
    GetShell().SwitchSnapshot(0);
    EXPECT_EQ(current(0), 1);
    EXPECT_EQ(current(1), 2);

    RXmlItem song = Save();
    Renew();
    Load(song);
    EXPECT_EQ(current(0), 1);
    EXPECT_EQ(current(1), 2);
    // These items carry the origin of each filter's settings. Without them the answer must be
    // none, not the one remembered from the load before.
    for (const char* filter : {"MIDIFollow1", "MIDIFollow2"}) song.RemoveSubItems(filter);
    Load(song);
    EXPECT_EQ(current(0), -1) << "an older song does not tell";
}

TEST_F(State, SettingsOfOneFilterFitTheOther) {
    RXmlItem state = Save();
    // Set for the first filter only, through the state. If the second one follows notes later, it
    // has this from the copied group.
    state.GetOrAddSubItem("MIDIFollow1").SetAttribute("Enabled", "1");
    Load(state);
    Set("Filter 1 - Type", "Comb 3");
    Set("Filter 1 - Frequency", "123");
    RXmlItem preset;
    // The group is stored from the first filter's panel and loaded into the second's, so names
    // that belong to one filter must be matched to the other.
    GetEffect().StoreGroupXml(Parameters::PlaceOf(0, Parameters::FilterPanel), preset);
    GetEffect().LoadGroupXml(Parameters::PlaceOf(1, Parameters::FilterPanel), preset);
    EXPECT_EQ(TextOf("Filter 2 - Type"), "Comb 3");
    EXPECT_EQ(TextOf("Filter 2 - Frequency"), "123 Hz");
    EXPECT_EQ(TextOf("Filter 2 - Filter 2"), "On");
    // A note-on for key 69, the A at 440 Hz, with velocity 100. It moves the second filter from
    // the copied 123 Hz only if following came along with the group.
    const uint8_t note[] = {0x90, 69, 100};
    plugin->ProcessMIDIEvent(0, note);
    EXPECT_EQ(TextOf("Filter 2 - Frequency"), "440 Hz");
}

}  // namespace
