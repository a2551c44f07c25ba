#pragma once
#include <algorithm>
#include <cmath>

#include "numeric/dispatch/conventions.h"
#include "numeric/vector/lanes.h"

/// The angle of one value that has no quotient of its parts.
inline float PhaseOfSpecial(float re, float im) {
    if (std::isnan(re)) return std::fabs(re);
    if (std::isnan(im)) return std::fabs(im);
    if (re == 0 && im == 0) return 0;
    if (std::isinf(re) && re > 0 && std::isfinite(im)) return 0;
    return float(std::atan2(double(im), double(re)));
}

/// The angles of four values: a rational approximation of the arctangent of the parts' quotient,
/// taken so that it lies between 0 and 1.
inline Float4 PhaseOfFour(Float4 re, Float4 im) {
    constexpr float kHalfPi = 1.57079637f, kPi = 3.14159274f;
    const Float4 sign = {-0.0f, -0.0f, -0.0f, -0.0f};
    // Silence is no invalid operation, which a host may have made an error: 0 is never divided by 0.
    const Float4 one = {1, 1, 1, 1}, a = re == 0 ? one : _mm_andnot_ps(sign, re), b = _mm_andnot_ps(sign, im);
    const auto steep = a < b;
    const Float4 u = (steep ? a : b) / (steep ? b : a), z = u * u;
    const Float4 p = ((0.00856118929f * z + 0.280504555f) * z + 1.12023401f) * z + 1;
    const Float4 q = ((0.0490175895f * z + 0.565030992f) * z + 1.45356715f) * z + 1;
    Float4 angle = p * u / q;
    angle = steep ? kHalfPi - angle : angle;
    angle = re < 0 ? kPi - angle : angle;
    angle = _mm_or_ps(angle, _mm_and_ps(sign, im));

    // Times 0, only infinities and NaNs differ from 0.
    const auto special = (re == 0) | (re * 0 != 0) | (im * 0 != 0);
    if (Any(special))
        for (int i = 0; i < 4; ++i)
            if (re[i] == 0 || !std::isfinite(re[i]) || !std::isfinite(im[i]))
                angle[i] = PhaseOfSpecial(re[i], im[i]);
    return angle;
}

/// Special values leave flags behind that mean nothing to the caller.
inline void ClearPhaseFlags() {
    constexpr unsigned kFlags = _MM_EXCEPT_INVALID | _MM_EXCEPT_UNDERFLOW;
    if (unsigned mode = _mm_getcsr(); mode & kFlags) _mm_setcsr(mode & ~kFlags);
}

/// Angles of `value(i)`, in blocks of four.
template <class Value>
void VecPhaseOf(Value value, float* dst, int64_t len) {
    for (int64_t i = 0; i < len; i += 4) {
        const int64_t count = std::min<int64_t>(len - i, 4);
        Float4 re = {1, 1, 1, 1}, im = re;
        for (int64_t lane = 0; lane < count; ++lane) {
            ComplexF32 x = value(i + lane);
            re[lane] = x.re, im[lane] = x.im;
        }
        const Float4 phase = PhaseOfFour(re, im);
        std::memcpy(static_cast<void*>(dst + i), &phase, size_t(count) * sizeof(float));
    }
    ClearPhaseFlags();
}
