#pragma once
#include "numeric/iir/direct_form.h"

/// The library creates only cascades. This makes a filter of any other kind, at rest, for tests; the
/// arrays have room for `order` (or four times the sections) of everything.
template <class Value>
struct MadeFilter {
    IirFilter<Value> filter;
    std::vector<Value> coefs, delay, table;

    MadeFilter(IirTag tag, int sections, int order)
        : filter{{tag, CpuLevel}, sections, order},
          coefs(2 * order + 1 + kSectionCoefs * sections),
          delay(order + 1 + 4 * sections, Value(0)),
          table(kWeights * order + kOrder2Columns * kOrder2Outputs, Value(NAN)) {  // shows unset weights
        filter.coefs = filter.blockCoefs = coefs.data();
        filter.delay = delay.data();
        filter.blockTable = table.data();
    }

    /// Sets b0 to bN and a1 to aN of a direct form.
    template <class Coefficients, class Convert>
    void Tune(const Coefficients& b, const Coefficients& a, Convert convert) {
        std::transform(b.begin(), b.end(), coefs.begin(), convert);
        std::transform(a.begin(), a.end(), coefs.begin() + b.size(), convert);
        if constexpr (std::is_same_v<Value, float>)
            if (UsesOrder2(filter)) return IirOrder2Matrix32(filter.coefs, filter.blockTable);
        IirDirectWeights(filter.coefs + b.size(), filter.order, filter.blockTable);
    }
};
