/*
 * Feeds a level follower with powers, that is squared levels, and checks the levels it writes over
 * them. Configure takes the settings, then a state is either emptied by ResetState or carried over
 * by InitState before Process runs. Several tests go through Follow, which lets the follower
 * settle on one power and returns the levels after a step to another. The rest covers the
 * follower's filters, a smoother that hides jumps and the curves of a saturator.
 */
#include <gtest/gtest.h>

#include "dsp/followers/follower_filters.h"
#include "dsp/followers/level_follower.h"
#include "dsp/levels/saturator.h"
#include "dsp/levels/smoother_bank.h"
#include "response.h"

using Params = RFollowerParams;

/// Follows a power that steps from `before` to `after`, each for a while; gives the levels after the step.
static std::vector<float> Follow(const Params& params, float before, float after, int count = 4410) {
    RDynamicsProcessorFollower follower;
    follower.Configure(params);
    RDynamicsProcessorFollower::State state;
    follower.ResetState(state);
    // One second at 44100 Hz lets averages and curves settle before the step.
    std::vector<float> power(44100, before);
    follower.Process(state, power.data(), 44100);
    power.assign(count, after);
    follower.Process(state, power.data(), count);
    // The maximum belongs to the latest block alone and is taken from the levels, not the powers.
    // An empty range has no maximum, so the count must be above zero.
    EXPECT_EQ(state.blockMaximum, std::ranges::max(power));
    return power;
}

TEST(LevelFollower, RisesAndFallsAlongItsCurves) {
    // After one sample from level 1 to 0.25 or back, with time constants of 10 samples. c is what is left.
    const double c = std::exp(-0.1), k = 1 - c, high = 1, low = 0.25;
    // Blends logarithms: with k = 0.095 a rise from 0.25 towards 1 reaches 0.285, less than the
    // 0.321 of a plain blend.
    auto logarithmic = [](double from, double to, double weight) {
        return std::exp(std::log(from) * (1 - weight) + std::log(to) * weight);
    };
    // Blends on another scale and converts back. With squares a rise goes further than on plain
    // levels, to 0.390, and a fall less far; with roots it is the other way round, 0.300 for the
    // rise.
    auto scaled = [&](auto in, auto out, double from, double to) { return out(in(from)*c + in(to)*k); };
    auto same = [](double x) { return x; };
    auto square = [](double x) { return x * x; };
    auto root = [](double x) { return std::sqrt(x); };
    // From Slowest to Extreme the first sample goes further on the way up: 0.285, 0.300, 0.311,
    // 0.321, 0.390 and 0.418.
    const struct {
        Params::CurveMode mode;
        double rise, fall;
    } cases[] = {
        {Params::Slowest, logarithmic(low, high, k), scaled(square, root, high, low)},
        {Params::Slow, scaled(root, square, low, high), scaled(same, same, high, low)},
        {Params::Medium, logarithmic(low, high, 1.65 * k), scaled(root, square, high, low)},
        {Params::Fast, scaled(same, same, low, high), logarithmic(high, low, k)},
        {Params::Fastest, scaled(square, root, low, high), logarithmic(high, low, 1.65 * k)},
        {Params::Extreme, logarithmic(low, high, 3.9 * k), logarithmic(high, low, 2.275 * 2.275 * k)},
        {Params::Custom, scaled(same, same, low, high), scaled(same, same, high, low)},
        {Params::CustomLogarithmic, logarithmic(low, high, k), logarithmic(high, low, k)},
    };
    for (const auto& mode : cases) {
        Params params;
        params.attack = params.release = 10 / 44100.0;
        params.attackMode = params.releaseMode = mode.mode;
        // The powers are squares of the levels in the table, so 0.0625 stands for 0.25.
        EXPECT_NEAR(Follow(params, 0.0625f, 1)[0], mode.rise, 1e-5) << "attack " << mode.mode;
        EXPECT_NEAR(Follow(params, 1, 0.0625f)[0], mode.fall, 1e-5) << "release " << mode.mode;
    }
}

TEST(LevelFollower, DetectsPeaksAndAverages) {
    Params params;
    params.attack = params.release = 0;
    EXPECT_NEAR(Follow(params, 0, 0.25f)[0], 0.5, 1e-6);

    params.rmsLength = 100 / 44100.0;
    // With 25 of 100 samples at 1 the mean power is 0.25, and its root is 0.5.
    EXPECT_NEAR(Follow(params, 0, 1)[24], 0.5, 1e-6);  // a quarter of the window
    EXPECT_NEAR(Follow(params, 0, 1)[99], 1, 1e-6);

    // The average now decays instead of having a window with an end: after its length it holds 1 -
    // 1/e = 0.632 of the power, a level of 0.795.
    params.trueRMS = false;
    EXPECT_NEAR(Follow(params, 0, 1)[99], std::sqrt(1 - std::exp(-1)), 1e-3);

    params.rmsLength = 0;
    // The hold is a decay of the power: after 100 samples 1/e of it is left, a level of 0.607.
    params.peakHold = 100 / 44100.0;
    EXPECT_NEAR(Follow(params, 1, 0)[99], std::sqrt(std::exp(-1)), 1e-3);
}

TEST(LevelFollower, ReleasesInATimeThatFitsTheLevel) {
    // Samples until a fall from `from` to silence has come down to a third of it, for a slow and a quick
    // release.
    auto fall = [](Params::ReleaseTimeMode mode, float from) {
        Params params;
        params.attack = 0.001;
        params.release = 0.05;
        params.releaseMode = Params::Slow;
        params.releaseTimeMode = mode;
        params.autoReleaseSpeed = 10;
        const auto levels = Follow(params, from * from, 0, 22050);
        int sample = 0;
        while (levels[sample] > from / 3) sample++;
        return sample;
    };
    const int manual = fall(Params::Manual, 1);
    // The Slow curve releases on the plain level, so a fall to a third takes the time constant
    // times ln 3: 2205 * 1.0986 is about 2422 samples.
    EXPECT_NEAR(manual, 0.05 * 44100 * std::log(3), 3);
    // These modes shorten the release of quiet levels. A tenth of full scale falls in under 200
    // samples, full scale takes more than three times as long but no longer than the manual
    // release.
    for (auto mode : {Params::Automatic, Params::AutomaticFast, Params::Linear1, Params::Linear2}) {
        EXPECT_LT(fall(mode, 0.1f), 200) << mode;
        EXPECT_GT(fall(mode, 1), 3 * fall(mode, 0.1f)) << mode;
        EXPECT_LE(fall(mode, 1), manual) << mode;
    }
    // Opto works the other way: here the quiet level takes longer.
    EXPECT_GT(fall(Params::Opto, 0.1f), 1.5 * fall(Params::Opto, 1));
}

// Combines eight curves, six release modes and two thresholds with a moderate peak and one near
// the largest float, 3.4e38, where squaring would overflow. A fall to silence may not end above
// its start.
TEST(LevelFollower, SurvivesEverySetting) {
    for (int mode = 0; mode < 8; mode++)
        for (int timeMode = 0; timeMode < 6; timeMode++)
            for (double threshold : {0.0, 1.0})
                for (float peak : {1.44f, 1e38f}) {
                    Params params;
                    params.attack = 0.1;
                    params.threshold = threshold;
                    params.attackMode = params.releaseMode = Params::CurveMode(mode);
                    params.releaseTimeMode = Params::ReleaseTimeMode(timeMode);
                    const auto levels = Follow(params, peak, 0, 44100);
                    ASSERT_TRUE(AllFinite(levels)) << mode << " " << timeMode;
                    ASSERT_LE(levels.back(), levels.front()) << mode << " " << timeMode;
                }
}

TEST(LevelFollower, ComesBackFromSilence) {
    for (int attack = 0; attack < 8; attack++)
        for (int release = 0; release < 8; release++) {
            Params params;
            params.attack = params.release = 0;
            params.attackMode = Params::CurveMode(attack);
            params.releaseMode = Params::CurveMode(release);
            RDynamicsProcessorFollower follower;
            follower.Configure(params);
            RDynamicsProcessorFollower::State state;
            follower.ResetState(state);
            // Ten loud samples, ten silent, ten loud again. Zero has no finite logarithm, so
            // curves that blend logarithms could get stuck there; without an attack time the level
            // must be back at 32, the root of 1024.
            std::vector<float> power(30, 1024);  // far above full scale
            std::fill_n(power.begin() + 10, 10, 0.0f);
            follower.Process(state, power.data(), 30);
            EXPECT_NEAR(power.back(), 32, 1e-4) << attack << " " << release;
        }
}

TEST(LevelFollower, KeepsItsLevelWhileOtherSettingsMove) {
    Params params;
    params.rmsLength = 0.01;
    RDynamicsProcessorFollower follower;
    RDynamicsProcessorFollower::State state;
    follower.Configure(params);
    follower.ResetState(state);
    std::vector<float> power(4410, 0.25f);
    follower.Process(state, power.data(), 4410);
    // InitState, unlike ResetState, has to carry on the level and the averaging window of 441
    // samples. Starting from empty would pull the first levels below 0.5.
    params.release = 0.0001;
    follower.Configure(params);
    follower.InitState(state);
    power.assign(100, 0.25f);
    follower.Process(state, power.data(), 100);
    for (float level : power) ASSERT_NEAR(level, 0.5, 1e-3);
}

TEST(LevelFollower, StoresItsSettings) {
    Params params;
    params.attack = 0.25;
    params.trueRMS = false;
    params.releaseTimeMode = Params::Opto;
    params.attackMode = Params::CustomLogarithmic;
    RXmlItem item;
    params.ReadWriteXML(RXmlContext::Store(item));
    EXPECT_EQ(item.GetAttribute("AttackMode"), "Custom (logarithmic)");
    Params loaded;
    loaded.ReadWriteXML(RXmlContext::Load(item));
    EXPECT_EQ(loaded.attack, 0.25);
    EXPECT_FALSE(loaded.trueRMS);
    EXPECT_EQ(loaded.releaseTimeMode, Params::Opto);
    EXPECT_EQ(loaded.attackMode, Params::CustomLogarithmic);

    // Damaged or missing values.
    RXmlItem damaged;
    // Loading over settings that are already set tells the cases apart: a missing attribute leaves
    // the attack as it was, an unknown name gives Fast, and a number that is too large is limited.
    damaged.SetAttribute("RMSLength", "1e30");
    damaged.SetAttribute("AttackMode", "Quick");
    loaded.ReadWriteXML(RXmlContext::Load(damaged));
    EXPECT_LT(loaded.rmsLength, 1);
    EXPECT_EQ(loaded.attackMode, Params::Fast);
    EXPECT_EQ(loaded.attack, 0.25);
}

TEST(FollowerFilters, PassTheirStagesInTurn) {
    RFollowerFilters filters;
    auto gain = [&](double frequency, double rate) {
        // No other call lies between changing a field and filtering, so setting the rate has to be
        // enough for the new fields to count.
        filters.SetSampleRate(rate);
        RFollowerFilters::ChannelState state;
        state.Reset();
        const auto response = ImpulseResponse(
            [&](float* buffer, int count) { filters.FilterChannel(state, buffer, buffer, count); });
        return Decibels(std::abs(ResponseAt(response, frequency, rate)));
    };
    EXPECT_NEAR(gain(1000, 44100), 0, 1e-3);
    EXPECT_FALSE(filters.IsActive());
    filters.bandEnabled = true;
    filters.lowestFrequency = 1000;
    filters.highestFrequency = 17000;
    // A second-order filter has a gain of Q at its corner: 20 * log10(0.5) is -6.02 dB.
    EXPECT_NEAR(gain(1000, 44100), -6.02, 0.05);  // Q 0.5
    EXPECT_NEAR(gain(17000, 44100), -3, 0.05);
    EXPECT_NEAR(gain(15000, 32000), 0, 0.2);  // the low-pass has no room at this rate
    filters.psychoAcousticPrefiltering = true;
    EXPECT_LT(gain(50, 44100), -55);

    // A steady tone has a steady level in all phases together.
    RFollowerFilters phases;
    phases.threePhaseFiltering = true;
    phases.SetSampleRate(44100);
    RFollowerFilters::ChannelState state;
    state.Reset();
    std::vector<float> tone(44100);
    for (int i = 0; i < 44100; i++) tone[i] = float(std::sin(i * 0.1));
    phases.FilterChannel(state, tone.data(), tone.data(), 44100);
    // The first half is left for settling. The plain sine would swing between -1 and 1 here.
    const auto [low, high] = std::minmax_element(tone.begin() + 22050, tone.end());
    EXPECT_GT(*low, 0.84);
    EXPECT_LT(*high, 0.95);
}

TEST(SmootherBank, BendsAJumpBackOntoTheOldSignal) {
    RSmootherBank8 bank;
    bank.Init(4);
    RSmootherBank8::Section& section = bank.sections[0];
    std::vector<float> before = {0, 0.5f};
    section.Process(before.data(), 2);
    section.MarkJump();
    // The old signal would go on with 1; the new one stands at 2.
    std::vector<float> heard;
    // At the jump the old signal lies 1 below the new one. This gap fades by quarters, which gives
    // 2 - 0.75, 2 - 0.5, 2 - 0.25 and then 2. The fade must go on from block to block, and the
    // empty block may not use up a step of it.
    for (int block : {0, 1, 2, 3}) {
        std::vector<float> after(block, 2.0f);
        section.Process(after.data(), block);
        heard.insert(heard.end(), after.begin(), after.end());
    }
    EXPECT_EQ(heard, (std::vector<float>{1.25f, 1.5f, 1.75f, 2, 2, 2}));
}

TEST(Saturator, BendsEveryModeToFullScale) {
    using std::numbers::pi;
    auto cubic = [](double v) { return v - 0.15 * v * v - 0.15 * v * v * v; };
    // The slope 1 - 0.3 v - 0.45 v^2 is zero here. Full scale is mapped to this point and the
    // result divided by the height there, so the curve arrives flat at 1.
    constexpr double kTop = 1.1941918983186133;  // where that curve is highest
    const double half[] = {
        std::sin(pi / 4), cubic(kTop / 2) / cubic(kTop),     0.75, 0.8, std::atan(pi / 2) / std::atan(pi),
        3.25 / 3.5,       std::tanh(pi) / std::tanh(2 * pi), 0.5};
    for (int mode = 0; mode < 8; mode++) {
        RSaturator saturator;
        saturator.Setup(mode, 0);
        std::vector<float> samples = {0, 0.5f, -0.5f, 0.999999f, 1, -3};
        saturator.ProcessBlock(samples.data(), samples.data(), 6);
        EXPECT_EQ(samples[0], 0);
        EXPECT_NEAR(samples[1], half[mode], 1e-5) << mode;
        EXPECT_EQ(samples[2], -samples[1]);
        // Just below full scale the curve has to be close to 1 already, so that the limit beyond
        // it comes without a step.
        EXPECT_NEAR(samples[3], 1, 1e-4) << mode;
        EXPECT_EQ(samples[4], 1);
        EXPECT_EQ(samples[5], -1);
    }
}
