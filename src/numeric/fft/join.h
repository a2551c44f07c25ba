#pragma once
#include "numeric/fft/kernel_table.h"
#include "numeric/fft/plan.h"
#include "numeric/fft/twiddles.h"

/// Joins the rows into which a run of 2^halfOrder complex values was cut because it is too large for the
/// cache. Each row holds the transform of its own values.
class FftJoin {
public:
    FftJoin(int level, int halfOrder, const FftSineTable& sines, const FftKernelTable& kernels);

    /// Leaves the run's transform in blocks, or as interleaved values when it is the `outermost` run.
    void Run(float* run, float* work, bool outermost, bool inverse) const;

    int64_t Count() const { return rows * rowLength; }
    int WorkSize() const { return InPlace() ? 0 : int(rows * columns * 2 * sizeof(float)); }

private:
    FftJoin(int level, int halfOrder, FftSplit split, const FftKernelTable& kernels);
    /// Usually some columns at a time move to the work buffer, where all passes can run on them.
    bool InPlace() const { return columns == rowLength; }

    const FftKernelTable& kernels;
    const int64_t rows, rowLength, columns;
    const FftPlan plan;
    FftTable twiddles;  // of the passes, for one group of columns after the other
    // The plain level turns all values before the passes, which then need the same twiddles everywhere.
    FftTable turns;
};
