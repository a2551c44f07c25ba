#pragma once
#include "dsp/generalizedfilter/filter_base.h"

namespace RGeneralizedFilter {

/// Where a comb reads its delay line, and how much of that it takes.
struct CombTaps {
    static constexpr int kMost = 12;

    int count;
    int lengthFactor;      // length of the line in periods of 20 Hz
    double ratios[kMost];  // delays in periods of the filter's frequency
    double gains[kMost];
};

/// Adds delayed copies of the signal. The character feeds them back: not at all in the middle, with turned
/// polarity below it.
class Filter_Comb : public FilterBase {
public:
    explicit Filter_Comb(const CombTaps& taps) : taps(taps) {}
    void SetParameters(const FilterSettings& settings) override;
    void UpdateChannel(FilterChannelState& channel) override;
    void ProcessSamples(FilterChannelState& channel, const float* input, float* output, int count,
                        bool limited) override;
    void ProcessBuffer(FilterChannelState& channel, const float* input, float* output, int count) override {
        ProcessSamples(channel, input, output, count, true);
    }

    /// Samples that a line must hold at a sample rate.
    static int LineLength(int lengthFactor, double sampleRate);
    static constexpr int kLongestFactor = 8;

    CombTaps taps;

private:
    template <bool Limited>
    void Run(FilterChannelState& channel, const float* input, float* output, int count) const;

    struct Position {
        int index;  // behind the oldest sample
        double fraction;
    };
    Position positions[CombTaps::kMost];
    int lineLength = 0;
    double feedback = 0, outputGain = 1;
};

}  // namespace RGeneralizedFilter
