/*
 * Filters float samples with double-precision coefficients and memory, behind the same kind of
 * opaque state. Calls on an existing state check pointers, then the tag, before the state is cast
 * and handed to the shared templates.
 */
#include "numeric/iir/cascade.h"
#include "numeric/iir/direct_form.h"
#include "numeric/iir/process.h"

static bool Serves(const IirState* state) {
    return state->tag == IirCascade64 || state->tag == IirDirect64;
}

DspStatus IirInitAllocBiquad64(IirState** state, const double* taps, int32_t numBq, const double* delay) {
    return IirInitAllocBiquad(state, taps, numBq, delay, IirCascade64);
}

DspStatus IirStateSize64(int32_t numBq, uint32_t* bytes) {
    return IirStateSize<double>(numBq, bytes);
}

DspStatus IirStateInit64(IirState** state, const double* taps, int32_t numBq, const double* delay,
                         void* block) {
    return IirStateInit(state, taps, numBq, delay, block, IirCascade64);
}

DspStatus IirSetTaps64(const double* taps, IirState* state) {
    if (!state || !taps) return DspNullPointer;
    if (!Serves(state)) return DspWrongRecord;
    auto& filter = *static_cast<IirFilter<double>*>(state);
    // The tag also decides how taps are read: a direct form refuses only a zero a0, a cascade a
    // zero b0 too.
    return filter.tag == IirDirect64 ? IirSetTapsDirect(taps, filter) : IirSetTapsBiquad(taps, filter);
}

DspStatus IirProcess64(const float* src, float* dst, int32_t len, IirState* state) {
    if (!state || !src || !dst) return DspNullPointer;
    if (len < 1) return DspTooShort;
    if (!Serves(state)) return DspWrongRecord;
    // Values stay double between sections and are rounded to float only when written to `dst`.
    IirProcess(src, dst, len, *static_cast<IirFilter<double>*>(state), IirOutput<float>());
    return DspOk;
}

DspStatus IirFreeState64(IirState* state) {
    if (!state) return DspNullPointer;
    if (!Serves(state)) return DspWrongRecord;
    if (state->owned) DspFree(state);
    return DspOk;
}

// Needs only the tag and the ownership flag, so no cast to a particular precision is made.
DspStatus IirFreeState13(IirState* state) {
    if (!state) return DspNullPointer;
    if (state->tag != IirComplexDirect && state->tag != IirComplexCascade) return DspWrongRecord;
    if (state->owned) DspFree(state);
    return DspOk;
}
