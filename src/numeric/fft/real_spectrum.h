#pragma once
#include "numeric/fft/complex_lanes.h"

// A real transform reads its samples in pairs, as half as many complex values. These two turn the
// transform of those into the packed spectrum of the samples, and back. Each step takes values from
// both ends, since value k depends on itself and on value count - k. Value 0 is the caller's.
//
// `table` holds for k = 1 and up a cosine and a sine of k, vector by vector.

/// The value in the middle is its own partner: the steps get it wrong, and this puts it right.
class MiddleValue {
public:
    FFT_INLINE MiddleValue(const float* values, int64_t count, float factor) {
        std::memcpy(value, values + count, sizeof value);
        value[0] *= factor, value[1] *= -factor;
    }
    FFT_INLINE void Store(float* values, int64_t count) { std::memcpy(values + count, value, sizeof value); }

private:
    float value[2];
};

template <class Vector>
FFT_INLINE void FftRealPostFwd(float* data, int64_t count, const float* table) {
    constexpr int kWidth = kLanes<Vector>;
    MiddleValue middle(data, count, 1);
    float *front = data + 2, *back = data + 2 * (count - kWidth);
    for (; front <= back; front += 2 * kWidth, back -= 2 * kWidth, table += 2 * kWidth) {
        const auto cosine = LoadVector<Vector>(table), sine = LoadVector<Vector>(table + kWidth);
        const auto a = LoadInterleaved<Vector>(front), b = LoadReversed<Vector>(back);
        const Vector dif = a.re - b.re, sum = a.im + b.im;
        const Vector re = sum * cosine + dif * sine, im = sine * sum - cosine * dif;
        StoreInterleaved<Vector>(front, {b.re + re, im - b.im});
        StoreReversed<Vector>(back, {a.re - re, im - a.im});
    }
    middle.Store(data, count);
}

template <class Vector>
FFT_INLINE void FftRealPreInv(const float* src, float* dst, int64_t count, const float* table) {
    constexpr int kWidth = kLanes<Vector>;
    MiddleValue middle(src, count, 2);
    int64_t front = 2, back = 2 * (count - kWidth);
    for (; front <= back; front += 2 * kWidth, back -= 2 * kWidth, table += 2 * kWidth) {
        const auto cosine = LoadVector<Vector>(table), sine = LoadVector<Vector>(table + kWidth);
        const auto a = LoadInterleaved<Vector>(src + front), b = LoadReversed<Vector>(src + back);
        const Vector dif = a.re - b.re, sum = a.im + b.im;
        const Vector re = dif * sine - sum * cosine, im = sine * sum + cosine * dif;
        const Vector evenRe = a.re + b.re, evenIm = a.im - b.im;
        StoreInterleaved<Vector>(dst + front, {evenRe + re, evenIm + im});
        StoreReversed<Vector>(dst + back, {evenRe - re, im - evenIm});
    }
    middle.Store(dst, count);
}
