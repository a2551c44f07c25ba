#pragma once
#include "numeric/fft/complex_lanes.h"

/// A real transform reads its samples in pairs, as half as many complex values. This turns the transform of
/// those into the packed spectrum of the samples, or (`kInverse`) back into twice the former. Value 0
/// is the caller's. All others depend on themselves and on their partner at the other end, value count - k,
/// so each step takes values from both ends.
///
/// `table` holds a cosine and a sine for k = 1 and up, vector by vector.
template <bool kInverse, class Vector>
FFT_INLINE void FftRealSpectrum(const float* src, float* dst, int64_t count, const float* table) {
    constexpr int kWidth = kLanes<Vector>;
    // The value in the middle is its own partner, which the steps get wrong.
    float middle[2];
    std::memcpy(middle, src + count, sizeof middle);
    middle[0] *= kInverse ? 2 : 1, middle[1] *= kInverse ? -2 : -1;

    const Interleaved<const float> from(src);
    const Interleaved<float> to(dst);
    for (int64_t at = 1, back = count - kWidth; at <= back;
         at += kWidth, back -= kWidth, table += 2 * kWidth) {
        const auto cosine = LoadVector<Vector>(table), sine = LoadVector<Vector>(table + kWidth);
        auto a = from.Load<Vector>(at), b = from.LoadReversed<Vector>(back);
        const Vector dif = a.re - b.re, sum = a.im + b.im;
        const Vector re = sum * cosine + dif * sine, im = sine * sum - cosine * dif;
        if (kInverse) {
            const Vector evenRe = a.re + b.re, evenIm = a.im - b.im;
            a = {evenRe, evenIm}, b = {evenRe, -evenIm};
        }
        to.Store<Vector>(at, {b.re + re, im - b.im});
        to.StoreReversed<Vector>(back, {a.re - re, im - a.im});
    }
    std::memcpy(dst + count, middle, sizeof middle);
}
