/*
 * Raises float arrays to a power, which is one number or a second array. PowLoop tries PowFast on
 * whole groups, computing e^(p ln x) through PowLog, PowReduce and ExpStep, and falls back to
 * PowElem_F32 for what PowFast refuses. Only that fallback touches the status.
 */
#include <cmath>

#include "numeric/dispatch/processor_level.h"
#include "numeric/vmath/exp_step.h"
#include "numeric/vmath/pow_element.h"
#include "numeric/vmath/vmath.h"

/// Computes x^p unless x is special or the result lies near the ends of the range.
static bool PowFast(float x, float p, float& result) {
    // The unsigned difference wraps for zero and subnormals, so one comparison refuses these as
    // well as negatives, infinity and NaNs.
    if (Bits(x) - kSmallestNormal >= kInfinity - kSmallestNormal) return false;
    // Below this size n stays within 16127 of zero, so the exponent field built from it lies
    // between 1 and 252, that of a normal number.
    constexpr double kLimit = 87.33380126953125;
    const double y = p * PowLog(x);
    if (!std::isless(std::fabs(y), kLimit)) return false;  // a NaN raises nothing this way
    const auto [n, r] = PowReduce(y);
    // The shift rounds down, matching the table index n & 127: n = -1 gives 2^-1 times
    // 2^(127/128).
    result = ExpStep(Int4{n}, Float4{float(r)})[0] * FloatOf(uint32_t((n >> 7) + 127) << 23);
    return true;
}

/// dst[i] = base[i] to the power exponent(i). One special element sends its whole group to the
/// slower function, whose results may differ in the last bit.
template <class Exponent>
static void PowLoop(const float* base, Exponent exponent, float* dst, int32_t len, DspStatus& status) {
    const int32_t groupSize = CpuLevel == 0 ? 4 : 8, grouped = len & ~7;
    auto slow = [&](int32_t i) { PowElem_F32(Load(base + i), exponent(i), dst + i, status); };
    auto group = [&](int32_t i) {
        // Results wait here until the whole group has succeeded; dst may be the source, and the
        // slower function must still find the original values.
        float results[8];
        for (int32_t k = 0; k < groupSize; ++k)
            if (!PowFast(Load(base + i + k), exponent(i + k), results[k])) return false;
        std::memcpy(static_cast<void*>(dst + i), results, size_t(groupSize) * sizeof(float));
        return true;
    };
    ForBlocks(grouped, groupSize, group, slow);
    // The last one to seven elements are tried singly, so a special one does not affect its
    // neighbours.
    for (int32_t i = grouped; i < len; ++i) {
        float result;
        if (PowFast(Load(base + i), exponent(i), result))
            Store(dst + i, result);
        else
            slow(i);
    }
}

static DspStatus Powx(const float* src, float p, float* dst, int32_t len, bool moreShortCuts) {
    auto loop = [=](DspStatus& status) {
        // Products leave the status alone, which loses nothing: PowElem_F32 reports no error for
        // these exponents either.
        if (p == 2)
            Transform([](float x) { return x * x; }, dst, len, src);
        else if (p == 3 && moreShortCuts)
            Transform([](float x) { return x * x * x; }, dst, len, src);
        else if (p == 4 && moreShortCuts)
            Transform([](float x) { return (x * x) * (x * x); }, dst, len, src);
        else
            PowLoop(
                src, [=](int32_t) { return p; }, dst, len, status);
    };
    return RunMath(len, loop, dst, src);
}

DspStatus VecPowxA_F32(const float* src, float p, float* dst, int32_t len) {
    return Powx(src, p, dst, len, false);
}
DspStatus VecPowxB_F32(const float* src, float p, float* dst, int32_t len) {
    return Powx(src, p, dst, len, CpuLevel > 0);
}

DspStatus VecPowA_F32(const float* a, const float* b, float* dst, int32_t len) {
    auto loop = [=](DspStatus& status) {
        PowLoop(
            a, [=](int32_t i) { return Load(b + i); }, dst, len, status);
    };
    return RunMath(len, loop, dst, b, a);
}
DspStatus VecPowB_F32(const float* a, const float* b, float* dst, int32_t len) {
    return VecPowA_F32(a, b, dst, len);
}
