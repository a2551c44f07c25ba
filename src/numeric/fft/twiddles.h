#pragma once
#include <complex>
#include <new>
#include <vector>

#include "numeric/dispatch/memory.h"
#include "numeric/fft/kernel_table.h"
#include "numeric/fft/plan.h"

/// Memory that suits vectors.
template <class T>
struct DspAllocator {
    using value_type = T;
    DspAllocator() = default;
    template <class Other>
    DspAllocator(const DspAllocator<Other>&) {}

    T* allocate(size_t count) {
        const size_t bytes = count * sizeof(T);
        void* block = bytes <= INT32_MAX ? DspMalloc(int32_t(bytes)) : nullptr;
        if (!block) throw std::bad_alloc();
        return static_cast<T*>(block);
    }
    void deallocate(T* block, size_t) { DspFree(block); }
    bool operator==(const DspAllocator&) const = default;
};
using FftTable = std::vector<float, DspAllocator<float>>;

/// A quarter wave from which all tables of a transform of 2^order samples are read, so that an angle
/// has the same sine wherever it occurs.
class FftSineTable {
public:
    explicit FftSineTable(int order);

    /// e^(-2 pi i angle / 2^bits) for an angle below 2^bits.
    std::complex<float> Turn(int64_t angle, int bits) const;
    int Order() const { return order; }

private:
    int order;
    FftTable quarter;
};

/// The twiddles of all passes of a plan, in the order in which they are used.
FftTable FftMakePassTwiddles(const FftSineTable& sines, const FftKernelTable& kernels, const FftPlan& plan);

// The tables that FftRealPostFwd and FftRealPreInv read, for vectors of `lanes`.
FftTable FftMakePostTwiddles(const FftSineTable& sines, int lanes);
FftTable FftMakePreTwiddles(const FftSineTable& sines, int lanes);

/// One cut of a large run into rows, with what it takes to join them.
struct FftJoin {
    FftJoin(const FftSineTable& sines, const FftKernelTable& kernels, int level, int halfOrder);

    int halfOrder;
    FftSplit split;
    FftPlan plan;
    FftTable blockTwiddles;  // of the passes, column by column
    FftTable turns;  // the plain level turns all values once and then needs the same twiddles for all columns
};
