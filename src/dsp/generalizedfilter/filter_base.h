#pragma once
#include <array>
#include <span>

#include "dsp/filters/delay_line.h"
#include "dsp/filters/filter_cascade.h"

namespace RGeneralizedFilter {

/// What a filter is designed from.
struct FilterSettings {
    double frequency = 1000;  // Hz
    double sampleRate = 44100;
    double q = 1;
    double gain = 0;       // dB
    double character = 0;  // 0 to 1; its meaning depends on the type

    bool operator==(const FilterSettings&) const = default;
};

/// What one section remembers of one signal.
template <class Number>
struct Memory {
    Number s1, s2;  // transposed direct form II
};
using SectionMemory = Memory<double>;

/// The sound that waits in one channel of one filter slot. It outlives the filter: unless its owner resets
/// it, a new type goes on from what the old one left.
struct FilterChannelState {
    static constexpr int kSections = RFilterCascade::kMostSections;

    std::array<SectionMemory, kSections> sections{};
    std::array<RIIRFilterSet, kSections> engines;  // for filtering whole buffers
    RAudioFilters::Delay delay;
    uint32_t counter = 0;    // samples; coefficients are updated when the interval divides it
    uint32_t updatedBy = 0;  // number of the filter that last prepared this channel

    /// Silence. `ProcessSamples` then allocates nothing, whatever the type.
    void Reset(double sampleRate);
};

/// Some samples of all channels that one filter serves.
struct FilterRun {
    std::span<FilterChannelState> channels;
    const float* const* input;
    float* const* output;  // may be the input
    int start, end;
};

/// A filter holds its design only. Whatever carries sound lives in the channel's state, so that one filter
/// can serve several channels.
class FilterBase {
public:
    static constexpr int kMostPoints = 32;  // of one `ProcessSweep`

    virtual ~FilterBase() = default;

    /// Designs the coefficients; comes before everything else. The result depends on the settings alone.
    virtual void SetParameters(const FilterSettings& settings) = 0;
    /// Fits a channel to the new design.
    virtual void UpdateChannel(FilterChannelState& /*channel*/) {}

    /// `input` and `output` may be the same buffer. `limited` limits what goes back into the filter; sweeps
    /// count on that.
    virtual void ProcessSamples(FilterChannelState& channel, const float* input, float* output, int count,
                                bool limited) = 0;
    /// For long buffers with one design throughout. It has a memory of its own.
    virtual void ProcessBuffer(FilterChannelState& channel, const float* input, float* output, int count) = 0;

    // Some filters know a faster way to do these, with the very same result.
    /// `ProcessSamples`, limited, for every channel.
    virtual void ProcessChannels(const FilterRun& run);
    /// Takes the next of the settings every `interval` samples. `designed` is what the filter last got.
    virtual void ProcessSweep(const FilterRun& run, std::span<const FilterSettings> points, int interval,
                              FilterSettings& designed);
};

/// Where a setting moves while the control signal goes from 0 to 1. Both ends can move through the block.
struct SweepRange {
    double from = 0, fromStep = 0;  // the step is added after every sample
    double to = 0, toStep = 0;

    double Middle() const { return (from + to) * 0.5; }
    bool IsMoving() const { return fromStep != 0 || toStep != 0; }
};

class FilterHolder;

/// One block of one filter slot, for one channel or several that move alike.
struct FilterBlockJob {
    const float* const* input = nullptr;
    float* const* output = nullptr;  // may be the input
    int length = 0;
    int channels = 1;
    double sampleRate = 44100;
    FilterChannelState* channelStates = nullptr;  // one for each channel
    FilterHolder* filter = nullptr;
    int type = 0;
    int interval = 1;  // samples between two updates of the coefficients

    const float* control = nullptr;  // 0 to 1 for each sample
    SweepRange frequency;            // log10 of Hz
    SweepRange resonance;            // 0 to 1, which gives a Q between these two
    double qMin = 0.05, qMax = 100;
    SweepRange gain;  // dB
    SweepRange character;
};

}  // namespace RGeneralizedFilter
