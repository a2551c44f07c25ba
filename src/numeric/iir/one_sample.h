#pragma once
#include "numeric/iir/sample_formats.h"
#include "numeric/iir/state.h"

// Filtering one sample at a time, in transposed direct form II. The order of additions is part of
// the result: sounds must not change with the build.

/// a b + d, where d is added between the products with the two parts of b.
template <class T>
Complex<T> AddWithin(Complex<T> a, Complex<T> b, Complex<T> d) {
    return {(a.re * b.re + d.re) - a.im * b.im, (a.im * b.re + d.im) + a.re * b.im};
}

/// Samples through one section of a cascade of so many, in place.
template <class Value>
void IirBiquadSamples(Value* signal, int32_t count, const Value* coefs, Value* delay, int32_t sections) {
    const Value b0 = coefs[0], b1 = coefs[1], b2 = coefs[2], a1 = coefs[3], a2 = coefs[4];
    Value d0 = delay[0], d1 = delay[1];
    for (int32_t i = 0; i < count; ++i) {
        const Value x = signal[i];
        Value y = b0 * x + d0, next = b1 * x + d1;
        if constexpr (std::same_as<Value, Complex<double>>) {
            y = AddWithin(b0, x, d0);
        } else if constexpr (std::same_as<Value, Complex<float>>) {
            if (sections < 5) y = AddWithin(x, b0, d0), next = AddWithin(x, b1, d1);
        }
        d0 = std::same_as<Value, double> ? b1 * x + (d1 - a1 * y) : next - a1 * y;
        d1 = b2 * x - a2 * y;
        signal[i] = y;
    }
    delay[0] = d0, delay[1] = d1;
}

/// One sample through all sections of a cascade.
template <class Value>
Value IirOneBiquad(Value x, const Value* coefs, Value* delay, int32_t sections) {
    for (int32_t s = 0; s < sections; ++s)
        IirBiquadSamples(&x, 1, coefs + s * kSectionCoefs, delay + s * kSectionDelay, sections);
    return x;
}

/// One sample through a direct form of order N, whose delay line ends with a zero.
template <class Value>
Value IirOne(Value x, const Value* coefs, Value* delay, int32_t N) {
    const Value *b = coefs, *a = coefs + N;
    if (N == 0) return b[0] * x;
    Value y = b[0] * x + delay[0];
    if constexpr (std::same_as<Value, Complex<float>>)
        if (N >= 4) y = AddWithin(x, b[0], delay[0]);
    for (int32_t k = 0; k < N; ++k) delay[k] = (b[k + 1] * x - a[k + 1] * y) + delay[k + 1];
    return y;
}
