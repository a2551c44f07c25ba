/*
 * Imitates a vowel with two band-passes side by side, whose outputs are added. The constructor
 * fixes how far the first band travels, and `SetParameters` places both from frequency and
 * character. Single samples, channels in twos and whole buffers take separate paths through the
 * same two designs; the path for buffers keeps its memory in the channel's engines instead of its
 * sections.
 */
#include "dsp/generalizedfilter/filter_formant.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "dsp/generalizedfilter/section_step.h"
#include "numeric/vector/vector.h"

namespace RGeneralizedFilter {

Filter_Formant::Filter_Formant(const Vowel& vowel)
    : lowest(vowel.lowest),
      exponent((std::log(vowel.highest) - std::log(vowel.lowest)) / std::log(1000.0)),
      secondFactor(vowel.secondFactor) {}

void Filter_Formant::SetParameters(const FilterSettings& s) {
    using RAudioFilters::FilterType;
    // Squeezes 20 Hz to 20 kHz, a ratio of 1000, into the vowel's range. For 220 to 1980 Hz the
    // exponent is about 0.318, so 1000 Hz gives 50 to that power times 220, about 764 Hz.
    const double first = std::exp((std::log(s.frequency) - std::log(20.0)) * exponent) * lowest;
    // The character moves the second band from 0.8 to 1.2 times its usual place, which it has at
    // 0.5.
    const double second = (s.character * 0.4 + 1 - 0.2) * (first * secondFactor);
    formants[0].ComputeBand(FilterType::BandPass, 0, first, s.sampleRate, s.q);
    formants[1].ComputeBand(FilterType::BandPass, 0, second, s.sampleRate, s.q);
    // Sharper is louder, as a sharp band lets little through.
    const double level = std::max(s.q, std::numbers::sqrt2 / 2);
    // The gain goes to the first band alone, so it shifts the balance between the two.
    formants[0].ScaleInput(level * std::pow(10.0, s.gain * 0.05));
    formants[1].ScaleInput(level);
}

template <bool Limited, class Number>
static Number Step(const std::array<RAudioFilters::Filter, 2>& formants, Memory<Number>* memories, Number x) {
    const Number y = SectionStep<Limited>(formants[0], memories[0], x);
    return SectionStep<Limited>(formants[1], memories[1], x) + y;
}

template <bool Limited>
static void RunFormants(const std::array<RAudioFilters::Filter, 2>& formants, FilterChannelState& channel,
                        const float* input, float* output, int count) {
    for (int i = 0; i < count; i++)
        output[i] = float(Step<Limited, double>(formants, channel.sections.data(), input[i]));
}

void Filter_Formant::ProcessSamples(FilterChannelState& channel, const float* input, float* output, int count,
                                    bool limited) {
    (limited ? RunFormants<true> : RunFormants<false>)(formants, channel, input, output, count);
}

void Filter_Formant::ProcessChannels(const FilterRun& run) {
    for (size_t c = 0; c < run.channels.size(); c += 2)
        ChannelPair(run, c, 2).Filter(run.start, run.end, [&](Memory<Pair>* memories, Pair x) {
            // Limited, as in the base class, since the result has to be the same.
            return Step<true>(formants, memories, x);
        });
}

void Filter_Formant::ProcessBuffer(FilterChannelState& channel, const float* input, float* output,
                                   int count) {
    constexpr int kRun = 256;
    float second[kRun];
    for (; count > 0; input += kRun, output += kRun, count -= kRun) {
        // 600 samples go through as 256, 256 and 88.
        const int run = std::min(count, kRun);
        // The second band has to come first: `output` may be `input`, and the first band
        // overwrites it.
        channel.engines[1].Process(formants[1], input, second, run);
        channel.engines[0].Process(formants[0], input, output, run);
        VecAddInPlace_F32(second, output, run);
    }
}

}  // namespace RGeneralizedFilter
