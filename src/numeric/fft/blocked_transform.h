#pragma once
#include "numeric/fft/stages.h"

// A complex transform of N = 8a values in two halves that stay in the cache: eight transforms of every
// eighth value, then one pass that joins them. Nothing scales. `stages` are those of a values, for
// level 2 or 3. Values between the halves stand in blocks of four.

/// The transforms of the values 0, 8, 16 and so on, of 1, 9, 17 ..., of 2, 10 ... and of 3, 11 ...: four
/// times a values at `dst`. A call with both pointers moved on, by 4 and by 4a values, makes the other four.
/// `work` is as large as `dst` and only needed when that is the source.
void FftSubTransformsFwd_C32(const float* src, float* dst, const FftStages& stages, float* work);
void FftSubTransformsInv_C32(const float* src, float* dst, const FftStages& stages, float* work);
void FftSubTransformsFwd_SC32(const float* srcRe, const float* srcIm, float* dst, const FftStages& stages);
void FftSubTransformsInv_SC32(const float* srcRe, const float* srcIm, float* dst, const FftStages& stages);

/// Twiddles of the pass that makes a transform of 2^bits values.
FftTable FftMakeLastPassTwiddles(int bits);

/// Joins eight transforms that are `distance` values apart, of which it takes the first `count` values,
/// rounded up to a multiple of four. Interleaved results may replace the source.
void FftLastRadix8Fwd_C32(const float* src, float* dst, int64_t distance, int64_t count,
                          const float* twiddles);
void FftLastRadix8Inv_C32(const float* src, float* dst, int64_t distance, int64_t count,
                          const float* twiddles);
void FftLastRadix8Fwd_SC32(const float* src, float* dstRe, float* dstIm, int64_t distance, int32_t count,
                           const float* twiddles);
void FftLastRadix8Inv_SC32(const float* src, float* dstRe, float* dstIm, int64_t distance, int32_t count,
                           const float* twiddles);
