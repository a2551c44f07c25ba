/*
 * Keeps single-precision filters behind an opaque state. Tuning, running and freeing check
 * pointers first, then the tag, and only then use the state as a Filter32. The tag picks the path:
 * cascades and direct forms share the chunked code, while history states run through the plain
 * loop here. Memory carries over between calls, so a signal may arrive in pieces.
 */
#include "numeric/iir/cascade.h"
#include "numeric/iir/direct_form.h"
#include "numeric/iir/process.h"

using Filter32 = IirFilter<float>;

// Reads the tag through the pointer, so callers must rule out null first. The casts to Filter32
// rely on this answer.
static bool Serves(const IirState* state) {
    return state->tag == IirCascade32 || state->tag == IirDirect32 || state->tag == IirHistory32;
}

// Sections that remember their last two inputs and outputs instead of sums. Coefficients may be 0
// here, and those of a section that needs no division stay as they are.

constexpr int32_t kHistory = 4;  // x[n-2], x[n-1], y[n-2], y[n-1]

// Six taps become five coefficients, as a0 is divided out: 2, 4, 2, 2, 1, 0 gives 1, 2, 1, 0.5, 0.
// A zero a0 stops here, with earlier sections already changed.
static DspStatus IirSetTapsDf1Biquad32(const float* taps, Filter32& filter) {
    float* coefs = filter.coefs;
    for (int32_t s = 0; s < filter.sections; ++s, taps += kSectionTaps) {
        if (taps[3] == 0) return DspZeroDivisor;
        const float r = 1 / taps[3];
        for (int i : {0, 1, 2, 4, 5}) *coefs++ = taps[3] == 1 ? taps[i] : taps[i] * r;
    }
    return DspOk;
}

static void IirDf1Section32(const float* src, float* dst, int32_t len, const float* c, float* history,
                            int32_t level) {
    float x2 = history[0], x1 = history[1], y2 = history[2], y1 = history[3];
    for (int32_t i = 0; i < len; ++i) {
        const float x = Load(src + i);
        // Both branches add the same five products; only the order differs, and with it the
        // rounding. Regrouping either one changes the output.
        const float y = level == 4 ? (((c[0] * x + c[1] * x1) + c[2] * x2) - c[3] * y1) - c[4] * y2
                                   : (((c[1] * x1 + c[2] * x2) - c[3] * y1) - c[4] * y2) + c[0] * x;
        Store(dst + i, y);
        x2 = x1, x1 = x, y2 = y1, y1 = y;
    }
    const float last[] = {x2, x1, y2, y1};
    std::copy_n(last, kHistory, history);
}

// From the second section on, the input is what the previous one left in `dst`. This works because
// each sample is loaded before its place is overwritten.
static void IirProcess32Helper(const float* src, float* dst, int32_t len, Filter32& filter) {
    for (int32_t s = 0; s < filter.sections; ++s, src = dst)
        IirDf1Section32(src, dst, len, filter.coefs + s * kSectionCoefs, filter.delay + s * kHistory,
                        filter.level);
}

DspStatus IirInitAllocBiquad32(IirState** state, const float* taps, int32_t numBq, const float* delay) {
    return IirInitAllocBiquad(state, taps, numBq, delay, IirCascade32);
}

// The size includes 32 spare bytes for alignment: a block at address 40 gets its state at 64.
DspStatus IirStateSize32(int32_t numBq, uint32_t* bytes) {
    return IirStateSize<float>(numBq, bytes);
}

DspStatus IirStateInit32(IirState** state, const float* taps, int32_t numBq, const float* delay,
                         void* block) {
    return IirStateInit(state, taps, numBq, delay, block, IirCascade32);
}

DspStatus IirSetTaps32(const float* taps, IirState* state) {
    if (!state || !taps) return DspNullPointer;
    if (!Serves(state)) return DspWrongRecord;
    Filter32& filter = *static_cast<Filter32*>(state);
    if (filter.tag == IirHistory32) return IirSetTapsDf1Biquad32(taps, filter);
    return filter.tag == IirDirect32 ? IirSetTapsDirect(taps, filter) : IirSetTapsBiquad(taps, filter);
}

DspStatus IirProcess32(const float* src, float* dst, int32_t len, IirState* state) {
    if (!state || !src || !dst) return DspNullPointer;
    if (len < 1) return DspTooShort;
    if (!Serves(state)) return DspWrongRecord;
    Filter32& filter = *static_cast<Filter32*>(state);
    if (filter.tag == IirHistory32)
        IirProcess32Helper(src, dst, len, filter);
    else
        IirProcess(src, dst, len, filter, IirOutput<float>());
    return DspOk;
}

DspStatus IirFreeState32(IirState* state) {
    if (!state) return DspNullPointer;
    if (!Serves(state)) return DspWrongRecord;
    if (state->owned) DspFree(state);
    return DspOk;
}
