/*
 * Maps the values of an axis to pixels and back with one factor for each direction, where a
 * quotient that is not finite becomes 0.
 */
#include "gui/graphs/graph_mapping.h"

#include <algorithm>
#include <cmath>

namespace {
constexpr double kFarthestPixel = 1 << 28;

double QuotientOrZero(double dividend, double divisor) {
    const double quotient = divisor != 0 ? dividend / divisor : 0;
    return std::isfinite(quotient) ? quotient : 0;
}
}  // namespace

int TruncateToPixel(double pixel) {
    return static_cast<int>(pixel > -kFarthestPixel ? std::min(pixel, kFarthestPixel) : -kFarthestPixel);
}

int RoundToPixel(double pixel) {
    const double below = std::floor(pixel);
    return TruncateToPixel(pixel - below >= 0.5 ? below + 1 : below);
}

double RGraphRange::FractionOf(double value) const {
    return Span() != 0 ? (value - minimum) / Span() : 0;
}

double RGraphRange::Clamp(double value) const {
    return value > minimum ? std::min(value, maximum) : minimum;
}

// A view of 0.25 to 0.75 on pixels 100 to 300 has the scale 400, so 0.5 comes to (0.5 - 0.25) *
// 400 + 100 = 200.
RGraphMapping::RGraphMapping(const RGraphRange& visible, int firstPixel, int lastPixel)
    : offset(-visible.minimum),
      scale(QuotientOrZero(lastPixel - firstPixel, visible.Span())),
      inverseScale(QuotientOrZero(visible.Span(), lastPixel - firstPixel)),
      origin(firstPixel) {}
