#pragma once

// Tables of the elementary functions, exact to the last bit.

/// 2^(k/128) is hi (1 + lo); hi is cut off, so lo is never negative.
struct ExpRow {
    float hi, lo;
};
extern const ExpRow PowExpTable[128];

/// The same powers as doubles.
extern const double PowElemExpTable[128];

/// Of 1 + j/256.
struct LogRow {
    double log, inverse;
};
extern const LogRow PowLogTable[257];

/// For a significand near 1 + j/128: a short reciprocal, scaled by 111/256, and the logarithm that
/// multiplying by it takes away, as a short high part and a low part.
struct Log10Row {
    float reciprocal, high, low;
};
extern const Log10Row Log10Table[129];

/// Of the angle m pi/32. The cosine is power + cosineRest, so that products with `power` are exact;
/// the sine is sine + sineRest.
struct SinCosRow {
    double cosineRest, sine, sineRest, power;
};
extern const SinCosRow SinCosTable[64];
