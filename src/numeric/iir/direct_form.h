#pragma once
#include "numeric/iir/block_real.h"
#include "numeric/iir/order2.h"

// Tuning direct forms of any order.

/// Fills the rows that IirFeedback reads, from the coefficients a1 to aN.
template <class Value>
void IirDirectWeights(const Value* a, int32_t N, Value* table) {
    auto c = [=](int32_t j) { return j <= N ? Value(0) - a[j - 1] : Value(0); };
    const Value c1 = c(1), c2 = c(2), c3 = c(3);
    for (int32_t k = 1; k <= N; ++k, table += kWeights) {
        table[0] = c(k);
        table[1] = c1 * table[0] + c(k + 1);
        table[2] = (table[1] * c1 + c2 * table[0]) + c(k + 2);
        table[3] = ((table[2] * c1 + c2 * table[1]) + c3 * table[0]) + c(k + 3);
    }
}

/// Taps are b0 to bN, then a0 to aN.
template <class Value>
DspStatus IirSetTapsDirect(const Value* taps, IirFilter<Value>& filter) {
    const int32_t N = filter.order;
    if (taps[N + 1] == 0) return DspZeroDivisor;
    const Value r = 1 / taps[N + 1];
    for (int32_t i = 0; i <= N; ++i) filter.coefs[i] = taps[i] * r;
    for (int32_t i = 1; i <= N; ++i) filter.coefs[N + i] = taps[N + 1 + i] * r;
    if (filter.level == 0) return DspOk;
    if constexpr (std::same_as<Value, float>)
        if (UsesOrder2(filter)) return IirOrder2Matrix32(filter.coefs, filter.blockTable), DspOk;
    IirDirectWeights(filter.coefs + N + 1, N, filter.blockTable);
    return DspOk;
}
