#pragma once
#include <cmath>
#include <complex>
#include <numbers>
#include <vector>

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

inline double Decibels(double amplitude) {
    return 20 * std::log10(std::abs(amplitude) + 1e-12);
}

inline bool AllFinite(const std::vector<float>& values) {
    for (float value : values)
        if (!std::isfinite(value)) return false;
    return true;
}
