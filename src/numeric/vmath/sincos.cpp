#include <utility>

#include "numeric/dispatch/processor_level.h"
#include "numeric/vmath/frame.h"
#include "numeric/vmath/sincos_element.h"
#include "numeric/vmath/vmath.h"

struct SinCos {
    float sin, cos;
};

/// Turns the sine and cosine of a remainder by n quarter turns.
static SinCos Turn(SinCos of, uint32_t n) {
    if (n & 1) std::swap(of.sin, of.cos);
    return {FloatOf(Bits(of.sin) ^ (n & 2) << 30), FloatOf(Bits(of.cos) ^ ((n + 1) & 2) << 30)};
}

constexpr float kShift = 0x1.8p23f;  // adding it rounds to whole numbers

/// Polynomials in double precision. Elements after the last block have a grouping of their own.
template <bool single>
static SinCos SinCosByDoubles(float x) {
    const uint32_t sign = single ? Bits(x) & kSign : 0;
    const float a = FloatOf(Bits(x) ^ sign), t = a * 0x1.45f306p-1f + kShift;
    const double n = t - kShift, r = (a + n * -0x1.921fb5444p0) - n * 0x1.68c234c4c6629p-39, z = r * r;
    const double p = (-0x1.9943e0fbea90ap-13 * z + 0x1.11073afce563fp-7) * z - 0x1.55554527af34p-3;
    const double sine = single ? (p * z) * r + r : (p * z + 1) * r;
    const double cosine =
        (((0x1.99eb9c49f772ep-16 * z - 0x1.6c0c33a81bd97p-10) * z + 0x1.55554a115b568p-5) * z - 0.5) * z + 1;
    SinCos result = Turn({float(sine), float(cosine)}, Bits(t));
    return {FloatOf(Bits(result.sin) ^ sign), result.cos};
}

/// Short polynomials in single precision.
static SinCos SinCosByFloats(float x) {
    const float t = x * 0x1.45f306p-1f + kShift, k = t - kShift;
    const float r = ((x - k * 0x1.92p0f) - k * 0x1.fb4p-12f) - k * 0x1.4442d2p-24f, z = r * r;
    const float sine = ((0x1.0b7e92p-7f * z - 0x1.554428p-3f) * z + 1) * r;
    return Turn({sine, (0x1.4b6f86p-5f * z - 0x1.ffc13cp-2f) * z + 1}, Bits(t));
}

/// Blocks that hold a large or special element are left to the slow and accurate function.
template <SinCos inBlock(float), SinCos alone(float)>
static DspStatus Run(const float* src, float* sin, float* cos, int32_t len, int32_t blockSize) {
    // By bits, because to order a NaN is an invalid operation.
    auto fits = [=](int32_t i) { return (Bits(Load(src + i)) & ~kSign) <= Bits(10000.0f); };
    auto put = [=](int32_t i, SinCos result) {
        Store(sin + i, result.sin);
        Store(cos + i, result.cos);
    };
    auto loop = [=](DspStatus& status) {
        auto slow = [&](int32_t i) { SinCosElem_F32(Load(src + i), sin + i, cos + i, status); };
        auto block = [=](int32_t i) {
            for (int32_t k = i; k < i + blockSize; ++k)
                if (!fits(k)) return false;
            for (int32_t k = i; k < i + blockSize; ++k) put(k, inBlock(Load(src + k)));
            return true;
        };
        const int32_t blocks = len - len % blockSize;
        ForBlocks(blocks, blockSize, block, slow);
        for (int32_t i = blocks; i < len; ++i) {
            if (fits(i))
                put(i, alone(Load(src + i)));
            else
                slow(i);
        }
    };
    return RunMath(len, loop, cos, sin, src);
}

DspStatus VecSinCosA_F32(const float* src, float* sin, float* cos, int32_t len) {
    return Run<SinCosByDoubles<false>, SinCosByDoubles<true>>(src, sin, cos, len, CpuLevel == 0 ? 4 : 8);
}

DspStatus VecSinCosB_F32(const float* src, float* sin, float* cos, int32_t len) {
    if (CpuLevel == 0) return VecSinCosA_F32(src, sin, cos, len);
    return Run<SinCosByFloats, SinCosByFloats>(src, sin, cos, len, 8);
}
