#pragma once

/// Turns a curve of `from` points into the same curve of `to` points, in a buffer with room for both. The
/// ends keep their values.
void StretchLinearInPlace(float* data, int from, int to);
