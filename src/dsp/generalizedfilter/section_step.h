#pragma once
#include <algorithm>

#include "dsp/filters/section_design.h"
#include "dsp/generalizedfilter/filter_base.h"

namespace RGeneralizedFilter {

using RAudioFilters::Pair;

/// A fast sweep of a sharp filter can pile up energy; this limit keeps it from running away.
constexpr double kSectionLimit = 10;

inline double Limit(double y) {
    y = y > kSectionLimit ? kSectionLimit : y;
    return y < -kSectionLimit ? -kSectionLimit : y;
}
inline Pair Limit(Pair y) {
    constexpr Pair kHighest{kSectionLimit, kSectionLimit};
    return __builtin_ia32_maxpd(-kHighest, __builtin_ia32_minpd(kHighest, y));
}

/// One sample, or one each of two channels, through one section.
template <bool Limited, class Section, class Number>
inline Number SectionStep(const Section& section, Memory<Number>& memory, std::type_identity_t<Number> x) {
    Number y = section.b0 * x + memory.s1;
    if constexpr (Limited) y = Limit(y);
    memory.s1 = (section.b1 * x + memory.s2) + section.c1 * y;
    memory.s2 = section.c2 * y + section.b2 * x;
    return y;
}

/// Two neighbouring channels of a run, which pass some sections side by side. A last one alone takes both
/// places. What the sections remember goes back to the channels at the end.
class ChannelPair {
public:
    ChannelPair(const FilterRun& run, size_t first, int sections)
        : run(run), first(first), second(std::min(first + 1, run.channels.size() - 1)), sections(sections) {
        for (int k = 0; k < sections; k++) {
            const SectionMemory &a = run.channels[first].sections[k], &b = run.channels[second].sections[k];
            memories[k] = {Pair{a.s1, b.s1}, Pair{a.s2, b.s2}};
        }
    }
    ~ChannelPair() {
        for (int k = 0; k < sections; k++) {
            run.channels[first].sections[k] = {memories[k].s1[0], memories[k].s2[0]};
            run.channels[second].sections[k] = {memories[k].s1[1], memories[k].s2[1]};
        }
    }

    /// `step(memories, x)` filters one sample of both.
    template <class Step>
    void Filter(int start, int end, Step step) {
        const float *inA = run.input[first], *inB = run.input[second];
        float *outA = run.output[first], *outB = run.output[second];
        for (int i = start; i < end; i++) {
            const Pair y = step(memories, Pair{inA[i], inB[i]});
            outA[i] = float(y[0]);
            outB[i] = float(y[1]);
        }
    }
    /// Through all sections in a row; `sectionAt(k)` gives the coefficients of one. Sample by sample, as
    /// neighbouring sections then work at the same time.
    template <class SectionAt>
    void FilterInRow(int start, int end, SectionAt sectionAt) {
        Filter(start, end, [&](Memory<Pair>* memory, Pair x) {
            for (int k = 0; k < sections; k++) x = SectionStep<true>(sectionAt(k), memory[k], x);
            return x;
        });
    }

private:
    const FilterRun& run;
    const size_t first, second;
    const int sections;
    Memory<Pair> memories[FilterChannelState::kSections];
};

}  // namespace RGeneralizedFilter
