/*
 * Checks how a chosen note length becomes a rate in cycles per whole note, how tempo and song
 * position turn that rate into an oscillator's increment and phase, and how the settings are
 * stored.
 */
#include "plugin/midi/host_sync.h"

#include <gtest/gtest.h>

namespace {

TEST(HostSync, TurnsNoteLengthsIntoRates) {
    RAudioPluginHostSync sync;
    EXPECT_EQ(sync.GetRate(), 4);
    EXPECT_EQ(sync.GetPhaseOffset(), 0.25);
    sync.lengthRecord.value = 11;  // "1 / 16"
    sync.typeRecord.value = 1;     // triplets
    // Triplets fit three notes into the time of two: 16 * 3 / 2 = 24.
    EXPECT_EQ(sync.GetRate(), 24);

    RPluginParameterInfo group, length, phase;
    RAudioPluginHostSyncSimple simple;
    simple.InitializeParameters(group, length, phase);
    EXPECT_EQ(simple.GetRate(), 4);
    const struct {
        int index;
        const char* name;
        double rate;
    } kCases[] = {{0, "128", 1 / 128.0},
                  {21, "4 tuplets", 0.3125},
                  {38, "1 / 4 dotted", 16 / 3.0},
                  {59, "1 / 128 triplets", 192}};
    for (const auto& row : kCases) {
        length.value = row.index;
        // One index covers length and type together: 128 * 3 / 2 = 192 for triplets, 1/4 * 5/4 =
        // 0.3125 for tuplets.
        EXPECT_DOUBLE_EQ(simple.GetRate(), row.rate);
        EXPECT_EQ(length.names.NameOf(row.index).ToUTF8(), row.name);
    }
}

TEST(HostSync, FollowsTheSong) {
    RAudioPluginHostSync sync;
    double increment = 1, phase = 1;
    sync.Apply({120, 6, 0, 4, 4}, 48000, increment, phase);
    EXPECT_EQ(increment, 1);  // off
    sync.enabled = true;
    sync.Apply({-1, 6, 0, 4, 4}, 48000, increment, phase);
    EXPECT_EQ(increment, 1);  // no tempo
    // 120 beats a minute are 2 a second, with one cycle per beat. The phase is the 0.125 past beat
    // 6 plus the offset of 0.25.
    sync.Apply({120, 6.125, 0, 4, 4}, 48000, increment, phase);
    EXPECT_DOUBLE_EQ(increment, 2 / 48000.0);
    EXPECT_DOUBLE_EQ(phase, 0.375);
    // A negative position leaves the phase alone, but the tempo still counts.
    sync.Apply({60, -1, 0, 4, 4}, 48000, increment, phase);
    EXPECT_DOUBLE_EQ(increment, 1 / 48000.0);
    EXPECT_DOUBLE_EQ(phase, 0.375);
}

TEST(HostSync, StoresWhatDiffersFromTheStandard) {
    RXmlItem item;
    RAudioPluginHostSync sync;
    sync.lengthRecord.value = 7;
    sync.ReadWriteXML(RXmlContext::Store(item));
    ASSERT_EQ(item.GetAttributes().Count(), 1);
    // The stored number is not the list index: 7 is written as 0.
    EXPECT_EQ(item.GetAttribute("Length").ToUTF8(), "0");

    // Far below the range, so it ends at the lowest length, whose plain rate is 1/128. The
    // unreadable phase leaves 0.25.
    item.SetAttribute("Length", -99);
    item.SetAttribute("Type", 2);
    item.SetAttribute("Phase", "nan");
    sync.ReadWriteXML(RXmlContext::Load(item));
    EXPECT_DOUBLE_EQ(sync.GetRate(), 4 / 3.0 / 128);
    EXPECT_EQ(sync.GetPhaseOffset(), 0.25);
}

}  // namespace
