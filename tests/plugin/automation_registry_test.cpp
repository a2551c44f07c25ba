/*
 * Checks how adapters' parameters get plug-in-wide numbers and how outside writes, glides and
 * random changes reach them. The fake adapter keeps its values and a history of writes to index 0,
 * so a test can compare the whole path a value took and not just where it ended. Adapters are
 * added first and the map is rebuilt next, since numbers are looked up in the rebuilt map.
 */
#include "plugin/parameters/automation_registry.h"

#include <gtest/gtest.h>

#include "plugin/audio_plugin.h"

namespace {

class Parameter : public RAudioPlugin::AutomationAdapter {
public:
    Parameter(int count, int key = 0, const char* name = "") : AutomationAdapter(count), name(name) {
        orderKey = key;
        values.resize(count);
    }
    // During a glide the writes land in `alternative`, so `values` still holds the target that a
    // reader should see.
    void SetParameter(int index, double value, bool) override {
        (interpolating ? alternative : values[index]) = value;
        if (index == 0) history.push_back(value);
    }
    double GetParameter(int index) const override { return values[index]; }
    RString GetParameterName(int) const override { return name; }
    bool IsInterpolated(int) const override { return true; }
    void SetInterpolating(int, bool on) override { interpolating = on; }

    const char* name;
    std::vector<double> values, history;
    double alternative = 0;
    bool interpolating = false;
};

TEST(AutomationRegistry, NumbersParametersByOrderKey) {
    RAudioPlugin plugin;
    Parameter a(3, 20, "a"), none(0, 15, "none"), b(2, 10, "b"), c(4, 30, "c");
    for (auto* parameter : {&a, &none, &b, &c}) plugin.AddAutomationAdapter(*parameter);
    plugin.RebuildAutomationMap();

    EXPECT_EQ(plugin.GetParameterCount(), 9);
    RString names;
    // Runs one index past both ends, where the name is empty and just the dot remains. The adapter
    // with no parameters takes no number: b gets 0 and 1, a gets 2 to 4, c gets 5 to 8.
    for (int i = -1; i <= 9; i++) names += plugin.GetParameterName(i) + ".";
    EXPECT_EQ(names.ToUTF8(), ".b.b.a.a.a.c.c.c.c..");

    plugin.ClearAutomationAdapters();
    EXPECT_EQ(plugin.GetParameterCount(), 0);
}

TEST(AutomationRegistry, LimitsWhatComesFromOutside) {
    RAudioPlugin plugin;
    Parameter gain(1);
    plugin.AddAutomationAdapter(gain);
    plugin.RebuildAutomationMap();
    // 7 is cut to 1 and -1 to 0, while NaN is not written, so four calls leave three entries.
    for (double value : {0.5, 7.0, double(NAN), -1.0}) plugin.SetParameter(0, value, false);
    EXPECT_EQ(gain.history, (std::vector<double>{0.5, 1, 0}));
    plugin.SetParameterIfChanged(0, 1e-8, false);
    EXPECT_EQ(gain.history.size(), 3u);
    // The plug-in above took 1e-8 as equal to 0. Called directly, the adapter skips the equal 0.0
    // but writes 1e-8, giving the fourth entry.
    for (double value : {0.0, 1e-8}) gain.SetParameterIfChanged(0, value, false);
    EXPECT_EQ(gain.history.size(), 4u) << "the adapter itself is exact";
}

TEST(AutomationRegistry, GlidesToAValueThatMovedBetweenBlocks) {
    RAutomationRegistry registry;
    Parameter gain(1);
    gain.values[0] = 0.2;
    registry.Add(gain, nullptr);
    registry.Rebuild(true);
    EXPECT_FALSE(registry.InterpolationPrepare(1024));  // the first block only looks

    gain.values[0] = 0.6;
    ASSERT_TRUE(registry.InterpolationPrepare(1024));
    // 256 of 1024 samples is a quarter of the way, a step of 0.1 between 0.2 and 0.6.
    for (int i = 0; i < 3; i++) registry.InterpolationProcess(256);
    EXPECT_TRUE(gain.interpolating);
    EXPECT_EQ(gain.values[0], 0.6);  // the host sees the target all the time
    registry.InterpolationFinish();
    ASSERT_EQ(gain.history.size(), 5u);
    for (int i = 0; i < 5; i++) EXPECT_NEAR(gain.history[i], 0.2 + 0.1 * i, 1e-9);

    // A value chosen during the glide stays.
    gain.values[0] = 0.9;
    ASSERT_TRUE(registry.InterpolationPrepare(1024));
    // This write has to end the glide towards 0.9, or the two calls below would overwrite 0.1.
    registry.Set(0, {&gain, 0}, 0.1, false);
    registry.InterpolationProcess(256);
    registry.InterpolationFinish();
    EXPECT_EQ(gain.values[0], 0.1);
    EXPECT_FALSE(registry.InterpolationPrepare(1024));

    // Blocks too short to glide leave nothing behind for the next long one.
    gain.values[0] = 0.5;
    registry.Remember();
    EXPECT_FALSE(registry.InterpolationPrepare(1024));
}

TEST(AutomationRegistry, ChanceStaysWithinItsAmount) {
    RAudioPlugin plugin;
    Parameter gain(200, 0, "Gain"), frequency(1, 1, "Frequency");
    plugin.AddAutomationAdapter(gain);
    plugin.AddAutomationAdapter(frequency);
    plugin.RebuildAutomationMap();

    gain.values.assign(200, 0.9);
    // 0.9 plus or minus 0.2 is cut off at 1, so among 200 values some are expected to sit exactly
    // there.
    gain.Randomize(0.2);
    const auto [lowest, highest] = std::minmax_element(gain.values.begin(), gain.values.end());
    EXPECT_GE(*lowest, 0.7);
    EXPECT_LT(*lowest, 0.8);
    EXPECT_EQ(*highest, 1);
    gain.Randomize(1);
    EXPECT_LT(*std::min_element(gain.values.begin(), gain.values.end()), 0.1);

    // Parameters whose names contain a listed text are left out; "Gai" rules out the first 200.
    EXPECT_EQ(plugin.GetRandomParameter({"Gai"}), 200);
    EXPECT_EQ(plugin.GetRandomParameter({"Gain", "Freq"}), -1);
}

}  // namespace
