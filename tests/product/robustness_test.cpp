/*
 * Drives the whole plug-in through extreme settings, type changes, bypass, loading and concurrent
 * access, and checks that the sound stays finite, bounded and free of clicks. The tests play
 * signals in sequence through one instance, whose filters and glides keep their state between
 * calls, so the order of setting and playing is what is tested. Renew gives a fresh instance where
 * cases must not influence each other, and Start makes settings hold at once instead of gliding.
 * Some tests also watch allocations, floating-point flags or a second thread.
 */
#include <immintrin.h>

#include <cfenv>

#include "count_gaps.h"
#include "dsp/generalizedfilter/filter_factory.h"
#include "numeric_allocations.h"
#include "product_fixture.h"

namespace {

class Robustness : public ProductTest {
protected:
    void SetEverything() {
        // Of a range 1.6 wide, 0.3 lies beyond either end, so after clamping 0 and 1 come up in
        // almost 19% of the draws each.
        std::uniform_real_distribution<double> position(-0.3, 1.3);  // the ends are more likely than the rest
        for (int index : parameters)
            plugin->SetParameter(index, std::clamp(position(random), 0.0, 1.0), false);
    }

    // The fixed seed makes a failing round come back in the next run.
    std::minstd_rand random{1};
    // Can be filled here because the base class has already built the plug-in. The indices are
    // kept across Renew, which relies on new instances having the same list.
    const std::vector<int> parameters = GetEffectParameters();
};

float Peak(const Signal& signal) {
    // Leaves out the first half, where the sound may still be settling.
    return *std::max_element(signal.begin() + signal.size() / 2, signal.end());
}

TEST_F(Robustness, NoSettingIsTooMuchAndNothingRemains) {
    std::map<int, double> delivered;
    for (int index : parameters) delivered[index] = plugin->GetParameter(index);
    const Signal tone = Sine(500, 0.1, 48000);
    // Measured before any setting is touched, as the reference for all later rounds.
    const float expected = Peak(Play(tone)[0]);

    for (int round = 0; round < 60; round++) {
        // The last rate is that of the fixture. Only rounds 4, 9 and so on up to 59 use it, and
        // only these are compared with the reference, which was played at the same rate.
        constexpr double kRates[] = {8000, 44100, 192000, 768000, 48000};
        plugin->SetHostSampleRate(kRates[round % 5]);
        plugin->InitProcessing();
        for (int block = 0; block < 4; block++) {
            SetEverything();
            Signal signal = Noise(1500, round * 4 + block);
            // Close to the largest float, about 3.4e38, so that nearly any gain overflows. The
            // block after it shows whether an infinity or NaN has stayed in a filter.
            if (block == 2) signal[100] = 3e38f;
            for (const Signal& output :
                 PlayThrough(*plugin, {{0, signal}, {1, signal}, {8, signal}}, 1500, {499, 1}))
                for (float sample : output) ASSERT_TRUE(std::isfinite(sample)) << "round " << round;
        }
        if (round % 5 != 4) continue;
        // Only the parameters go back. There is no InitProcessing, so whatever the extreme
        // settings left behind must fade by itself within the three seconds played next.
        for (const auto& [index, position] : delivered) plugin->SetParameter(index, position, false);
        for (int second = 0; second < 3; second++) Play(tone);
        EXPECT_NEAR(Peak(Play(tone)[0]), expected, expected * 0.01) << "round " << round;
    }
}

/// Neither old sound nor the loudness from before.
TEST_F(Robustness, ABypassEndsWithTheSettingsOfNow) {
    Set("Filter 1 - Resonance", "100%");
    // With silence, anything above 1e-6 is old sound. With 0.05, a gain still gliding down from
    // +24 dB, a factor of almost 16, would exceed the amplitude.
    for (double amplitude : {0.0, 0.05}) {
        Set("Gain", "+24");
        Play(Noise(4800));
        plugin->bypass = true;
        Play(Signal(4800));
        // Changed while the bypass is on, so the first block after it must already use the new
        // gain.
        Set("Gain", "-24");
        plugin->bypass = false;
        const Signal output = Play(Sine(200, amplitude, 4800))[0];
        EXPECT_LT(*std::max_element(output.begin(), output.end()), amplitude + 1e-6);
    }
}

TEST_F(Robustness, AFilterComesBackWithTheSettingsOfNow) {
    Set("Filter 1 - Resonance", "100%");
    // The filter's own switch: 0 turns it off and 1 on again.
    const int filter = IndexOf("Filter 1 - Filter 1");
    for (double amplitude : {0.0, 0.05}) {
        Set("Filter 1 - Output gain", "+24");
        Play(Noise(4800));
        plugin->SetParameter(filter, 0, false);
        // Noise while the filter is off must not be waiting in it when it returns, and neither may
        // what it held before.
        Play(Noise(4800));
        Play(Signal(48000));
        Set("Filter 1 - Output gain", "-24");
        plugin->SetParameter(filter, 1, false);
        const Signal output = Play(Sine(200, amplitude, 4800))[0];
        EXPECT_LT(*std::max_element(output.begin(), output.end()), amplitude + 1e-6);
    }
}

float Loudest(const Signal& signal) {
    // The projection only picks the sample; the result still has its sign, hence the outer abs.
    return std::abs(std::ranges::max(signal, {}, [](float sample) { return std::abs(sample); }));
}

/// A low-pass has no use for the gain that makes a comb burst.
TEST_F(Robustness, AnOldTypeNeverGetsTheSettingsOfTheNewOne) {
    Signal saw(4800);
    // A saw of 48000 / 436, about 110 Hz, running from -0.1 to almost 0.1.
    for (int i = 0; i < 4800; i++) saw[i] = 0.2f * (i % 436 / 436.0f - 0.5f);
    // Nothing is played between the two settings, so they reach the sound together. The danger is
    // a fade in which the outgoing type still runs but already reads the new gain.
    const auto change = [&](const char* type, const char* gain) {
        Set("Filter 1 - Type", type);
        Set("Filter 1 - Gain", gain);
    };
    const auto startComb = [&] {
        change("Comb 1", "0");
        Play(saw);
    };
    const std::pair<const char*, std::function<void()>> cases[] = {
        {"from a comb", [&] { startComb(), change("LP 12", "40"); }},
        {"to a comb",
         [&] {
             // Start makes the gain of 40 hold from the first sample, with the type as delivered.
             // The change then brings the comb and its harmless gain at once.
             Start({{"Filter 1 - Gain", "40"}}), Play(saw), change("Comb 1", "0");
         }},
        {"within a fade", [&] { Play(saw), change("Comb 1", "0"), Play(Signal(64)), change("LP 12", "40"); }},
        {"while the filter is off",
         [&] {
             // The type changes while the filter is off, so the comb must not come back with a
             // gain of 40 when it is switched on.
             startComb();
             Set("Filter 1 - Filter 1", "Off");
             Play(saw);
             change("LP 12", "40");
             Set("Filter 1 - Filter 1", "On");
         }},
    };
    for (const auto& [name, prepare] : cases) {
        Renew();
        prepare();
        // The saw peaks at 0.1, so this allows four times the input, far less than a comb at that
        // gain would reach.
        EXPECT_LT(Loudest(Play(saw)[0]), 0.4) << name;
    }
}

TEST_F(Robustness, APolymorphGoesOnWhileItsShapeStays) {
    // Returns only the last of 20 blocks. With moves, the range goes from 0.5 to 0.69 in steps of
    // 0.01; the test counts on a character of 50% sounding the same at any range. A filter
    // restarted by each step would differ from the one that ran through.
    const auto listen = [&](bool moves) {
        Renew();
        Start({{"Filter 1 - Type", "Polymorph 2"}, {"Filter 1 - Character", "50%"}});
        const int range = IndexOf("Filter 1 - Character range");
        Signal heard;
        for (int block = 0; block < 20; block++) {
            if (moves) plugin->SetParameter(range, 0.5 + block * 0.01, false);
            heard = Play(Noise(256))[0];
        }
        return heard;
    };
    EXPECT_EQ(listen(true), listen(false));
}

TEST_F(Robustness, ACombHandsItsTailToTheNext) {
    for (const char* next : {"Comb 2", "Diffuser 1"}) {
        Renew();
        Start({{"Filter 1 - Type", "Comb 1"},
               {"Filter 1 - Frequency", "100"},
               {"Filter 1 - Character", "100%"}});
        Play(Sine(1000, 0.01, 4800));
        Set("Filter 1 - Type", next);
        // The first 20 ms after the change are not judged. The input is silent from here on, so
        // what is heard in the next 20 ms can only be the tail of the old comb.
        Play(Signal(960));
        EXPECT_GT(Loudest(Play(Signal(960))[0]), 0.002) << next;
    }
}

TEST_F(Robustness, AClipperClipsFromItsFirstSample) {
    // 20 dB is a factor of 10, enough to push the noise over the limit. A clipper that faded in
    // would let samples above 1 through at the start of the block, and one that faded out the gain
    // would miss 1.
    Start({{"Gain", "20"}});
    Play(Noise(512));
    Set("Clipping", "On");
    EXPECT_EQ(Loudest(Play(Noise(256))[0]), 1);
}

TEST_F(Robustness, ABlockAllocatesNothing) {
    RXmlItem state = Save();
    state.SetAttribute("FollowerEqEnabled", "1");
    state.SetAttribute("upsampling", "2");
    // Loading and building the noise player may allocate, so both come before the watch.
    // SetEverything runs under it: changing parameters must not allocate either.
    Load(state);
    NoisePlayer noise(2048);
    const NumericAllocationWatch watch;
    for (int i = 0; i < 60; i++) {
        SetEverything();
        noise.Play(*plugin, i % 2 ? 64 : 2048);
    }
    EXPECT_EQ(watch.Count(), 0);
}

/// Steps from one sample to the next after a change, against those of the steady sound before and after it.
TEST_F(Robustness, NoGlideClicks) {
    const auto largestStep = [](const Signal& signal, size_t start, size_t end) {
        float largest = 0;
        for (size_t i = start + 1; i < end; i++)
            largest = std::max(largest, std::abs(signal[i] - signal[i - 1]));
        return largest;
    };
    constexpr int kLength = 9600;
    // 9600 samples hold exactly 40 periods of 200 Hz, so one playing joins the next without a jump
    // and the step across the seam can be judged too.
    const Signal tone = Sine(200, 0.3, kLength);
    const auto change = [&](int index, double position) {
        const Signal before = Play(tone)[0];
        plugin->SetParameter(index, position, false);
        const Signal after = Play(tone)[0];
        // The second halves count as steady, when the glide is over. Both sounds are needed, as a
        // change to a quieter setting may still begin with the larger steps of the old one.
        const float steady =
            std::max(largestStep(before, kLength / 2, kLength), largestStep(after, kLength / 2, kLength));
        const float changing =
            std::max(largestStep(after, 0, kLength / 2), std::abs(after[0] - before.back()));
        // The constant keeps settings that make the sound nearly silent from failing on tiny
        // steps.
        EXPECT_LT(changing, 4 * steady + 1e-3) << plugin->GetParameterID(index).ToUTF8() << " to "
                                               << plugin->GetParameterValueName(index).ToUTF8();
    };
    Start({{"Filter 1 - Frequency range", "20%"},
           {"Filter 2 - Filter 2", "On"},
           {"Filter 2 - Type", "Peak"},
           {"Filter 2 - Gain", "10"},
           {"Follower - Follower", "On"},
           {"Follower - Depth", "30%"}});
    const int shape = IndexOf("Shape - Shape"), type = IndexOf("Filter 1 - Type");
    // Compared with the name without its group, so that Drive, for example, is skipped in both
    // filters.
    const char* const jumping[] = {"Saturation", "Clipping", "Clip",     "Drive",    "Drive mode", "Trim",
                                   "Max level",  "Invert",   "Follower", "Filter 1", "Filter 2"};
    for (int index = 0; index <= shape; index++) {
        if (std::ranges::count(jumping, plugin->GetParameterName(index))) continue;
        const double delivered = plugin->GetParameter(index);
        // Ends with the delivered value, so that the next parameter is tried with the others as
        // they were.
        for (double position : {0.0, 1.0, 0.4, delivered}) change(index, position);
    }
    const int types = RGeneralizedFilter::kGeneralizedFilterTypes.Count();
    // Multiplying by 37 makes far jumps between types instead of going to the neighbour: of 20
    // types it would take 0, 17, 14, 11. Dividing by types - 1 turns the number into a position
    // from 0 to 1.
    for (int i = 0; i < types; i++) change(type, i * 37 % types / (types - 1.0));
}

/// Changes that have no way between two values. Of a low tone the third differences leave next to nothing,
/// and of a click everything.
TEST_F(Robustness, NoNewFilterClicks) {
    constexpr int kLength = 9600;
    // One tone for both halves: the second playing goes on where the first was cut, so the input
    // itself has no jump.
    const Signal tone = Sine(100, 0.5, 2 * kLength);
    const auto play = [&](int start, int end) {
        return Play(Signal(tone.begin() + start, tone.begin() + end))[0];
    };
    const struct {
        Settings settings;
        const char *parameter, *from, *to;
    } cases[] = {
        {{}, "Filter 1 - Type", "LP 12", "Diffuser 1"},
        {{{"Filter 1 - Type", "Polymorph 1"}}, "Filter 1 - Character", "20%", "60%"},
    };
    for (const auto& [settings, parameter, from, to] : cases)
        for (bool back : {false, true})
            for (int cut = kLength; cut < kLength + 480; cut += 120) {
                const auto change = [&](bool isChanged) { Set(parameter, isChanged ? to : from); };
                Renew();
                Start(settings);
                change(back);
                // Makes the first setting hold from the start, so that only the change at the cut
                // is judged.
                plugin->InitProcessing();
                Signal output = play(0, cut);
                change(!back);
                const Signal after = play(cut, 2 * kLength);
                output.insert(output.end(), after.begin(), after.end());
                float sharpest = 0;
                // Begins at half of the first part, past the onset. A jump by d shows up as d,
                // -2d, d, so the limit of 0.03 allows jumps of 0.015; the tone alone gives about
                // 0.000001.
                for (int i = kLength / 2; i < 2 * kLength; i++)
                    sharpest = std::max(
                        sharpest, std::abs(output[i] - output[i - 3] + 3 * (output[i - 2] - output[i - 1])));
                EXPECT_LT(sharpest, 0.03) << parameter << (back ? " back" : "");
            }
}

TEST_F(Robustness, ABlockTakesNoChangeBack) {
    std::atomic<bool> done = false;
    // Plays without pause on a second thread, so that the changes below fall into the middle of
    // blocks.
    std::thread player([&] {
        while (!done) Play(Noise(2048), {2048});
    });
    const int index = IndexOf("Follower Eq - Equalizer band 1 - Gain 1");
    int lost = 0;
    for (int i = 0; i < 300; i++) {
        plugin->SetParameter(index, i % 2, false);
        // Looks many times, because a block that began before the change might write its old value
        // back only at its end. lost counts such looks, not changes.
        for (int look = 0; look < 3000; look++) lost += plugin->GetParameter(index) != i % 2;
    }
    done = true;
    player.join();
    EXPECT_EQ(lost, 0);
}

TEST_F(Robustness, OnlyLoadingIsSilent) {
    const auto save = [&] { Save(); };
    const auto automate = [&] {
        const int index = parameters[random() % parameters.size()];
        // One of 65 evenly spaced positions, both ends included.
        plugin->SetParameter(index, random() % 65 / 64.0, false);
        std::this_thread::yield();
    };
    const auto look = [&] {
        for (int index : parameters) plugin->GetParameterValueName(index);
    };
    EXPECT_EQ(CountGaps(*plugin, 3000, {save, automate, look}, 1e8f), 0);

    // Braces evaluate from left to right, so the first state is saved before everything is
    // changed.
    const RXmlItem states[] = {Save(), (SetEverything(), Save())};
    const auto load = [&, i = 0]() mutable { Load(states[i++ % 2]); };
    // Gaps are allowed while loading, so the count is ignored. The run still exercises loading
    // alongside saving, automation and display.
    CountGaps(*plugin, 1000, {save, automate, look, load}, 1e8f);
}

// They cost up to three times the sound, in hosts that don't flush them. It depends on the last sound whether
// silence ends in them.
TEST_F(Robustness, NoCombComputesSilenceWithDenormalNumbers) {
    for (const char* type : {"Comb 1", "Diffuser 1"})
        for (int length = 1000; length <= 8000; length += 1000) {
            Renew();
            Start({{"Filter 2 - Filter 2", "On"}, {"Filter 2 - Type", type}});
            // The length decides where the noise stops, and the two seconds of silence after it
            // give the tail time to fall to the smallest numbers.
            Play(Noise(length));
            Play(Signal(2 * 48000));
            constexpr uint32_t kDenormalOperand = 2;
            // The flag is sticky: it stays set once an operation reads a denormal number. Cleared
            // here, it tells only of the silence played next. It belongs to this thread, the one
            // that calls Play.
            _mm_setcsr(_mm_getcsr() & ~kDenormalOperand);
            Play(Signal(4800));
            EXPECT_FALSE(_mm_getcsr() & kDenormalOperand) << type << " after " << length;
        }
}

TEST_F(Robustness, NoSettingIsAnErrorToHostsThatTrapThem) {
    const Signal silence(256), tone = Sine(500, 0.1, 256);
    for (int round = 0; round < 200; round++) {
        SetEverything();
        // Enabled around Play alone, so a trap can only come from the processing and not from
        // choosing the settings.
        feenableexcept(FE_DIVBYZERO | FE_INVALID);  // from here on they end the process
        Play(round % 2 ? tone : silence);
        fedisableexcept(FE_DIVBYZERO | FE_INVALID);
    }
}

}  // namespace
