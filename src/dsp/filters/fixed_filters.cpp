/*
 * Sets up filters from built-in frequencies, gains and Qs, so that only the sample rate varies.
 * Two functions design weightings for level measurement; RQuadratureSplit designs two all-pass
 * paths and runs one source through both. A setup rewrites count, so it can be repeated when the
 * rate changes.
 */
#include "dsp/filters/fixed_filters.h"

#include <cmath>

using RAudioFilters::Filter;
using RAudioFilters::FilterType;

/// A band that the sample rate cannot carry changes nothing.
static void ComputeOrPass(Filter& section, FilterType kind, double gain, double frequency, double sampleRate,
                          double q) {
    // ComputeBand alone would pull the frequency below half the rate and still shape the top of
    // the spectrum. At a rate of 8000 Hz the follower's high shelf, at about 6397 Hz, becomes a
    // pass-through and keeps its place in the chain.
    if (frequency <= sampleRate / 2)
        section.ComputeBand(kind, gain, frequency, sampleRate, q);
    else
        section.SetPassThrough();
}

void SetupAGCWeightingFilter(RFilterCascade& filter, double sampleRate) {
    filter.count = 2;
    filter.sections[0].ComputeBand(FilterType::HighShelf, 4, 1501.5, sampleRate, 0.7072);
    filter.sections[1].ComputeBand(FilterType::HighPass, 0, 38.05, sampleRate, 0.5);
    // Has to follow the design, which would overwrite it; it adds about 0.04 dB.
    filter.sections[1].ScaleInput(std::pow(10.0, 0.00216));
}

void SetupFollowerPrefilter(RFilterCascade& filter, double sampleRate) {
    static constexpr struct {
        FilterType kind;
        double logFrequency, q, gain;
    } kBands[] = {
        {FilterType::HighPass, 1.973123, 0.273167, 0},
        {FilterType::LowShelf, 1.347759, 0.457839, -17.494531},
        {FilterType::Peak, 3.137128, 2.248291, -3.0},
        {FilterType::HighShelf, 3.805944, 0.41, 13.152},
    };
    filter.count = 0;
    for (const auto& band : kBands)
        ComputeOrPass(filter.sections[filter.count++], band.kind, band.gain,
                      std::pow(10.0, band.logFrequency), sampleRate, band.q);
}

void RQuadratureSplit::SetupAllpassNetwork(double sampleRate) {
    static constexpr struct {
        double frequency, q;
    } kSections[] = {
        {11629.519168, 0.089854}, {14284.124297, 0.186869}, {13678.52373, 0.282245}, {16529.744963, 0.106929},
        {10391.091572, 0.365443}, {15265.468762, 0.432385}, {72.411621, 0.289566},   {222.787805, 0.342432},
    };
    for (RFilterCascade& path : paths) path.count = 0;
    for (size_t i = 0; i < std::size(kSections); i++) {
        // Even entries go to the first path and odd ones to the second, four each.
        RFilterCascade& path = paths[i % 2];
        ComputeOrPass(path.sections[path.count++], FilterType::AllPass, 0, kSections[i].frequency, sampleRate,
                      kSections[i].q);
    }
}

void RQuadratureSplit::RunSplit(RIIRFilterSet* states, const float* source, float* first, float* second,
                                int count) const {
    // The second path runs first because the buffer called first may be the source, which the
    // other call then overwrites.
    paths[1].Process(states + kSections / 2, source, second, count);
    paths[0].Process(states, source, first, count);
}
