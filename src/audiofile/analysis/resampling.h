#pragma once

/// Turns a curve of one length into the same curve of another; the first and the last value stay. `source`
/// and `target` must not overlap.
void ResampleLinear(float* target, int targetLength, const float* source, int sourceLength);

/// Maps the values' own range onto 0 to 1; a constant curve stays as it is.
void NormalizeRange(float* data, int length);
