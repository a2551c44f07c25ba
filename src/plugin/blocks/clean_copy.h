#pragma once
#include <cmath>

#include "dsp/filters/biquad.h"

/// Values that are not finite or far beyond all sound count as 0: filters and sums would never forget them.
/// And nothing fades into denormal numbers.
inline void CopyClean(float* target, const float* source, int count) {
    constexpr float kLargest = 1e6f;
    for (int i = 0; i < count; i++)
        target[i] = std::abs(source[i]) <= kLargest ? source[i] + RAudioFilters::kDenormalGuard : 0;
}
