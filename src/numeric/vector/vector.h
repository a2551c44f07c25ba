#pragma once
#include "numeric/dispatch/conventions.h"

// Zero, fill and copy.
DspStatus VecZero_F32(float* dst, int32_t len);
DspStatus VecZero_F64(double* dst, int32_t len);
DspStatus VecSet_F32(float value, float* dst, int32_t len);
DspStatus VecSet_F64(double value, double* dst, int32_t len);
DspStatus VecCopy_F32(const float* src, float* dst, int32_t len);
DspStatus VecCopy_F64(const double* src, double* dst, int32_t len);
/// Like VecCopy_F32 for arrays that may overlap.
DspStatus VecMove_F32(const float* src, float* dst, int32_t len);

// Arithmetic.
DspStatus VecAdd_F32(const float* a, const float* b, float* dst, int32_t len);
DspStatus VecAddC_F32(const float* src, float value, float* dst, int32_t len);
DspStatus VecAddInPlace_F32(const float* src, float* srcdst, int32_t len);
DspStatus VecAddCInPlace_F32(float value, float* srcdst, int32_t len);
/// dst = b - a: the second minus the first.
DspStatus VecSub_F32(const float* a, const float* b, float* dst, int32_t len);
/// srcdst = srcdst - src.
DspStatus VecSubInPlace_F32(const float* src, float* srcdst, int32_t len);
DspStatus VecMulC_F32(const float* src, float value, float* dst, int32_t len);
DspStatus VecMulCInPlace_F32(float value, float* srcdst, int32_t len);

// One element at a time.
DspStatus VecSqr_F32(const float* src, float* dst, int32_t len);
DspStatus VecSqrInPlace_F32(float* srcdst, int32_t len);
DspStatus VecAbs_F32(const float* src, float* dst, int32_t len);
DspStatus VecAbsInPlace_F32(float* srcdst, int32_t len);
/// srcdst = srcdst + a * b.
DspStatus VecAddProduct_F32(const float* a, const float* b, float* srcdst, int32_t len);
DspStatus VecConvert_I16F32(const int16_t* src, float* dst, int32_t len);
DspStatus VecConvert_I32F32(const int32_t* src, float* dst, int32_t len);

// Reductions. An index may be null; it names the first element with the extreme value.
DspStatus VecMin_F32(const float* src, int32_t len, float* min);
DspStatus VecMax_F32(const float* src, int32_t len, float* max);
DspStatus VecMinMax_F32(const float* src, int32_t len, float* min, float* max);
DspStatus VecMinIndx_F32(const float* src, int32_t len, float* min, int32_t* index);
DspStatus VecMaxIndx_F32(const float* src, int32_t len, float* max, int32_t* index);
DspStatus VecDotProduct_F32(const float* a, const float* b, int32_t len, float* result);

// Windows, multiplied into at least three elements.
DspStatus WinBartlett_F32(float* srcdst, int32_t len);
DspStatus WinHann_F32(float* srcdst, int32_t len);
DspStatus WinBlackman_F32(float* srcdst, int32_t len);

// Complex values; lengths count complex values.
DspStatus VecMulComplex_F32(const ComplexF32* a, const ComplexF32* b, ComplexF32* dst, int32_t len);
DspStatus VecMagnitude_C32(const ComplexF32* src, float* dst, int32_t len);
DspStatus VecPhase_C32(const ComplexF32* src, float* dst, int32_t len);

// Reversal.
DspStatus VecReverse_F32(const float* src, float* dst, int32_t len);
DspStatus VecReverseInPlace_F32(float* srcdst, int32_t len);
