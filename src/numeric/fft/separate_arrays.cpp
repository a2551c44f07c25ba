#include "numeric/fft/separate_arrays.h"

#include "numeric/fft/first_passes.h"

using W = Twiddle<Float4>;
using Source = SeparateArrays<const float>;
using Target = SeparateArrays<float>;

/// Eight values are too few for the passes.
static void TransformEight(Source src, Target dst) {
    constexpr float c = kHalfRootAbove;
    constexpr ComplexLanes<float> kTurns[] = {{1, 0}, {c, -c}, {0, -1}, {-c, -c}};
    ComplexLanes<float> even[4], odd[4];
    for (int k = 0; k < 4; ++k) even[k] = src.Load<float>(2 * k), odd[k] = src.Load<float>(2 * k + 1);
    Radix4(even);
    Radix4(odd);
    for (int k = 0; k < 4; ++k) {
        const auto [re, im] = odd[k];
        const ComplexLanes<float> turned = {re * kTurns[k].re - im * kTurns[k].im,
                                            im * kTurns[k].re + re * kTurns[k].im};
        dst.Store(k, even[k] + turned);
        dst.Store(k + 4, even[k] - turned);
    }
}

static void Finish(float* run, Target dst, const FftStages& stages) {
    const auto [bits, distance, twiddles] = stages.RunMiddle(run);
    if (bits == 3)
        LastPass<8, false, W>(run, dst, distance, twiddles, 1);
    else
        LastPass<4, false, W>(run, dst, distance, twiddles, 1);
}

void FftCombinedFwd_SC32(const float* srcRe, const float* srcIm, float* dstRe, float* dstIm,
                         const FftStages& stages, float* work) {
    const Source src = {srcRe, srcIm};
    const Target dst = {dstRe, dstIm};
    if (stages.Count() == 8) return TransformEight(src, dst);
    FirstPasses<false, true, W>(src, work, stages.Count(), nullptr);
    Finish(work, dst, stages);
}

void FftPassesFwd_SC32(float* re, float* im, const FftStages& stages, float* work) {
    FirstPasses<false, false, W>(Source{re, im}, work, stages.Count(), nullptr);
    Finish(work, {re, im}, stages);
}

// An inverse transform is a forward one with real and imaginary parts exchanged.
void FftCombinedInv_SC32(const float* srcRe, const float* srcIm, float* dstRe, float* dstIm,
                         const FftStages& stages, float* work) {
    FftCombinedFwd_SC32(srcIm, srcRe, dstIm, dstRe, stages, work);
}
void FftPassesInv_SC32(float* re, float* im, const FftStages& stages, float* work) {
    FftPassesFwd_SC32(im, re, stages, work);
}

void FftColGatherSplit(const float* re, const float* im, float* blocks, int64_t rowStride, int32_t rows,
                       int32_t columns) {
    for (int32_t row = 0; row < rows; ++row)
        for (int32_t column = 0; column < columns; column += 4, blocks += 8)
            StoreBlock(blocks, Source{re, im}.Load<Float4>(row * rowStride + column));
}

void FftColScatterSplit(float* re, float* im, const float* blocks, int64_t rowStride, int32_t rows,
                        int32_t columns) {
    for (int32_t row = 0; row < rows; ++row)
        for (int32_t column = 0; column < columns; column += 4, blocks += 8)
            Target{re, im}.Store(row * rowStride + column, LoadBlock<Float4>(blocks));
}
