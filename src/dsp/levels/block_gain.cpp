/*
 * Turns gain parameters into factors and applies them to blocks of samples.
 * ComputeParameterGainRamp makes a straight ramp between two values, and ApplyGain runs it over
 * each channel, choosing between a plain copy, a constant scale and a ramp per sample. FadeIn and
 * CopyInputToOutput work on their own.
 */
#include "dsp/levels/block_gain.h"

#include <algorithm>
#include <cmath>

#include "numeric/vector/sse_buffers.h"
#include "numeric/vector/vector.h"

static double GainOf(GainScale scale, double value) {
    switch (scale) {
        case GainScale::Linear:
            return value;
        case GainScale::SquareRoot:
            return value * value;
        default:
            // -20 dB gives 0.1.
            return std::pow(10.0, value * 0.05);
    }
}

GainRamp ComputeParameterGainRamp(GainScale scale, double value, double previousValue, int count,
                                  double multiplier) {
    const double end = GainOf(scale, value) * multiplier;
    // An unchanged value needs no ramp, and a count below 1 must not reach the division.
    if (std::abs(value - previousValue) < 1e-50 || count < 1) return {end, 0};
    const double start = GainOf(scale, previousValue) * multiplier;
    // From 0 to 1 over four samples gives 0, 0.25, 0.5 and 0.75; the end itself is where the next
    // block starts.
    return {start, (end - start) / count};
}

void ApplyGain(GainRamp ramp, const float* const* src, float* const* dst, int channels, int count,
               bool accumulate) {
    const float start = float(ramp.start), step = float(ramp.step);
    for (int c = 0; c < channels; c++) {
        if (!accumulate) {
            RampGainCopy(dst[c], src[c], count, start, step);
        } else if (step == 0) {
            SseAddScaled(dst[c], src[c], count, start);
        } else {
            float gain = start;
            for (int i = 0; i < count; i++, gain += step) dst[c][i] += gain * src[c][i];
        }
    }
}

void RampGainCopy(float* dst, const float* src, int count, float gain, float step) {
    if (std::abs(step) >= 1e-20f) {
        for (int i = 0; i < count; i++, gain += step) dst[i] = gain * src[i];
    } else if (gain != 1) {
        SseScaleCopy(dst, src, count, gain);
    } else if (dst != src) {
        VecCopy_F32(src, dst, count);
    }
}

void FadeIn(float* samples, int count, int left, int length) {
    const float step = 1.0f / static_cast<float>(length);
    // With `left` at 3 and `length` at 4 the factors are 0.25, 0.5 and 0.75, and later samples
    // stay as they are. The caller has to count `left` down between blocks.
    for (int i = 0; i < std::min(left, count); i++) samples[i] *= 1 - static_cast<float>(left - i) * step;
}

void CopyInputToOutput(const float* const* inputs, float* const* outputs, int channels, int count) {
    for (int c = 0; c < channels; c++)
        if (inputs[c] != outputs[c]) VecCopy_F32(inputs[c], outputs[c], count);
}
