/*
 * Stores the values of an effect as XML attributes and loads them again, one test for each promise
 * this makes: values come back, bad text is limited or replaced, one group of parameters can be
 * loaded over another, and random draws survive the trip. The shared effect has eleven records:
 * the gain at 0, the first filter at 1 to 5 and the second at 6 to 10. Its description refers to
 * those records, so the tests write to them directly and then call the storing, loading or drawing
 * methods. A log of callbacks shows what loading triggers and in which order.
 */
#include <gtest/gtest.h>

#include "core/random.h"
#include "plugin/effects/effect_interface.h"
#include "values/effect_enums.h"

namespace {

struct Presets : RGroupPresets {
    void RandomizePreset() override { draws++; }
    int draws = 0;
};

/// Two filters with the same parameters, behind an output gain.
class Effect : public RPlugin {
public:
    Effect() {
        description.parameters = records;
        description.specialParameters = {&shape, 1};
        shape.presets = shapePresets;
        // The last test checks this as a chance of one in four that the presets draw when the
        // effect is randomized.
        shape.divisor = 4;
        records[0].SetFloat("Gain", "Gain", "", -24, 24, 0);
        for (int filter = 0; filter < 2; filter++) {
            const RString number = RString::FromInteger(filter + 1);
            // Filter 0 starts at record 1 and filter 1 at record 6, because the gain takes the
            // first place and each filter takes five.
            RPluginParameterInfo* group = &records[1 + 5 * filter];
            // The on/off state lives in enabled, outside the record, which gets its address. An
            // array that moved would leave the record pointing at the old place.
            group[0].SetBool("Filter " + number, "", false, "Enabled" + number, &enabled[filter]);
            group[1].SetFloat("Frequency", "F" + number, "", 1, 5, 3, kFrequencyLog);
            group[2].SetInt("Order", "Order" + number, "", 1, 10, 2);
            group[3].SetEnum("Mode", "Mode" + number, "", kRangeModes, 4);
            group[4].SetSwitch("Clip", "Clip" + number, "", false);
        }
    }
    // One call serves both directions: the context decides whether extra is written or read.
    void StoreSettings(const RXmlContext& xml) override { xml.Value("extra", extra, 1); }
    void OnParametersLoaded() override { steps += "loaded "; }
    void Update() override { steps += "update "; }

    // Reads a record through its flag where it has one, since the value field is not where such a
    // switch keeps its state. The result has the same eleven places as records.
    std::vector<double> GetValues() const {
        std::vector<double> values;
        for (const auto& record : records)
            values.push_back(record.flag ? record.flag->Get() : record.value.Get());
        return values;
    }

    std::array<RPluginParameterInfo, 11> records;
    // The two filters start out different, so that moving one group onto the other has to change
    // this as well.
    std::array<RAtomicValue<bool>, 2> enabled{true, false};
    RPluginSpecialParameter shape;
    std::shared_ptr<Presets> shapePresets = std::make_shared<Presets>();
    int extra = 1;
    std::string steps;
};

TEST(ParameterStorage, BringsBackEveryValue) {
    Effect effect;
    effect.records[0].value = 1.0 / 3;
    effect.enabled = {false, true};
    effect.records[2].value = 4.25;
    effect.records[3].value = 7;
    effect.records[4].value = 1;
    effect.records[5].value = 1;
    effect.extra = 5;
    RXmlItem item("state");
    effect.StoreXml(item);
    // Numbers are written with twelve digits. For 1/3 the loss is about 3.3e-13, which is why the
    // comparison below allows 1e-12 instead of asking for equality.
    EXPECT_EQ(item.GetAttribute("parameterGain"), "0.333333333333");
    // Choices are stored by name under an attribute ending in Enum; a plain number without that
    // ending is still read, as the next test shows.
    EXPECT_EQ(item.GetAttribute("parameterMode1Enum"), "Full range");

    Effect loaded;
    loaded.LoadXml(item);
    const auto expected = effect.GetValues(), actual = loaded.GetValues();
    for (size_t i = 0; i < expected.size(); i++) EXPECT_NEAR(actual[i], expected[i], 1e-12) << i;
    EXPECT_EQ(loaded.extra, 5);
    EXPECT_EQ(loaded.steps, "loaded update ");
    // Loading sets the previous value too, so no difference between the two is left over.
    EXPECT_EQ(loaded.records[0].previousValue, loaded.records[0].value);
}

// Numbers are read as far as they go and then limited: "12apples" gives 12, which becomes the
// maximum of 10, while "-" gives the minimum of 1 and not the standard of 2. Names match in any
// case, so "up ONLY" is mode 2. An unknown name ends at 4, the standard.
TEST(ParameterStorage, LimitsAndReplacesWhatItCannotUse) {
    const struct {
        const char *attribute, *text;
        int record;
        double value;
    } cases[] = {
        {"parameterGain", "1e9", 0, 24},         {"parameterF1", "-3", 2, 1},
        {"parameterOrder1", "12apples", 3, 10},  {"parameterOrder1", "-", 3, 1},
        {"parameterMode1Enum", "up ONLY", 4, 2}, {"parameterMode1Enum", "Sideways", 4, 4},
        {"parameterMode1", "1", 4, 1},  // as older files have it
        {"parameterMode1", "99", 4, 4},
    };
    for (const auto& c : cases) {
        Effect effect;
        RXmlItem item("state");
        item.SetAttribute(c.attribute, c.text);
        effect.LoadXml(item);
        EXPECT_EQ(effect.records[c.record].value, c.value) << c.attribute << "=" << c.text;
    }
}

TEST(ParameterStorage, MovesOneGroupOntoAnother) {
    Effect effect;
    effect.records[2].value = 4.5;
    effect.records[4].value = 2;
    effect.records[0].value = 6;
    RXmlItem item("filter");
    effect.StoreGroupXml(1, item);
    EXPECT_FALSE(item.HasAttribute("parameterGain"));
    // Clears the gain after storing, so that a 6 found at the end could have come from the XML
    // alone.
    effect.records[0].value = 0;
    // The attributes were written with the numbers of the first filter, as in "F1", yet they have
    // to reach the records from 6 on, whose names end in 2.
    effect.LoadGroupXml(6, item);
    const auto values = effect.GetValues();
    EXPECT_TRUE(std::equal(values.begin() + 1, values.begin() + 6, values.begin() + 6));
    EXPECT_EQ(values[0], 0);
}

/// Polymorph filters take their number from a value, in as many steps as chance has.
TEST(ParameterStorage, ADrawnValueFallsIntoTheSameStepWhenASongReopens) {
    RRandom::Seed(1);
    for (double amount : {1.0, 0.4, 0.2, 0.1}) {
        RPluginParameterInfo drawn, loaded;
        for (RPluginParameterInfo* record : {&drawn, &loaded})
            record->SetFloat("Character", "Character", "", 0, 1, 0.5);
        int changed = 0;
        for (int i = 0; i < 2000; i++) {
            // Odd rounds draw from the middle, even rounds from wherever the last draw ended, so
            // that values near the limits are starting points too.
            if (i % 2) drawn.value = 0.5;
            drawn.Randomize(amount);
            RXmlItem item("state");
            drawn.ReadWriteXML(RXmlContext::Store(item), false);
            loaded.ReadWriteXML(RXmlContext::Load(item), false);
            // Compares the steps, not the values. A value just above a step's edge could be
            // rounded below it by the twelve digits of the text, and would then land one step
            // lower after loading.
            changed += int(drawn.value * 32767) != int(loaded.value * 32767);
        }
        EXPECT_EQ(changed, 0) << amount;
    }
}

TEST(ParameterStorage, DrawsValuesByChance) {
    RRandom::Seed(1);
    Effect effect;
    effect.records[0].randomizable = false;
    const auto before = effect.GetValues();
    effect.Randomize(0);
    const auto same = effect.GetValues();
    for (size_t i = 0; i < same.size(); i++) EXPECT_NEAR(same[i], before[i], 1e-12) << i;

    auto lowest = before, highest = before;
    // Set after the first check, and for one frequency alone: record 7 stays continuous and shows
    // that such values come near their limits too.
    effect.records[2].wholeNumber = true;
    for (int i = 0; i < 2000; i++) {
        effect.Randomize(1);
        const auto values = effect.GetValues();
        ASSERT_EQ(values[2], std::floor(values[2]));
        for (size_t k = 0; k < values.size(); k++) {
            lowest[k] = std::min(lowest[k], values[k]);
            highest[k] = std::max(highest[k], values[k]);
        }
    }
    // 2000 rounds at one in four give 500 on average, with a standard deviation of about 19, so 80
    // leaves ample room.
    EXPECT_NEAR(effect.shapePresets->draws, 500, 80) << "one time in four";
    EXPECT_EQ(highest[0], 0);
    // Starts behind the gain, which may not be randomized and is checked above to have stayed at
    // 0.
    for (size_t k = 1; k < lowest.size(); k++) {
        const auto& record = effect.records[k];
        EXPECT_NEAR(lowest[k], record.minimum, 0.02) << k;
        EXPECT_NEAR(highest[k], record.maximum, 0.02) << k;
    }
}

}  // namespace
