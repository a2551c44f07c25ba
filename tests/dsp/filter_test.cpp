/*
 * Sends impulses through single filter sections and through cascades and compares the measured
 * responses with formulas for analogue filters, at frequencies that Warped has brought to the
 * analogue scale. Coefficients sit in the Filter or the cascade, the memory of the signal in one
 * RIIRFilterSet per section. A test takes new states for an independent measurement and keeps them
 * to hear a change of settings.
 */
#include <gtest/gtest.h>

#include "dsp/filters/filter_cascade.h"
#include "response.h"

using RAudioFilters::Filter;
using RAudioFilters::FilterType;

constexpr double kRate = 48000;

static std::vector<float> ResponseOf(const Filter& section) {
    RIIRFilterSet state;
    return ImpulseResponse([&](float* buffer, int count) { state.Process(section, buffer, buffer, count); });
}

TEST(Biquad, HasTheResponseOfItsAnalogueModel) {
    constexpr double kCorner = 1500, kQ = 2.5, kGain = 9;
    for (FilterType kind :
         {FilterType::Peak, FilterType::LowShelf, FilterType::HighShelf, FilterType::LowPass,
          FilterType::HighPass, FilterType::BandPass, FilterType::Notch, FilterType::AllPass}) {
        Filter section;
        section.ComputeBand(kind, kGain, kCorner, kRate, kQ);
        const auto response = ResponseOf(section);
        for (double frequency : {50.0, 900.0, 1500.0, 1700.0, 6000.0, 23000.0}) {
            const std::complex<double> s(0, Warped(frequency, kCorner, kRate));
            const auto expected = AnalogueModel(kind, s, kQ, kGain);
            // Complex values are compared, so the phase counts too. An all-pass has a gain of 1 at
            // any frequency and could not be told from no filter by its size.
            EXPECT_LT(std::abs(ResponseAt(response, frequency, kRate) - expected), 1e-5)
                << "kind " << int(kind) << " at " << frequency;
        }
    }
}

TEST(Biquad, FirstOrderKindsFallBySixDecibelsAnOctave) {
    // Kind, frequency an octave further out in the stop band, and the gain between the two.
    struct {
        // The corner is at 100 Hz, and the stop frequencies lie three octaves or more away, where
        // the slope has nearly settled: about -18.1 dB at 800 Hz and -24.1 at 1600.
        FilterType kind;
        double pass, stop, far;
    } const cases[] = {{FilterType::LowPass6, 1, 800, 1600}, {FilterType::HighPass6, 20000, 12, 6}};
    for (const auto& c : cases) {
        Filter section;
        section.ComputeBand(c.kind, 0, 100, kRate, 1);
        const auto response = ResponseOf(section);
        auto db = [&](double frequency) {
            return Decibels(std::abs(ResponseAt(response, frequency, kRate)));
        };
        EXPECT_NEAR(db(c.pass), 0, 0.01);
        EXPECT_NEAR(db(100), -3, 0.1);
        EXPECT_NEAR(db(c.stop) - db(c.far), 6, 0.1);
    }
    Filter allPass;
    allPass.ComputeBand(FilterType::AllPass6, 0, 100, kRate, 1);
    EXPECT_NEAR(std::abs(ResponseAt(ResponseOf(allPass), 100, kRate)), 1, 1e-5);
}

TEST(Biquad, IsStableAtEveryFrequencyAndRate) {
    // At the three lower rates 20000 Hz lies above half the rate. The kinds are counted up as
    // numbers, so a kind placed after AllPass6 would not be covered.
    for (double rate : {8000.0, 22050.0, 32000.0, 768000.0})
        for (int kind = 0; kind <= int(FilterType::AllPass6); kind++)
            for (double frequency : {20.0, 20000.0}) {
                Filter section;
                section.ComputeBand(FilterType(kind), 24, frequency, rate, 0.7);
                const auto response = ResponseOf(section);
                EXPECT_TRUE(AllFinite(response)) << kind << " " << frequency << " at " << rate;
                // A stable filter has rung out by the last sample.
                EXPECT_LT(std::abs(response.back()), 1e-3) << kind << " " << frequency << " at " << rate;
            }
}

TEST(FilterCascade, IsAButterworthFilterOfEveryOrder) {
    for (int order = 1; order <= 10; order++) {
        RFilterCascade cascade;
        for (bool low : {true, false}) {
            (low ? cascade.SetButterworthLowPass(1000, kRate, order)
                 : cascade.SetButterworthHighPass(1000, kRate, order));
            RIIRFilterSet states[RFilterCascade::kMostSections];
            const auto response = ImpulseResponse(
                [&](float* buffer, int count) { cascade.Process(states, buffer, buffer, count); });
            for (double frequency : {700.0, 1000.0, 1300.0}) {
                const double ratio = Warped(frequency, 1000, kRate);
                // The order counts sections of two poles, hence the exponent of 4 * order. At the
                // corner the ratio is 1 and the power one half, whatever the order.
                const double power = 1 / (1 + std::pow(low ? ratio : 1 / ratio, 4 * order));
                EXPECT_NEAR(std::norm(ResponseAt(response, frequency, kRate)), power, 1e-4)
                    << order << " at " << frequency;
            }
        }
    }
}

TEST(FilterCascade, MovesWithoutAClick) {
    RFilterCascade cascade;
    RIIRFilterSet states[4];
    std::vector<float> buffer(4800, 1.0f);
    cascade.SetButterworthLowPass(500, kRate, 4);
    cascade.Process(states, buffer.data(), buffer.data(), 4800);
    EXPECT_NEAR(buffer.back(), 1, 1e-4);

    // A steady signal stays steady while the corner moves.
    cascade.SetButterworthLowPass(550, kRate, 4);
    // The states are kept over the change of the corner. A filter that started anew would rise
    // from 0 and fail the check below.
    std::fill(buffer.begin(), buffer.end(), 1.0f);
    cascade.Process(states, buffer.data(), buffer.data(), 4800);
    for (float value : buffer) ASSERT_NEAR(value, 1, 0.1);

    // Prepare must leave nothing of the old signal, so a single 0 that goes in has to come out as
    // 0.
    for (RIIRFilterSet& state : states) state.Prepare();
    buffer[0] = 0;
    cascade.Process(states, buffer.data(), buffer.data(), 1);
    EXPECT_NEAR(buffer[0], 0, 1e-12);
}
