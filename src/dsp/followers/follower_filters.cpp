/*
 * Passes a signal through optional stages before its level is measured. SetSampleRate redesigns
 * the filters, UpdateBands decides whether the two band filters take part, and FilterChannel runs
 * the active stages one after the other. The designs are shared by the channels, while a
 * ChannelState holds the memory of one.
 */
#include "dsp/followers/follower_filters.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "numeric/vector/vector.h"

using RAudioFilters::FilterType;

void RFollowerFilters::ChannelState::Reset() {
    // Stages that are switched off are prepared too, so that switching one on later allocates
    // nothing.
    lowPass.Prepare();
    highPass.Prepare();
    equalizer.Prepare();
    for (RIIRFilterSet& section : prefilter) section.Prepare();
    for (RIIRFilterSet& section : split) section.Prepare();
}

void RFollowerFilters::SetSampleRate(double rate) {
    sampleRate = rate;
    SetupFollowerPrefilter(prefilter, rate);
    split.SetupAllpassNetwork(rate);
    equalizer.sampleRate = rate;
    equalizer.Update();
    UpdateBands();
}

// Corners within 1 Hz of 20 and 20000 switch their filter off. At a sample rate of 22050 the
// low-pass also drops out at 15000 Hz, which is above 11025.
void RFollowerFilters::UpdateBands() {
    // A corner that the sample rate cannot carry cuts nothing off.
    lowPassActive =
        bandEnabled && std::abs(highestFrequency - 20000) >= 1 && highestFrequency < sampleRate / 2;
    highPassActive = bandEnabled && std::abs(lowestFrequency - 20) >= 1;
    if (lowPassActive) lowPass.ComputeBand(FilterType::LowPass, 0, highestFrequency, sampleRate, lowPassQ);
    if (highPassActive) highPass.ComputeBand(FilterType::HighPass, 0, lowestFrequency, sampleRate, highPassQ);
}

bool RFollowerFilters::IsActive() const {
    return lowPassActive || highPassActive || psychoAcousticPrefiltering || threePhaseFiltering ||
           equalizerEnabled;
}

void RFollowerFilters::FilterChannel(ChannelState& state, const float* input, float* output, int count) {
    const float* source = input;
    // The first active stage reads the input; the later ones work in place on the output.
    auto pass = [&](bool active, auto stage) {
        if (!active) return;
        stage();
        source = output;
    };
    pass(psychoAcousticPrefiltering,
         [&] { prefilter.Process(state.prefilter.data(), source, output, count); });
    pass(lowPassActive, [&] { state.lowPass.Process(lowPass, source, output, count); });
    pass(highPassActive, [&] { state.highPass.Process(highPass, source, output, count); });
    pass(equalizerEnabled, [&] { equalizer.FilterChannelInto(state.equalizer, source, output, count); });
    pass(threePhaseFiltering, [&] { RectifyPhases(state, source, output, count); });
    if (source != output) VecCopy_F32(source, output, count);
}

/// The sum of a signal's absolute values in four phases hardly swings with the signal itself.
void RFollowerFilters::RectifyPhases(ChannelState& state, const float* input, float* output, int count) {
    constexpr int kRun = 256;
    constexpr float kDiagonal = float(std::numbers::sqrt2 / 2);
    float a[kRun], b[kRun];
    for (int done = 0; done < count; done += kRun) {
        // The two phases of a run go to the stack, and its output is written only after its input
        // was read, so both may be one buffer.
        const int run = std::min(count - done, kRun);
        split.RunSplit(state.split.data(), input + done, a, b, run);
        for (int i = 0; i < run; i++) {
            // For a sine of amplitude 1, a and b are the cosine and sine of one angle. The four
            // terms add up to 2.414 at 0 degrees and 2.613 at 22.5 degrees, so the output stays
            // between 0.854 and 0.924.
            const float diagonals = std::abs((a[i] + b[i]) * kDiagonal) + std::abs((a[i] - b[i]) * kDiagonal);
            output[done + i] = (diagonals + std::abs(a[i]) + std::abs(b[i])) * 0.35355338f;
        }
    }
}

void RFollowerFilters::ReadWriteXML(const RXmlContext& xml) {
    constexpr double kHighest = 20000, kNarrowest = 100, kWidest = 0.01;
    xml.Keep("EnabledSideChain", bandEnabled);
    xml.Keep("SideChainMinF", lowestFrequency, 20, kHighest);
    xml.Keep("SideChainMaxF", highestFrequency, 20, kHighest);
    xml.Keep("SideChainResonance", lowPassQ, kWidest, kNarrowest);
    xml.Keep("SideChainMaxQ", highPassQ, kWidest, kNarrowest);
    xml.Keep("DynamicsPsychoAcousticPrefiltering", psychoAcousticPrefiltering);
    xml.Keep("ThreePhaseFiltering", threePhaseFiltering);
    xml.Keep("SideChainEqEnabled", equalizerEnabled);
    equalizer.ReadWriteXML(xml.Sub("SideChainEq"));
    // The band filters are not designed here; loaded corners and Qs wait for UpdateBands.
    if (!xml.IsSaving()) equalizer.Update();
}
