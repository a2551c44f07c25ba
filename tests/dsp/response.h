#pragma once
#include <cmath>
#include <complex>
#include <numbers>
#include <vector>

#include "dsp/filters/biquad.h"

/// What a filter answers to one unit sample. `process(buffer, count)` filters in place.
template <class Process>
std::vector<float> ImpulseResponse(Process process, int count = 1 << 15) {
    std::vector<float> response(count);
    response[0] = 1;
    process(response.data(), count);
    return response;
}

/// The gain at one frequency.
inline std::complex<double> ResponseAt(const std::vector<float>& impulseResponse, double frequency,
                                       double sampleRate) {
    std::complex<double> sum = 0;
    const double w = 2 * std::numbers::pi * frequency / sampleRate;
    for (size_t i = 0; i < impulseResponse.size(); i++)
        sum += double(impulseResponse[i]) * std::polar(1.0, -w * i);
    return sum;
}

/// Position on the frequency axis of the analogue filter that a digital one is made from; 1 at `corner`.
inline double Warped(double frequency, double corner, double sampleRate) {
    return std::tan(std::numbers::pi * frequency / sampleRate) /
           std::tan(std::numbers::pi * corner / sampleRate);
}

/// The analogue filter that a second-order section is made from, at `s` on the frequency axis.
inline std::complex<double> AnalogueModel(RAudioFilters::FilterType kind, std::complex<double> s, double q,
                                          double gain) {
    using RAudioFilters::FilterType;
    const double A = std::pow(10, gain / 40), root = std::sqrt(A) / q;
    const auto poles = s * s + s / q + 1.;
    switch (kind) {
        case FilterType::Peak:
            return (s * s + s * A / q + 1.) / (s * s + s / A / q + 1.);
        case FilterType::LowShelf:
            return A * (s * s + root * s + A) / (A * s * s + root * s + 1.);
        case FilterType::HighShelf:
            return A * (A * s * s + root * s + 1.) / (s * s + root * s + A);
        case FilterType::LowPass:
            return 1. / poles;
        case FilterType::HighPass:
            return s * s / poles;
        case FilterType::BandPass:
            return s / q / poles;
        case FilterType::Notch:
            return (s * s + 1.) / poles;
        default:
            return (s * s - s / q + 1.) / poles;
    }
}

inline double Decibels(double amplitude) {
    return 20 * std::log10(std::abs(amplitude) + 1e-12);
}

inline bool AllFinite(const std::vector<float>& values) {
    for (float value : values)
        if (!std::isfinite(value)) return false;
    return true;
}
