#pragma once
#include <utility>

#include "numeric/fft/butterflies.h"

// A transform of n complex values works on its run of values in passes. The first ones make
// transforms of 4 or 16 values, each later pass joins `radix` neighbours into a larger one, until one
// is left. All expect the values in bit-reversed order; results come out in their natural order.
// Between the passes a run consists of blocks: ComplexLanes, stored.

/// e^(-i angle) for each lane.
template <class Lanes>
struct Twiddle {
    using Vector = Lanes;
    static constexpr int kFloats = 2 * kLanes<Vector>;
    Vector re, im;

    FFT_INLINE explicit Twiddle(const float* from)
        : re(LoadVector<Vector>(from)), im(LoadVector<Vector>(from + kLanes<Vector>)) {}
};
/// The same for the plain level, which turns by odd eighths with a sum and one product.
template <class Lanes>
struct FactoredTwiddle {
    using Vector = Lanes;
    static constexpr int kFloats = 3 * kLanes<Vector>;
    Twiddle<Vector> turn;
    Vector factor;

    FFT_INLINE explicit FactoredTwiddle(const float* from)
        : turn(from), factor(LoadVector<Vector>(from + 2 * kLanes<Vector>)) {}
};

template <class Vector>
FFT_INLINE ComplexLanes<Vector> operator*(ComplexLanes<Vector> x, Twiddle<Vector> w) {
    return {x.re * w.re - x.im * w.im, x.im * w.re + x.re * w.im};
}
template <class Vector>
FFT_INLINE ComplexLanes<Vector> operator*(ComplexLanes<Vector> x, FactoredTwiddle<Vector> w) {
    x = x * w.turn;
    return {x.re * w.factor, x.im * w.factor};
}

/// The bits of k, which is below the radix, in reverse order.
constexpr int ReverseDigit(int radix, int k) {
    return radix == 8 ? (k & 1) << 2 | (k & 2) | k >> 2 : radix == 4 ? (k & 1) << 1 | k >> 1 : k;
}

/// Reads, turns and transforms the values that belong together in one pass. They are `distance`
/// apart, which counts values.
template <int kRadix, bool kSumFirst, class W, class Vector = typename W::Vector>
FFT_INLINE void Butterfly(const float* from, int64_t distance, const float* twiddles,
                          ComplexLanes<Vector>* x) {
    x[0] = LoadBlock<Vector>(from);
#pragma GCC unroll 8
    for (int k = 1; k < kRadix; ++k) {
        const int turns = ReverseDigit(kRadix, k);
        x[turns] = LoadBlock<Vector>(from + 2 * k * distance) * W(twiddles + (turns - 1) * W::kFloats);
    }
    if constexpr (kRadix == 2) Radix2(x);
    if constexpr (kRadix == 4) Radix4(x);
    if constexpr (kRadix == 8) Radix8<kSumFirst>(x, kHalfRootAbove);
}

/// One pass over a run of `count` values, in place.
template <int kRadix, bool kSumFirst, class W>
FFT_INLINE void Pass(float* run, int64_t count, int64_t distance, const float* twiddles) {
    using Vector = typename W::Vector;
    for (int64_t start = 0; start < count; start += kRadix * distance) {
        const float* w = twiddles;
        for (int64_t at = start; at < start + distance; at += kLanes<Vector>) {
            ComplexLanes<Vector> x[kRadix];
            Butterfly<kRadix, kSumFirst, W>(run + 2 * at, distance, w, x);
#pragma GCC unroll 8
            for (int k = 0; k < kRadix; ++k) StoreBlock(run + 2 * (at + k * distance), x[k]);
            w += (kRadix - 1) * W::kFloats;
        }
    }
}

/// The pass that leaves one transform, which goes where it is wanted. That may be the run itself.
template <int kRadix, bool kInverse, class W, class Target = Interleaved<float>>
FFT_INLINE void LastPass(const float* run, Target dst, int64_t distance, const float* twiddles, float scale) {
    using Vector = typename W::Vector;
    for (int64_t at = 0; at < distance; at += kLanes<Vector>) {
        ComplexLanes<Vector> x[kRadix];
        Butterfly<kRadix, false, W>(run + 2 * at, distance, twiddles, x);
#pragma GCC unroll 8
        for (int k = 0; k < kRadix; ++k) {
            ComplexLanes<Vector> scaled = {x[k].re * scale, x[k].im * scale};
            if (kInverse) std::swap(scaled.re, scaled.im);
            dst.Store(at + k * distance, scaled);
        }
        twiddles += (kRadix - 1) * W::kFloats;
    }
}

/// Turns every value by its own angle.
template <class Vector>
FFT_INLINE void Turn(float* run, int64_t count, const float* twiddles) {
    for (float* end = run + 2 * count; run < end; run += 2 * kLanes<Vector>, twiddles += 2 * kLanes<Vector>)
        StoreBlock(run, LoadBlock<Vector>(run) * Twiddle<Vector>(twiddles));
}

/// From blocks to interleaved values. `dst` may be the run itself.
template <bool kInverse, class Vector>
FFT_INLINE void Interleave(const float* run, Interleaved<float> dst, int64_t count) {
    for (int64_t at = 0; at < count; at += kLanes<Vector>) {
        auto block = LoadBlock<Vector>(run + 2 * at);
        if (kInverse) std::swap(block.re, block.im);
        dst.Store(at, block);
    }
}
