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
    void ProcessChannels(const FilterRun& run) override;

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
    void ProcessChannels(const FilterRun& run) override;

protected:
    /// Fills the sections from `first` on with peaks, the first at `frequency` and the others above it: in
    /// octaves, or at multiples. Each has `gainRatio` times the decibels of the one before.
    void SetHarmonicPeaks(int first, double frequency, const FilterSettings& settings, double gainRatio,
                          bool linear);

    RFilterCascade cascade;
    FilterType kind;
    int order;  // sections of the steep filter
};

/// A steep low-pass, high-pass, band-pass or notch, and nothing else. Its sections are so alike that a sweep
/// designs many of them at once.
class Filter_Steep final : public Filter_Multi {
public:
    using Filter_Multi::Filter_Multi;
    void ProcessSweep(const FilterRun& run, std::span<const FilterSettings> points, int interval,
                      FilterSettings& designed) override;
};

}  // namespace RGeneralizedFilter
