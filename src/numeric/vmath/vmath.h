#pragma once
#include "numeric/dispatch/conventions.h"

// Elementary functions of arrays. Every element gets its result; a positive status names what the
// last exceptional element met. Grade A is the more accurate one. A result array may be the source.

DspStatus VecExpA_F32(const float* src, float* dst, int32_t len);
DspStatus VecExpB_F32(const float* src, float* dst, int32_t len);
DspStatus VecSinCosA_F32(const float* src, float* sin, float* cos, int32_t len);
DspStatus VecSinCosB_F32(const float* src, float* sin, float* cos, int32_t len);
DspStatus VecLog10A_F32(const float* src, float* dst, int32_t len);
DspStatus VecLog10B_F32(const float* src, float* dst, int32_t len);
DspStatus VecSqrtA_F32(const float* src, float* dst, int32_t len);
DspStatus VecSqrtB_F32(const float* src, float* dst, int32_t len);
/// Every element to the power p.
DspStatus VecPowxA_F32(const float* src, float p, float* dst, int32_t len);
DspStatus VecPowxB_F32(const float* src, float p, float* dst, int32_t len);
/// a to the power b.
DspStatus VecPowA_F32(const float* a, const float* b, float* dst, int32_t len);
DspStatus VecPowB_F32(const float* a, const float* b, float* dst, int32_t len);
