/*
 * Computes e^x over float arrays in two grades. Both split x into a whole power of two and a small
 * remainder, approximate the remainder's exponential and write the power straight into exponent
 * bits. Grade A works on blocks of four and has a separate path for single elements and arguments
 * out of range. Grade B chooses a float or a double polynomial for each element, and becomes grade
 * A at CpuLevel 0.
 */
#include "numeric/dispatch/processor_level.h"
#include "numeric/vmath/exp_step.h"
#include "numeric/vmath/frame.h"
#include "numeric/vmath/vmath.h"

// Bit patterns of the arguments where results leave the range of normal floats.
constexpr uint32_t kSpecial = 0x42AEAC50, kOverflow = 0x42B17218, kZero = 0xC2CE8ED1;

// Grade A: 128 tabled powers of two and a short polynomial.

/// The result is `value` times 2^exponent.
struct ExpParts {
    Float4 value;
    Int4 exponent;
};

static ExpParts ExpByTable(Float4 x) {
    constexpr float kShift = 0x1.6p23f;  // adding it rounds to whole numbers
    // From 2^23 to 2^24 floats are 1 apart, so the low bits of t hold n, the whole number nearest
    // to 128 x / ln 2. For x = 1, n is 185: the exponent is 185 >> 7 = 1, and 57/128 and r =
    // -0.0018 are left to ExpStep.
    const Float4 t = x * 0x1.715476p7f + kShift, k = t - kShift;
    // ln 2 / 128 is subtracted in two parts; the first has so few bits that its product with k is
    // exact.
    const Float4 r = (x - k * 0x1.63p-8f) - k * -0x1.bd0106p-20f;
    const Int4 n = Int4(t) - 0x4B300000;
    return {ExpStep(n, r), n >> 7};
}

static Float4 PowerOfTwo(Int4 exponent) {
    return Float4((exponent + 127) << 23);
}

/// Results below the normal range, computed with more precision and rounded once.
static float ExpSubnormal(float x) {
    constexpr double kShift = 0x1.8p52;
    // t rounds u to a whole number and f is what is left, from -0.5 to 0.5. A double holds even
    // 2^-149 as a normal number, so precision is lost to the subnormal range only in the final
    // conversion.
    const double u = x * 0x1.71547652b82fep0, t = kShift + u, f = (kShift - t) + u, g = f * f;
    const double odd = ((0x1.5f456a8a729ecp-10 * g + 0x1.c6aed4b951dp-5) * g + 0x1.62e430c7e922cp-1) * f +
                       0x1.00000002614ffp0;
    const double even = ((0x1.41d33371366f6p-13 * g + 0x1.3b2dbbc0f45aep-7) * g + 0x1.ebfbdadcb0ca8p-3) * g;
    const uint64_t power = (Bits(t) - Bits(kShift) + 1023) << 52;
    return float((even + odd) * DoubleOf(power));
}

static void ExpElemA_F32(float x, float* out, DspStatus& status) {
    // Volatile, so that these products really raise their exceptions.
    volatile float huge = 0x1p127f, tiny = 0x1p-126f;
    const uint32_t bits = Bits(x), size = bits & ~kSign;
    float result;
    if (size > kInfinity) {
        result = x + x;
    } else if (size == kInfinity) {
        result = x > 0 ? x : 0;
    } else if (size >= kSpecial && x > 0 && bits >= kOverflow) {
        result = huge * huge;
        status = DspOverflow;
    } else if (size >= kSpecial && x < 0) {
        result = bits < kZero ? ExpSubnormal(x) : tiny * tiny;
        status = DspUnderflow;
    } else {
        ExpParts parts = ExpByTable(Float4{x, x, x, x});
        // Just below the overflow limit n can round up to 16384. PowerOfTwo would turn its
        // exponent 128 into infinity, so the scaling takes two steps.
        if (parts.exponent[0] == 128)
            result = parts.value[0] * 0x1p127f * 2;
        else
            result = (parts.value * PowerOfTwo(parts.exponent))[0];
    }
    Store(out, result);
}

DspStatus VecExpA_F32(const float* src, float* dst, int32_t len) {
    return RunMath(
        len,
        [=](DspStatus& status) {
            auto block = [=](int32_t i) {
                Float4 x = LoadLanes<Float4>(src + i);
                // One argument out of range, or not a number, rejects the block before anything is
                // stored.
                if (!All((Int4(x) & 0x7FFFFFFF) < int32_t(kSpecial))) return false;
                ExpParts parts = ExpByTable(x);
                Float4 result = parts.value * PowerOfTwo(parts.exponent);
                std::memcpy(static_cast<void*>(dst + i), &result, sizeof result);
                return true;
            };
            ForBlocks(len, 4, block, [&](int32_t i) { ExpElemA_F32(Load(src + i), dst + i, status); });
        },
        dst, src);
}

// Grade B: a polynomial alone.

static float ExpByPolynomial(float x) {
    constexpr float kShift = 0x1.8p23f;
    const float t = 0x1.715476p0f * x + kShift, n = t - kShift, r = x - n * 0x1.62e43p-1f;
    const float p = ((0x1.55551ap-3f * r + 0x1.01ecaep-1f) * r + 0x1.0002f4p0f) * r + 1.0f;
    // The shift pushes out the high bits of t and leaves n + 127 in the exponent field.
    return p * FloatOf((Bits(t) + 127) << 23);
}

/// For results near the ends of the range and beyond.
static float ExpByDoublePolynomial(float x, DspStatus& status) {
    const uint32_t bits = Bits(x);
    if ((bits & ~kSign) > kInfinity) return x;
    // Infinite arguments have exact results and leave the status alone.
    if (bits >= kOverflow && bits < kInfinity) status = DspOverflow;
    if (bits >= (kSpecial | kSign) && bits < (kInfinity | kSign)) status = DspUnderflow;
    // From about 88.72 up to 160 the conversion to float at the end yields infinity by itself.
    if (x >= 160) return FloatOf(kInfinity);
    if (x < -160) return 0;
    constexpr double kShift = 0x1.8p52;
    const double t = x * 0x1.71547652b82fep0 + kShift, n = t - kShift, r = x - n * 0x1.62e42fefa39efp-1;
    const double high = ((0x1.6ab8cdd691a9dp-10 * r + 0x1.126dbd49cfe0bp-7) * r + 0x1.55589d9bc30d4p-5) * r;
    const double q =
        (((high + 0x1.5554092d1e188p-3) * r + 0x1.fffffaa729c2fp-2) * r + 0x1.0000009cef2eep0) * r +
        0x1.00000002662e5p0;
    return float(q * DoubleOf((Bits(t) + 1023) << 52));
}

DspStatus VecExpB_F32(const float* src, float* dst, int32_t len) {
    if (CpuLevel == 0) return VecExpA_F32(src, dst, len);
    return RunMath(
        len,
        [=](DspStatus& status) {
            constexpr uint32_t kFloatRange = 0x42AE8000;
            for (int32_t i = 0; i < len; ++i) {
                float x = Load(src + i);
                // Keeps |x| below 87.25 and so n within -126 to 126, which PowerOfTwo's float
                // counterpart here can express; infinities and values that are not numbers fail
                // the test too.
                bool common = (Bits(x) & ~kSign) < kFloatRange;
                Store(dst + i, common ? ExpByPolynomial(x) : ExpByDoublePolynomial(x, status));
            }
        },
        dst, src);
}
