#include <gtest/gtest.h>

#include "core/exception.h"
#include "dsp/filters/delay_line.h"
#include "dsp/filters/fixed_filters.h"
#include "dsp/followers/moving_sum.h"
#include "dsp/levels/block_gain.h"
#include "dsp/shapes/signal_window.h"
#include "response.h"

using RAudioFilters::Delay;

TEST(Delay, GivesEverySampleBackAfterItsLength) {
    for (int length : {1, 3, 20, 200})
        for (int block : {1, 7, 64, 300}) {
            Delay delay;
            delay.SetLength(length);
            std::vector<float> in(block), out(block);
            int written = 0;
            for (int round = 0; round < 5; round++) {
                for (float& value : in) value = float(++written);
                const bool inPlace = round % 2;
                delay.Process(in.data(), inPlace ? in.data() : out.data(), block);
                const float last = inPlace ? in.back() : out.back();
                ASSERT_EQ(last, std::max(0, written - length)) << length << " in blocks of " << block;
            }
        }
}

static std::vector<float> Contents(Delay& delay) {
    std::vector<float> contents(delay.Length());
    delay.Process(contents.data(), contents.data(), delay.Length());
    return contents;
}

TEST(Delay, KeepsItsContentsThroughAChangeOfLength) {
    Delay line;
    line.SetLength(3);
    for (float sample : {9, 0, 2, 4}) line.Write(sample);  // the first has left, so the ring has turned
    Delay longer = line, shorter = line, stretched = line, squeezed = line;
    longer.SetLength(5);
    EXPECT_EQ(Contents(longer), (std::vector<float>{0, 2, 4, 0, 0}));
    shorter.SetLength(2);
    EXPECT_EQ(Contents(shorter), (std::vector<float>{2, 4}));
    EXPECT_TRUE(stretched.Resize(5));
    EXPECT_FALSE(stretched.Resize(5));
    EXPECT_EQ(Contents(stretched), (std::vector<float>{0, 1, 2, 3, 4}));
    squeezed.Resize(2);
    EXPECT_EQ(Contents(squeezed), (std::vector<float>{0, 4}));
}

TEST(MovingSum, HoldsTheLastValues) {
    RMovingSum window;
    window.SetLength(4);
    const float values[] = {1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11};
    window.Add(values, 5);
    EXPECT_DOUBLE_EQ(window.Mean(), 3.5);
    window.Add(values + 5, 6);
    EXPECT_DOUBLE_EQ(window.Mean(), 9.5);
    const float broken[] = {NAN, 2};
    window.Add(broken, 1);
    window.Add(broken + 1, 1);
    EXPECT_DOUBLE_EQ(window.Mean(), 0.5);
}

TEST(BlockGain, GlidesAcrossOneBlock) {
    const struct {
        GainScale scale;
        double from, to;
    } cases[] = {
        {GainScale::Linear, 1, 2}, {GainScale::SquareRoot, 1, 1.4142135}, {GainScale::Decibels, 0, 6.0206}};
    for (const auto& c : cases) {
        std::vector<float> samples(100, 1.0f);
        float* channel = samples.data();
        ApplyGain(ComputeParameterGainRamp(c.scale, c.to, c.from, 100), &channel, &channel, 1, 100);
        for (int i = 0; i < 100; i++) ASSERT_NEAR(samples[i], 1 + i * 0.01, 1e-5);
        // The next block starts where this one led, and adding works alike.
        ApplyGain(ComputeParameterGainRamp(c.scale, c.to, c.to, 100), &channel, &channel, 1, 100, true);
        for (int i = 0; i < 100; i++) ASSERT_NEAR(samples[i], 3 * (1 + i * 0.01), 1e-4);
    }
}

TEST(FixedFilters, WeightingFilterFollowsItsCurve) {
    RFilterCascade filter;
    SetupAGCWeightingFilter(filter, 44100);
    RIIRFilterSet states[2];
    const auto response =
        ImpulseResponse([&](float* buffer, int count) { filter.Process(states, buffer, buffer, count); });
    const double curve[][2] = {{10000, 4.0}, {1501.5, 2.0}, {1000, 0.7}, {100, -1.1}, {38.05, -6.0}};
    for (auto [frequency, db] : curve)
        EXPECT_NEAR(Decibels(std::abs(ResponseAt(response, frequency, 44100))), db, 0.06) << frequency;
}

TEST(FixedFilters, SplitPathsLieAQuarterTurnApart) {
    // At the low rate some sections have no room.
    for (double rate : {44100.0, 8000.0}) {
        RQuadratureSplit split;
        split.SetupAllpassNetwork(rate);
        RIIRFilterSet states[RQuadratureSplit::kSections];
        std::vector<float> first(1 << 15), second(1 << 15);
        first[0] = 1;
        split.RunSplit(states, first.data(), first.data(), second.data(), 1 << 15);
        for (double frequency : {200.0, 1000.0, 3000.0}) {
            const auto a = ResponseAt(first, frequency, rate), b = ResponseAt(second, frequency, rate);
            EXPECT_NEAR(std::abs(a), 1, 1e-3);
            EXPECT_NEAR(std::abs(b), 1, 1e-3);
            if (rate < 44100) continue;
            EXPECT_NEAR(std::abs(std::arg(a / b)), std::numbers::pi / 2, 0.1) << frequency;
        }
    }
}

TEST(SignalWindow, HasTheShapeOfItsKind) {
    const struct {
        RSignalWindow::Kind kind;
        std::vector<float> values;
        double attenuation = 0;
    } cases[] = {
        {RSignalWindow::Rectangular, {1, 1, 1, 1, 1}},
        {RSignalWindow::Hamming, {0.07672f, 0.53836f, 1, 0.53836f, 0.07672f}},
        {RSignalWindow::Hann, {0, 0.5f, 1, 0.5f, 0}},
        {RSignalWindow::Blackman, {0, 0.34f, 1, 0.34f, 0}},
        {RSignalWindow::Cosine, {0, 0.70710678f, 1, 0.70710678f, 0}},
        {RSignalWindow::Lanczos, {0.8414710f, 0.9588511f, 1, 0.9588511f, 0.8414710f}},
        {RSignalWindow::Bartlett, {0, 0.5f, 1, 0.5f, 0}},
        {RSignalWindow::Gauss, {0.0439369f, 0.4578334f, 1, 0.4578334f, 0.0439369f}},
        {RSignalWindow::Kaiser, {1, 1, 1, 1, 1}, 10},
    };
    RSignalWindow window;
    for (const auto& c : cases) {
        window.attenuation = c.attenuation;
        window.Generate(5, c.kind);
        float sum = 0;
        for (int i = 0; i < 5; i++) {
            EXPECT_NEAR(window.values[i], c.values[i], 1e-6) << c.kind << "[" << i << "]";
            sum += c.values[i];
        }
        EXPECT_NEAR(window.sum, sum, 1e-5);
    }
    EXPECT_NEAR(RSignalWindow::I0(1), 1.2660658777495961, 1e-12);
    window.Generate(4, RSignalWindow::Rectangular, true);
    EXPECT_EQ(window.values, (std::vector<float>{0, 0, 1, 1}));
    EXPECT_THROW(window.Generate(4, 9), RException);
}
