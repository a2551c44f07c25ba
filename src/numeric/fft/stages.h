#pragma once
#include "numeric/fft/kernel_table.h"
#include "numeric/fft/plan.h"
#include "numeric/fft/twiddles.h"

/// The passes of transforms of 2^bits complex values, ready to run.
struct FftStages {
    FftStages(int level, int bits, const FftSineTable& sines, FftBlock* block = nullptr);
    /// What it takes of a block.
    static size_t TableBytes(int level, int bits);

    /// Runs the passes between the first ones and the last, in place, and tells what the last one needs.
    struct Last {
        int bits;
        int64_t distance;
        const float* twiddles;
    };
    Last RunMiddle(float* run) const;
    int64_t Count() const { return int64_t(1) << bits; }

    const FftKernelTable& kernels;
    int bits;
    FftPlan plan;
    FftTable twiddles;  // of all passes, in the order in which they are used
};
