#pragma once
#include <span>

#include "dsp/generalizedfilter/filter_factory.h"
#include "product/crossfade.h"
#include "product/output_section.h"
#include "product/parameters.h"

/// One of the effect's filters with what belongs to it: drive in front, and an output section behind.
class RFilterSlot {
public:
    using Records = std::span<RPluginParameterInfo, Parameters::kFilterParameters>;

    explicit RFilterSlot(Records records);

    /// Starts from silence.
    void SetProcessingFormat(int newChannelCount, double newSampleRate, int longestBlock);
    /// Forgets the sound and the type so far, and where the parameters were. Allocates nothing.
    void Restart();
    /// Marks the parameters that the type of filter uses. Returns whether that changed any.
    bool UpdateUses();
    /// Filters the channels in place while the slot is on. There is one control signal for all of them, or
    /// one for each.
    void Process(float* const* channels, std::span<float* const> controls, int count);

    RAtomicValue<bool> enabled = false;  // switched by the filter's panel

private:
    /// A filter for the channels: the first object for all of them while they move alike.
    struct Bank {
        int type = -1;
        /// Between blocks, where the last one ended; there they stay while the type fades out.
        RGeneralizedFilter::SweepRange frequency, resonance, gain, character;
        std::array<RGeneralizedFilter::FilterHolder, 8> filters;
        std::array<RGeneralizedFilter::FilterChannelState, 8> states;
    };

    void Distort(float* const* channels, int count);
    void Sweep(float* const* channels, std::span<float* const> controls, int count);
    /// Gives the current bank its type and its ranges for a block.
    void FollowSettings(int count);
    /// A setting and its range jump to their values.
    void SkipGlide(Parameters::OfFilter setting);
    const float* TrimControl(const float* control, int count);
    /// Where a setting moves in this block while the control signal goes from 0 to 1. The range's parameter
    /// follows that of the setting.
    RGeneralizedFilter::SweepRange TakeSweep(Parameters::OfFilter setting, int count);

    const Records records;
    int channelCount = 0;
    double sampleRate = 0;

    bool isOn = false;
    std::array<Bank, 2> banks;  // the second one belongs to the type before
    int current = 0;
    RCrossfade changing;

    std::unique_ptr<float[]> trimmed;
    RSaturator driver;
    ROutputSection output;
};
