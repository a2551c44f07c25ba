/*
 * Takes square roots of float arrays with one of three four-lane methods, chosen by grade and
 * CpuLevel from two tables. Sqrt gives the method whole blocks of zeros and positive normal
 * values; other blocks and the tail go through SqrtElement, which uses the same method and alone
 * sets the status.
 */
#include "numeric/dispatch/processor_level.h"
#include "numeric/vector/lanes.h"
#include "numeric/vmath/frame.h"
#include "numeric/vmath/vmath.h"

using Method = Float4(Float4);

static Float4 Root(Float4 x) {
    return _mm_sqrt_ps(x);
}

// Multiplies x by an estimate of 1/sqrt(x), good to about 11 bits. A zero lane would give a NaN,
// so callers must keep zeros out.
static Float4 RootByEstimate(Float4 x) {
    return Float4(_mm_rsqrt_ps(x)) * x;
}

/// The estimate, refined by a series. Its bits are cut so that most products are exact.
static Float4 RootBySeries(Float4 x) {
    // Leaves 9 significant bits, so high * y and y * y need at most 18 of the 24 available.
    constexpr int32_t kShort = int32_t(0xFFFF8000);
    const Float4 y = Float4(Int4(_mm_rsqrt_ps(x)) & kShort);
    const Float4 high = Float4(Int4(x) & kShort), low = x - high;
    const Float4 exact = high * y, y2 = y * y;
    const Float4 e = y2 * low + (high * y2 - 1);
    // With e = x y^2 - 1, the root is x y (1 + e)^(-1/2), and p is the series of that last factor
    // less 1. For x = 2 and y = 0.70703125, e is -0.0002136 and the root 1.4140625 + 0.0001511 =
    // 1.4142136.
    const Float4 p = e * ((-0.3125f * e + 0.375f) * e + -0.5f);
    return ((p * y) * x + low * y) + exact;
}

static bool IsOrdinary(float x) {
    return Bits(x) - kSmallestNormal < kInfinity - kSmallestNormal;
}

template <Method method>
static void SqrtElement(float x, float* out, DspStatus& status) {
    const uint32_t size = Bits(x) & ~kSign;
    float result = x;  // zeros and infinity
    if (size > kInfinity) {
        result = Quieted(x);
    } else if (size != 0 && Bits(x) & kSign) {
        result = FloatOf(kDomainNan);
        status = DspOutsideDomain;
    } else if (IsOrdinary(x)) {
        result = method(Float4{x, x, x, x})[0];
    } else if (size != 0 && size < kSmallestNormal) {
        // The scale is an even power of two so that its root is exact: 2^-140 becomes 2^-114, its
        // root 2^-57, and the result 2^-70.
        x *= 0x1p26f;
        result = method(Float4{x, x, x, x})[0] * 0x1p-13f;
    }
    Store(out, result);
}

template <Method method>
static DspStatus Sqrt(const float* src, float* dst, int32_t len) {
    return RunMath(
        len,
        [=](DspStatus& status) {
            auto block = [=](int32_t i) {
                const Float4 x = LoadLanes<Float4>(src + i);
                const auto zero = x == 0;
                // A refused block has written nothing yet, so its elements can still be read when
                // dst is the source.
                if (!All(zero | (Word4(x) - kSmallestNormal < kInfinity - kSmallestNormal))) return false;
                // An estimate for 0 is infinite, and their product an invalid operation.
                const Float4 one = {1, 1, 1, 1}, result = zero ? x : method(zero ? one : x);
                std::memcpy(static_cast<void*>(dst + i), &result, sizeof result);
                return true;
            };
            ForBlocks(len, 4, block, [&](int32_t i) { SqrtElement<method>(Load(src + i), dst + i, status); });
        },
        dst, src);
}

using Variant = DspStatus(const float*, float*, int32_t);
constexpr LevelTable<Variant> kGradeA = {Sqrt<RootBySeries>, Sqrt<RootBySeries>, Sqrt<RootBySeries>,
                                         Sqrt<Root>, Sqrt<Root>};
constexpr LevelTable<Variant> kGradeB = {Sqrt<RootBySeries>, Sqrt<RootByEstimate>, Sqrt<RootByEstimate>,
                                         Sqrt<RootByEstimate>, Sqrt<RootByEstimate>};

DspStatus VecSqrtA_F32(const float* src, float* dst, int32_t len) {
    return kGradeA[CpuLevel](src, dst, len);
}
DspStatus VecSqrtB_F32(const float* src, float* dst, int32_t len) {
    return kGradeB[CpuLevel](src, dst, len);
}
