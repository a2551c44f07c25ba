/*
 * Compares the sound of the whole plug-in with calculated values. The first test turns an impulse
 * response into decibels at a few frequencies and sets it against analogue filter models plus the
 * high-passes. The second sends an alternating signal through the other stages and compares its
 * final level with a formula for each. Both renew the plug-in per case and use Start, so no glide
 * or earlier sound enters the measurement.
 */
#include "../dsp/response.h"
#include "product_fixture.h"

using RAudioFilters::FilterType;

namespace {

using Sound = ProductTest;

/// Each filter and the output end with this.
double HighPassDecibels(double frequency, double sampleRate) {
    // A fourth-order slope: -3 dB where the warped ratio is 1, and about -24 dB where it is 0.5.
    return -10 * std::log10(1 + std::pow(Warped(frequency, 20, sampleRate), -8));
}

/// What a value of the resonance parameter means.
double ResonanceQ(double value) {
    // Runs from 0.05 to 100. The value 0.4 gives 0.05 + 99.95 * 0.0256, about 2.6.
    return 0.05 + 99.95 * std::pow(value, 4);
}

TEST_F(Sound, FiltersAnswerAsTheirTheory) {
    struct Section {
        FilterType kind;
        double frequency, q, gain = 0;
    };
    // Belongs to the resonance as delivered, which most cases leave alone.
    const double q = ResonanceQ(0.4);
    const struct {
        const char* name;
        Settings settings;
        std::vector<Section> sections;
        // Counts the filters that are on, since each brings a high-pass of its own.
        int filters = 1;
    } cases[] = {
        {"as delivered", {}, {{FilterType::LowPass, 800, q}}},
        {"peak",
         {{"Filter 1 - Type", "Peak"}, {"Filter 1 - Gain", "12"}, {"Filter 1 - Frequency", "2000"}},
         {{FilterType::Peak, 2000, q, 12}}},
        {"both",
         {{"Filter 2 - Filter 2", "On"},
          {"Filter 2 - Type", "HP 12"},
          {"Filter 2 - Frequency", "150"},
          {"Filter 2 - Resonance", "30%"}},
         {{FilterType::LowPass, 800, q}, {FilterType::HighPass, 150, ResonanceQ(0.3)}},
         2},
        {"none", {{"Filter 1 - Filter 1", "Off"}, {"Filter 2 - Filter 2", "Off"}}, {}, 0},
    };
    for (const auto& test : cases) {
        Renew();
        Start(test.settings);
        Signal impulse(1 << 15);
        // Kept quiet, then scaled by 100 below to the response to an impulse of 1.
        impulse[0] = 0.01f;
        Signal response = Play(impulse)[1];
        for (float& value : response) value *= 100;
        for (double frequency : {15.0, 40.0, 150.0, 800.0, 2000.0, 9000.0}) {
            // One high-pass for each running filter and one for the output, so even with both
            // filters off one remains.
            double expected = HighPassDecibels(frequency, kRate) * (test.filters + 1);
            for (const Section& section : test.sections) {
                const std::complex<double> s(0, Warped(frequency, section.frequency, kRate));
                expected += Decibels(std::abs(AnalogueModel(section.kind, s, section.q, section.gain)));
            }
            EXPECT_NEAR(Decibels(std::abs(ResponseAt(response, frequency, kRate))), expected, 0.1)
                << test.name << " at " << frequency << " Hz";
        }
    }
}

/// The stages around the filters, heard by the fastest signal there is: one that changes its sign with every
/// sample. It passes all high-passes as it is.
TEST_F(Sound, EveryStageDoesItsPart) {
    const double pi = std::numbers::pi;
    // Bends 0.5 to 1.625 / 1.75, about 0.93. Half saturation is the mean of that and the input,
    // about 0.71.
    const auto bend = [](double x) { return x * (x * x + 3) / (3 * x * x + 1); };
    // Gains in the cases are decibels: 20 turns 0.1 into 1, and half dry is (0.1 + 1) / 2 = 0.55.
    // In the filter clip case 0.1 grows to 10, is clipped to 1 and then lowered to 0.1, which
    // shows that the clip comes before the last gain.
    const struct {
        const char* name;
        double input;
        Settings settings;
        double expected;
    } cases[] = {
        {"nothing", 0.5, {}, 0.5},
        {"saturation", 0.5, {{"Saturation", "100%"}}, bend(0.5)},
        {"half saturation", 0.5, {{"Saturation", "50%"}}, (bend(0.5) + 0.5) / 2},
        {"gain", 0.1, {{"Gain", "20"}}, 1},
        {"clipping", 0.1, {{"Gain", "24"}, {"Clipping", "On"}}, 1},
        {"dry", 0.1, {{"Gain", "20"}, {"Dry/wet", "0%"}}, 0.1},
        {"half dry", 0.1, {{"Gain", "20"}, {"Dry/wet", "50%"}}, 0.55},
        {"filter saturation", 0.1, {{"Filter 1 - Saturation", "100%"}}, std::tanh(0.2 * pi)},
        {"filter gain", 0.1, {{"Filter 1 - Output gain", "-20"}, {"Gain", "6"}}, 0.01 * std::pow(10, 0.3)},
        {"filter clip",
         0.1,
         {{"Filter 1 - Output gain", "40"}, {"Filter 1 - Clip", "On"}, {"Gain", "-20"}},
         0.1},
        {"odd drive", 0.05, {{"Filter 1 - Drive", "100%"}, {"Filter 1 - Drive mode", "100%"}}, std::tanh(pi)},
        // What is bent upwards meets the clipper; the other half of the wave does not.
        {"even drive",
         0.05,
         {{"Filter 1 - Drive", "100%"}},
         (1 + std::tanh(pi) - 3 * std::pow(std::tanh(pi) - 0.5, 2)) / 2},
        {"filter off", 0.05, {{"Filter 1 - Drive", "100%"}, {"Filter 1 - Filter 1", "Off"}}, 0.05},
    };
    for (const auto& test : cases) {
        Renew();
        Start({{"Filter 1 - Type", "Peak"}});  // without gain it changes nothing
        // Adds to the neutral peak filter rather than replacing it, unless the case sets the type
        // itself.
        Start(test.settings);
        Signal signal(48000);
        for (size_t i = 0; i < signal.size(); i++)
            signal[i] = static_cast<float>(i % 2 ? -test.input : test.input);
        const Signal output = Play(signal)[0];
        // The length is even, so the last sample but one is a positive one and the last a negative
        // one. Half their difference is the amplitude without any constant offset, and by then the
        // start has settled.
        EXPECT_NEAR((output[output.size() - 2] - output.back()) / 2, test.expected, test.expected * 1e-3)
            << test.name;
    }
}

}  // namespace
