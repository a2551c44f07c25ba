/*
 * Plays noise, impulses and constant signals through a small test plug-in and compares the result
 * with a signal worked out by hand. PlayThrough feeds the plug-in in blocks of chosen sizes, Mix
 * builds the expected signal from two inputs, their gains and a shared delay, and ExpectSame
 * compares sample by sample. Several tests reuse one plug-in for more than one run on purpose,
 * because the state that filters, glides and level measurement carry from block to block is what
 * they examine.
 */
#include "plugin/blocks/block_pipeline.h"

#include <gtest/gtest.h>

#include "test_plugin.h"

namespace {

constexpr float kTolerance = 1e-6f;

/// Checks two signals from `start` on.
void ExpectSame(const Signal& actual, const Signal& expected, const char* what, int start = 0,
                float tolerance = kTolerance) {
    // An ASSERT leaves just this helper, not the test that called it. It stops here on different
    // sizes, before the loop could read past the end of `expected`.
    ASSERT_EQ(actual.size(), expected.size());
    for (size_t i = start; i < actual.size(); i++)
        ASSERT_NEAR(actual[i], expected[i], tolerance) << what << " at " << i;
}

Signal Mix(const Signal& a, float gainA, const Signal& b, float gainB, int delay = 0) {
    Signal result(a.size());
    // The first `delay` samples stay zero, as they do behind a delay line that starts empty. `b`
    // has to be at least as long as `a`.
    for (size_t i = delay; i < a.size(); i++) result[i] = gainA * a[i - delay] + gainB * b[i - delay];
    return result;
}

TEST(BlockPipeline, ImpulseArrivesAtTheReportedLatency) {
    for (double rate : {44100.0, 96000.0})
        for (int factor : {1, 2, 3, 4, 5, 7, 8, 16})
            for (bool highQuality : {true, false})
                for (bool bypass : {false, true}) {
                    TestPlugin plugin;
                    // A multiple of the factor, so the delay comes to a whole number of samples at
                    // the host's rate and the latency needs no rounding.
                    plugin.delay = 10 * factor;
                    plugin.highQualityUpsampling = highQuality;
                    plugin.bypass = bypass;
                    plugin.SetHostSampleRate(rate);
                    plugin.SetUpsamplingFactor(factor);
                    plugin.InitProcessing();

                    Signal impulse(2500);
                    // Starting at 100 leaves 2400 samples for the latency, so that the peak falls
                    // inside the buffer.
                    impulse[100] = 1;
                    const Signal out =
                        PlayThrough(plugin, {{0, impulse}, {1, impulse}}, 2500, {300, 1, 77})[0];
                    const auto peak = std::max_element(out.begin(), out.end());
                    // The recursive filters' few samples are not reported.
                    const int unreported = factor > 1 && !highQuality && !bypass ? 10 : 0;
                    // Where `unreported` is 0 the peak must sit on exactly the reported sample.
                    EXPECT_NEAR(peak - out.begin(), 100 + plugin.GetLatency(), unreported)
                        << factor << " times " << rate << (highQuality ? " high" : " normal")
                        << (bypass ? " bypassed" : "");
                    // The recursive filters spread the impulse over several samples, which lowers
                    // its peak; a bypassed signal keeps its height in either quality.
                    EXPECT_GT(*peak, highQuality || bypass ? 0.9 : 0.5);
                }
    // The latency must be right as soon as the factor is set, without InitProcessing or a block in
    // between.
    TestPlugin plugin;
    plugin.SetUpsamplingFactor(2);
    EXPECT_EQ(plugin.GetLatency(), 768);
    plugin.SetUpsamplingFactor(5);
    EXPECT_EQ(plugin.GetLatency(), 1228);
}

TEST(BlockPipeline, ChannelModesSendTheirPartThroughTheEffect) {
    const Signal left = Noise(2000, 1), right = Noise(2000, 2);
    // The effect halves what it gets. Gains of both inputs in the left, then in the right output.
    const struct {
        RChannelMode mode;
        // The first letter names the output and the second the input. For Mono the middle (l + r)
        // / 2 is halved and the side (l - r) / 2 passes, so the left output is 0.25l + 0.25r +
        // 0.5l - 0.5r = 0.75l - 0.25r. Stereo halves the side instead, which turns the sign of the
        // 0.25.
        float ll, lr, rl, rr;
        // Output channels the effect itself has to compute; Mono and Stereo need one although both
        // outputs change.
        int processed;
    } kCases[] = {
        {RChannelMode::LeftRight, 0.5f, 0, 0, 0.5f, 2},
        {RChannelMode::Left, 0.5f, 0, 0, 1, 1},
        {RChannelMode::Right, 1, 0, 0, 0.5f, 1},
        {RChannelMode::Mono, 0.75f, -0.25f, -0.25f, 0.75f, 1},
        {RChannelMode::Stereo, 0.75f, 0.25f, 0.25f, 0.75f, 1},
        {RChannelMode::MonoStereo, 0.5f, 0, 0, 0.5f, 2},
        {RChannelMode::LeftRightNegative, 0.5f, 0, 0, -0.5f, 2},
        {RChannelMode::Surround, 0.5f, 0, 0, 0.5f, 2},
    };
    for (const auto& row : kCases)
        for (bool inPlace : {false, true}) {
            SCOPED_TRACE(int(row.mode));
            TestPlugin plugin;
            plugin.channelMode = row.mode;
            // Mix applies one delay to both inputs, so the part that goes around the effect must
            // be held back by the same 30 samples.
            plugin.delay = 30;
            plugin.gain.value = 0.5;
            plugin.InitProcessing();
            EXPECT_EQ(plugin.GetChannelCounts().processedOutputs, row.processed);
            const auto out = PlayThrough(plugin, {{0, left}, {1, right}}, 2000, {64, 1000}, inPlace);
            ExpectSame(out[0], Mix(left, row.ll, right, row.lr, 30), "left");
            ExpectSame(out[1], Mix(left, row.rl, right, row.rr, 30), "right");
        }
}

TEST(BlockPipeline, SurroundPassesTheChannelsThatAreSwitchedOff) {
    std::map<int, Signal> inputs;
    // Different noise in each channel makes a swapped channel show up as a mismatch.
    for (int c = 0; c < 8; c++) inputs[c] = Noise(1000, c + 1);
    const Signal nothing(1000);
    // Mode, which channels are on, and which of them the effect processed.
    const struct {
        RChannelMode mode;
        std::array<bool, 8> on;
        // One digit for each channel, starting at channel 0: '1' expects half the level, '0' the
        // full level. Both expect the delay of 20. The text also names the failing row.
        const char* processed;
    } kCases[] = {
        {RChannelMode::Surround, {1, 1, 1, 1, 1, 1, 1, 1}, "11111111"},
        {RChannelMode::Surround, {0, 1, 0, 0, 1, 1, 0, 1}, "01001101"},
        {RChannelMode::Surround, {0, 0, 0, 0, 0, 0, 0, 0}, "00000000"},
        {RChannelMode::LeftRight, {1, 1, 1, 1, 1, 1, 1, 1}, "11000000"},
        {RChannelMode::Right, {1, 1, 1, 1, 1, 1, 1, 1}, "01000000"},
    };
    for (const auto& row : kCases) {
        TestPlugin plugin(1, 8);
        plugin.channelMode = row.mode;
        // The switches matter in Surround mode. The last two rows turn all of them on, yet the
        // effect gets just the channels that their mode names.
        plugin.surroundChannels = row.on;
        plugin.delay = 20;
        plugin.gain.value = 0.5;
        plugin.InitProcessing();
        const auto out = PlayThrough(plugin, inputs, 1000);
        for (int c = 0; c < 8; c++)
            ExpectSame(out[c], Mix(inputs[c], row.processed[c] == '1' ? 0.5f : 1, nothing, 0, 20),
                       row.processed);
    }
}

TEST(BlockPipeline, AnyBlockSizesGiveTheSameSound) {
    const int length = 30000;
    const Signal left = Noise(length, 1), right = Noise(length, 2);
    for (int factor : {1, 4}) {
        // Begins anew for each factor, since the filters change the sound. The first run, with
        // blocks of 512, becomes the reference for the five that follow.
        Signal expected;
        for (const std::vector<int>& blocks : {std::vector<int>{512}, {8192}, {1, 8192, 3, 17, 4096, 2049}})
            for (bool inPlace : {false, true}) {
                TestPlugin plugin;
                plugin.SetUpsamplingFactor(factor);
                // Mono joins the effect's path with the part that goes around it, so a slip
                // between the two at a block border would be heard in the output.
                plugin.channelMode = RChannelMode::Mono;
                plugin.InitProcessing();
                const Signal out = PlayThrough(plugin, {{0, left}, {1, right}}, length, blocks, inPlace)[1];
                if (expected.empty()) expected = out;
                ExpectSame(out, expected, "block sizes");
            }
    }
}

TEST(BlockPipeline, MissingChannelsAreSilentAndMonoFeedsBoth) {
    const Signal main = Noise(3000, 1), side = Noise(3000, 2), nothing(3000);
    // Channels in each bus as the host said, what it supplies, and what the two channels of the main input
    // and of the side-chain then hold.
    const struct {
        // With 0 the input is silent even though buffers are supplied; with 1 the single channel
        // is copied to both.
        int configured;
        // The side-chain's channels are numbered from 8 on, so 8 and 9 are its first pair.
        std::map<int, Signal> inputs;
        Signal main0, main1, side0, side1;
    } kCases[] = {
        {-1, {}, nothing, nothing, nothing, nothing},
        {0, {{0, main}, {1, main}}, nothing, nothing, nothing, nothing},
        {-1, {{0, main}, {1, side}}, main, side, nothing, nothing},
        {1, {{0, main}}, main, main, nothing, nothing},
        {1, {{0, main}, {8, side}}, main, main, side, side},
        {-1, {{8, side}, {9, main}}, nothing, nothing, side, main},
    };
    for (const auto& row : kCases)
        for (bool sideChain : {false, true}) {
            TestPlugin plugin;
            // Each row runs with the side-chain off and on, which shows that neither bus leaks
            // into the other.
            plugin.sideChain.value = sideChain;
            plugin.SetChannelConfiguration(row.configured, 2);
            plugin.InitProcessing();
            const auto out = PlayThrough(plugin, row.inputs, 3000, {700});
            ExpectSame(out[0], sideChain ? row.side0 : row.main0, "first");
            ExpectSame(out[1], sideChain ? row.side1 : row.main1, "second");
        }
}

TEST(BlockPipeline, ANarrowSideChainIsHeardEvenlyBesideAWideBus) {
    const Signal left = Noise(700, 1), right = Noise(700, 2);
    TestPlugin plugin(2, 8);
    plugin.channelMode = RChannelMode::Surround;
    plugin.sideChain.value = 1;
    plugin.SetChannelConfiguration(6, 6);
    plugin.InitProcessing();
    // Channel 0 of the main input carries `right`, while the first output should hold `left`, so a
    // main input that is still heard makes the comparison fail. The two side-chain channels repeat
    // across the six: even outputs get 8, odd ones 9.
    const auto out = PlayThrough(plugin, {{0, right}, {8, left}, {9, right}}, 700, {700});
    for (int c = 0; c < 6; c++) ExpectSame(out[c], c % 2 ? right : left, "side-chain");
}

TEST(BlockPipeline, LeavesTheInputAloneAndAddsWhenAsked) {
    TestPlugin plugin;
    plugin.channelMode = RChannelMode::MonoStereo;
    plugin.InitProcessing();
    const Signal input = Noise(600);
    Signal left = input, right = input, outLeft(600, 0.25f), outRight(600, 0.25f);
    // The remaining pointers are null, which stands for channels that are not connected.
    const float* in[RAudioPlugin::kMaxChannels] = {left.data(), right.data()};
    float* out[RAudioPlugin::kMaxChannels] = {outLeft.data(), outRight.data()};
    // Set after `input` was copied, so the comparisons below start at sample 4, behind the broken
    // one.
    left[3] = NAN, right[3] = INFINITY;
    for (bool bypass : {false, true}) {
        plugin.bypass = bypass;
        // With false the result is added to what the output holds. The two passes, one of them
        // bypassed, each add the input once: 0.25 + 2 * input.
        plugin.ProcessBlock(in, out, 600, false);
    }
    const RLocker busy(plugin.pluginLock);  // this thread may take it again
    EXPECT_TRUE(std::isnan(left[3]));
    // A tolerance of 0 demands that the input buffer is unchanged, not merely close.
    ExpectSame(left, input, "input", 4, 0);
    // The broken sample adds nothing in either pass, so the starting value remains.
    EXPECT_EQ(outLeft[3], 0.25f);
    ExpectSame(outLeft, Mix(input, 2, Signal(600, 1), 0.25f), "sum", 4);

    out[0] = nullptr;
    plugin.ProcessBlock(in, out, 600, true);  // nothing to write
}

TEST(BlockPipeline, ABrokenSampleDoesNotStay) {
    const Signal input = Noise(30000);
    Signal broken = input;
    // Still a finite number, just below the largest float of about 3.4e38, so a check for NaN or
    // infinity at the input does not catch it, yet squaring it as a float overflows.
    broken[100] = 3e38f;
    for (int factor : {1, 2}) {
        TestPlugin plugin;
        // Measuring loudness keeps a memory across blocks, which is a place where one huge sample
        // could linger.
        plugin.gainCompensation = true;
        plugin.SetUpsamplingFactor(factor);
        plugin.InitProcessing();
        const auto play = [&](const Signal& signal) { return PlayThrough(plugin, {{0, signal}}, 30000)[0]; };
        // The same plug-in plays all three signals without being prepared again, so whatever the
        // broken one leaves behind reaches the third.
        const Signal expected = play(input);
        play(broken);
        // The first 20000 samples are left out to give the measured level time to settle.
        ExpectSame(play(input), expected, "after it", 20000, 0.02f);
    }
}

TEST(BlockPipeline, AFailingEffectGivesSilenceForItsBlockOnly) {
    TestPlugin plugin;
    plugin.InitProcessing();
    const Signal input = Noise(100);
    plugin.fails = true;
    // Silence must be exact, from the first sample on.
    ExpectSame(PlayThrough(plugin, {{0, input}}, 100)[0], Signal(100), "failed", 0, 0);
    plugin.fails = false;
    ExpectSame(PlayThrough(plugin, {{0, input}}, 100)[0], input, "after it");

    // A failing effect must not silence a bypassed plug-in. The first run is not checked, the
    // second has to match the input.
    plugin.fails = plugin.bypass = true;
    PlayThrough(plugin, {{0, input}}, 100);
    ExpectSame(PlayThrough(plugin, {{0, input}}, 100)[0], input, "bypassed");
}

TEST(BlockPipeline, ABypassGoesOnWhereTheEffectWas) {
    Signal input(9000);
    // Neighbouring samples differ by at most 0.02, so being one sample off can exceed the fine
    // tolerance twentyfold. The coarse one, 0.2, corresponds to a shift of ten samples.
    for (int i = 0; i < 9000; i++) input[i] = std::cos(i * 0.02f);
    for (bool highQuality : {true, false}) {
        TestPlugin plugin;
        plugin.highQualityUpsampling = highQuality;
        plugin.SetUpsamplingFactor(4);
        Signal output;
        for (int position = 0; position < 9000; position += 3000) {
            // Just the middle third is bypassed, so one run contains a switch in both directions.
            plugin.bypass = position == 3000;
            const Signal part(input.begin() + position, input.begin() + position + 3000);
            const Signal out = PlayThrough(plugin, {{0, part}, {1, part}}, 3000, {100})[0];
            output.insert(output.end(), out.begin(), out.end());
        }
        // The recursive filters' few samples are not reported.
        const float tolerance = highQuality ? 0.001f : 0.2f;
        const int latency = plugin.GetLatency();
        // Output before the latency is still the silence of the start. The cosine begins at 1, a
        // step that makes the filters ring, hence another 100 samples.
        for (int i = latency + 100; i < 9000; i++)
            ASSERT_NEAR(output[i], input[i - latency], tolerance) << i << (highQuality ? " high" : "");
    }
}

TEST(BlockPipeline, ASideChainComesBackWithoutItsOldSound) {
    TestPlugin plugin;
    // Upsampling filters remember past samples, so noise from before the side-chain was switched
    // off could come out once it is back.
    plugin.SetUpsamplingFactor(2);
    const Signal nothing(3000);
    plugin.sideChain.value = 1;
    PlayThrough(plugin, {{8, Noise(3000)}}, 3000);
    plugin.sideChain.value = 0;
    PlayThrough(plugin, {{0, nothing}}, 3000);
    plugin.sideChain.value = 1;
    ExpectSame(PlayThrough(plugin, {{8, nothing}}, 3000)[0], nothing, "side-chain");
}

TEST(BlockPipeline, ParametersGlideAcrossLongAndShortBlocks) {
    TestPlugin plugin;
    plugin.interpolationSubBlockSize = 32;
    plugin.InitProcessing();
    // With a constant input of 1 the output is the gain itself.
    const Signal ones(4096, 1);
    PlayThrough(plugin, {{0, ones}}, 4096);  // the first block only looks
    float last = 1;
    double target = 0;
    for (int block : {1024, 16, 1024, 1, 1024, 2048}) {
        plugin.SetParameter(0, target, false);
        const Signal out = PlayThrough(plugin, {{0, ones}}, block, {block})[0];
        // Blocks no longer than one sub-block of 32 have no room to glide and may jump.
        if (block > 32) {
            for (float sample : out) {
                // A move from 1 to 0 in 1024 samples takes 32 steps of 1/32 = 0.03125, just under
                // the limit.
                EXPECT_LE(std::abs(sample - last), 0.035) << "in a block of " << block;
                last = sample;
            }
        }
        last = static_cast<float>(target);
        // After a short block the target stays, so the next long block must hold that value from
        // its start and not glide to it late. Otherwise the target flips between 0 and 1.
        target = block == 16 || block == 1 ? target : 1 - target;
    }
    EXPECT_EQ(plugin.GetParameter(0), plugin.gain.GetSoundingValue());
}

TEST(BlockPipeline, GivesTheDifferenceOnRequest) {
    const Signal left = Noise(1000, 1), right = Noise(1000, 2);
    for (RChannelMode mode : {RChannelMode::LeftRight, RChannelMode::MonoStereo}) {
        TestPlugin plugin;
        plugin.channelMode = mode;
        plugin.differenceOutput = true;
        plugin.gain.value = 0.25;
        plugin.InitProcessing();
        // The difference is output minus input: 0.25 - 1 = -0.75.
        ExpectSame(PlayThrough(plugin, {{0, left}, {1, right}}, 1000)[1], Mix(left, 0, right, -0.75f),
                   "right");
    }
}

TEST(BlockPipeline, ServesAnEffectThatAddsAndWantsNoTime) {
    struct : TestPlugin {
        void Process(const float* const* inputs, float* const* outputs, int count) override {
            // Adding to the output gives the right sum just when the buffer was cleared before. A
            // block of 250 is cut into 100, 100 and 50, so leftovers of an earlier piece would
            // show.
            for (int i = 0; i < count; i++) outputs[0][i] += inputs[0][i];
            // The position of 8 set below must not reach an effect that wants no host time.
            EXPECT_EQ(transport.songPosition, 0);
        }
    } plugin;
    plugin.accumulatingProcessing = true;
    plugin.hostTimeWanted = false;
    plugin.transport.songPosition = 8;
    plugin.maxSubBlockSize = 100;
    plugin.InitProcessing();
    const Signal noise = Noise(1000);
    ExpectSame(PlayThrough(plugin, {{0, noise}}, 1000, {250})[0], noise,
               "nothing is left of the block before");
}

}  // namespace
