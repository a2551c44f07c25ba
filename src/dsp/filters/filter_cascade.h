#pragma once
#include <array>

#include "dsp/filters/iir_filter_set.h"

/// Sections that one signal passes one after the other.
struct RFilterCascade {
    static constexpr int kMostSections = 10;

    std::array<RAudioFilters::Filter, kMostSections> sections;
    int count = 0;

    /// Butterworth filters of 12 dB an octave for each of `order` sections; order 0 gives 6 dB.
    void SetButterworthLowPass(double frequency, double sampleRate, int order);
    void SetButterworthHighPass(double frequency, double sampleRate, int order);
    /// `order` sections of one kind at one frequency, with the Qs of a Butterworth filter. `q` scales the
    /// first one, the sharpest, and leaves a Butterworth filter at 1 / sqrt(2).
    void ComputeSections(RAudioFilters::FilterType kind, double frequency, double sampleRate, int order,
                         double q);

    /// What `ComputeSections` designs section `i` from; `sectionQ` are the Qs of the Butterworth filter.
    template <class Number>
    static Number AlphaOf(int i, const double* sectionQ, Number sine, Number q) {
        // Not the square root of 2 in full precision: it decides how stored sounds sound.
        constexpr double kScale = 1.41421356234619;
        return i == 0 ? sine / (q * kScale * sectionQ[0] * 2) : sine / (sectionQ[i] * 2);
    }

    /// Filters a whole buffer, with one state for each section; `src` and `dst` may be the same. Without
    /// sections nothing is written.
    void Process(RIIRFilterSet* states, const float* src, float* dst, int length) const;

private:
    void SetButterworth(RAudioFilters::FilterType kind, RAudioFilters::FilterType firstOrder,
                        double frequency, double sampleRate, int order);
};

/// Q of each section of a Butterworth filter with `sections` sections (1 to 10), the sharpest first.
const double* ButterworthSectionQ(int sections);
