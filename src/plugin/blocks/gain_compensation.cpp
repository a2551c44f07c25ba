/*
 * Weights input and output with the same filter, averages their squares over a moving window, and
 * takes the root of the ratio as gain. Prepare comes first because it sizes the buffers. In each
 * block the input's level must be set before Apply measures the output and uses both.
 */
#include "plugin/blocks/gain_compensation.h"

#include <algorithm>
#include <cmath>

#include "dsp/filters/fixed_filters.h"
#include "dsp/levels/block_gain.h"
#include "plugin/blocks/clean_copy.h"

namespace {
constexpr double kWarmUpSeconds = 2;
constexpr double kSilence = 1e-10;
}  // namespace

void RAGCProcessor::Prepare(double sampleRate, int longest, double window) {
    SetupAGCWeightingFilter(weighting, sampleRate);
    for (Side* side : {&input, &output}) {
        side->window.SetLength(static_cast<int>(sampleRate * window));
        for (auto& channel : side->states)
            for (RIIRFilterSet& section : channel) section.Prepare();
    }
    weighted.resize(longest);
    squares.resize(longest);
    inputMean = previousGain = 0;
    warmUp = static_cast<int>(sampleRate * kWarmUpSeconds);
}

void RAGCProcessor::Measure(Side& side, const float* const* signals, int count, int channels) {
    std::fill_n(squares.begin(), count, 0.0f);
    for (int c = 0; c < channels; c++) {
        CopyClean(weighted.data(), signals[c], count);
        weighting.Process(side.states[c].data(), weighted.data(), weighted.data(), count);
        for (int i = 0; i < count; i++) squares[i] += weighted[i] * weighted[i];
    }
    // Averaging over the channels lets a mono input be compared with a stereo output. At least one
    // channel is required.
    const float share = 1.0f / static_cast<float>(channels);
    for (int i = 0; i < count; i++) squares[i] *= share;
    side.window.Add(squares.data(), count);
}

void RAGCProcessor::Measure(const float* const* inputs, int count, int channels) {
    Measure(input, inputs, count, channels);
    inputMean = input.window.Mean();
}

void RAGCProcessor::Apply(float* const* outputs, int count, int channels) {
    Measure(output, outputs, count, channels);
    const double outputMean = output.window.Mean();
    // Means of 0.04 and 0.01 give a gain of 2. A nearly silent output keeps gain 1 instead of
    // dividing by almost nothing.
    double gain = outputMean < kSilence ? 1 : std::clamp(std::sqrt(inputMean / outputMean), 0.01, 100.0);
    if (warmUp > 0) {
        gain = std::min(gain, 1.0);
        warmUp -= count;
    }
    // Starts where the last block ended; after Prepare that is 0, so the sound fades in.
    const double step = (gain - previousGain) / count;
    for (int c = 0; c < channels; c++)
        RampGainCopy(outputs[c], outputs[c], count, static_cast<float>(previousGain),
                     static_cast<float>(step));
    previousGain = gain;
}
