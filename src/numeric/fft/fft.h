#pragma once
#include "numeric/dispatch/conventions.h"

/// Tables for the transforms of one size. Transforms only read it, so threads may share it.
struct FftSpec;

// Real transforms of 2^order floats, in place. A spectrum is packed into as many floats: the first
// and the last (real) values, then real and imaginary part of all between.
// `flag` says where the scale goes: 1 forward by 1/N, 2 inverse by 1/N, 4 both by 1/sqrt(N), 8 none.
// `work` is a buffer of FftGetBufSize bytes, or null to let each call allocate its own.
DspStatus FftInitAlloc_R32(FftSpec** spec, int32_t order, int32_t flag, int32_t hint);
DspStatus FftGetBufSize(const FftSpec* spec, int32_t* bytes);
DspStatus FftFwdInPlace_R32(float* srcdst, const FftSpec* spec, uint8_t* work);
DspStatus FftInvInPlace_R32(float* srcdst, const FftSpec* spec, uint8_t* work);
DspStatus FftFreeSpec(FftSpec* spec);

// The same in the caller's memory: blocks of the sizes that are asked for first, at any address. The
// scratch is needed only during the set-up, and not at all when its size is 0. Freeing such a record
// leaves its block alone.
DspStatus FftGetSizes_R32(int32_t order, int32_t flag, int32_t hint, int32_t* specBytes,
                          int32_t* scratchBytes, int32_t* workBytes);
DspStatus FftInit_R32(FftSpec** spec, int32_t order, int32_t flag, int32_t hint, uint8_t* block,
                      uint8_t* scratch);
