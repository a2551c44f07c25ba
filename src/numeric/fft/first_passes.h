#pragma once
#include "numeric/fft/bit_reversal.h"
#include "numeric/fft/passes.h"

// The first passes transform many short runs at a time, each in a lane of its own: runs of 4 values in
// a Float4, of 16 in a Float8.

/// Four vectors that each hold one value of every run become vectors that each hold all four values
/// of one run, or of two in a Float8.
template <class Vector>
FFT_INLINE void LanesToRuns(Vector& a, Vector& b, Vector& c, Vector& d) {
    Vector ab = Shuffle<0, 4, 1, 5>(a, b), cd = Shuffle<0, 4, 1, 5>(c, d);
    Vector ab2 = Shuffle<2, 6, 3, 7>(a, b), cd2 = Shuffle<2, 6, 3, 7>(c, d);
    a = JoinHalves<0>(ab, cd), b = JoinHalves<1>(ab, cd);
    c = JoinHalves<0>(ab2, cd2), d = JoinHalves<1>(ab2, cd2);
}
template <class Vector>
FFT_INLINE void RunsToLanes(Vector& a, Vector& b, Vector& c, Vector& d) {
    Vector ab = JoinHalves<0>(a, b), cd = JoinHalves<1>(a, b);
    Vector ab2 = JoinHalves<0>(c, d), cd2 = JoinHalves<1>(c, d);
    a = Shuffle<0, 2, 4, 6>(ab, ab2), b = Shuffle<1, 3, 5, 7>(ab, ab2);
    c = Shuffle<0, 2, 4, 6>(cd, cd2), d = Shuffle<1, 3, 5, 7>(cd, cd2);
}

template <class Vector>
FFT_INLINE void LanesToRuns(ComplexLanes<Vector>* x) {
    LanesToRuns(x[0].re, x[1].re, x[2].re, x[3].re);
    LanesToRuns(x[0].im, x[1].im, x[2].im, x[3].im);
}

/// Reads four neighbours from each of several runs that are `distance` apart.
template <class Vector, class Source>
FFT_INLINE void LoadRuns(Source src, int64_t at, int64_t distance, ComplexLanes<Vector>* x) {
    constexpr int kRuns = kLanes<Vector> / 4;
    for (int k = 0; k < 4; ++k) {
        const int64_t first = at + k * kRuns * distance;
        x[k] = src.template LoadFours<Vector>(first, first + distance);
    }
    RunsToLanes(x[0].re, x[1].re, x[2].re, x[3].re);
    RunsToLanes(x[0].im, x[1].im, x[2].im, x[3].im);
}

/// From any source to blocks. `kGather` takes the values from their natural order, so that nobody
/// needs to reverse it; otherwise the source may be the destination.
template <bool kInverse, bool kGather, class W, class Source = Interleaved<const float>>
FFT_INLINE void FirstPasses(Source src, float* dst, int64_t count, const float* twiddles) {
    using Vector = typename W::Vector;
    constexpr int kWidth = kLanes<Vector>, kQuarters = kWidth == 4 ? 1 : 4, kRun = 4 * kQuarters;
    const int64_t runs = count / kRun;
    const int runBits = std::countr_zero(uint64_t(runs));

    for (int64_t at = 0; at < runs; at += kWidth) {
        ComplexLanes<Vector> x[4][kQuarters];
        for (int quarter = 0; quarter < kQuarters; ++quarter) {
            ComplexLanes<Vector> y[4];
            if constexpr (kGather) {
                for (int k = 0; k < 4; ++k)
                    y[k] = src.template Load<Vector>(at + (quarter + k * kQuarters) * runs);
            } else {
                LoadRuns(src, at * kRun + 4 * ReverseDigit(kQuarters, quarter), kRun, y);
                std::swap(y[1], y[2]);
            }
            if (kInverse)
                for (ComplexLanes<Vector>& value : y) std::swap(value.re, value.im);
            Radix4(y);
            LanesToRuns(y);
            for (int k = 0; k < 4; ++k) x[k][quarter] = y[k];
        }
        // Gathered runs go to the places that have their numbers in reversed order.
        float* first = dst + 2 * kRun * (kGather ? ReverseBits(uint32_t(at), runBits) : at);
        const int64_t step = 2 * kRun * (kGather ? runs / kWidth : 1);
        auto place = [&](int run) { return first + step * (kGather ? ReverseDigit(kWidth, run) : run); };
        for (int i = 0; i < 4; ++i) {
            if constexpr (kWidth == 4) {
                StoreBlock(place(i), x[i][0]);
            } else {
                // Two runs stand side by side, which the twiddles know.
                for (int k = 1; k < 4; ++k) x[i][k] = x[i][k] * W(twiddles + (k - 1) * W::kFloats);
                Radix4(x[i]);
                for (int k = 0; k < 4; k += 2) {
                    const ComplexLanes<Vector> a = x[i][k], b = x[i][k + 1];
                    StoreBlock<Vector>(place(2 * i) + k * kWidth,
                                       {Shuffle<0, 1, 4, 5>(a.re, b.re), Shuffle<0, 1, 4, 5>(a.im, b.im)});
                    StoreBlock<Vector>(place(2 * i + 1) + k * kWidth,
                                       {Shuffle<2, 3, 6, 7>(a.re, b.re), Shuffle<2, 3, 6, 7>(a.im, b.im)});
                }
            }
        }
    }
}
