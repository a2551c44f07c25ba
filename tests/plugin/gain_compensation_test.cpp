#include "plugin/blocks/gain_compensation.h"

#include <gtest/gtest.h>

#include "test_plugin.h"

namespace {

/// Level of the plug-in's output against its input, after some seconds.
double Settle(double gain, double seconds, double broken = 0) {
    TestPlugin plugin;
    plugin.delay = 2000;
    plugin.gainCompensation = true;
    plugin.gain.value = gain;
    plugin.InitProcessing();
    const int length = static_cast<int>(seconds * 44100);
    Signal input = Noise(length);
    if (broken != 0) plugin.gain.value = broken, PlayThrough(plugin, {{0, input}}, 700);
    plugin.gain.value = gain;
    const Signal out = PlayThrough(plugin, {{0, input}, {1, input}}, length, {300})[0];
    return out.back() / input[length - 1 - 2000];
}

TEST(GainCompensation, MakesTheOutputAsLoudAsTheInput) {
    EXPECT_NEAR(Settle(1, 3), 1, 0.01);
    EXPECT_NEAR(Settle(0.5, 3), 1, 0.01);
    EXPECT_NEAR(Settle(0.5, 1.5), 0.5, 0.01);  // no amplifying while it warms up
    EXPECT_NEAR(Settle(4, 1.5), 1, 0.01);      // turning down is fine
    EXPECT_NEAR(Settle(0.5, 3, NAN), 1, 0.01);
}

TEST(GainCompensation, DrivesAGeneratorToAFixedLevel) {
    // After 1.5 seconds the long window is half full.
    for (const auto& [window, level] : {std::pair{0.4, 0.05}, {3.0, 0.1}}) {
        RAGCProcessor compensation;
        compensation.Prepare(44100, 441, window);
        double squares = 0;
        for (int block = 0; block < 150; block++) {
            Signal loud(441);
            for (int i = 0; i < 441; i++) loud[i] = static_cast<float>(std::sin(i * 2 * M_PI / 44.1));
            float* channels[] = {loud.data()};
            compensation.AssumeInput();
            compensation.Apply(channels, 441, 1);
            squares = 0;
            for (float sample : loud) squares += sample * sample / 441;
        }
        // A tone of 1 kHz is weighted a little.
        EXPECT_NEAR(std::sqrt(squares), std::sqrt(level), 0.05) << window;
    }
}

}  // namespace
