/*
 * Takes decimal logarithms of float arrays by one of two methods, a table or a polynomial alone.
 * An entry point picks the method type, and Log10 runs it over the array inside RunMath.
 * Log10Elem_F32 settles zeros, negatives and infinity, leaves NaNs to the method's OfNan, and
 * scales subnormals, so Compute sees only positive normal values.
 */
#include "numeric/dispatch/processor_level.h"
#include "numeric/vmath/frame.h"
#include "numeric/vmath/tables.h"
#include "numeric/vmath/vmath.h"

/// What scaling a subnormal argument by `factor` adds to its logarithm.
struct Log10Scale {
    float factor, logarithm;
};

/// Table and polynomial, with high and low parts added apart.
struct Log10ByTable {
    // Even 2^-149 has to become normal: times 2^23 it is 2^-126, the smallest normal value. The
    // second number is 23 log10(2).
    static constexpr Log10Scale scale = {0x1p23f, 0x1.bb1dbcp2f};

    static float Compute(float x, float shift) {
        const uint32_t bits = Bits(x);
        // Rounds the significand to the nearest 1 + j/128, where j can reach 128; 1.5 gives row
        // 64.
        const Log10Row& row = Log10Table[(((bits & 0x007F8000) + 0x8000) & 0x00FF0000) >> 16];
        // k steps up at the significand 1.49609375, exactly where row 64 begins, so 1.5 already
        // has k = 1.
        const float k = float(int32_t(bits - 0x3F3F8000) >> 23);
        const float m = FloatOf((bits & 0x007FFFFF) | 0x3F800000), high = FloatOf(Bits(m) & 0xFFFF8000);
        const float a = high * row.reciprocal - 0x1.bcp-2f, b = (m - high) * row.reciprocal, u = b + a;
        const float kHigh = 0.3125f * k + row.high, kLow = k * -0x1.77d95ep-7f + row.low;
        // Near 1 the small part must join the large ones first.
        const float sum = (a + kHigh) + (kLow == 0 ? b : 0);
        const float p = ((-0x1.8931dp1f * u + 0x1.c6a13ep0f) * u - 0x1.27af2ep0f) * u + 0x1.a7a6ccp-10f;
        // Small terms are summed before the large ones join; b enters once, either here or in sum.
        return (((u * p + kLow) + (kLow == 0 ? 0 : b)) - shift) + sum;
    }
    static float OfNan(float x) {
        [[maybe_unused]] volatile float raised = Quieted(x);
        return x;
    }
};

/// A polynomial alone.
struct Log10ByPolynomial {
    static constexpr Log10Scale scale = {0x1p126f, 0x1.2f703p5f};

    static float Compute(float x, float shift) {
        const uint32_t bits = Bits(x), fraction = bits & 0x007FFFFF;
        // Carries into bit 23 for fractions from 0x3504F3, about sqrt(2). The significand is then
        // halved and k raised: 1.5 gives k = 1 and t = -0.25.
        const uint32_t aboveRoot2 = (fraction + 0x004AFB0D) & 0x00800000;
        const float k = float(int32_t(((bits & kInfinity) + aboveRoot2) >> 23) - 127);
        const float t = FloatOf(fraction | (aboveRoot2 ^ 0x3F800000)) - 1;
        const float q =
            ((((0x1.3c68b4p-4f * t - 0x1.e4e7dap-4f) * t + 0x1.2b54f2p-3f) * t - 0x1.bc2774p-3f) * t +
             0x1.bcb35ep-2f) *
            t;
        return (q + k * 0x1.344136p-2f) - shift;
    }
    static float OfNan(float x) { return Quieted(x); }
};

template <class Method>
static float Log10Elem_F32(float x, DspStatus& status) {
    const uint32_t bits = Bits(x), size = bits & ~kSign;
    if (size > kInfinity) return Method::OfNan(x);
    if (size == 0) {
        status = DspSingularity;
        return FloatOf(kInfinity | kSign);
    }
    // Catches minus infinity too, so it must precede the infinity test.
    if (bits & kSign) {
        status = DspOutsideDomain;
        return FloatOf(kDomainNan);
    }
    if (size == kInfinity) return x;
    if (size < kSmallestNormal) return Method::Compute(x * Method::scale.factor, Method::scale.logarithm);
    return Method::Compute(x, 0);
}

template <class Method>
static DspStatus Log10(const float* src, float* dst, int32_t len) {
    auto loop = [=](DspStatus& status) {
        for (int32_t i = 0; i < len; ++i) Store(dst + i, Log10Elem_F32<Method>(Load(src + i), status));
    };
    return RunMath(len, loop, dst, src);
}

DspStatus VecLog10A_F32(const float* src, float* dst, int32_t len) {
    return Log10<Log10ByTable>(src, dst, len);
}
DspStatus VecLog10B_F32(const float* src, float* dst, int32_t len) {
    return CpuLevel == 0 ? VecLog10A_F32(src, dst, len) : Log10<Log10ByPolynomial>(src, dst, len);
}
