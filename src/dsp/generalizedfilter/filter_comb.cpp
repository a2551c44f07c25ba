/*
 * Adds delayed copies of a signal to it, read from a delay line that takes in the signal and a
 * share of those copies. `SetParameters` turns the frequency into reading positions for a line of
 * a certain length, `UpdateChannel` gives the channel's line that length, and only then can `Run`
 * filter.
 */
#include "dsp/generalizedfilter/filter_comb.h"

#include <algorithm>
#include <cmath>

namespace RGeneralizedFilter {

/// Room for the samples around a position, so that none of them is the one about to be written.
constexpr int kMargin = 5;

static int LongestDelay(int lengthFactor, double sampleRate) {
    return lengthFactor * int(std::ceil(sampleRate * 0.05));
}

int Filter_Comb::LineLength(int lengthFactor, double sampleRate) {
    return LongestDelay(lengthFactor, sampleRate) / 2 * 2 + kMargin;
}

void Filter_Comb::SetParameters(const FilterSettings& s) {
    lineLength = LineLength(taps.lengthFactor, s.sampleRate);
    const double newest = lineLength - kMargin + kMargin / 2;
    const double lowest = 1 - LongestDelay(taps.lengthFactor, s.sampleRate);
    const double period = s.sampleRate / s.frequency;
    for (int k = 0; k < taps.count; k++) {
        // At 44100 Hz, 1000 Hz and a length factor of 2, the line has 4415 places and `newest` is
        // 4412. A ratio of 1 reads 44.1 samples earlier, at 4367.9: index 4367, fraction 0.9.
        // `lowest` shortens delays that the line can't hold, which keeps the position at 2 or
        // above.
        const double position = newest + std::max(-period * taps.ratios[k], lowest);
        positions[k].index = int(position);
        positions[k].fraction = position - positions[k].index;
    }
    // The taps together never feed back more than they get.
    feedback = (s.character - 0.5) * (1.99 / taps.count);
    // Decibels become a factor, which shrinks with the root of the tap count: two taps at 0 dB
    // give 0.707.
    outputGain = std::pow(10.0, s.gain * 0.05) * (1 / std::sqrt(double(taps.count)));
}

void Filter_Comb::UpdateChannel(FilterChannelState& channel) {
    channel.delay.Resize(lineLength);
}

template <bool Limited>
void Filter_Comb::Run(FilterChannelState& channel, const float* input, float* output, int count) const {
    RAudioFilters::Delay& line = channel.delay;
    for (int i = 0; i < count; i++) {
        double sum = 0;
        for (int k = 0; k < taps.count; k++)
            sum += line.InterpolateCubic(positions[k].index, positions[k].fraction) * taps.gains[k];
        // With one tap and the character at 1, this lets at most 99.5 back into the line besides
        // the input.
        if constexpr (Limited) {
            constexpr double kLimit = 100;
            sum = sum < kLimit ? sum : kLimit;  // this way round for what is no number, too
            sum = sum > -kLimit ? sum : -kLimit;
        }
        const float x = input[i];
        line.Write(float(sum * feedback) + x);
        output[i] = float(sum * outputGain) + x;
    }
}

void Filter_Comb::ProcessSamples(FilterChannelState& channel, const float* input, float* output, int count,
                                 bool limited) {
    limited ? Run<true>(channel, input, output, count) : Run<false>(channel, input, output, count);
}

}  // namespace RGeneralizedFilter
