/*
 * Checks what the audio thread depends on: a block allocates no memory, and other threads that
 * save, automate or prepare the plug-in cause neither gaps nor wrong sound. The threaded tests
 * play a constant signal of 1 in the main thread while helpers work on the same object, so each
 * output sample shows the gain directly. An atomic flag ends the loops, and the helpers are joined
 * before the plug-in goes out of scope. The last test checks the order in which locks may be
 * taken.
 */
#include <gtest/gtest.h>

#include <thread>

#include "allocations.h"
#include "core/random.h"
#include "test_plugin.h"

namespace {

/// An effect that does not keep a diary.
class QuietPlugin : public TestPlugin {
public:
    using TestPlugin::TestPlugin;
    void Process(const float* const* inputs, float* const* outputs, int count) override {
        // Clearing keeps the capacity, so the entry that the base class appends fits into memory
        // reserved beforehand and does not count as an allocation.
        blocks.clear();
        TestPlugin::Process(inputs, outputs, count);
    }
};

TEST(Realtime, ABlockAllocatesNothing) {
    const Signal input = Noise(8192);
    Signal left(8192), right(8192);
    // The channels behind the first two are null pointers, as the language fills up the rest of
    // the array.
    const float* in[RAudioPlugin::kMaxChannels] = {input.data(), input.data()};
    float* out[RAudioPlugin::kMaxChannels] = {left.data(), right.data()};
    for (int factor : {1, 3, 16})
        for (bool highQuality : {false, true}) {
            QuietPlugin plugin;
            plugin.blocks.reserve(100);
            plugin.delay = 100;
            plugin.gainCompensation = true;
            plugin.channelMode = RChannelMode::Stereo;
            plugin.highQualityUpsampling = highQuality;
            plugin.SetUpsamplingFactor(factor);
            plugin.InitProcessing();
            // Counting begins after InitProcessing, where allocating is allowed. Everything that
            // has to be reserved must be in place by then.
            const AllocationWatch watch;
            // The sizes go up and down on purpose, and each also sets the gain, from 64/8192 up to
            // 1. The block of one sample is bypassed, which makes the plug-in switch to bypass and
            // back.
            for (int size : {64, 8192, 1, 5000}) {
                plugin.SetParameter(0, size / 8192.0, false);
                plugin.bypass = size == 1;
                const uint8_t note[] = {0x90, 60, 100};
                plugin.ProcessMIDIEvent(0, note);
                plugin.ProcessBlock(in, out, size, true);
            }
            EXPECT_EQ(watch.Count(), 0) << factor << (highQuality ? " high" : " normal");
        }
}

TEST(Realtime, SavingAndMovingParametersLeaveNoGap) {
    QuietPlugin plugin;
    plugin.InitProcessing();
    std::atomic<bool> done = false;
    const auto repeat = [&](auto work) {
        // Each thread gets its own copy of the work but shares plugin and done by reference.
        return std::thread([&, work] {
            while (!done) work();
        });
    };
    std::thread others[] = {
        repeat([&] {
            RXmlItem state("settings");
            plugin.Store(RXmlContext::Store(state));
            EXPECT_TRUE(state.HasAttribute("parameterGain"));
        }),
        repeat([&] {
            // The gain moves between 0.5 and 1, the range that the check for gaps relies on.
            plugin.SetParameter(0, 0.5 + RRandom::NextUnit() / 2, false);
            std::this_thread::yield();
        }),
        repeat([&] {
            for (int i = 0; i < plugin.GetParameterCount(); i++) plugin.GetParameterValueName(i);
            plugin.GetLatency();
        }),
    };
    const Signal ones(64, 1);
    int gaps = 0;
    for (int block = 0; block < 5000; block++) {
        const Signal out = PlayThrough(plugin, {{0, ones}}, 64)[0];
        // With an input of 1, no sample should fall below a gain of 0.5; 0.49 leaves room for
        // rounding. A block that was silenced or skipped would have a minimum of 0 and count as a
        // gap.
        gaps += *std::min_element(out.begin(), out.end()) < 0.49f;
    }
    done = true;
    for (std::thread& other : others) other.join();
    EXPECT_EQ(gaps, 0);
}

TEST(Realtime, PreparingGivesSilenceAndNothingElse) {
    QuietPlugin plugin;
    plugin.InitProcessing();
    std::atomic<bool> done = false;
    std::thread setup([&] {
        for (int i = 0; i < 30; i++) {
            plugin.SetHostSampleRate(i % 2 ? 44100 : 96000);
            // Factors from 1 to 5 and two sample rates alternate, so successive preparations
            // differ in what they have to set up.
            plugin.SetUpsamplingFactor(i % 5 + 1);
            plugin.InitProcessing();
        }
        done = true;
    });
    const Signal ones(300, 1);
    while (!done) {
        const Signal out = PlayThrough(plugin, {{0, ones}}, 300)[0];
        // Silence is fine while the plug-in is being prepared, and so is the signal itself. A peak
        // above 1.2 would mean that a block ran on something half prepared.
        EXPECT_LE(*std::max_element(out.begin(), out.end()), 1.2f);
    }
    setup.join();
}

TEST(Realtime, LocksKnowTheirOrder) {
    RAudioPlugin plugin;
    const RLocker processing(plugin.processingLock);
    EXPECT_TRUE(plugin.processingLock.IsInOrder());  // again
    EXPECT_TRUE(plugin.modulationLock.IsInOrder());
#ifndef NDEBUG
    EXPECT_FALSE(plugin.pluginLock.IsInOrder());
#endif
    EXPECT_TRUE(RTryLocker(plugin.pluginLock));  // a try cannot end in a deadlock
}

}  // namespace
