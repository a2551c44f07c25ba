#pragma once
#include "numeric/vmath/frame.h"
#include "numeric/vmath/tables.h"

/// Writes x^p for any pair of values.
void PowElem_F32(float x, float p, float* out, DspStatus& status);

/// The natural logarithm of a positive normal value.
inline double PowLog(double x) {
    const uint64_t bits = Bits(x);
    const int32_t exponent = int32_t(bits >> 52) - 1023;
    const double significand = DoubleOf((bits & 0x000FFFFFFFFFFFFF) | 0x3FF0000000000000);
    const uint32_t row = ((bits >> 43 & 511) + 1) >> 1;  // the nearest 1 + row/256
    const double u = (significand - (1 + row / 256.0)) * PowLogTable[row].inverse;
    const double series = ((0x1.55555555512c8p-2 * u - 0x1.fffffffffcaaep-2) * u) * u + u;
    return series + (exponent * 0x1.62e42fefa39efp-1 + PowLogTable[row].log);
}

/// An exponent in 128ths of a power of two, and the rest.
struct PowReduced {
    int32_t n;
    double r;
};
inline PowReduced PowReduce(double y) {
    constexpr double kShift = 0x1.8p52;
    const double t = y * 0x1.71547652b82fep7 + kShift;
    return {int32_t(Bits(t)), y - (t - kShift) * 0x1.62e42fefa39efp-8};
}
