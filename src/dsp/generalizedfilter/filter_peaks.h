#pragma once
#include "dsp/generalizedfilter/filter_multi.h"

// Filters that are made of resonant peaks, alone or behind a steep filter.

namespace RGeneralizedFilter {

/// Ten peaks above each other, in octaves or at multiples of the frequency. The character says how far they
/// reach up; swapped ones boost and cut in turn.
class Filter_Harmonics : public Filter_Multi {
public:
    Filter_Harmonics(bool linear, bool swapped) : linear(linear), swapped(swapped) {}
    void SetParameters(const FilterSettings& settings) override;

private:
    bool linear, swapped;
};

/// A steep low-pass or high-pass with peaks that start below its frequency. The character moves them down and
/// lets them fade sooner.
class Filter_Scream : public Filter_Multi {
public:
    Filter_Scream(FilterType kind, int order, bool linear) : Filter_Multi(kind, order), linear(linear) {}
    void SetParameters(const FilterSettings& settings) override;

private:
    bool linear;
};

/// The same behind a band: a steep low-pass and one high-pass section an octave below it.
class Filter_BandScream : public Filter_Multi {
public:
    explicit Filter_BandScream(int order) : Filter_Multi(FilterType::LowPass, order) {}
    void SetParameters(const FilterSettings& settings) override;
};

}  // namespace RGeneralizedFilter
