#pragma once
#include "numeric/dispatch/conventions.h"

/// Writes the sine and cosine of any value, rounded once from more than double precision.
void SinCosElem_F32(float x, float* sin, float* cos, DspStatus& status);

/// An angle without its quarter turns.
struct ReducedAngle {
    int32_t quadrant;    // 0 to 3
    double angle, rest;  // their sum lies between -pi/4 and pi/4
};
/// Reduces a finite single-precision value of at least 2^17 in size.
ReducedAngle SinCosReduce_F64(double x);
