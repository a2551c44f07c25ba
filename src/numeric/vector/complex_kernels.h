#pragma once
#include "numeric/dispatch/processor_probes.h"
#include "numeric/vector/elements.h"
#include "numeric/vector/phase.h"
#include "numeric/vector/scaling.h"

// Magnitudes, phases and products of further complex types. `dst` may be a source.

template <class Part, class Result>
Result MagnitudeOf(Part re, Part im) {
    const double x = double(re), y = double(im);
    return Result(std::sqrt(x * x + y * y));
}

template <class Part, class Result>
void VecMagnitudeOfParts(const Part* srcRe, const Part* srcIm, Result* dst, int32_t len) {
    Transform(MagnitudeOf<Part, Result>, dst, len, srcRe, srcIm);
}
inline constexpr auto VecMagnitude_F32 = VecMagnitudeOfParts<float, float>;
inline constexpr auto VecMagnitude_F64 = VecMagnitudeOfParts<double, double>;

template <class Part, class Result>
void VecMagnitudeOfComplex(const Complex<Part>* src, Result* dst, int32_t len) {
    Transform([](Complex<Part> x) { return MagnitudeOf<Part, Result>(x.re, x.im); }, dst, len, src);
}
inline constexpr auto VecMagnitude_CI16F32 = VecMagnitudeOfComplex<int16_t, float>;
inline constexpr auto VecMagnitude_C64 = VecMagnitudeOfComplex<double, double>;

// Magnitudes scaled by 2^-scaleFactor and rounded to whole numbers. For 16-bit parts the result is
// exact: no root that is not a half itself comes near enough to one for doubles to confuse them.

template <class T>
T ScaledMagnitudeOf(T re, T im, int32_t scaleFactor) {
    const double scaled = std::ldexp(MagnitudeOf<T, double>(re, im), -LimitScale(scaleFactor));
    return Saturate<T>(std::nearbyint(scaled));
}

/// Works under rounding to nearest and gives callers their own mode back.
template <class T, class... Sources>
void VecMagnitudeScaled(T* dst, int32_t len, int32_t scaleFactor, const Sources*... sources) {
    struct {
        T operator()(T re, T im) const { return ScaledMagnitudeOf(re, im, scaleFactor); }
        T operator()(Complex<T> x) const { return ScaledMagnitudeOf(x.re, x.im, scaleFactor); }
        int32_t scaleFactor;
    } magnitude{scaleFactor};
    auto work = [&] { Transform(magnitude, dst, len, sources...); };
    const uint32_t mode = FpuSetMxcsrRounding(0);
    RunAlone(work);
    FpuSetMxcsrRounding(mode & kMxcsrRounding);
}
inline void VecMagnitudeScaled_I16(const int16_t* srcRe, const int16_t* srcIm, int16_t* dst, int32_t len,
                                   int32_t scaleFactor) {
    VecMagnitudeScaled(dst, len, scaleFactor, srcRe, srcIm);
}
inline void VecMagnitudeScaled_CI16(const Complex<int16_t>* src, int16_t* dst, int32_t len,
                                    int32_t scaleFactor) {
    VecMagnitudeScaled(dst, len, scaleFactor, src);
}
inline void VecMagnitudeScaled_CI32(const Complex<int32_t>* src, int32_t* dst, int32_t len,
                                    int32_t scaleFactor) {
    VecMagnitudeScaled(dst, len, scaleFactor, src);
}

inline void VecPhase_F32(const float* srcRe, const float* srcIm, float* dst, int64_t len) {
    VecPhaseOf([=](int64_t i) { return ComplexF32(Load(srcRe + i), Load(srcIm + i)); }, dst, len);
}

inline void VecMulComplexInPlace_F32(const ComplexF32* src, ComplexF32* srcdst, int64_t len) {
    for (int64_t i = 0; i < len; ++i) Store(srcdst + i, Load(src + i) * Load(srcdst + i));
}
