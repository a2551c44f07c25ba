#pragma once
#include "numeric/fft/kernel_table.h"
#include "numeric/fft/plan.h"
#include "numeric/fft/twiddles.h"

/// Joins the rows into which a run of 2^halfOrder complex values was cut because it is too large for the
/// cache. Each row holds the transform of its own values.
class FftJoin {
public:
    FftJoin(int level, int halfOrder, const FftSineTable& sines, const FftKernelTable& kernels,
            FftBlock* block = nullptr);
    /// Without its tables: it cannot run, but knows its sizes.
    FftJoin(int level, int halfOrder, const FftKernelTable& kernels, FftBlock* block = nullptr);

    /// Leaves the run's transform in blocks, or as interleaved values when it is the `outermost` run.
    void Run(float* run, float* work, bool outermost, bool inverse) const;

    int64_t Count() const { return rows * rowLength; }
    int WorkSize() const { return InPlace() ? 0 : int(rows * columns * 2 * sizeof(float)); }
    /// What it takes of a block.
    size_t TableBytes() const;

private:
    size_t TurnFloats() const { return turnFirst ? size_t(2 * Count()) : 0; }
    size_t TwiddleFloats() const;
    /// Usually some columns at a time move to the work buffer, where all passes can run on them.
    bool InPlace() const { return columns == rowLength; }

    const FftKernelTable& kernels;
    const int64_t rows, rowLength, columns;
    const FftPlan plan;
    const bool turnFirst;
    FftTable twiddles;  // of the passes, for one group of columns after the other
    // The plain level turns all values before the passes, which then need the same twiddles everywhere.
    FftTable turns;
};
