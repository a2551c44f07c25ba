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
    FFT_INLINE void Store(float* values, int64_t count) const {
        std::memcpy(values + count, value, sizeof value);
    }

private:
    float value[2];
};

template <class Vector>
FFT_INLINE void FftRealPostFwd(float* data, int64_t count, const float* table) {
    constexpr int kWidth = kLanes<Vector>;
    const MiddleValue middle(data, count, 1);
    const Interleaved<float> values(data);
    for (int64_t at = 1, back = count - kWidth; at <= back;
         at += kWidth, back -= kWidth, table += 2 * kWidth) {
        const auto cosine = LoadVector<Vector>(table), sine = LoadVector<Vector>(table + kWidth);
        const auto a = values.Load<Vector>(at), b = values.LoadReversed<Vector>(back);
        const Vector dif = a.re - b.re, sum = a.im + b.im;
        const Vector re = sum * cosine + dif * sine, im = sine * sum - cosine * dif;
        values.Store<Vector>(at, {b.re + re, im - b.im});
        values.StoreReversed<Vector>(back, {a.re - re, im - a.im});
    }
    middle.Store(data, count);
}

template <class Vector>
FFT_INLINE void FftRealPreInv(const float* src, float* dst, int64_t count, const float* table) {
    constexpr int kWidth = kLanes<Vector>;
    const MiddleValue middle(src, count, 2);
    const Interleaved<const float> from(src);
    const Interleaved<float> to(dst);
    for (int64_t at = 1, back = count - kWidth; at <= back;
         at += kWidth, back -= kWidth, table += 2 * kWidth) {
        const auto cosine = LoadVector<Vector>(table), sine = LoadVector<Vector>(table + kWidth);
        const auto a = from.Load<Vector>(at), b = from.LoadReversed<Vector>(back);
        const Vector dif = a.re - b.re, sum = a.im + b.im;
        const Vector re = dif * sine - sum * cosine, im = sine * sum + cosine * dif;
        const Vector evenRe = a.re + b.re, evenIm = a.im - b.im;
        to.Store<Vector>(at, {evenRe + re, evenIm + im});
        to.StoreReversed<Vector>(back, {evenRe - re, im - evenIm});
    }
    middle.Store(dst, count);
}
