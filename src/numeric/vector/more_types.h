#pragma once
#include "numeric/vector/elements.h"
#include "numeric/vector/reverse.h"
#include "numeric/vector/scaling.h"

// Fills, absolute values and reversals of further element types. Arrays hold at least one element.

template <class T>
T* VecSetAll(const T* value, T* dst, uint32_t len) {
    const T x = Load(value);
    for (uint32_t i = 0; i < len; ++i) Store(dst + i, x);
    return dst;
}
inline constexpr auto VecSet_I16 = VecSetAll<int16_t>;
inline constexpr auto VecSet_C64 = VecSetAll<Complex<double>>;

/// The most negative integer becomes the highest.
template <class T>
void VecAbs(const T* src, T* dst, int32_t len) {
    Transform([](T x) { return Saturate<T>(std::abs(int64_t(x))); }, dst, len, src);
}
inline constexpr auto VecAbs_I16 = VecAbs<int16_t>;
inline constexpr auto VecAbs_I32 = VecAbs<int32_t>;
inline void VecAbs_F64(const double* src, double* dst, int32_t len) {
    Transform([](double x) { return std::fabs(x); }, dst, len, src);
}

inline constexpr auto VecReverse_U8 = VecReverse<uint8_t>;
inline constexpr auto VecReverse_U16 = VecReverse<uint16_t>;
inline constexpr auto VecReverseInPlace_U8 = VecReverseInPlace<uint8_t>;
inline constexpr auto VecReverseInPlace_U16 = VecReverseInPlace<uint16_t>;
