/*
 * Turns band settings into the five weights of a Filter. ComputeBand designs the first-order kinds
 * itself from a single pole; for the others it derives alpha from an Angle and hands over to
 * Compute, which gets the formula for the kind from Design. Whichever way a design is made,
 * changes goes up once, and this is how a filter state notices that it must reload.
 */
#include "dsp/filters/biquad.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "dsp/filters/section_design.h"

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
        // The square root of the amplitude is 10^(gain / 40), so 12 dB give about 1.995; it is
        // kept until the gain moves.
        if (hasGain && gain != lastGain) lastAmplitude = std::pow(10.0, (lastGain = gain) * 0.5 * 0.05);
        return Compute(kind, angle.cosine, angle.sine / (q * 2), hasGain ? lastAmplitude : 1);
    }
    changes++;
    // For a positive frequency the pole lies between 0 and 1 even beyond half the sample rate, so
    // this branch needs no limit.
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

static Coefficients<double> Design(FilterType kind, double c, double alpha, double A) {
    // Counts on the kinds with a gain coming first in the enum. At the centre of a peak, alpha * A
    // over alpha / A leaves A squared, the full amplitude.
    if (kind > FilterType::HighShelf) return DesignWithoutGain(kind, c, alpha);
    if (kind == FilterType::Peak)
        return Normalize(1 + alpha * A, -2 * c, 1 - alpha * A, 1 + alpha / A, -2 * c, 1 - alpha / A);
    const double s = 2 * std::sqrt(A) * alpha, up = A + 1, down = A - 1;
    if (kind == FilterType::LowShelf)
        return Normalize(A * (up - down * c + s), 2 * A * (down - up * c), A * (up - down * c - s),
                         up + down * c + s, -2 * (down + up * c), up + down * c - s);
    return Normalize(A * (up + down * c + s), -2 * A * (down + up * c), A * (up + down * c - s),
                     up - down * c + s, 2 * (down - up * c), up - down * c - s);
}

void Filter::Compute(FilterType kind, double c, double alpha, double amplitude) {
    changes++;
    const Coefficients<double> design = Design(kind, c, alpha, amplitude);
    b0 = design.b0, b1 = design.b1, b2 = design.b2, c1 = design.c1, c2 = design.c2;
}

void Filter::SetPassThrough() {
    changes++;
    b0 = 1;
    b1 = b2 = c1 = c2 = 0;
}

}  // namespace RAudioFilters
