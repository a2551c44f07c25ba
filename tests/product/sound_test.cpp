#include "../dsp/response.h"
#include "product_fixture.h"

using RAudioFilters::FilterType;

namespace {

using Sound = ProductTest;

/// Each filter and the output end with this.
double HighPassDecibels(double frequency, double sampleRate) {
    return -10 * std::log10(1 + std::pow(Warped(frequency, 20, sampleRate), -8));
}

/// What a value of the resonance parameter means.
double ResonanceQ(double value) {
    return 0.05 + 99.95 * std::pow(value, 4);
}

TEST_F(Sound, FiltersAnswerAsTheirTheory) {
    struct Section {
        FilterType kind;
        double frequency, q, gain = 0;
    };
    const double q = ResonanceQ(0.4);
    const struct {
        const char* name;
        Settings settings;
        std::vector<Section> sections;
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
        plugin = CreateBrivokelPlugin();
        plugin->SetHostSampleRate(kRate);
        Start(test.settings);
        Signal impulse(1 << 15);
        impulse[0] = 0.01f;
        Signal response = Play(impulse)[1];
        for (float& value : response) value *= 100;
        for (double frequency : {15.0, 40.0, 150.0, 800.0, 2000.0, 9000.0}) {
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

}  // namespace
