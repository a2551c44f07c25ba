#include "numeric/vector/stretch.h"

#include <algorithm>

void StretchLinearInPlace(float* data, int from, int to) {
    if (from < 1 || to < 2 || from == to) return;
    if (from == 1) {
        std::fill(data + 1, data + to, data[0]);
        return;
    }
    // Each position is a product, not a sum of steps, so that long curves do not drift.
    const double ratio = double(from - 1) / (to - 1);
    auto move = [&](int i) {
        const double position = i * ratio;
        const int k = int(position);
        const double fraction = position - k;
        data[i] = float((1 - fraction) * data[k] + fraction * data[k + 1]);
    };
    // In this order no point is overwritten before it is read.
    const float last = data[from - 1];
    if (from > to) {
        for (int i = 1; i < to - 1; i++) move(i);
        data[to - 1] = last;
    } else {
        data[to - 1] = last;
        for (int i = to - 2; i > 0; i--) move(i);
    }
}
