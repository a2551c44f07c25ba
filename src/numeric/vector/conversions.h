#pragma once
#include <bit>
#include <cmath>

#include "numeric/dispatch/float_mode.h"
#include "numeric/dispatch/processor_probes.h"
#include "numeric/vector/elements.h"
#include "numeric/vector/scaling.h"

// Conversions between element types. `rndMode` 0 cuts fractions off, any other value rounds to the
// nearest. Arrays hold at least one element.

/// 2^-scaleFactor, as far as single precision reaches.
inline float DspScaleMultiplier(int32_t scaleFactor) {
    return std::ldexp(1.0f, -LimitScale(scaleFactor));
}

/// To whole numbers, scaled and limited; NaNs become 0.
template <class Real, class Int>
void VecConvertToInteger(const Real* src, Int* dst, int32_t len, int32_t rndMode, int32_t scaleFactor) {
    constexpr double kLowest = std::numeric_limits<Int>::min(), kHighest = std::numeric_limits<Int>::max();
    constexpr uint32_t kInvalid = 0x1, kDenormalsAreZero = 0x40;
    const double multiplier = DspScaleMultiplier(scaleFactor);
    auto convert = [=] {
        auto one = [=](Real x) {
            if (std::isnan(x)) return Int(0);
            // The multiplier may have become 0 or infinite.
            double scaled = x == 0 || std::isinf(x) ? x : x * multiplier;
            scaled = scaled < kHighest ? scaled : kHighest;
            scaled = scaled > kLowest ? scaled : kLowest;
            const __m128d value = _mm_set_sd(scaled);
            return Int(rndMode ? _mm_cvtsd_si32(value) : _mm_cvttsd_si32(value));
        };
        Transform(one, dst, len, src);
    };
    const uint32_t saved = FpuGetMxcsr();
    if (rndMode && saved & kMxcsrRounding) FpuLoadMxcsr(saved & ~(kMxcsrRounding | kDenormalsAreZero));
    RunAlone(convert);
    // Callers get their rounding and their flags back, but not the flushing of tiny operands.
    if ((FpuGetMxcsr() ^ saved) & (kMxcsrRounding | kInvalid)) FpuLoadMxcsr(saved & ~kDenormalsAreZero);
}
inline constexpr auto VecConvert_F32I8 = VecConvertToInteger<float, int8_t>;
inline constexpr auto VecConvert_F32U8 = VecConvertToInteger<float, uint8_t>;
inline constexpr auto VecConvert_F32I16 = VecConvertToInteger<float, int16_t>;
inline constexpr auto VecConvert_F32U16 = VecConvertToInteger<float, uint16_t>;
inline constexpr auto VecConvert_F32I32 = VecConvertToInteger<float, int32_t>;
inline constexpr auto VecConvert_F64I32 = VecConvertToInteger<double, int32_t>;

/// To a type that holds every value exactly.
template <class From, class To>
void VecConvertExactly(const From* src, To* dst, int32_t len) {
    Transform([](From x) { return To(x); }, dst, len, src);
}
inline constexpr auto VecConvert_U8F32 = VecConvertExactly<uint8_t, float>;
inline constexpr auto VecConvert_I8F32 = VecConvertExactly<int8_t, float>;
inline constexpr auto VecConvert_U16F32 = VecConvertExactly<uint16_t, float>;
inline constexpr auto VecConvert_I32F64 = VecConvertExactly<int32_t, double>;

// Half precision, kept as 16-bit patterns. Products with 2^112 and its inverse move the exponent
// between the two formats' biases and handle subnormal values on the way.

inline uint16_t HalfOf(float x, int32_t rndMode) {
    const uint32_t sign = std::bit_cast<uint32_t>(x) >> 31 << 15;
    float size = std::fabs(x);
    const float highest = rndMode || !(size < INFINITY) ? 65536.0f : 0x1.fffffep15f;
    size = size > highest ? highest : size;
    const uint32_t bits = std::bit_cast<uint32_t>(size * 0x1p-112f);
    if (!rndMode) return uint16_t(sign | (bits >> 13 & 0x7FFF));
    return uint16_t(sign | std::min((bits + 0xFFF + (bits >> 13 & 1)) >> 13, 0x7FFFu));
}

inline float FloatOfHalf(uint16_t half) {
    uint32_t bits = uint32_t(half & 0x8000) << 16 | uint32_t(half & 0x7FFF) << 13;
    if ((half & 0x7C00) == 0x7C00) bits |= 0x7F800000;
    return std::bit_cast<float>(bits) * 0x1p112f;
}

inline void VecConvert_F32F16(const float* src, uint16_t* dst, int32_t len, int32_t rndMode) {
    Transform([=](float x) { return HalfOf(x, rndMode); }, dst, len, src);
}
inline void VecConvert_I16F16(const int16_t* src, uint16_t* dst, int32_t len, int32_t rndMode) {
    Transform([=](int16_t x) { return HalfOf(x, rndMode); }, dst, len, src);
}
inline void VecConvert_F16F32(const uint16_t* src, float* dst, int32_t len) {
    Transform(FloatOfHalf, dst, len, src);
}

inline void VecConvert_F16I16(const uint16_t* src, int16_t* dst, int32_t len, int32_t rndMode,
                              int32_t scaleFactor) {
    auto convert = [=](uint16_t half) {
        const double scaled = std::ldexp(double(FloatOfHalf(half)), -LimitScale(scaleFactor));
        if (std::isnan(scaled)) return int16_t(0);
        return int16_t(Saturate<int16_t>(rndMode ? std::nearbyint(scaled) : std::trunc(scaled)));
    };
    Transform(convert, dst, len, src);
}
