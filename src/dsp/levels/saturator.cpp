/*
 * Bends samples along one of seven curves and mixes the result with the input. `Setup` fits the
 * chosen curve between the threshold and 1 and derives the gain that `ProcessBlock` applies on
 * both sides of the threshold, so the two parts meet without a step.
 */
#include "dsp/levels/saturator.h"

#include <cmath>
#include <iterator>
#include <numbers>

using std::numbers::pi;

void RSaturator::Setup(int newMode, double newThreshold) {
    // Give every curve a slope of 1 at its start.
    static constexpr struct {
        double input, output;
    } kFactors[] = {
        {pi / 2, 2 / pi},
        {1.1941918983186133, 0.837386354243376},  // where the curve has its maximum
        {1, 0.5},
        {1, 1},
        {pi, 1 / pi},
        {3, 1.0 / 3},
        {2 * pi, 1 / (2 * pi)},
    };
    mode = newMode;
    threshold = newThreshold;
    outputScale = 1 - threshold;
    // At a threshold of 1 nothing is left to bend, and this avoids a division by 0.
    inputScale = threshold == 1 ? 1 : 1 / outputScale;
    if (mode >= 0 && mode < int(std::size(kFactors))) {
        inputScale *= kFactors[mode].input;
        outputScale *= kFactors[mode].output;
    }
    // Needs the mode and both scales set above. Mode 2 with a threshold of 0.5: `Shape(0.5)` is
    // 0.25, so the gain is 1 / 0.75.
    gain = 1 / (Shape(1 - threshold) + threshold);
}

double RSaturator::Shape(double u) const {
    const double v = inputScale * u;
    switch (mode) {
        case 0:
            return outputScale * std::sin(v);
        case 1:
            return outputScale * (v - 0.15 * v * v - 0.15 * v * v * v);
        case 2:
            return outputScale * (1 - (v - 1) * (v - 1));
        case 3:
            return u / (v * v + 1);
        case 4:
            return outputScale * std::atan(v);
        case 5:
            return outputScale * (v * v + 27) * v / (9 * v * v + 27);
        case 6:
            return outputScale * std::tanh(v);
        default:
            return u;
    }
}

void RSaturator::ProcessBlock(float* dst, const float* src, int count) const {
    for (int i = 0; i < count; i++) {
        const double x = src[i], size = std::abs(x);
        // Stays for sizes from 1 up.
        double y = 1;
        if (size < threshold)
            y = size * gain;
        else if (size < 1)
            y = (Shape(size - threshold) + threshold) * gain;
        y = std::copysign(y, x);
        const double difference = y - x;
        dst[i] = float((difference * difference * squareWeight + y) * wet + x * dry);
    }
}
