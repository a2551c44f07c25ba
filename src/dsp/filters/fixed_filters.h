#pragma once
#include "dsp/filters/filter_cascade.h"

// Filters whose design is fixed but for the sample rate.

/// Weights a signal by how loud it is heard, for measuring: two sections.
void SetupAGCWeightingFilter(RFilterCascade& filter, double sampleRate);

/// Weights a signal by how the ear takes part in following its level: four sections.
void SetupFollowerPrefilter(RFilterCascade& filter, double sampleRate);

/// Splits a signal into two that are a quarter of a turn apart at most frequencies, each through four
/// all-pass sections.
class RQuadratureSplit {
public:
    static constexpr int kSections = 8;

    void SetupAllpassNetwork(double sampleRate);
    /// `states` holds one for each section. `second` must not be the source.
    void RunSplit(RIIRFilterSet* states, const float* source, float* first, float* second, int count) const;

private:
    std::array<RFilterCascade, 2> paths;
};
