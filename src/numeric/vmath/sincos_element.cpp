#include "numeric/vmath/sincos_element.h"

#include <cmath>

#include "numeric/vmath/frame.h"
#include "numeric/vmath/tables.h"

ReducedAngle SinCosReduce_F64(double x) {
    using Wide = unsigned __int128;
    // The first bits of 2/pi, after a word of zeros. Multiplied by a significand and its power of
    // two, only the bits that leave less than four quarter turns matter, and 128 of them suffice.
    static constexpr uint64_t kTwoOverPi[] = {0, 0xA2F9836E4E441529, 0xFC2757D1F534DDC0, 0xDB6295993C439041,
                                              0xFE5163ABDEBBC561};
    int exponent;
    const uint32_t significand = uint32_t(std::frexp(std::fabs(x), &exponent) * 0x1p24);
    const int first = 64 + (exponent - 24) - 2, word = first / 64, shift = first % 64;
    Wide bits = (Wide(kTwoOverPi[word]) << 64 | kTwoOverPi[word + 1]) << shift;
    if (shift) bits |= kTwoOverPi[word + 2] >> (64 - shift);

    const Wide turn = bits * significand;  // a quarter turn is 2^126
    const int32_t quadrant = int32_t((turn + (Wide(1) << 125)) >> 126);
    const __int128 fraction = __int128(turn - (Wide(quadrant) << 126));
    const long double angle = fraction * 0x1p-126L * 0x1.921fb54442d18469898cp0L;
    const double head = double(angle), rest = double(angle - head);
    return x > 0 ? ReducedAngle{quadrant & 3, head, rest} : ReducedAngle{-quadrant & 3, -head, -rest};
}

/// sin(m pi/32 + r + rest) for a small r, of which the polynomials give sin(r) - r and cos(r) - 1.
static double SineNear(int32_t m, double r, double rest, double sineTail, double cosineTail) {
    const SinCosRow& at = SinCosTable[m & 63];
    const double cosine = at.cosineRest + at.power;
    // The two large terms are added with their rounding errors kept.
    const double u = at.power * r, sum1 = at.sine + u, lost1 = u + (at.sine - sum1);
    const double v = at.cosineRest * r, sum2 = sum1 + v, lost2 = v + (sum1 - sum2);
    double small = cosine * sineTail + at.sine * cosineTail;
    small += (cosine - at.sine * r) * rest + at.sineRest;
    return sum2 + ((small + lost1) + lost2);
}

void SinCosElem_F32(float x, float* sin, float* cos, DspStatus& status) {
    const uint32_t size = Bits(x) & ~kSign;
    if (size == kInfinity) {
        Store(sin, FloatOf(kDomainNan));
        Store(cos, FloatOf(kDomainNan));
        VecMathRaiseCondition(DspOutsideDomain);
        status = DspOutsideDomain;
        return;
    }
    if (size > kInfinity || size == 0) {
        Store(sin, size ? Quieted(x) : x);
        Store(cos, size ? Quieted(x) : 1.0f);
        return;
    }
    ReducedAngle angle = {0, x, 0};
    if (size >= Bits(0x1p17f)) angle = SinCosReduce_F64(x);

    // The nearest multiple of pi/32, and what is left.
    constexpr double kShift = 0x1.8p52;
    const double t = angle.angle * 0x1.45f306dc9c883p3 + kShift, k = t - kShift;
    const int32_t m = int32_t(Bits(t)) + 16 * angle.quadrant;
    const double h = angle.angle - k * 0x1.921fb544p-4, r = h - k * 0x1.0b4611a6p-38;
    const double rest = (((h - r) - k * 0x1.0b4611a6p-38) - k * 0x1.3198a2e037073p-73) + angle.rest;

    const double z = r * r;
    const double sineTail =
        ((((0x1.71de3a556c734p-19 * z - 0x1.a01a01a01a01ap-13) * z + 0x1.1111111111111p-7) * z -
          0x1.5555555555555p-3) *
         z) *
        r;
    const double cosineTail =
        (((0x1.a01a01a01a01ap-16 * z - 0x1.6c16c16c16c17p-10) * z + 0x1.5555555555555p-5) * z - 0.5) * z;
    Store(sin, float(SineNear(m, r, rest, sineTail, cosineTail)));
    Store(cos, float(SineNear(m + 16, r, rest, sineTail, cosineTail)));
}
