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
    RPlugin& GetEffect() { return static_cast<RSundrelAudioEffectPlugin&>(*plugin).GetEffect(); }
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
