/*
 * Runs filters made of one second-order section or a row of them: in plain sample loops, in
 * channel pairs side by side, or through block engines. SetParameters turns settings into
 * coefficients, and the Process methods read those and carry the running state in the channel they
 * are given, so one design serves all channels. A sweep of a steep filter designs its update
 * points together before it filters.
 */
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

void Filter_BiQuad::ProcessChannels(const FilterRun& run) {
    // Channels go in pairs; with three channels the last pair starts at channel 2 and holds it in
    // both lanes, which gives the same result twice.
    for (size_t c = 0; c < run.channels.size(); c += 2)
        ChannelPair(run, c, 1).FilterInRow(run.start, run.end, [own = section](int) { return own; });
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

void Filter_Multi::ProcessChannels(const FilterRun& run) {
    // A few samples are not worth gathering two channels for.
    constexpr int kFewSamples = 4;
    if (run.end - run.start < kFewSamples) return FilterBase::ProcessChannels(run);
    for (size_t c = 0; c < run.channels.size(); c += 2)
        ChannelPair(run, c, cascade.count)
            .FilterInRow(
                run.start, run.end, [&](int k) -> auto& { return cascade.sections[k]; });
}

/// Designs all points first, two in a vector, and then filters in one loop.
template <FilterType Kind>
static void SweepSteep(const FilterRun& run, std::span<const FilterSettings> points, int interval,
                       int order) {
    using RAudioFilters::Coefficients;
    constexpr int kMostPairs = FilterBase::kMostPoints / 2;
    const int count = static_cast<int>(points.size());
    Pair cosines[kMostPairs], sines[kMostPairs], qs[kMostPairs];
    // An odd count repeats the last point so that no lane stays unset: five points fill six
    // places, the last two alike.
    for (int p = 0; p < count + count % 2; p++) {
        const FilterSettings& s = points[std::min(p, count - 1)];
        const RAudioFilters::Angle angle(s.frequency, s.sampleRate);
        cosines[p / 2][p % 2] = angle.cosine, sines[p / 2][p % 2] = angle.sine, qs[p / 2][p % 2] = s.q;
    }
    const double* sectionQ = ButterworthSectionQ(order);
    Coefficients<Pair> designs[kMostPairs][RFilterCascade::kMostSections];
    for (int i = 0; i * 2 < count; i++)
        for (int k = 0; k < order; k++)
            designs[i][k] =
                DesignWithoutGain(Kind, cosines[i], RFilterCascade::AlphaOf(k, sectionQ, sines[i], qs[i]));

    // One ChannelPair lives through all points, so the memories run on across each change of
    // coefficients and go back to the channels when it is destroyed.
    for (size_t c = 0; c < run.channels.size(); c += 2) {
        ChannelPair pair(run, c, order);
        for (int p = 0, start = run.start; p < count; p++, start += interval)
            pair.FilterInRow(start, std::min(start + interval, run.end), [&, lane = p % 2](int k) {
                const Coefficients<Pair>& d = designs[p / 2][k];
                const Pair& b2 =
                    Kind == FilterType::BandPass ? d.b2 : d.b0;  // the same, and one product less
                return Coefficients<double>{d.b0[lane], d.b1[lane], b2[lane], d.c1[lane], d.c2[lane]};
            });
    }
}

void Filter_Steep::ProcessSweep(const FilterRun& run, std::span<const FilterSettings> points, int interval,
                                FilterSettings& designed) {
    using enum FilterType;
    const auto sweep = kind == LowPass    ? SweepSteep<LowPass>
                       : kind == HighPass ? SweepSteep<HighPass>
                       : kind == BandPass ? SweepSteep<BandPass>
                                          : SweepSteep<Notch>;
    sweep(run, points, interval, order);
    // Leaves `cascade` and `designed` at the last point, so ProcessBlock can tell whether a later
    // steady stretch needs a new design.
    SetParameters(designed = points.back());  // the next block may begin between two points
}

void Filter_Multi::ProcessBuffer(FilterChannelState& channel, const float* input, float* output, int count) {
    // The cascade can be empty, as when Filter_Polymorph draws no section; the sound must then
    // still reach a separate output.
    if (cascade.count == 0 && input != output) std::copy_n(input, count, output);
    cascade.Process(channel.engines.data(), input, output, count);
}

void Filter_Multi::SetHarmonicPeaks(int first, double frequency, const FilterSettings& settings,
                                    double gainRatio, bool linear) {
    const double rate = settings.sampleRate, limit = rate * 0.499;
    double f = frequency, q = settings.q, gain = settings.gain;
    // From 440 Hz with `first` at 0, octaves give 440, 880, 1760 and multiples give 440, 880,
    // 1320. With `first` at 2 the multiples go 440, 1760, 2200.
    for (int i = first; i < RFilterCascade::kMostSections; i++) {
        cascade.sections[i].ComputeBand(FilterType::Peak, gain, f, rate, q);
        // Multiples count from the start of all sections.
        f = linear ? (i + 2) * frequency : f * 2;
        // At a rate of 48000 the limit is 23952 Hz: octaves from 1000 Hz end with 16000, and the
        // sections after it get a gain of 1.
        if (f >= limit) {
            // All others are flat and alike.
            const RAudioFilters::Angle angle(limit, rate);
            while (++i < RFilterCascade::kMostSections)
                cascade.sections[i].Compute(FilterType::Peak, angle.cosine, angle.sine / (q * 2), 1);
            break;
        }
        // Moves q a tenth of the way to 20, so 10 becomes 11. The floor of 2 below does not touch
        // the first peak, which uses the q of the settings.
        if (linear) q += (20 - q) * 0.1;
        q = std::max(q, 2.0);
        // A negative ratio flips the sign each time: 12 dB at -0.5 goes on with -6 and 3.
        gain *= gainRatio;
    }
    // The whole cascade is now in use, so the caller must have filled the sections below `first`.
    cascade.count = RFilterCascade::kMostSections;
}

}  // namespace RGeneralizedFilter
