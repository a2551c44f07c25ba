#include "audiofile/analysis/smoothing_kernel.h"

#include <algorithm>
#include <cmath>

#include "numeric/vector/sse_buffers.h"

namespace {
constexpr int kShortestBySpectrum = 31;  // from here on two transforms are cheaper
}

RSmoothingKernel::RSmoothingKernel(int count, int longest)
    : count(count),
      longest(longest),
      taps(2 * longest + 1),
      work(std::bit_ceil(unsigned(count + 2 * longest))),
      spectrum(work.size()) {
    fft.Prepare(static_cast<int>(work.size()));
}

void RSmoothingKernel::Prepare(double length) {
    if (length == preparedLength) return;
    preparedLength = length;
    half = std::clamp(static_cast<int>(std::ceil(length)), 0, longest);
    taps[half] = 1;
    double sum = 1;
    for (int j = 1; j <= half; ++j) {
        const double x = 2 * j / length;
        taps[half - j] = taps[half + j] = static_cast<float>(std::exp(-x * x));
        sum += 2 * static_cast<double>(taps[half + j]);
    }
    SseScale(taps.data(), 2 * half + 1, static_cast<float>(1 / sum));
    if (half < kShortestBySpectrum) return;
    std::fill(spectrum.begin(), spectrum.end(), 0.0f);
    std::copy_n(taps.begin(), 2 * half + 1, spectrum.begin());
    fft.Forward(spectrum.data());
}

void RSmoothingKernel::Apply(float* signal) {
    std::copy_n(signal + count - half, half, work.begin());
    std::copy_n(signal, count, work.begin() + half);
    std::copy_n(signal, half, work.begin() + half + count);
    if (half < kShortestBySpectrum)
        ApplyDirectly(signal);
    else
        ApplyBySpectrum(signal);
}

void RSmoothingKernel::ApplyDirectly(float* signal) {
    SseScaleCopy(signal, work.data(), count, taps[0]);
    for (int k = 1; k <= 2 * half; ++k) SseAddScaled(signal, work.data() + k, count, taps[k]);
}

void RSmoothingKernel::ApplyBySpectrum(float* signal) {
    std::fill(work.begin() + count + 2 * half, work.end(), 0.0f);
    fft.Convolve(work.data(), spectrum.data());
    std::copy_n(work.begin() + 2 * half, count, signal);
}
