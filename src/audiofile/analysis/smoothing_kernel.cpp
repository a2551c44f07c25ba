/*
 * Builds a normalized bell curve and convolves a cyclic signal with it, directly for short kernels
 * and by spectrum for long ones. Prepare decides which through `half`, and Apply relies on the
 * taps or spectrum it left.
 */
#include "audiofile/analysis/smoothing_kernel.h"

#include <algorithm>
#include <cmath>

#include "numeric/vector/sse_buffers.h"

namespace {
constexpr int kShortestBySpectrum = 31;  // from here on two transforms are cheaper
}

RSmoothingKernel::RSmoothingKernel(int count, int longest)
    : count(count), longest(longest), taps(2 * longest + 1), work(count + 2 * longest), spectrum(count) {
    fft.Prepare(count);
}

void RSmoothingKernel::Prepare(double length) {
    if (length == preparedLength) return;
    preparedLength = length;
    half = std::clamp(static_cast<int>(std::ceil(length)), 0, longest);
    taps[half] = 1;
    double sum = 1;
    for (int j = 1; j <= half; ++j) {
        // At j = length x is 2, so the outermost taps have sunk to about e^-4, or 0.018 of the
        // centre.
        const double x = 2 * j / length;
        taps[half - j] = taps[half + j] = static_cast<float>(std::exp(-x * x));
        sum += 2 * static_cast<double>(taps[half + j]);
    }
    // Taps that add up to 1 keep the signal's mean.
    SseScale(taps.data(), 2 * half + 1, static_cast<float>(1 / sum));
    if (half < kShortestBySpectrum) return;
    // Around the start, so that a signal stays where it is.
    std::fill(spectrum.begin(), spectrum.end(), 0.0f);
    std::copy_n(taps.begin() + half, half + 1, spectrum.begin());
    // The left half wraps to the end, as index -1 is count - 1.
    std::copy_n(taps.begin(), half, spectrum.end() - half);
    fft.Forward(spectrum.data());
}

void RSmoothingKernel::Apply(float* signal) {
    if (half >= kShortestBySpectrum) return fft.Convolve(signal, spectrum.data());
    // With `half` values repeated at both ends, the loop below needs no wrapping.
    std::copy_n(signal + count - half, half, work.begin());
    std::copy_n(signal, count, work.begin() + half);
    std::copy_n(signal, half, work.begin() + half + count);
    SseScaleCopy(signal, work.data(), count, taps[0]);
    for (int k = 1; k <= 2 * half; ++k) SseAddScaled(signal, work.data() + k, count, taps[k]);
}
