#include "dsp/filters/biquad.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "core/exception.h"

namespace RAudioFilters {

constexpr double kGuard = kDenormalGuard;
constexpr double kTurn = 2 * std::numbers::pi;

Angle::Angle(double frequency, double sampleRate) {
    const double w = std::min(frequency, sampleRate * 0.4999) * kTurn / sampleRate;
    cosine = std::cos(w);
    sine = std::sin(w);
}

void Filter::ComputeBand(FilterType kind, double gain, double frequency, double sampleRate, double q) {
    const bool firstOrder =
        kind == FilterType::LowPass6 || kind == FilterType::HighPass6 || kind == FilterType::AllPass6;
    if (!firstOrder) {
        const Angle angle(frequency, sampleRate);
        const bool hasGain = kind <= FilterType::HighShelf && gain != 0;
        const double amplitude = hasGain ? std::pow(10.0, gain * 0.5 * 0.05) : 1;
        return Compute(kind, angle.cosine, angle.sine / (q * 2), amplitude);
    }
    changes++;
    const double pole = std::exp(-(frequency * kTurn / sampleRate));
    b2 = c2 = 0;
    c1 = pole + kGuard;
    if (kind == FilterType::LowPass6) {
        b0 = (1 - pole) + kGuard;
        b1 = 0;
    } else if (kind == FilterType::HighPass6) {
        const double half = (pole + 1) * 0.5;
        b0 = half + kGuard;
        b1 = kGuard - half;
    } else {
        b0 = pole + kGuard;
        b1 = -0.999999999999999;
    }
}

void Filter::Compute(FilterType kind, double c, double alpha, double amplitude) {
    changes++;
    const double A = amplitude;
    // Most kinds share these three.
    double a0 = 1 + alpha, a1 = -2 * c, a2 = 1 - alpha;
    double n0, n1, n2;
    switch (kind) {
        case FilterType::Peak:
            n0 = 1 + alpha * A, n1 = -2 * c, n2 = 1 - alpha * A;
            a0 = 1 + alpha / A, a2 = 1 - alpha / A;
            break;
        case FilterType::LowShelf: {
            const double s = 2 * std::sqrt(A) * alpha, up = A + 1, down = A - 1;
            n0 = A * (up - down * c + s), n1 = 2 * A * (down - up * c), n2 = A * (up - down * c - s);
            a0 = up + down * c + s, a1 = -2 * (down + up * c), a2 = up + down * c - s;
            break;
        }
        case FilterType::HighShelf: {
            const double s = 2 * std::sqrt(A) * alpha, up = A + 1, down = A - 1;
            n0 = A * (up + down * c + s), n1 = -2 * A * (down + up * c), n2 = A * (up + down * c - s);
            a0 = up - down * c + s, a1 = 2 * (down - up * c), a2 = up - down * c - s;
            break;
        }
        case FilterType::LowPass:
            n0 = n2 = (1 - c) * 0.5, n1 = 1 - c;
            break;
        case FilterType::HighPass:
            n0 = n2 = (1 + c) * 0.5, n1 = -(1 + c);
            break;
        case FilterType::BandPass:
            n0 = alpha, n1 = 0, n2 = -alpha;
            break;
        case FilterType::Notch:
            n0 = n2 = 1, n1 = -2 * c;
            break;
        case FilterType::AllPass:
            n0 = 1 - alpha, n1 = -2 * c, n2 = 1 + alpha;
            break;
        default:
            throw RException("Invalid filter type.");
    }
    const double g = 1 / a0;
    b0 = g * n0 + kGuard, b1 = g * n1 + kGuard, b2 = g * n2 + kGuard;
    c1 = (0 - g * a1) + kGuard, c2 = (0 - g * a2) + kGuard;
}

void Filter::SetPassThrough() {
    changes++;
    b0 = 1;
    b1 = b2 = c1 = c2 = 0;
}

}  // namespace RAudioFilters
