#pragma once
#include <bit>

#include "numeric/dispatch/float_mode.h"
#include "numeric/vector/elements.h"

// What all elementary functions share.

/// Checks the arrays, then runs `loop(status)` with rounding to nearest and without flushing small
/// values to zero. `status` holds what the last exceptional element met.
template <class Loop, class... Arrays>
DspStatus RunMath(int32_t len, Loop loop, const Arrays*... arrays) {
    if (DspStatus status = CheckArrays(len, 1, arrays...)) return status;
    constexpr uint32_t kRoundingAndFlushing = 0xE040;
    DspStatus status = DspOk;
    RunWithCleared(kRoundingAndFlushing, [&] { loop(status); });
    return status;
}

/// Offers whole blocks to `block(i)`. Those it refuses, and what remains after the last one, go to
/// `element(i)`.
template <class Block, class Element>
void ForBlocks(int32_t len, int32_t size, Block block, Element element) {
    int32_t i = 0;
    for (; len - i >= size; i += size)
        if (!block(i))
            for (int32_t k = i; k < i + size; ++k) element(k);
    for (; i < len; ++i) element(i);
}

/// Raises the floating-point exception that belongs to a status.
void VecMathRaiseCondition(DspStatus code);

inline uint32_t Bits(float x) {
    return std::bit_cast<uint32_t>(x);
}
inline uint64_t Bits(double x) {
    return std::bit_cast<uint64_t>(x);
}
inline float FloatOf(uint32_t bits) {
    return std::bit_cast<float>(bits);
}
inline double DoubleOf(uint64_t bits) {
    return std::bit_cast<double>(bits);
}

constexpr uint32_t kSign = 0x80000000, kInfinity = 0x7F800000, kSmallestNormal = 0x00800000;
/// The result outside a function's domain.
constexpr uint32_t kDomainNan = 0xFFC00000;

/// A NaN made quiet. The compiler would drop a multiplication by a plain 1.
inline float Quieted(float nan) {
    volatile float one = 1;
    return nan * one;
}
