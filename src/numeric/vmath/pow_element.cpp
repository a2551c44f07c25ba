/*
 * Computes x^p for one pair of any values. PowElem_F32 answers the trivial cases, sends finite
 * pairs with a real power to Compute, which works on the size of x in double precision, and leaves
 * the rest to SpecialPower.
 */
#include "numeric/vmath/pow_element.h"

#include <cmath>

static bool IsInteger(float p) {
    return std::isfinite(p) && std::trunc(p) == p;
}
static bool IsOddInteger(float p) {
    // Floats from 2^24 on are all even, and the bound also keeps the conversion to int32_t in
    // range.
    return IsInteger(p) && std::fabs(p) < 0x1p24f && int32_t(p) & 1;
}

/// The size of x^p for a finite x and p, neither of them 0.
static double Compute(float x, float p) {
    double size = std::fabs(x), extra = 0;
    if (size < 0x1p-126) size *= 0x1.226af33b1fdc1p33, extra = 23;  // e^23
    const double y = p * (PowLog(size) - extra);
    constexpr double kLimit = 708.396484375;
    // Converted to float by the caller, 2^1017 becomes infinity.
    if (std::fabs(y) >= kLimit) return y > 0 ? 0x1p1017 : 0;
    const auto [n, r] = PowReduce(y);
    // Adds the whole powers of two to the exponent field; n = -130 takes entry 126 and lowers the
    // exponent by 2.
    const double power = DoubleOf(Bits(PowElemExpTable[n & 127]) + (uint64_t(n >> 7) << 52));
    return power + ((0x1.5555555555555p-3 * r + 0.5) * r * r + r) * power;
}

/// The results that no computation gives. `domain` tells of arguments that have no power.
static float SpecialPower(float x, float p, bool& domain) {
    const float size = std::fabs(x), infinity = FloatOf(kInfinity);
    if (std::isnan(x)) return x;
    if (std::isnan(p)) return p;
    if (std::isinf(p)) {
        domain = size == 0 && p < 0;
        return size == 1 ? 1 : (size > 1) == (p > 0) ? infinity : 0;
    }
    if (size != 0 && size != infinity) {  // a negative base with a fraction as exponent
        domain = true;
        return FloatOf(kDomainNan);
    }
    domain = size == 0 && p < 0;
    // 0^-3 and infinity^2 give infinity, 0^3 and infinity^-2 give 0.
    const float result = (size == 0) == (p < 0) ? infinity : 0;
    return IsOddInteger(p) ? std::copysign(result, x) : result;
}

void PowElem_F32(float x, float p, float* out, DspStatus& status) {
    // Comes first because these give 1 even when the other argument is a NaN.
    if (p == 0 || x == 1) return Store(out, 1.0f);
    const bool computable = std::isfinite(x) && x != 0 && std::isfinite(p) && (x > 0 || IsInteger(p));
    if (computable) {
        const double sign = x < 0 && IsOddInteger(p) ? -1 : 1;
        return Store(out, float(Compute(x, p) * sign));
    }
    bool domain = false;
    Store(out, SpecialPower(x, p, domain));
    if (!domain) return;
    status = DspOutsideDomain;
    VecMathRaiseCondition(DspOutsideDomain);
}
