/*
 * Blends with constant gains while the mix rests and with a straight ramp when it has moved. Each
 * call stores the value as the previous one, so all channels of a block belong in one call.
 */
#include "plugin/blocks/dry_wet_mix.h"

#include <cmath>

#include "numeric/vector/sse_buffers.h"

void MixDryWet(RPluginParameterInfo& mix, const float* const* dry, float* const* wet, int channels,
               int count) {
    const double value = mix.value, previous = mix.previousValue;
    mix.previousValue = value;
    if (std::abs(value - previous) < 1e-50) {
        if (std::abs(value - 1) < 1e-50) return;
        for (int c = 0; c < channels; c++)
            SseMix2(wet[c], wet[c], static_cast<float>(value), dry[c], static_cast<float>(1 - value), count);
        return;
    }
    // From 0 to 1 in 100 samples the step is 0.01; the last sample gets 0.99 and the next block
    // starts at 1.
    const float step = static_cast<float>((value - previous) / count);
    for (int c = 0; c < channels; c++) {
        float wetGain = static_cast<float>(previous), dryGain = static_cast<float>(1 - previous);
        for (int i = 0; i < count; i++, wetGain += step, dryGain -= step)
            wet[c][i] = wet[c][i] * wetGain + dry[c][i] * dryGain;
    }
}
