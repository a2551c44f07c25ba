#pragma once

// Curves of one length turned into curves of another; the first and the last value stay.

/// `source` and `target` must not overlap.
void ResampleLinear(float* target, int targetLength, const float* source, int sourceLength);
/// The buffer holds at least the larger of the two lengths.
void StretchLinearInPlace(float* data, int from, int to);

/// Maps the values' own range onto 0 to 1; a constant curve stays as it is.
void NormalizeRange(float* data, int length);
