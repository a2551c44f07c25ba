#pragma once
#include "audiofile/analysis/fft_holder.h"

/// Smooths one cycle of a shape with a bell curve that wraps around its ends. All memory is taken at
/// construction.
class RSmoothingKernel {
public:
    /// For signals of `count` values, a power of two, and kernels that reach at most `longest` values to
    /// either side.
    RSmoothingKernel(int count, int longest);

    /// How far the bell curve reaches, in values above 0.
    void Prepare(double length);
    void Apply(float* signal);

private:
    int count, longest;
    double preparedLength = 0;
    int half = 0;             // values on either side of the centre
    std::vector<float> taps;  // 2 * half + 1
    std::vector<float> work, spectrum;
    RFFTHolder fft;
};
