#include "values/range.h"

#include <algorithm>
#include <cmath>

namespace {
double LimitPosition(double position) {
    return position > 0 ? std::min(position, 1.0) : 0;  // 0 also when it is not a number
}
}  // namespace

double RRange::At(double position) const {
    position = LimitPosition(position);
    if (scale == RScale::Logarithmic) {
        const double low = std::log10(minimum), high = std::log10(maximum);
        return std::pow(10, low + (high - low) * position);
    }
    if (scale != RScale::Linear) position = std::pow(position, static_cast<int>(scale));
    return minimum + (maximum - minimum) * position;
}

double RRange::PositionOf(double value) const {
    if (scale == RScale::Logarithmic) {
        const double low = std::log10(minimum), high = std::log10(maximum);
        return high == low ? 1 : LimitPosition((std::log10(value) - low) / (high - low));
    }
    if (maximum == minimum) return 0;
    const double position = LimitPosition((value - minimum) / (maximum - minimum));
    return scale == RScale::Linear ? position : std::pow(position, 1.0 / static_cast<int>(scale));
}
