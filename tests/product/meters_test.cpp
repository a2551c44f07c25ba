/*
 * Checks the level meters at two levels, in the effect itself and in the layer around it, which
 * have to agree. Four sines of different strength go into the main input and the side-chain, so a
 * meter that shows the wrong channel gives the wrong number. Meters stay at zero until a watcher
 * is added, so a test that reads levels has to add one before it plays.
 */
#include "effect/effect_layer.h"
#include "product/effect.h"
#include "product_fixture.h"

namespace {

class MeterFeedTest : public ProductTest {
protected:
    RAudioEffectPluginToAudioPluginAdapter& Layer() const {
        // The cast isn't checked at run time; it relies on the fixture making a plug-in of this
        // type.
        return static_cast<RAudioEffectPluginToAudioPluginAdapter&>(*plugin);
    }
    /// The effect's own, and those of the layer around it.
    std::array<RMeterGroup*, 2> Groups() const {
        return {&static_cast<BrivokelAudioEffectPlugin&>(Layer().GetEffect()).meters, &Layer().meters};
    }
    /// Every input has a level of its own.
    void PlayLevels() {
        const auto sine = [](double amplitude) { return Sine(1000, amplitude, 9600); };
        constexpr int kSide = RAudioPlugin::kBusStride;
        PlayThrough(*plugin, {{0, sine(0.8)}, {1, sine(0.4)}, {kSide, sine(0.2)}, {kSide + 1, sine(0.1)}},
                    9600);
    }
    static void ExpectLevels(RMeterGroup& group, RMeterGroup::Slot slot, double left, double right) {
        // The closest two levels are 0.1 apart, so a tolerance of 0.01 still tells swapped
        // channels from each other.
        EXPECT_NEAR(group.GetMeter(slot).GetLevel(0), left, 0.01) << slot;
        EXPECT_NEAR(group.GetMeter(slot).GetLevel(1), right, 0.01) << slot;
    }
};

TEST_F(MeterFeedTest, OnlyWatchedMetersAreFed) {
    PlayLevels();
    for (RMeterGroup* group : Groups()) EXPECT_EQ(group->GetMeter(RMeterGroup::In).GetMaximum(), 0);
}

TEST_F(MeterFeedTest, EachBarShowsItsChannelAndTheSideChainOnlyWhileItIsUsed) {
    for (RMeterGroup* group : Groups()) group->AddWatcher();
    // With the filter off, only the gain is left: -6.02 dB is a factor of 0.5, so 0.8 and 0.4 come
    // out as 0.4 and 0.2.
    Start({{"Filter 1 - Filter 1", "Off"}, {"Gain", "-6.02"}});
    PlayLevels();
    for (RMeterGroup* group : Groups()) {
        EXPECT_EQ(group->GetChannelCount(), 2);
        ExpectLevels(*group, RMeterGroup::In, 0.8, 0.4);
        // The side-chain does get a signal here, but nothing uses it yet, so its bars stay down.
        ExpectLevels(*group, RMeterGroup::Side, 0, 0);
        EXPECT_NEAR(group->GetMeter(RMeterGroup::Out).GetLevel(0), 0.4, 0.03);
        EXPECT_NEAR(group->GetMeter(RMeterGroup::Out).GetLevel(1), 0.2, 0.03);
    }

    Start({{"Follower - Side-chain", "On"}});
    // Starting anew clears the levels of the previous sound before anything else is played.
    for (RMeterGroup* group : Groups()) ExpectLevels(*group, RMeterGroup::In, 0, 0);
    PlayLevels();
    for (RMeterGroup* group : Groups()) ExpectLevels(*group, RMeterGroup::Side, 0.2, 0.1);
}

}  // namespace
