/*
 * Feeds a level meter known peaks with known sample counts, then checks the falling level, the
 * held peak and the maximum against worked values. Time passes as samples handed over, so a
 * duration is a count divided by the sample rate. The last test sends ten channels through a
 * group, which passes them on to such meters while somebody watches.
 */
#include "dsp/levels/level_meter.h"

#include <gtest/gtest.h>

#include <cmath>

#include "allocations.h"

TEST(LevelMeter, TheLevelFallsWhileThePeakIsHeldForTwoSeconds) {
    RLevelMeter meter;
    meter.SetSampleRate(48000);
    const float click[] = {0.25f, -1, 0.5f};
    meter.FeedBlock(1, click, 3);
    EXPECT_NEAR(meter.GetLevel(1), 1, 1e-9);
    EXPECT_EQ(meter.GetLevel(0), 0);

    // Blocks of two lengths, 0.3 seconds in all.
    for (int i = 0; i < 100; i++) meter.AddPeak(1, 0, i % 3 == 0 && i < 75 ? 192 : 128);
    // 25 blocks of 192 and 75 of 128 make 14400 samples, in which the squared level falls by a
    // factor of e.
    EXPECT_NEAR(std::pow(meter.GetLevel(1), 2), std::exp(-1), 1e-9);

    meter.AddPeak(1, 1, 96000 - 14400 - 1);  // as high as the hold, which does not start it anew
    meter.AddPeak(1, 0.125, 0);
    EXPECT_EQ(meter.GetHold(1), 1);
    // This sample completes 96000 since the click, so the hold drops to the newest peak.
    meter.AddPeak(1, 0.125, 1);
    EXPECT_EQ(meter.GetHold(1), 0.125);
    EXPECT_EQ(meter.GetMaximum(), 1);
}

TEST(LevelMeter, RecoversFromSamplesThatAreNotFinite) {
    RLevelMeter meter;
    meter.SetSampleRate(1000);
    meter.AddPeak(0, INFINITY, 1);
    EXPECT_GT(meter.GetLevel(0), 1);
    meter.AddPeak(0, NAN, 1);
    meter.AddPeak(0, 0.5, 10000);
    EXPECT_NEAR(meter.GetLevel(0), 0.5, 1e-9);
    EXPECT_EQ(meter.GetHold(0), 0.5);
}

TEST(MeterGroup, FeedsTheChosenChannelsOnlyWhileItIsWatched) {
    float samples[10][4] = {};
    const float* channels[10];
    for (int i = 0; i < 10; i++) {
        samples[i][i % 4] = static_cast<float>(i) / -16;
        channels[i] = samples[i];
    }
    RMeterGroup group;
    group.SetFirstChannel(5);
    group.Setup(10, 44100);
    const RLevelMeter &out = group.GetMeter(RMeterGroup::Out),
                      &cut = group.GetMeter(RMeterGroup::GainReduction);
    group.FeedBlock(RMeterGroup::Out, channels, 4);
    EXPECT_EQ(out.GetMaximum(), 0);

    group.AddWatcher();
    group.gains[2] = 0.25;
    group.gains[3] = 1.2;
    const AllocationWatch watch;
    group.FeedBlock(RMeterGroup::Out, channels, 4);
    group.FeedGains(4);
    EXPECT_EQ(watch.Count(), 0);
    // Eight meters cannot start at channel 5 of ten, so the first channel becomes 2: meter 0 shows
    // channel 2 and meter 7 channel 9.
    EXPECT_EQ(out.GetHold(0), 2.0 / 16);
    EXPECT_EQ(out.GetHold(7), 9.0 / 16);
    // The reduction is 1 - 0.25, while a gain above 1 counts as none.
    EXPECT_EQ(cut.GetHold(0), 0.75);
    EXPECT_EQ(cut.GetHold(1), 0);
    EXPECT_EQ(cut.GetHold(7), 0);  // a channel without a gain

    group.RemoveWatcher();
    group.AddWatcher();
    EXPECT_EQ(out.GetLevel(7), 0);
}
