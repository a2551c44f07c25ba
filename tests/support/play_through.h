#pragma once
#include <map>
#include <random>
#include <vector>

#include "plugin/audio_plugin.h"

using Signal = std::vector<float>;

inline Signal Noise(int length, unsigned seed = 1) {
    std::minstd_rand random(seed);
    Signal signal(length);
    for (float& sample : signal) sample = std::uniform_real_distribution<float>(-0.5f, 0.5f)(random);
    return signal;
}

/// Noise for both channels of a plug-in. Playing it takes no memory.
class NoisePlayer {
public:
    explicit NoisePlayer(int longestBlock)
        : noise(Noise(longestBlock)), left(longestBlock), right(longestBlock) {}
    NoisePlayer(const NoisePlayer&) = delete;
    void Play(RAudioPlugin& plugin, int count) { plugin.ProcessBlock(inputs, outputs, count, true); }

private:
    Signal noise, left, right;
    const float* inputs[RAudioPlugin::kMaxChannels] = {noise.data(), noise.data()};
    float* outputs[RAudioPlugin::kMaxChannels] = {left.data(), right.data()};
};

/// Passes signals through a plug-in in blocks of the given sizes, over and over. The inputs are numbered as
/// the plug-in wants them; the result has an output for each channel of its main bus.
inline std::vector<Signal> PlayThrough(RAudioPlugin& plugin, const std::map<int, Signal>& inputs, int length,
                                       const std::vector<int>& blocks = {512}, bool inPlace = false) {
    std::vector<Signal> outputs(plugin.channelsPerBus, Signal(length, 99));
    if (inPlace)
        for (const auto& [place, signal] : inputs)
            if (place < plugin.channelsPerBus) outputs[place] = signal;
    for (size_t start = 0, block = 0; start < size_t(length); block++) {
        const int count = std::min<int>(blocks[block % blocks.size()], length - start);
        const float* in[RAudioPlugin::kMaxChannels] = {};
        float* out[RAudioPlugin::kMaxChannels] = {};
        for (const auto& [place, signal] : inputs) in[place] = signal.data() + start;
        for (size_t c = 0; c < outputs.size(); c++) out[c] = outputs[c].data() + start;
        if (inPlace)
            for (size_t c = 0; c < outputs.size(); c++) in[c] = out[c];
        plugin.ProcessBlock(in, out, count, true);
        start += count;
    }
    return outputs;
}
