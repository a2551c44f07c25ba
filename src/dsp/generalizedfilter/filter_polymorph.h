#pragma once
#include "dsp/generalizedfilter/filter_comb.h"
#include "dsp/generalizedfilter/filter_multi.h"

namespace RGeneralizedFilter {

/// A filter made by chance: the character picks one of 32768, and always the same one. The other settings
/// then move it like any filter.
class Filter_Polymorph : public Filter_Multi {
public:
    /// Its whole part picks the filter.
    static double SeedOf(double character) { return character * 32767; }
    void SetParameters(const FilterSettings& settings) override;
};

/// The same behind a comb that is made by chance, too.
class Filter_PolymorphComb : public Filter_Polymorph {
public:
    /// 1, 2 or 4 taps.
    explicit Filter_PolymorphComb(int taps) : comb({taps, 3, {}, {}}) {}
    void SetParameters(const FilterSettings& settings) override;
    void UpdateChannel(FilterChannelState& channel) override { comb.UpdateChannel(channel); }
    void ProcessSamples(FilterChannelState& channel, const float* input, float* output, int count,
                        bool limited) override;
    void ProcessBuffer(FilterChannelState& channel, const float* input, float* output, int count) override {
        ProcessSamples(channel, input, output, count, true);
    }
    void ProcessChannels(const FilterRun& run) override { FilterBase::ProcessChannels(run); }

private:
    Filter_Comb comb;
};

}  // namespace RGeneralizedFilter
