#pragma once
#include "numeric/fft/complex_lanes.h"

// Transforms of two, four and eight values, in place, each value a vector of independent ones.
// The order of every operation is part of the result: spectra must not change with the build.

/// sqrt(1/2), and the float above it that the passes of large transforms use instead.
constexpr float kHalfRoot = 0x1.6a09e6p-1f;
constexpr float kHalfRootAbove = 0x1.6a09e8p-1f;

template <class Vector>
FFT_INLINE void Radix2(ComplexLanes<Vector>* x) {
    ComplexLanes<Vector> sum = x[0] + x[1];
    x[1] = x[0] - x[1];
    x[0] = sum;
}

template <class Vector>
FFT_INLINE void Radix4(ComplexLanes<Vector>* x) {
    ComplexLanes<Vector> even = x[0] + x[2], evenTurn = x[0] - x[2];
    ComplexLanes<Vector> odd = x[1] + x[3], oddTurn = x[1] - x[3];
    x[0] = even + odd, x[2] = even - odd;
    x[1] = SubTurned(evenTurn, oddTurn), x[3] = AddTurned(evenTurn, oddTurn);
}

/// `kSumFirst`: the eighth turns multiply a sum once instead of adding two products.
template <bool kSumFirst, class Vector>
FFT_INLINE void Radix8(ComplexLanes<Vector>* x, float root) {
    ComplexLanes<Vector> sum04 = x[0] + x[4], dif04 = x[0] - x[4], sum26 = x[2] + x[6], dif26 = x[2] - x[6];
    ComplexLanes<Vector> sum15 = x[1] + x[5], dif15 = x[1] - x[5], sum37 = x[3] + x[7], dif37 = x[3] - x[7];
    ComplexLanes<Vector> even = sum04 + sum26, evenTurn = sum04 - sum26;
    ComplexLanes<Vector> odd = sum15 + sum37, oddTurn = sum15 - sum37;
    x[0] = even + odd, x[4] = even - odd;
    x[2] = SubTurned(evenTurn, oddTurn), x[6] = AddTurned(evenTurn, oddTurn);

    ComplexLanes<Vector> one = SubTurned(dif15, dif37), three = AddTurned(dif15, dif37);
    if constexpr (kSumFirst) {
        one = {root * (one.re + one.im), root * (one.im - one.re)};
        three = {-root * (three.re - three.im), -root * (three.im + three.re)};
    } else {
        one = {root * one.re, root * one.im}, three = {-root * three.re, -root * three.im};
        one = {one.re + one.im, one.im - one.re}, three = {three.re - three.im, three.im + three.re};
    }
    ComplexLanes<Vector> first = SubTurned(dif04, dif26), third = AddTurned(dif04, dif26);
    x[1] = first + one, x[5] = first - one, x[3] = third + three, x[7] = third - three;
}
