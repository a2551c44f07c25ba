#pragma once
#include <cstdint>

#include "numeric/vector/lanes.h"

// Filtering a long block with double coefficients takes two passes: the feed-forward sums of all
// samples, which do not depend on each other, then the recursion, four outputs at a time.
// The order of additions is part of the result: sounds must not change with the build.

/// w[n] = b0 x[n+2] + b1 x[n+1] + b2 x[n].
template <class Format>
void IirFeedForwardBiquad64(const typename Format::Sample* x, double* w, int64_t count, const double* b) {
    double b0 = b[0], b1 = b[1], b2 = b[2];
    auto input = [x](int64_t i) { return Format::Read(x + i); };
    int64_t n = 0;
    for (int64_t eights = count & ~7; n < eights; ++n)
        w[n] = b2 * input(n) + (b1 * input(n + 1) + b0 * input(n + 2));
    for (; n < count; ++n) w[n] = (b2 * input(n) + b1 * input(n + 1)) + b0 * input(n + 2);
}

/// y[i] = w[i-2] + c1 y[i-1] + c2 y[i-2] for `count` outputs from y[2] on. `table` holds the weights
/// of y[i-1], then of y[i-2], in the outputs i to i+3.
template <class Format>
void IirFeedbackBiquad64(const double* w, double* y, int64_t count, const double* table,
                         typename Format::Sample* dst, Format format = {}) {
    const Double2 near0 = {table[0], table[1]}, near1 = {table[2], table[3]};
    const Double2 far0 = {table[4], table[5]}, far1 = {table[6], table[7]};
    const Double2 shifted = {table[1], table[2]};
    const double c1 = table[0], c2 = table[4];
    double last = y[1], before = y[0];
    auto put = [&](int64_t i, double value) {
        y[i] = value;
        format.Write(dst + i, value);
    };
    int64_t i = 2, end = count + 2;
    for (; i + 4 <= end; i += 4, w += 4) {
        Double2 out0 = (last * near0 + before * far0) + Double2{w[0], w[1] + w[0] * c1};
        Double2 out1 = (last * near1 + before * far1) +
                       ((w[1] * near0 + w[0] * shifted) + Double2{w[2], w[2] * c1 + w[3]});
        put(i, out0[0]), put(i + 1, out0[1]), put(i + 2, out1[0]), put(i + 3, out1[1]);
        before = out1[0], last = out1[1];
    }
    for (; i < end; ++i, ++w) {
        double out = (last * c1 + *w) + before * c2;
        put(i, out);
        before = last, last = out;
    }
}
