#pragma once
#include "numeric/iir/block_real.h"
#include "numeric/iir/sample_formats.h"

// The two passes over a block for one section alone, in double precision. Some sums are grouped in
// another way than where a section is a direct form of order 2.

template <class Sample>
void IirFeedForwardBiquad64(const Sample* x, double* w, int64_t count, const double* b) {
    // Doubles that do not start at a multiple of 16 bytes are all summed like the last few outputs of
    // other arrays, which short runs bring about.
    const bool plain = std::same_as<Sample, double> && uintptr_t(x) % 16 != 0;
    for (int64_t n = 0, run; n < count; n += run) {
        run = plain ? std::min<int64_t>(count - n, 4) : count;
        IirFeedForward(x + n, w + n, run, b, 2);
    }
}
inline constexpr auto IirFeedForwardBiquad64_F64 = IirFeedForwardBiquad64<double>;
inline constexpr auto IirFeedForwardBiquad64_F32 = IirFeedForwardBiquad64<float>;
inline constexpr auto IirFeedForwardBiquad64_I16 = IirFeedForwardBiquad64<int16_t>;
inline constexpr auto IirFeedForwardBiquad64_I32 = IirFeedForwardBiquad64<int32_t>;

/// Continues y[0] and y[1] by `count` outputs.
inline void IirFeedbackBiquad64_F64(const double* w, double* y, int64_t count, const double* table) {
    const int64_t stepped = count & ~3;
    IirFeedback(w, y, stepped, table, 2);
    for (int64_t i = stepped + 2; i < count + 2; ++i)
        y[i] = (w[i - 2] + y[i - 2] * table[kWeights]) + y[i - 1] * table[0];
}

/// The same, and writes them to `dst`, too.
template <class Sample>
void IirFeedbackBiquad64(const double* w, double* y, int64_t count, const double* table, Sample* dst,
                         int32_t scaleFactor) {
    IirFeedbackBiquad64_F64(w, y, count, table);
    const IirOutput<Sample> output(scaleFactor);
    for (int64_t i = 2; i < count + 2; ++i) output(dst + i, y[i]);
}
inline constexpr auto IirFeedbackBiquad64_I16 = IirFeedbackBiquad64<int16_t>;
inline constexpr auto IirFeedbackBiquad64_I32 = IirFeedbackBiquad64<int32_t>;
inline void IirFeedbackBiquad64_F32(const double* w, double* y, int64_t count, const double* table,
                                    float* dst) {
    IirFeedbackBiquad64(w, y, count, table, dst, 0);
}
