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
    return minimum + (maximum - minimum) * std::pow(position, static_cast<int>(scale));
}

double RRange::PositionOf(double value) const {
    if (scale == RScale::Logarithmic) {
        const double low = std::log10(minimum), high = std::log10(maximum);
        return high == low ? 1 : LimitPosition((std::log10(value) - low) / (high - low));
    }
    if (maximum == minimum) return 0;
    return std::pow(LimitPosition((value - minimum) / (maximum - minimum)), 1.0 / static_cast<int>(scale));
}
