#pragma once
#include <array>

// Whole transforms of up to 32 values, by order. `dst` may be `src`.

constexpr int kFftSmallOrders = 6;

/// Samples to packed spectrum or back, multiplied by `scale`.
using FftRealKernel = void(const float* src, float* dst, float scale);
/// Interleaved complex values. Levels differ in where they scale: `first` multiplies the first sums,
/// `last` the results.
using FftCplxKernel = void(const float* src, float* dst, float first, float last);

struct FftSmallKernels {
    std::array<FftRealKernel*, kFftSmallOrders> real;
    std::array<FftCplxKernel*, kFftSmallOrders> cplx;
};
extern const FftSmallKernels fftSmallFwd, fftSmallInv;
