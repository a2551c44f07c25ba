// What four running modulators cost in the whole plug-in, for each length of the blocks that they cut.
#include <cmath>
#include <cstdio>
#include <vector>

#include "bench.h"
#include "effect/plugin_shell.h"
#include "product/effect_factory.h"

namespace {

constexpr int kBlock = 256;

/// Microseconds for one block of a stereo instance.
double Measure(RLFOMode mode, int running, int modulationBlock) {
    const auto plugin = RSundrelAudioEffectPlugin::Create(&BrivokelAudioEffectPluginInterface);
    plugin->SetHostSampleRate(48000);
    plugin->maxLFOBlockSize = modulationBlock;
    for (RLFO& modulator : plugin->modulation.modulators) {
        modulator.settings.mode = mode;
        modulator.targets.StartLearning(true);
        // One target for each modulator, picked by its index, so the four work on different
        // parameters of the first filter.
        const char* const moved[] = {"Frequency", "Resonance", "Character", "Gain"};
        const int index = plugin->FindParameterByNameExact(RString("Filter 1 - ") + moved[modulator.index]);
        // Two different values are learned, 0.3 and 0.6, so that the target has a range to move
        // over.
        for (double end : {0.3, 0.6}) modulator.targets.LearnParameterChange(index, end);
        modulator.targets.StopLearning();
        if (modulator.index < running) modulator.SetEnabled(true);
    }
    plugin->InitProcessing();

    std::vector<float> input(kBlock), left(kBlock), right(kBlock);
    // A sine of 0.1 radians a sample: a period of about 63 samples, or 764 Hz at 48 kHz.
    for (int i = 0; i < kBlock; i++) input[i] = static_cast<float>(0.1 * std::sin(i * 0.1));
    const float* inputs[RAudioPlugin::kMaxChannels] = {input.data(), input.data()};
    float* outputs[RAudioPlugin::kMaxChannels] = {left.data(), right.data()};
    return Microseconds([&] { plugin->ProcessBlock(inputs, outputs, kBlock, true); });
}

void Modulators() {
    constexpr int kSizes[] = {8, 16, 32, 64, 128, 256};
    std::printf("us for a block of %d samples\n%-22s", kBlock, "modulation block");
    for (int size : kSizes) std::printf("%8d", size);
    std::printf("\n%-22s", "none runs");
    for (int size : kSizes) std::printf("%8.2f", Measure(RLFOMode::Normal, 0, size));
    constexpr const char* kModes[] = {"four oscillators", "four level followers", "four envelopes",
                                      "four random curves", "four pitch followers"};
    // The mode number is cast to RLFOMode, so the names in kModes must stay in the order of its
    // values.
    for (int mode = 0; mode < 5; mode++) {
        std::printf("\n%-22s", kModes[mode]);
        for (int size : kSizes) std::printf("%8.2f", Measure(static_cast<RLFOMode>(mode), 4, size));
    }
    std::printf("\n");
}

const Topic modulators{"modulators", &Modulators};

}  // namespace
