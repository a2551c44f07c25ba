/*
 * Resamples curves by linear interpolation and stretches their values to a common range.
 */
#include "audiofile/analysis/resampling.h"

#include <algorithm>

#include "numeric/vector/vector.h"

void ResampleLinear(float* target, int targetLength, const float* source, int sourceLength) {
    // One value on either side leaves no interval to step through, and a target of 1 would divide
    // by zero below.
    if (targetLength == 1 || sourceLength == 1) {
        std::fill_n(target, targetLength, source[0]);
        return;
    }
    const int last = sourceLength - 1;
    // From 3 values to 5 the step is 2 / 4 = 0.5.
    const float step = static_cast<float>(last) / static_cast<float>(targetLength - 1);
    float position = 0;
    for (int i = 0; i < targetLength - 1; ++i, position += step) {
        // The position adds up rounding errors and may run past the end.
        const int k = std::min(static_cast<int>(position), last);
        const float f = position - static_cast<float>(k);
        target[i] = (1 - f) * source[k] + f * source[std::min(k + 1, last)];
    }
    target[targetLength - 1] = source[last];
}

void NormalizeRange(float* data, int length) {
    float low = 0, high = 0;
    VecMinMax_F32(data, length, &low, &high);
    // Written as a negation so that a NaN range returns too.
    if (!(high - low >= 1e-20f)) return;
    VecAddCInPlace_F32(-low, data, length);
    VecMulCInPlace_F32(1 / (high - low), data, length);
}
