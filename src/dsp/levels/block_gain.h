#pragma once

/// What the value of a gain parameter means.
enum class GainScale { Linear, SquareRoot, Decibels };

/// The gain of one block: `start`, then `step` more after every sample.
struct GainRamp {
    double start = 1, step = 0;
};

/// A block that leads from the previous value of a parameter to its value. The caller then takes the value
/// for the previous one, so a change glides across one block.
GainRamp ComputeParameterGainRamp(GainScale scale, double value, double previousValue, int count,
                                  double multiplier = 1);

/// Scales every channel, in place or not; with `accumulate` it adds to what `dst` holds.
void ApplyGain(GainRamp ramp, const float* const* src, float* const* dst, int channels, int count,
               bool accumulate = false);

/// dst[i] = src[i] times the gain, which grows by `step` from sample to sample.
void RampGainCopy(float* dst, const float* src, int count, float gain, float step);

/// Raises a sound from silence within `length` samples, of which `left` are still to come.
void FadeIn(float* samples, int count, int left, int length);

void CopyInputToOutput(const float* const* inputs, float* const* outputs, int channels, int count);
