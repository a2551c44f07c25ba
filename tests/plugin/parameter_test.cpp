/*
 * Drives parameter adapters as a host would, with positions from 0 to 1 and with texts, and checks
 * what arrives in the record behind them. Small functions build one record of each kind, and a
 * test binds an adapter to a record of its own. From there a position goes through the record's
 * range and taper to a value and a text, and comes back by the reverse path. The later tests cover
 * text that equals what is shown, gliding values and the messages to the effect.
 */
#include <gtest/gtest.h>

#include "plugin/parameters/typed_parameter.h"
#include "values/effect_enums.h"

namespace {

class Effect : public RPlugin {
public:
    void ParameterChanged(int index) override { changed.push_back(index); }
    std::vector<int> changed;
};

template <class Base>
class Bound : public ParameterT<Base> {
public:
    // The adapter keeps the address of the record, so info has to outlive it. The members are
    // reached through this because the base class depends on the template argument.
    explicit Bound(RPluginParameterInfo& info) {
        this->record = &info;
        this->plugin = &owner;
    }
    RAudioPlugin owner;
};

RPluginParameterInfo Time() {
    RPluginParameterInfo info;
    info.SetFloat("Attack", "A", "", 0, 10, 0.01, kMilliseconds);
    // The position is raised to the fourth power before it is scaled: 0.5 gives 0.0625, and over a
    // range of 10 that is 0.625, shown as 625 ms.
    info.taper = RScale::FourthPower;
    return info;
}
RPluginParameterInfo Gain() {
    RPluginParameterInfo info;
    info.SetFloat("Gain", "G", "", -24, 24, 0, "{+0.2} dB");
    return info;
}
RPluginParameterInfo Plain() {
    RPluginParameterInfo info;
    info.SetFloat("Plain", "P", "", 0, 1, 0.5);
    return info;
}
RPluginParameterInfo Shift() {
    RPluginParameterInfo info;
    info.SetInt("Shift", "S", "", 1, 4, 1);
    // Replaces the format after SetInt, so that a 3 is shown as "+3".
    info.format = "{+0}";
    return info;
}
RPluginParameterInfo Mode() {
    RPluginParameterInfo info;
    info.SetEnum("Mode", "M", "", kRangeModes, 4);
    return info;
}
RPluginParameterInfo Clip() {
    RPluginParameterInfo info;
    info.SetSwitch("Clip", "C", "", false);
    return info;
}

// Whole numbers are rounded, so the host may get back another position than it sent. For a range
// of 1 to 4, 0.5 means 2.5, which becomes 3 and is reported as 2/3; 0.49 means 2.47, which becomes
// 2 and is reported as 1/3. A switch turns on from 0.5.
TEST(TypedParameter, ConvertsBetweenHostAndRecord) {
    const struct {
        RPluginParameterInfo info;
        double position, value;
        const char* text;
        double reported;  // the position that the host gets back
    } cases[] = {
        {Time(), 0.5, 0.625, "625 ms", 0.5},
        {Gain(), 0.75, 12, "+12.00 dB", 0.75},
        {Plain(), 0.25, 0.25, "0.250000", 0.25},
        {Shift(), 0.5, 3, "+3", 2.0 / 3},
        {Shift(), 0.49, 2, "+2", 1.0 / 3},
        {Mode(), 0.25, 1, "Full range", 0.25},
        {Mode(), 1, 4, "Interval", 1},
        {Clip(), 0.49, 0, "Off", 0},
        {Clip(), 0.5, 1, "On", 1},
    };
    for (const auto& c : cases) {
        RPluginParameterInfo info = c.info;
        Bound<ParameterBaseCustom> parameter(info);
        // Asked before anything is set, so the text has to come from the position given and not
        // from the record.
        EXPECT_EQ(parameter.GetParameterValueNameFrom01(0, c.position), c.text);
        parameter.SetParameter(0, c.position, false);
        EXPECT_DOUBLE_EQ(info.value, c.value) << c.text;
        EXPECT_EQ(parameter.GetParameterValueName(0), c.text);
        EXPECT_DOUBLE_EQ(parameter.GetParameter(0), c.reported) << c.text;
        // Besides checking the way back to the standard, this moves the record away from most of
        // the case values, so the parsing below has to work from the text.
        parameter.SetParameter(0, info.PositionOf(info.standard), false);
        EXPECT_NEAR(info.value, info.standard, 1e-12) << c.text;
        // Hosts hand back the texts that they were shown.
        EXPECT_DOUBLE_EQ(parameter.ParseParameterValueName(0, c.text), c.reported) << c.text;
    }
}

TEST(TypedParameter, KeepsAValueWhoseTextComesBack) {
    RPluginParameterInfo info = Gain();
    Bound<ParameterBaseCustom> parameter(info);
    info.value = 1.0 / 3;
    RAudioPlugin plugin;
    plugin.AddAutomationAdapter(parameter);
    plugin.RebuildAutomationMap();
    // The text has two decimals, so reading it as a number would move the value from 1/3 to 0.33.
    // Text equal to what is shown therefore returns the present position exactly, while "0.33"
    // without the unit is taken as typed.
    EXPECT_EQ(plugin.ParseParameterValueName(0, "+0.33 dB"), plugin.GetParameter(0));
    EXPECT_NE(plugin.ParseParameterValueName(0, "0.33"), plugin.GetParameter(0));
    EXPECT_EQ(plugin.ParseParameterValueName(0, "1,5"), plugin.ParseParameterValueName(0, "1.5"));

    RPluginParameterInfo time = Time();
    Bound<ParameterBaseCustom> cleared(time);
    cleared.SetParameter(0, 0.5, false);
    EXPECT_EQ(cleared.ParseParameterValueName(0, ""), 0.5) << "nothing was typed";
}

TEST(TypedParameter, GlidesBesideTheValueThatTheHostSees) {
    RPluginParameterInfo info = Plain();
    Bound<ParameterBaseCustom> parameter(info);
    // While a parameter interpolates, a silent change moves the sounding value and leaves the one
    // that the host reads at 0.5. Once it is off, the sounding value follows the change directly.
    parameter.SetInterpolating(0, true);
    parameter.SetParameter(0, 0.9, true);
    EXPECT_EQ(parameter.GetParameter(0), 0.5);
    EXPECT_EQ(info.GetSoundingValue(), 0.9);
    parameter.SetInterpolating(0, false);
    parameter.SetParameter(0, 0.7, true);
    EXPECT_EQ(info.GetSoundingValue(), 0.7);
}

TEST(TypedParameter, TellsTheEffectUnlessSilent) {
    Effect effect;
    RAtomicValue<bool> on = false;
    RPluginParameterInfo info;
    info.SetBool("Filter", "", false, "F", &on);
    Bound<ParameterBase> parameter(info);
    parameter.effect = &effect;
    // The index by which the effect knows this parameter. It is separate from the 0 used to
    // address the parameter within its adapter.
    parameter.position = 7;
    parameter.SetParameter(0, 1, true);
    EXPECT_TRUE(on);
    EXPECT_TRUE(effect.changed.empty());
    EXPECT_FALSE(effect.description.updatePending);
    // With the last argument false the effect hears of the change and an update becomes pending;
    // the silent call above wrote the flag and did neither.
    parameter.SetParameter(0, 0, false);
    EXPECT_FALSE(on);
    EXPECT_EQ(effect.changed, std::vector<int>{7});
    EXPECT_TRUE(effect.description.updatePending);
}

}  // namespace
