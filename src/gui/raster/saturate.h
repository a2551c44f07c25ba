#pragma once
#include <climits>
#include <cstdint>

#include "gui/raster/geometry.h"

// Sums of coordinates that stop at the ends of an int, so that a far place stays far.

inline int Saturated(int64_t value) {
    return static_cast<int>(std::clamp<int64_t>(value, INT_MIN, INT_MAX));
}
inline RPoint SaturatedSum(RPoint point, int64_t x, int64_t y) {
    return {Saturated(point.x + x), Saturated(point.y + y)};
}
inline RRect SaturatedSum(const RRect& rect, int64_t x, int64_t y) {
    return {Saturated(rect.left + x), Saturated(rect.top + y), Saturated(rect.right + x),
            Saturated(rect.bottom + y)};
}
