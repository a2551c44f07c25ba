#pragma once
#include <atomic>

#include "dsp/shapes/shape_tables.h"

/// One cycle of a shape that one thread replaces while others read it. A reader meets the old cycle or the
/// new one, never a mixture, and never waits.
class RWaveTable {
public:
    /// The value at a phase in cycles; phases from 0 on repeat the shape.
    double LookupLinear(double phase) const {
        const Table& table = tables[current.load(std::memory_order_acquire)];
        const double position = phase * kShapeLength;
        const int64_t whole = static_cast<int64_t>(position);
        const float f = static_cast<float>(position - static_cast<double>(whole));
        const int k = static_cast<int>(whole & (kShapeLength - 1));
        return (1 - f) * table[k].load(std::memory_order_relaxed) +
               f * table[k + 1].load(std::memory_order_relaxed);
    }
    void Publish(const RShape& shape) {
        const int next = 1 - current.load(std::memory_order_relaxed);
        Table& table = tables[next];
        for (int i = 0; i < kShapeLength; ++i) table[i].store(shape[i], std::memory_order_relaxed);
        table[kShapeLength].store(shape[0], std::memory_order_relaxed);
        current.store(next, std::memory_order_release);
    }

private:
    using Table = std::array<std::atomic<float>, kShapeLength + 1>;  // the first value again at the end

    Table tables[2]{};
    std::atomic<int> current = 0;
};
