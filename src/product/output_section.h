#pragma once
#include <vector>

#include "dsp/filter_cascade.h"
#include "dsp/saturator.h"
#include "plugin/parameter_info.h"

/// What ends a filter, and the whole effect: saturation, gain and a clipper. In between, a high-pass of 24 dB
/// an octave takes away what is too low to be heard, such as the offset that saturation leaves.
class ROutputSection {
public:
    struct Records {
        const RPluginParameterInfo& saturation;
        RPluginParameterInfo& gain;
        const RPluginParameterInfo& clipping;
    };
    /// The mode is that of the saturator.
    ROutputSection(Records records, int mode) : records(records) { saturator.Setup(mode, 0); }

    /// Starts from silence.
    void SetProcessingFormat(int channelCount, double sampleRate);
    /// In place.
    void Process(float* const* channels, int count);

private:
    static constexpr int kSections = 2;

    const Records records;
    RSaturator saturator;
    RFilterCascade highPass;
    std::vector<std::array<RIIRFilterSet, kSections>> states;  // of each channel
};
