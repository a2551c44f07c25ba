#pragma once
#include <memory>
#include <new>
#include <utility>
#include <vector>

#include "numeric/dispatch/conventions.h"
#include "numeric/dispatch/memory.h"
#include "numeric/fft/complex_lanes.h"

/// Hands out a caller's block from its front, each part at a multiple of 32 bytes.
class FftBlock {
public:
    static constexpr size_t kAlignment = 32;
    /// What a part of this size takes. A block at any address needs `kAlignment` more than its parts.
    static constexpr size_t Padded(size_t bytes) { return (bytes + kAlignment - 1) & -kAlignment; }

    FftBlock(void* start, size_t bytes) : next(start), left(bytes) {}
    /// Null when the block is used up.
    void* Take(size_t bytes) {
        if (!std::align(kAlignment, bytes, next, left)) return nullptr;
        left -= bytes;
        return std::exchange(next, static_cast<char*>(next) + bytes);
    }

private:
    void* next;
    size_t left;
};

/// Memory that suits vectors, from a block or, without one, from the library. Only allocating needs the
/// `FftBlock` itself.
template <class T>
struct DspAllocator {
    using value_type = T;
    using propagate_on_container_move_assignment = std::true_type;

    DspAllocator(FftBlock* block = nullptr) : block(block) {}
    T* allocate(size_t count) {
        const size_t bytes = count * sizeof(T);
        void* part = block ? block->Take(bytes) : bytes <= INT32_MAX ? DspMalloc(int32_t(bytes)) : nullptr;
        if (!part) throw std::bad_alloc();
        return static_cast<T*>(part);
    }
    void deallocate(T* part, size_t) {
        if (!block) DspFree(part);
    }
    bool operator==(const DspAllocator&) const = default;

    FftBlock* block;
};
using FftTable = std::vector<float, DspAllocator<float>>;

/// A quarter wave from which all tables of a transform of 2^order samples are read, so that an angle
/// has the same sine wherever it occurs.
class FftSineTable {
public:
    explicit FftSineTable(int order, FftBlock* block = nullptr);
    static constexpr size_t Floats(int order) { return (size_t(1) << order) / 4 + 1; }

    /// e^(-2 pi i angle / 2^bits) for an angle below 2^bits.
    ComplexF32 Turn(int64_t angle, int bits) const;
    int Order() const { return order; }

private:
    int order;
    FftTable quarter;
};

/// Adds the twiddles of one vector: e^(-2 pi i turns position / 2^spanBits) for turns = 1 and up.
/// `position` maps the vector's consecutive values to where they stand in the span.
/// `factored` is meant for FactoredTwiddle.
template <class Position>
void FftAddTwiddles(FftTable& table, const FftSineTable& sines, int lanes, bool factored, int passBits,
                    int spanBits, Position position) {
    for (int turns = 1; turns < 1 << passBits; ++turns) {
        float re[8], im[8], factor[8];
        for (int lane = 0; lane < lanes; ++lane) {
            const int64_t angle = turns * position(LaneValue(lanes, lane)) & ((int64_t(1) << spanBits) - 1);
            const ComplexF32 w = sines.Turn(angle, spanBits);
            re[lane] = w.re, im[lane] = w.im, factor[lane] = 1;
            // Odd eighths of a turn have equal components. Only short spans factor them out.
            if (factored && spanBits <= 4 && (angle << (4 - spanBits)) % 4 == 2)
                re[lane] = 1, im[lane] = w.im / w.re, factor[lane] = w.re;
        }
        table.insert(table.end(), re, re + lanes);
        table.insert(table.end(), im, im + lanes);
        if (factored) table.insert(table.end(), factor, factor + lanes);
    }
}

// What FftRealSpectrum reads after a forward transform and before an inverse one: a float for every two
// samples.
FftTable FftMakePostTwiddles(const FftSineTable& sines, int lanes, FftBlock* block);
FftTable FftMakePreTwiddles(const FftSineTable& sines, int lanes, FftBlock* block);
