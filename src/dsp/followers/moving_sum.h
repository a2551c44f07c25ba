#pragma once
#include <cmath>
#include <vector>

/// The sum of the last values of a signal.
class RMovingSum {
public:
    void Reserve(int length) { ring.reserve(length); }
    int Length() const { return int(ring.size()); }
    /// Empties the window as well; at least 1.
    void SetLength(int length) {
        ring.assign(length > 1 ? length : 1, 0);
        position = 0;
        sum = 0;
    }
    void Add(float value) {
        sum -= ring[position];
        ring[position] = value;
        sum += value;
        if (++position == ring.size()) position = 0;
        // One value that is no number would stay in the sum for good.
        if (!std::isfinite(sum)) SetLength(Length());
    }
    void Add(const float* values, int count) {
        for (int i = 0; i < count; i++) Add(values[i]);
    }
    /// Rounding can leave a little less than 0.
    double Mean() const { return sum > 0 ? sum * (1.0 / ring.size()) : 0; }

private:
    std::vector<float> ring{0.0f};
    size_t position = 0;
    double sum = 0;
};
