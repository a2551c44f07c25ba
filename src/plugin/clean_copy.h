#pragma once
#include <cmath>
#include <limits>

#include "dsp/biquad.h"

/// Values that are not finite count as 0, and nothing fades into denormal numbers.
inline void CopyClean(float* target, const float* source, int count) {
    constexpr float kLargest = std::numeric_limits<float>::max();
    for (int i = 0; i < count; i++)
        target[i] = std::abs(source[i]) <= kLargest ? source[i] + RAudioFilters::kDenormalGuard : 0;
}
