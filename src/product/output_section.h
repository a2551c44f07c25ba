#pragma once
#include "dsp/filters/filter_cascade.h"
#include "dsp/filters/section_design.h"
#include "dsp/levels/saturator.h"
#include "plugin/parameters/parameter_info.h"

/// What ends a filter, and the whole effect: saturation, gain and a clipper. In between, a high-pass of 24 dB
/// an octave takes away what is too low to be heard, such as the offset that saturation leaves.
class ROutputSection {
public:
    struct Records {
        RPluginParameterInfo &saturation, &gain;
        const RPluginParameterInfo& clipping;
    };
    /// The mode is that of the saturator.
    ROutputSection(Records records, int mode) : records(records) { saturator.Setup(mode, 0); }

    /// Starts from silence.
    void SetProcessingFormat(int newChannelCount, double sampleRate);
    void Restart() { memories = {}; }
    /// In place.
    void Process(float* const* channels, int count);

private:
    /// Two neighbouring channels, which pass the high-pass side by side.
    using Pair = RAudioFilters::Pair;
    static constexpr int kSections = 2, kPairs = 4;
    using Memory = std::array<std::array<Pair, 2>, kSections>;

    void RunHighPass(Memory& memory, float* first, float* second, int count) const;

    const Records records;
    int channelCount = 0;
    RSaturator saturator;
    RFilterCascade highPass;
    std::array<Memory, kPairs> memories{};
};
