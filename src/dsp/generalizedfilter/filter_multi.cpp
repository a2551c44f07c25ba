#include "dsp/generalizedfilter/filter_multi.h"

#include <algorithm>

#include "dsp/generalizedfilter/section_step.h"

namespace RGeneralizedFilter {

void Filter_BiQuad::SetParameters(const FilterSettings& s) {
    section.ComputeBand(kind, s.gain, s.frequency, s.sampleRate, s.q);
}

template <bool Limited>
static void RunSection(const RAudioFilters::Filter& section, SectionMemory& memory, const float* input,
                       float* output, int count) {
    SectionMemory m = memory;
    for (int i = 0; i < count; i++) output[i] = float(SectionStep<Limited>(section, m, input[i]));
    memory = m;
}

void Filter_BiQuad::ProcessSamples(FilterChannelState& channel, const float* input, float* output, int count,
                                   bool limited) {
    (limited ? RunSection<true> : RunSection<false>)(section, channel.sections[0], input, output, count);
}

void Filter_BiQuad::ProcessBuffer(FilterChannelState& channel, const float* input, float* output, int count) {
    channel.engines[0].Process(section, input, output, count);
}

void Filter_Multi::SetParameters(const FilterSettings& s) {
    cascade.ComputeSections(kind, s.frequency, s.sampleRate, order, s.q);
}

template <bool Limited>
static void RunCascade(const RFilterCascade& cascade, FilterChannelState& channel, const float* input,
                       float* output, int count) {
    // Sample by sample, as neighbouring sections then work at the same time.
    for (int i = 0; i < count; i++) {
        double x = input[i];
        for (int k = 0; k < cascade.count; k++)
            x = SectionStep<Limited>(cascade.sections[k], channel.sections[k], x);
        output[i] = float(x);
    }
}

void Filter_Multi::ProcessSamples(FilterChannelState& channel, const float* input, float* output, int count,
                                  bool limited) {
    (limited ? RunCascade<true> : RunCascade<false>)(cascade, channel, input, output, count);
}

void Filter_Multi::ProcessBuffer(FilterChannelState& channel, const float* input, float* output, int count) {
    if (cascade.count == 0 && input != output) std::copy_n(input, count, output);
    cascade.Process(channel.engines.data(), input, output, count);
}

void Filter_Multi::SetHarmonicPeaks(int first, double frequency, const FilterSettings& settings,
                                    double gainRatio, bool linear) {
    const double rate = settings.sampleRate, limit = rate * 0.499;
    double f = frequency, q = settings.q, gain = settings.gain;
    for (int i = first; i < RFilterCascade::kMostSections; i++) {
        cascade.sections[i].ComputeBand(FilterType::Peak, gain, f, rate, q);
        // Multiples count from the start of all sections.
        f = linear ? (i + 2) * frequency : f * 2;
        if (f >= limit) {
            // All others are flat and alike.
            const RAudioFilters::Angle angle(limit, rate);
            while (++i < RFilterCascade::kMostSections)
                cascade.sections[i].Compute(FilterType::Peak, angle.cosine, angle.sine / (q * 2), 1);
            break;
        }
        if (linear) q += (20 - q) * 0.1;
        q = std::max(q, 2.0);
        gain *= gainRatio;
    }
    cascade.count = RFilterCascade::kMostSections;
}

}  // namespace RGeneralizedFilter
