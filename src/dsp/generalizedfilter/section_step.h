#pragma once
#include "dsp/generalizedfilter/filter_base.h"

namespace RGeneralizedFilter {

/// One sample through one section. A fast sweep of a sharp filter can pile up energy; the limit keeps it from
/// running away.
template <bool Limited>
inline double SectionStep(const RAudioFilters::Filter& section, SectionMemory& memory, double x) {
    double y = section.b0 * x + memory.s1;
    if constexpr (Limited) {
        constexpr double kLimit = 10;
        y = y > kLimit ? kLimit : y;
        y = y < -kLimit ? -kLimit : y;
    }
    memory.s1 = (section.b1 * x + memory.s2) + section.c1 * y;
    memory.s2 = section.c2 * y + section.b2 * x;
    return y;
}

}  // namespace RGeneralizedFilter
