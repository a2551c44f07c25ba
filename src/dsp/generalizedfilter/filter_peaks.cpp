/*
 * Builds filters from a row of resonant peaks: each class turns the settings into arguments for
 * SetHarmonicPeaks, after filling the sections below the peaks if it has such.
 */
#include "dsp/generalizedfilter/filter_peaks.h"

#include <algorithm>
#include <cmath>

namespace RGeneralizedFilter {

void Filter_Harmonics::SetParameters(const FilterSettings& s) {
    // A sweep that ends at 0 can miss it by a rounding.
    const double ratio = std::sqrt(std::max(s.character, 0.0));
    // A character of 0.25 gives a ratio of 0.5, so 12 dB is followed by 6 and 3.
    SetHarmonicPeaks(0, s.frequency, s, swapped ? -ratio : ratio, linear);
}

void Filter_Scream::SetParameters(const FilterSettings& s) {
    Filter_Multi::SetParameters(s);
    // Character 0 starts the peaks at half the frequency and keeps their gain; 1 starts them at a
    // quarter with a ratio of 0.7.
    SetHarmonicPeaks(order, s.frequency / (s.character * 2 + 2), s, 1 - s.character * 0.3, linear);
}

void Filter_BandScream::SetParameters(const FilterSettings& s) {
    Filter_Multi::SetParameters(s);
    cascade.sections[order].ComputeBand(FilterType::HighPass, 0, s.frequency * 0.5, s.sampleRate, s.q);
    SetHarmonicPeaks(order + 1, s.frequency / (s.character * 2 + 2), s, 1 - s.character * 0.3, false);
}

}  // namespace RGeneralizedFilter
