#pragma once
#include "numeric/fft/bit_reversal.h"
#include "numeric/fft/passes.h"

/// Reads complex value k of runs that are `distance` floats apart into x[k]; every lane is a run.
template <class Vector>
FFT_INLINE void LoadRuns(const float* from, int64_t distance, ComplexLanes<Vector>* x) {
#pragma GCC unroll 4
    for (int k = 0; k < 4; ++k) {
        const float *first = from + k * distance, *second = first + 4 * distance;
        Vector a = LoadQuads<Vector>(first, second), b = LoadQuads<Vector>(first + 4, second + 4);
        x[k] = {Shuffle<0, 2, 4, 6>(a, b), Shuffle<1, 3, 5, 7>(a, b)};
    }
    Transpose(x[0].re, x[1].re, x[2].re, x[3].re);
    Transpose(x[0].im, x[1].im, x[2].im, x[3].im);
}

/// The first passes, from interleaved values to blocks. Here every lane transforms values of its own:
/// 4 in a Float4, 16 in a Float8. `kGather` takes the values from their natural order, so that
/// nobody needs to reverse it; otherwise `src` may be the run itself.
template <bool kInverse, bool kGather, class W>
FFT_INLINE void FirstPasses(const float* src, float* run, int64_t count, const float* twiddles) {
    using Vector = typename W::Vector;
    constexpr int kWidth = kLanes<Vector>, kQuarters = kWidth == 4 ? 1 : 4, kSpan = 4 * kQuarters;
    const int64_t spans = count / kSpan;
    const int spanBits = std::countr_zero(uint64_t(spans));

    for (int64_t at = 0; at < spans; at += kWidth) {
        ComplexLanes<Vector> x[4][kQuarters];
#pragma GCC unroll 4
        for (int quarter = 0; quarter < kQuarters; ++quarter) {
            ComplexLanes<Vector> y[4];
            if constexpr (kGather) {
#pragma GCC unroll 4
                for (int k = 0; k < 4; ++k)
                    y[k] = LoadInterleaved<Vector>(src + 2 * (at + (quarter + k * kQuarters) * spans));
            } else {
                LoadRuns(src + 2 * (at * kSpan + 4 * ReverseOctal(kQuarters, quarter)), 2 * kSpan, y);
                std::swap(y[1], y[2]);
            }
#pragma GCC unroll 4
            for (int k = 0; k < 4; ++k)
                if (kInverse) std::swap(y[k].re, y[k].im);
            Radix4(y);
            Transpose(y[0].re, y[1].re, y[2].re, y[3].re);
            Transpose(y[0].im, y[1].im, y[2].im, y[3].im);
#pragma GCC unroll 4
            for (int k = 0; k < 4; ++k) x[k][quarter] = y[k];
        }
        // Lane i goes to span `first` + i, or to the place of at + i in reversed order.
        float* first = run + 2 * kSpan * (kGather ? ReverseBits(at, spanBits) : at);
        const int64_t step = 2 * kSpan * (kGather ? spans / kWidth : 1);
        auto place = [&](int i) { return first + step * (kGather ? ReverseOctal(kWidth, i) : i); };
#pragma GCC unroll 4
        for (int i = 0; i < 4; ++i) {
            if constexpr (kQuarters == 1) {
                StoreBlock(place(i), x[i][0]);
            } else {
#pragma GCC unroll 4
                for (int k = 1; k < 4; ++k) x[i][k] = x[i][k] * W(twiddles + (k - 1) * W::kFloats);
                Radix4(x[i]);
#pragma GCC unroll 4
                for (int k = 0; k < 4; ++k) {
                    const int part = k / 2 * 2 * kWidth + k % 2 * 4;
                    StoreQuads(place(i) + part, place(i + 4) + part, x[i][k].re);
                    StoreQuads(place(i) + part + kWidth, place(i + 4) + part + kWidth, x[i][k].im);
                }
            }
        }
    }
}
