#pragma once
#include <vector>

#include "core/name_table.h"

/// Weights that fade a stretch of signal in and out.
class RSignalWindow {
public:
    enum Kind { Rectangular, Hamming, Hann, Blackman, Cosine, Lanczos, Bartlett, Gauss, Kaiser };
    static const RNameTable kKindNames;

    /// At least 3 values. With `complement` the first half becomes what the second half lacks to 1.
    void Generate(int length, int kind, bool complement = false);
    /// The modified Bessel function of order 0.
    static double I0(double x);

    std::vector<float> values;
    float sum = 0, sumOfSquares = 0;
    double attenuation = 0;  // of the Kaiser window's side lobes, in dB; set before generating
};
