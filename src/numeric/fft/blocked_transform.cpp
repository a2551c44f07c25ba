/*
 * Computes the two halves of a large complex transform, four values at a time. SubTransforms makes
 * four independent transforms at once, one in each vector lane, then separates the lanes so that
 * each transform becomes a run of blocks whose remaining passes work on it alone. LastRadix8 reads
 * such blocks, multiplies them by the table from FftMakeLastPassTwiddles and joins eight runs. The
 * exported functions choose direction and memory layout, and for interleaved sources also where
 * the first pass writes.
 */
#include "numeric/fft/blocked_transform.h"

#include "numeric/fft/first_passes.h"
#include "numeric/fft/separate_arrays.h"

using W = Twiddle<Float4>;
using Value = ComplexLanes<Float4>;

/// An inverse transform is a forward one with real and imaginary parts exchanged.
template <bool kInverse>
static Value Exchange(Value x) {
    return kInverse ? Value{x.im, x.re} : x;
}

template <bool kInverse, class Source>
static void SubTransforms(Source src, float* run, float* dst, const FftStages& stages) {
    const int64_t count = stages.Count(), quarter = count / 4;
    // Each lane belongs to one of the four transforms.
    for (int64_t i = 0; i < quarter; ++i) {
        // Bit-reversed order here spares a separate reordering pass. With 16 values per transform,
        // i = 1 gives first = 2, and the loads start at source values 16, 48, 80 and 112: elements
        // 2, 6, 10 and 14 of all four transforms.
        const int64_t first = ReverseBits(uint32_t(i), stages.bits - 2);
        Value x[4];
        for (int k = 0; k < 4; ++k)
            x[k] = Exchange<kInverse>(src.template Load<Float4>(8 * (first + k * quarter)));
        Radix4(x);
        // Until here x[k] holds output k of four transforms; afterwards it holds four values of
        // transform k, so k selects the run in the store below.
        LanesToRuns(x);
        for (int k = 0; k < 4; ++k) StoreBlock(run + 2 * (k * count + 4 * i), x[k]);
    }
    for (int k = 0; k < 4; ++k, run += 2 * count, dst += 2 * count) {
        const auto [bits, distance, twiddles] = stages.RunMiddle(run);
        if (bits == 3)
            LastPass<8, kInverse, W>(run, Blocks(dst), distance, twiddles, 1);
        else
            LastPass<4, kInverse, W>(run, Blocks(dst), distance, twiddles, 1);
    }
}

void FftSubTransformsFwd_C32(const float* src, float* dst, const FftStages& stages, float* work) {
    // The first pass scatters results over all four runs while later iterations still read the
    // source, so equal pointers need a separate place for it.
    SubTransforms<false>(Interleaved(src), src == dst ? work : dst, dst, stages);
}
void FftSubTransformsInv_C32(const float* src, float* dst, const FftStages& stages, float* work) {
    SubTransforms<true>(Interleaved(src), src == dst ? work : dst, dst, stages);
}
void FftSubTransformsFwd_SC32(const float* srcRe, const float* srcIm, float* dst, const FftStages& stages) {
    SubTransforms<false>(SeparateArrays<const float>{srcRe, srcIm}, dst, dst, stages);
}
void FftSubTransformsInv_SC32(const float* srcRe, const float* srcIm, float* dst, const FftStages& stages) {
    SubTransforms<true>(SeparateArrays<const float>{srcRe, srcIm}, dst, dst, stages);
}

FftTable FftMakeLastPassTwiddles(int bits) {
    const FftSineTable sines(bits);
    FftTable table;
    // One group of twiddles serves four values of each sub-transform. For bits = 6 these have
    // eight values, so `at` is 0 and then 4.
    for (int64_t at = 0; at < int64_t(1) << bits >> 3; at += 4)
        FftAddTwiddles(table, sines, 4, false, 3, bits, [&](int value) { return at + value; });
    return table;
}

template <bool kInverse, class Target>
static void LastRadix8(const float* src, Target dst, int64_t distance, int64_t count, const float* twiddles) {
    int64_t at = 0;
    // The test comes last, so a count of 5 handles eight values and a count of 0 still handles
    // four.
    do {
        Value x[8];
        for (int k = 0; k < 8; ++k) {
            x[k] = Exchange<kInverse>(LoadBlock<Float4>(src + 2 * (at + k * distance)));
            if (k > 0) x[k] = x[k] * W(twiddles + (k - 1) * W::kFloats);
        }
        Radix8<false>(x, kHalfRootAbove);
        for (int k = 0; k < 8; ++k) dst.Store(at + k * distance, Exchange<kInverse>(x[k]));
        twiddles += 7 * W::kFloats;
        at += 4;
    } while (at < count);
}

void FftLastRadix8Fwd_C32(const float* src, float* dst, int64_t distance, int64_t count,
                          const float* twiddles) {
    LastRadix8<false>(src, Interleaved(dst), distance, count, twiddles);
}
void FftLastRadix8Inv_C32(const float* src, float* dst, int64_t distance, int64_t count,
                          const float* twiddles) {
    LastRadix8<true>(src, Interleaved(dst), distance, count, twiddles);
}
void FftLastRadix8Fwd_SC32(const float* src, float* dstRe, float* dstIm, int64_t distance, int32_t count,
                           const float* twiddles) {
    LastRadix8<false>(src, SeparateArrays<float>{dstRe, dstIm}, distance, count, twiddles);
}
void FftLastRadix8Inv_SC32(const float* src, float* dstRe, float* dstIm, int64_t distance, int32_t count,
                           const float* twiddles) {
    LastRadix8<true>(src, SeparateArrays<float>{dstRe, dstIm}, distance, count, twiddles);
}
