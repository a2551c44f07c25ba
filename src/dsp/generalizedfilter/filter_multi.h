#pragma once
#include "dsp/generalizedfilter/filter_base.h"

namespace RGeneralizedFilter {

using RAudioFilters::FilterType;

/// One section: the plain low-pass, high-pass, peak and shelves.
class Filter_BiQuad : public FilterBase {
public:
    explicit Filter_BiQuad(FilterType kind) : kind(kind) {}
    void SetParameters(const FilterSettings& settings) override;
    void ProcessSamples(FilterChannelState& channel, const float* input, float* output, int count,
                        bool limited) override;
    void ProcessBuffer(FilterChannelState& channel, const float* input, float* output, int count) override;

private:
    RAudioFilters::Filter section;
    FilterType kind;
};

/// Up to ten sections in a row. This one makes steep filters of one kind; others derive from it and design
/// the sections differently.
class Filter_Multi : public FilterBase {
public:
    explicit Filter_Multi(FilterType kind = FilterType::LowPass, int order = 1) : kind(kind), order(order) {}
    void SetParameters(const FilterSettings& settings) override;
    void ProcessSamples(FilterChannelState& channel, const float* input, float* output, int count,
                        bool limited) override;
    void ProcessBuffer(FilterChannelState& channel, const float* input, float* output, int count) override;

protected:
    /// Fills the sections from `first` on with peaks, the first at `frequency` and the others above it: in
    /// octaves, or at multiples. Each has `gainRatio` times the decibels of the one before.
    void SetHarmonicPeaks(int first, double frequency, const FilterSettings& settings, double gainRatio,
                          bool linear);

    RFilterCascade cascade;
    FilterType kind;
    int order;  // sections of the steep filter
};

}  // namespace RGeneralizedFilter
