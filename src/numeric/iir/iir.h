#pragma once
#include "numeric/dispatch/conventions.h"

/// A filter: its coefficients and its memory. One state serves one thread at a time.
struct IirState;

// Cascades of second-order sections. Taps are b0, b1, b2, a0, a1, a2 for each section; neither a0
// nor b0 may be 0. `delay` holds two initial values for each section and may be null.
// New taps leave the memory as it is, so a filter can be re-tuned between two blocks.
// `src` and `dst` may be the same array.

// Double precision inside.
DspStatus IirInitAllocBiquad64(IirState** state, const double* taps, int32_t numBq, const double* delay);
DspStatus IirSetTaps64(const double* taps, IirState* state);
DspStatus IirProcess64(const float* src, float* dst, int32_t len, IirState* state);
/// Runs `count` states of one section each in turn, and adds `offset` to what each one writes. The result is
/// that of one call after the other; four sections at once just take less time.
DspStatus IirProcessInTurn64(const float* src, float* dst, int32_t len, IirState* const* states,
                             int32_t count, float offset);
DspStatus IirFreeState64(IirState* state);
/// Frees complex states only.
DspStatus IirFreeState13(IirState* state);

// Single precision inside.
DspStatus IirInitAllocBiquad32(IirState** state, const float* taps, int32_t numBq, const float* delay);
DspStatus IirSetTaps32(const float* taps, IirState* state);
DspStatus IirProcess32(const float* src, float* dst, int32_t len, IirState* state);
DspStatus IirFreeState32(IirState* state);

// Cascades in the caller's memory: a block of the size that is asked for first, at any address. Freeing
// such a state leaves the block alone. Only the size query checks its arguments.
DspStatus IirStateSize64(int32_t numBq, uint32_t* bytes);
DspStatus IirStateInit64(IirState** state, const double* taps, int32_t numBq, const double* delay,
                         void* block);
DspStatus IirStateSize32(int32_t numBq, uint32_t* bytes);
DspStatus IirStateInit32(IirState** state, const float* taps, int32_t numBq, const float* delay, void* block);
