#pragma once
#include "numeric/fft/stages.h"

// Complex transforms of values whose real and imaginary parts have arrays of their own. They give the
// same bits as those of interleaved values, and scale nothing. `stages` belongs to one of the levels 1
// to 3, and `work` has room for two floats for each value.

/// From natural order to natural order. The arrays may be the same.
void FftCombinedFwd_SC32(const float* srcRe, const float* srcIm, float* dstRe, float* dstIm,
                         const FftStages& stages, float* work);
void FftCombinedInv_SC32(const float* srcRe, const float* srcIm, float* dstRe, float* dstIm,
                         const FftStages& stages, float* work);

/// In place, from bit-reversed order to natural order, for 16 values and more.
void FftPassesFwd_SC32(float* re, float* im, const FftStages& stages, float* work);
void FftPassesInv_SC32(float* re, float* im, const FftStages& stages, float* work);

/// Copies `rows` rows of `columns` values, a multiple of four, into blocks without gaps, and back. In the
/// arrays the rows start `rowStride` values apart.
void FftColGatherSplit(const float* re, const float* im, float* blocks, int64_t rowStride, int32_t rows,
                       int32_t columns);
void FftColScatterSplit(float* re, float* im, const float* blocks, int64_t rowStride, int32_t rows,
                        int32_t columns);

/// Two arrays as a source or target of passes.
template <class Float>
struct SeparateArrays {
    Float *re, *im;

    template <class Vector>
    FFT_INLINE ComplexLanes<Vector> Load(int64_t at) const {
        return {LoadVector<Vector>(re + at), LoadVector<Vector>(im + at)};
    }
    template <class Vector>
    FFT_INLINE ComplexLanes<Vector> LoadFours(int64_t at, int64_t) const {
        static_assert(kLanes<Vector> == 4);
        return Load<Vector>(at);
    }
    template <class Vector>
    FFT_INLINE void Store(int64_t at, ComplexLanes<Vector> v) const {
        StoreVector(re + at, v.re);
        StoreVector(im + at, v.im);
    }
};
