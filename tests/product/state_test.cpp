#include "effect/plugin_shell.h"
#include "product_fixture.h"

namespace {

class State : public ProductTest {
protected:
    void SetEverything(unsigned seed) {
        std::minstd_rand random(seed);
        std::uniform_real_distribution<double> position;
        for (int index : GetEffectParameters()) plugin->SetParameter(index, position(random), false);
    }
    std::vector<Signal> Listen() { return Play(Noise(5000), {512, 100}); }
    RSundrelAudioEffectPlugin& GetShell() { return static_cast<RSundrelAudioEffectPlugin&>(*plugin); }
    RPlugin& GetEffect() { return GetShell().GetEffect(); }
};

TEST_F(State, BringsBackTheSound) {
    for (int seed = 1; seed < 10; seed++) {
        SetEverything(seed);
        RXmlItem state = Save();
        state.SetAttribute("FollowerEqEnabled", seed % 2);
        Load(state);
        const auto sound = Listen();
        SetEverything(99);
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
    std::minstd_rand random(1);
    const auto moveAll = [&] {
        for (int i = 0; i < plugin->GetParameterCount(); i++)
            plugin->SetParameter(i, std::uniform_real_distribution<double>()(random), false);
    };
    const auto addTargets = [&] {
        for (RLFO& modulator : GetShell().modulation.modulators) {
            RTargetParameter target;
            target.AssignParameter(*plugin, IndexOf("Gain"));
            target.records[RTargetParameter::Range].value = 0.25;
            modulator.targets.InsertTarget(0, target);
        }
    };
    const auto hideMore = [&] {
        for (RLFO& modulator : GetShell().modulation.modulators) {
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
    for (const auto& [name, steps] : cases) {
        Renew();
        for (const auto& step : steps) step();
        std::vector<double> saved;
        for (int i = 0; i < plugin->GetParameterCount(); i++) saved.push_back(plugin->GetParameter(i));
        const RXmlItem state = Save();
        EXPECT_EQ(state.GetRequiredSubItem("LFOs").GetSubItems().IsEmpty(), steps.empty()) << name;
        moveAll();
        Load(state);
        int lost = 0;
        for (int i = 0; i < plugin->GetParameterCount(); i++) {
            const std::string id = plugin->GetParameterID(i).ToUTF8();
            if (id.starts_with("Preset trigger") || id.ends_with("Reserved") ||
                id.ends_with("Automated value"))
                continue;
            if (std::abs(plugin->GetParameter(i) - saved[i]) > 1e-4 && lost++ == 0) ADD_FAILURE() << id;
        }
        EXPECT_EQ(lost, 0) << name;
    }
}

TEST_F(State, ListsOfStrangersEndSomewhere) {
    RXmlItem state = Save();
    RXmlItem& modulator = state.GetRequiredSubItem("LFOs").AddSubItem("LFO0");
    RXmlItem& envelope = modulator.AddSubItem("Signal").AddSubItem("Envelope");
    for (int i = 0; i < 10000; i++) envelope.AddSubItem("Point").SetAttribute("x", i / 9999.0);
    for (int i = 0; i < 2100; i++) modulator.AddSubItem("Parameter").SetAttribute("ParameterName", "Gain");
    Load(state);
    const RLFO& loaded = GetShell().modulation.modulators[0];
    EXPECT_EQ(loaded.targets.GetCount(), 2048);
    EXPECT_EQ(loaded.shape.settings.envelope.points.Count(), 8192);
}

/// Puts a text into every attribute of a state.
void Damage(RXmlItem& item, const RString& text) {
    RArray<RXmlItem::Attribute> attributes = item.GetAttributes();
    for (RXmlItem::Attribute& attribute : attributes) attribute.value = text;
    item.SetAttributes(attributes);
    for (RXmlItem& sub : item.GetSubItems()) Damage(sub, text);
}

TEST_F(State, DamageStaysWithinLimits) {
    SetEverything(1);
    for (const char* text : {"", "nan", "-1e300", "1e300", "99999999999", "-7", "x"}) {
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
    shape.GetOrAddSubItem("CustomSample").SetText("zz");
    state.GetOrAddSubItem("LFOs").SetAttribute("Enabled", "0");
    Set("Filter 1 - Type", "Peak");
    Load(state);
    EXPECT_EQ(TextOf("Filter 1 - Type"), "HP 24");
    EXPECT_EQ(Save().GetRequiredSubItem("LFOs").GetAttribute("Enabled"), "0");

    // What the host shows of the shape is heard.
    Set("Filter 1 - Frequency range", "50%");
    state = Save();
    state.GetRequiredSubItem("shape").SetAttribute("value", 1);
    Load(state);
    const auto sound = Listen();
    state.GetRequiredSubItem("shape").GetOrAddSubItem("CustomSample").SetText("zz");
    Renew();
    Load(state);
    EXPECT_EQ(TextOf("Shape - Shape"), "Triangle");
    EXPECT_EQ(Listen(), sound);
}

TEST_F(State, OlderStatesNameTheShapeByNumber) {
    RXmlItem state = Save();
    state.RemoveSubItems("shape");
    state.SetAttribute("shape", "1");
    Load(state);
    EXPECT_EQ(TextOf("Shape - Shape"), "Triangle");
}

TEST_F(State, SettingsOfOneFilterFitTheOther) {
    RXmlItem state = Save();
    state.GetOrAddSubItem("MIDIFollow1").SetAttribute("Enabled", "1");
    Load(state);
    Set("Filter 1 - Type", "Comb 3");
    Set("Filter 1 - Frequency", "123");
    RXmlItem preset;
    GetEffect().StoreGroupXml(4, preset);
    GetEffect().LoadGroupXml(22, preset);
    EXPECT_EQ(TextOf("Filter 2 - Type"), "Comb 3");
    EXPECT_EQ(TextOf("Filter 2 - Frequency"), "123 Hz");
    EXPECT_EQ(TextOf("Filter 2 - Filter 2"), "On");
    const uint8_t note[] = {0x90, 69, 100};
    plugin->ProcessMIDIEvent(0, note);
    EXPECT_EQ(TextOf("Filter 2 - Frequency"), "440 Hz");
}

}  // namespace
