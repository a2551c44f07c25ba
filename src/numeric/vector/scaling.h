#pragma once
#include <algorithm>
#include <cstdint>
#include <limits>

// Whole-number results are scaled by 2^-scaleFactor, rounded to the nearest (halves to the even
// neighbour) and limited to their type.

/// Beyond this no scale factor changes a result any more, and no shift or power overflows.
inline int32_t LimitScale(int32_t scaleFactor) {
    return std::clamp(scaleFactor, -200, 200);
}

template <class To, class From>
To Saturate(From x) {
    using Limits = std::numeric_limits<To>;
    return To(std::clamp(x, From(Limits::min()), From(Limits::max())));
}

/// For values below 2^33 in size.
template <class To>
To ScaleInteger(int64_t x, int32_t scaleFactor) {
    const int32_t shift = std::clamp(scaleFactor, -20, 40);
    if (shift <= 0) return Saturate<To>(x * (int64_t(1) << -shift));
    const int64_t half = int64_t(1) << (shift - 1);
    return Saturate<To>((x + half - 1 + (x >> shift & 1)) >> shift);
}
