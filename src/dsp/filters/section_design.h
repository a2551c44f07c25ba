#pragma once
#include "core/exception.h"
#include "dsp/filters/biquad.h"

// The formulas of second-order sections, for one number or for two side by side.

namespace RAudioFilters {

/// Two numbers in one vector. Each gets exactly the result that it would get alone.
using Pair [[gnu::vector_size(16)]] = double;

template <class Number>
struct Coefficients {
    Number b0, b1, b2, c1, c2;  // as in `Filter`
};

/// From the numerator and the denominator of a transfer function.
template <class Number>
inline Coefficients<Number> Normalize(Number n0, Number n1, Number n2, Number a0, Number a1, Number a2) {
    constexpr double kGuard = kDenormalGuard;
    const Number g = 1 / a0;
    return {g * n0 + kGuard, g * n1 + kGuard, g * n2 + kGuard, (0 - g * a1) + kGuard, (0 - g * a2) + kGuard};
}

/// The kinds that have no gain; `c` is the cosine of the angle.
template <class Number>
[[gnu::always_inline]] inline Coefficients<Number> DesignWithoutGain(FilterType kind, Number c,
                                                                     Number alpha) {
    const Number zero{};
    Number n0, n1, n2;
    switch (kind) {
        case FilterType::LowPass:
            n0 = n2 = (1 - c) * 0.5, n1 = 1 - c;
            break;
        case FilterType::HighPass:
            n0 = n2 = (1 + c) * 0.5, n1 = -(1 + c);
            break;
        case FilterType::BandPass:
            n0 = alpha, n1 = zero, n2 = -alpha;
            break;
        case FilterType::Notch:
            n0 = n2 = zero + 1, n1 = -2 * c;
            break;
        case FilterType::AllPass:
            n0 = 1 - alpha, n1 = -2 * c, n2 = 1 + alpha;
            break;
        default:
            throw RException("Invalid filter type.");
    }
    return Normalize<Number>(n0, n1, n2, 1 + alpha, -2 * c, 1 - alpha);
}

}  // namespace RAudioFilters
