#pragma once
#include "core/atomic_value.h"
#include "dsp/equalizer/equalizer.h"
#include "dsp/filters/fixed_filters.h"

/// What a level follower listens to: the stages that a signal passes before its level is measured.
class RFollowerFilters {
public:
    /// The memory of one channel.
    struct ChannelState {
        RIIRFilterSet lowPass, highPass;
        REqualizerProcessor::ChannelState equalizer;
        std::array<RIIRFilterSet, 4> prefilter;
        std::array<RIIRFilterSet, RQuadratureSplit::kSections> split;

        /// Silence. Processing allocates nothing afterwards.
        void Reset();
    };

    // Settings. Those of the band count from the next `UpdateBands` on.
    RAtomicValue<bool> bandEnabled = false;
    RAtomicValue<double> lowestFrequency = 20.0, highestFrequency = 20000.0;  // here the filters are off
    RAtomicValue<double> lowPassQ = 0.707, highPassQ = 0.5;
    bool psychoAcousticPrefiltering = false;
    bool threePhaseFiltering = false;
    bool equalizerEnabled = false;
    REqualizerProcessor equalizer;

    void SetSampleRate(double rate);
    void UpdateBands();
    /// Whether any stage changes the signal.
    bool IsActive() const;
    /// In place or not.
    void FilterChannel(ChannelState& state, const float* input, float* output, int count);
    void ReadWriteXML(const RXmlContext& xml);

private:
    void RectifyPhases(ChannelState& state, const float* input, float* output, int count);

    double sampleRate = 44100;
    RFilterCascade prefilter;
    RAudioFilters::Filter lowPass, highPass;
    bool lowPassActive = false, highPassActive = false;
    RQuadratureSplit split;
};
