/*
 * Checks the audio analysis helpers against made-up signals whose answers are known: the pitch
 * detector against sums of sines, the smoothing kernel against a bell computed here, and
 * resampling and range scaling against written-out numbers.
 */
#include <gtest/gtest.h>

#include <cmath>
#include <numbers>

#include "audiofile/analysis/pitch_detector.h"
#include "audiofile/analysis/resampling.h"
#include "audiofile/analysis/smoothing_kernel.h"
#include "numeric/vector/stretch.h"

namespace {

constexpr double kTurn = 2 * std::numbers::pi;

struct Partial {
    int harmonic;
    double level;
};

std::vector<float> Tone(double hz, double rate, int count, std::initializer_list<Partial> partials) {
    std::vector<float> samples(count);
    for (int i = 0; i < count; ++i)
        for (auto [harmonic, level] : partials)
            samples[i] += static_cast<float>(level * std::sin(kTurn * hz * harmonic * i / rate));
    return samples;
}

TEST(PitchDetector, HearsKnownTones) {
    const std::initializer_list<Partial> sine{{1, 1}}, rich{{1, 1}, {2, 0.5}, {3, 0.33}, {4, 0.25}, {5, 0.2}};
    struct Case {
        double hz, rate;
        std::initializer_list<Partial> partials;
        double heard;
        int frameSize = 4096;
    };
    // In the fourth case the second partial is the loudest, and still 200 Hz must be heard, not
    // 400. Rates of 50 and 0 must give no pitch. The last frame is longer than the 20000 samples
    // that are fed.
    const Case cases[] = {
        {440, 44100, sine, 440},
        {220, 44100, rich, 220},
        {110, 96000, rich, 110},
        {200, 44100, {{1, 0.3}, {2, 1}, {3, 0.5}}, 200},
        {440, 8000, sine, 440},
        {1900, 192000, sine, 1900},
        {440, 50, sine, 0},
        {440, 0, sine, 0},
        {440, 44100, rich, 440, 2048},
        {440, 44100, rich, 440, 32768},
    };
    for (const Case& c : cases) {
        RPitchDetectorFFT detector;
        detector.Configure(c.frameSize, 0.5);
        detector.Prepare(c.rate);
        // Tone divides by the rate, so the case with rate 0 borrows 44100 for its samples.
        const auto samples = Tone(c.hz, c.rate ? c.rate : 44100, 20000, c.partials);
        for (int i = 0; i < 20000; i += 500) detector.AnalyzeBlock(samples.data() + i, 500);
        // At 44100 a frame of 4096 has bins 10.8 Hz wide, so 0.05 Hz asks for far more than the
        // nearest bin.
        EXPECT_NEAR(detector.GetPitch(), c.heard, 0.05) << c.hz << " Hz at " << c.rate;
    }
}

TEST(PitchDetector, TakesANewPitchWhenItStays) {
    const auto low = Tone(200, 44100, 44100, {{1, 1}}), high = Tone(400, 44100, 44100, {{1, 1}});
    RPitchDetectorFFT detector;
    // 3 * 2048 samples are 0.14 s. The old pitch must survive 4 * 2048 samples of the new tone,
    // and 3 * 2048 more must bring the change.
    detector.stabilizationTime = 3 * 2048 / 44100.0;
    detector.Prepare(44100);
    detector.AnalyzeBlock(low.data(), 44100);
    EXPECT_NEAR(detector.GetPitch(), 200, 0.1);
    detector.AnalyzeBlock(high.data(), 4 * 2048);
    EXPECT_NEAR(detector.GetPitch(), 200, 0.1);
    detector.AnalyzeBlock(high.data() + 4 * 2048, 3 * 2048);
    EXPECT_NEAR(detector.GetPitch(), 400, 0.1);

    // Changed after Prepare, so the two Update methods must take the new values over.
    detector.stabilizationTime = 0;
    detector.speed = 0;
    detector.UpdateStabilizationCount();
    detector.UpdateGlide();
    detector.AnalyzeBlock(low.data(), 44100);  // a second of falling by a hundredth of a decade
    // A hundredth of a decade below 400 Hz is 400 / 10^0.01 = 390.9 Hz.
    EXPECT_NEAR(std::log10(400 / detector.GetPitch()), 0.01, 0.001);
}

TEST(SmoothingKernel, SpreadsAcrossTheWrapOnBothRoads) {
    constexpr int count = 1024;
    RSmoothingKernel kernel(count, 100);
    for (double length : {0.3, 2.5, 30.0, 31.0, 99.5}) {
        std::vector<float> signal(count, 0.25f);
        // The pulse stands next to the start, so that the longer bells run over to the end of the
        // ring.
        signal[1] += 1;
        kernel.Prepare(length);
        RSmoothingKernel(kernel).Apply(signal.data());  // a copy needs no preparing
        double sum = 0;
        for (int j = -int(std::ceil(length)); j <= std::ceil(length); ++j)
            sum += std::exp(-std::pow(2 * j / length, 2));
        for (int i = 0; i < count; ++i) {
            // Distance around the ring: i = 1023 gives 1534 % 1024 - 512 = -2, two steps from
            // index 1 across the wrap.
            const int distance = std::abs((i + count / 2 - 1) % count - count / 2);
            const double bell =
                distance <= std::ceil(length) ? std::exp(-std::pow(2 * distance / length, 2)) / sum : 0;
            ASSERT_NEAR(signal[i], 0.25 + bell, 1e-6) << length << ", " << i;
        }
    }
}

TEST(Resampling, KeepsBothEnds) {
    struct Case {
        std::vector<float> from, to;
    };
    const Case cases[] = {
        {{0, 1}, {0, 0.25, 0.5, 0.75, 1}}, {{0, 1, 2, 3, 4}, {0, 2, 4}}, {{3}, {3, 3, 3}}, {{1, 2}, {1, 2}}};
    for (const Case& c : cases) {
        std::vector<float> away(c.to.size()), inPlace = c.from;
        ResampleLinear(away.data(), int(c.to.size()), c.from.data(), int(c.from.size()));
        EXPECT_EQ(away, c.to);
        // The buffer must hold the longer of both lengths while it is stretched, and is cut to the
        // result afterwards.
        inPlace.resize(std::max(c.from.size(), c.to.size()));
        StretchLinearInPlace(inPlace.data(), int(c.from.size()), int(c.to.size()));
        inPlace.resize(c.to.size());
        EXPECT_EQ(inPlace, c.to);
    }
    // The position adds up in single precision and must not run past the end.
    std::vector<float> source(4096, 1), target(8190);
    ResampleLinear(target.data(), 8190, source.data(), 4096);
    EXPECT_EQ(target, std::vector<float>(8190, 1));
}

TEST(Resampling, NormalizesTheRange) {
    std::vector<float> values{2, 4, 6}, constant{3, 3};
    NormalizeRange(values.data(), 3);
    // There is no range to divide by, so equal values must stay as they are.
    NormalizeRange(constant.data(), 2);
    EXPECT_EQ(values, (std::vector<float>{0, 0.5, 1}));
    EXPECT_EQ(constant, (std::vector<float>{3, 3}));
}

}  // namespace
