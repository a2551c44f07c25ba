#pragma once
#include <concepts>

#include "numeric/iir/state.h"
#include "numeric/vector/elements.h"

// A direct form of order 2 in single precision, eight outputs at a time: each of the twelve values
// before the last output has a column of weights in all eight.

constexpr int32_t kOrder2Outputs = 8, kOrder2Columns = 12;

template <class Value>
bool UsesOrder2(const IirFilter<Value>& filter) {
    return std::same_as<Value, float> && filter.level == 4 && filter.order == 2;
}

/// Columns 0 to 9 belong to the inputs x[i] to x[i+9], the last two to y[i] and y[i+1], for the
/// outputs y[i+2] to y[i+9]. `coefs` are b0, b1, b2, a1, a2.
inline void IirOrder2Matrix32(const float* coefs, float* table) {
    const float c1 = 0 - coefs[3], a2 = coefs[4];
    for (int32_t c = 0; c < kOrder2Columns; ++c, table += kOrder2Outputs) {
        for (int32_t k = 0; k < kOrder2Outputs; ++k) {
            const int32_t b = k + 2 - c;  // the tap that takes this input into this output
            table[k] = c < 10 && b >= 0 && b <= 2 ? coefs[b] : 0;
        }
        if (c == 10) table[0] = 0 - a2;
        if (c == 11) table[0] = c1, table[1] = 0 - a2;
        table[1] = table[1] + c1 * table[0];
        for (int32_t k = 2; k < kOrder2Outputs; ++k)
            table[k] = c < 8 ? table[k] + (c1 * table[k - 1] - a2 * table[k - 2])
                             : (c1 * table[k - 1] + table[k]) - a2 * table[k - 2];
    }
}

/// Continues y[0] and y[1] by `count` outputs.
template <class Sample>
void IirOrder2Block32(const Sample* x, float* y, int32_t count, const float* coefs, const float* table) {
    auto in = [=](int32_t n) { return float(Load(x + n)); };
    int32_t i = 0;
    for (; count - i >= kOrder2Outputs; i += kOrder2Outputs)
        for (int32_t k = 0; k < kOrder2Outputs; ++k) {
            auto input = [=](int32_t c) { return in(i + c) * table[c * kOrder2Outputs + k]; };
            auto output = [=](int32_t c) { return y[i + c] * table[(10 + c) * kOrder2Outputs + k]; };
            y[i + 2 + k] = (((input(0) + input(1)) + (input(2) + input(3))) +
                            ((input(4) + input(5)) + (input(6) + input(7)))) +
                           ((output(0) + output(1)) + (input(8) + input(9)));
        }
    for (; i < count; ++i) {
        const float sum = (coefs[2] * in(i) + coefs[1] * in(i + 1)) + coefs[0] * in(i + 2);
        y[i + 2] = (sum - coefs[3] * y[i + 1]) - coefs[4] * y[i];
    }
}
