#include "numeric/fft/plan.h"

// Other passes would round differently. A spectrum must not change with the build, so these stay.

/// Radix 8 moves the data least often, but the bits must come out even.
static int NextPass(int level, int halfOrder, int done) {
    const int left = halfOrder - done;
    if (done == 0) return 2;
    if (left == 1) return 1;
    if (level == 0) return done == 2 && left % 2 ? 1 : 2;
    if ((level == 2 || level == 3) && halfOrder <= 17) return left % 3 ? 2 : 3;
    constexpr unsigned kStartWithEight = 1 << 7 | 1 << 10 | 1 << 11 | 1 << 13 | 1 << 14;
    const bool mayTakeEight = done > 2 || (level == 1 && kStartWithEight >> halfOrder & 1);
    return left == 3 || (left >= 5 && mayTakeEight) ? 3 : 2;
}

FftPlan fftPlan(int level, int halfOrder) {
    FftPlan plan;
    for (int done = 0; done < halfOrder; done += plan.end()[-1]) plan.Add(NextPass(level, halfOrder, done));
    return plan;
}

FftSplit fftSplit(int level, int halfOrder) {
    if (level == 0) {
        if (halfOrder <= 12) return {halfOrder - 10, halfOrder};
        const int rowBits = halfOrder <= 14 ? 6 : halfOrder == 15 ? 7 : halfOrder <= 18 ? 8 : 10;
        return {rowBits, rowBits + 2};
    }
    if (level < 3) {
        if (halfOrder == 17) return {3, 9};
        return halfOrder <= 20 ? FftSplit{4, 10} : halfOrder == 21 ? FftSplit{5, 13} : FftSplit{8, 15};
    }
    return halfOrder <= 19 ? FftSplit{4, 10} : halfOrder <= 22 ? FftSplit{6, 13} : FftSplit{8, 14};
}

FftPlan fftJoinPlan(int level, int rowBits) {
    if (level == 0 && rowBits > 2) return fftPlan(level, rowBits);
    FftPlan plan;
    for (int left = rowBits; left > 0; left -= plan.end()[-1])
        plan.Add(level == 0 ? 1 : left == 2 || left == 4 ? 2 : 3);
    return plan;
}
