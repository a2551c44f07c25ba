#pragma once
#include "dsp/generalizedfilter/filter_base.h"

namespace RGeneralizedFilter {

/// What makes a vowel: the range that its first formant moves through while the frequency goes from 20 Hz to
/// 20 kHz, and how far above it the second one lies.
struct Vowel {
    double lowest, highest, secondFactor;
};

/// Two band-passes side by side. The character moves the second one up and down.
class Filter_Formant : public FilterBase {
public:
    explicit Filter_Formant(const Vowel& vowel);
    void SetParameters(const FilterSettings& settings) override;
    void ProcessSamples(FilterChannelState& channel, const float* input, float* output, int count,
                        bool limited) override;
    void ProcessBuffer(FilterChannelState& channel, const float* input, float* output, int count) override;
    void ProcessChannels(const FilterRun& run) override;

private:
    std::array<RAudioFilters::Filter, 2> formants;
    double lowest, exponent, secondFactor;
};

}  // namespace RGeneralizedFilter
