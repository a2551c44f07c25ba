/*
 * Blends from a kept copy of the sound to the channels. Within a block `Copy` comes first and
 * `Mix` last: `FadeIn` reads the samples left, and `Mix` counts them down.
 */
#include "product/crossfade.h"

#include <algorithm>

#include "dsp/levels/block_gain.h"

void RCrossfade::SetProcessingFormat(int newChannelCount, double sampleRate, int longestBlock) {
    channelCount = newChannelCount;
    // At 48000 Hz this is 480 samples. It is at least 1 because `Mix` divides by it.
    length = std::max(static_cast<int>(sampleRate * 0.01), 1);
    left = 0;
    memory = std::make_unique_for_overwrite<float[]>(channelCount * longestBlock);
    for (int c = 0; c < channelCount; c++) copies[c] = &memory[c * longestBlock];
}

float* const* RCrossfade::Copy(const float* const* channels, int count) {
    for (int c = 0; c < channelCount; c++) std::copy_n(channels[c], count, copies[c]);
    return copies.data();
}

void RCrossfade::FadeIn(float* const* channels, int count) const {
    for (int c = 0; c < channelCount; c++) ::FadeIn(channels[c], count, left, length);
}

void RCrossfade::Mix(float* const* channels, int count) {
    const float step = 1.0f / static_cast<float>(length);
    for (int c = 0; c < channelCount; c++) {
        float* sound = channels[c];
        const float* copy = copies[c];
        for (int i = 0; i < count; i++) {
            // With 100 of 480 samples left, the copy starts at 100 / 480 and is gone from sample
            // 100 on.
            const float share = static_cast<float>(std::max(left - i, 0)) * step;  // of the copy
            sound[i] += (copy[i] - sound[i]) * share;
        }
    }
    left = std::max(left - count, 0);
}
