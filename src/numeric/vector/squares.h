/*
 * Squares arrays element by element through Transform: floating types directly, whole numbers
 * through ScaledSquare, which widens to 64 bits before ScaleInteger scales, rounds and saturates.
 */
#pragma once
#include "numeric/vector/elements.h"
#include "numeric/vector/scaling.h"

// Squares of further element types. `dst` may be `src`.

template <class T>
void VecSqr(const T* src, T* dst, int32_t len) {
    Transform([](T x) { return x * x; }, dst, len, src);
}
inline constexpr auto VecSqr_C32 = VecSqr<Complex<float>>;
inline constexpr auto VecSqr_F64 = VecSqr<double>;
inline constexpr auto VecSqr_C64 = VecSqr<Complex<double>>;

template <class T>
T ScaledSquare(T x, int32_t scaleFactor) {
    // 65535 squared does not fit int32_t, hence the wider product. With x = 5 and scaleFactor 1,
    // 25 / 2 = 12.5 rounds to the even 12.
    return ScaleInteger<T>(int64_t(x) * x, scaleFactor);
}
template <class T>
Complex<T> ScaledSquare(Complex<T> x, int32_t scaleFactor) {
    // The imaginary part 2 * re * im reaches 2^31 when both are -32768, one more than int32_t
    // holds.
    const Complex<int64_t> square = Complex<int64_t>(x) * Complex<int64_t>(x);
    return {ScaleInteger<T>(square.re, scaleFactor), ScaleInteger<T>(square.im, scaleFactor)};
}

template <class T>
void VecSqrScaled(const T* src, T* dst, int32_t len, int32_t scaleFactor) {
    Transform([=](T x) { return ScaledSquare(x, scaleFactor); }, dst, len, src);
}
inline constexpr auto VecSqrScaled_I16 = VecSqrScaled<int16_t>;
inline constexpr auto VecSqrScaled_CI16 = VecSqrScaled<Complex<int16_t>>;
inline constexpr auto VecSqrScaled_U8 = VecSqrScaled<uint8_t>;
inline constexpr auto VecSqrScaled_U16 = VecSqrScaled<uint16_t>;
