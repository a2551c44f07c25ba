#include "numeric/iir/block_double.h"
#include "numeric/iir/cascade.h"
#include "numeric/iir/sample_formats.h"

using Filter64 = IirFilter<double>;

/// One sample through all sections.
static float IirBiquadStep64(double x, const double* coefs, double* delay, int32_t sections) {
    for (; sections-- > 0; coefs += kSectionCoefs, delay += 2) {
        double y = coefs[0] * x + delay[0];
        delay[0] = coefs[1] * x + (delay[1] - coefs[3] * y);
        delay[1] = coefs[2] * x - coefs[4] * y;
        x = y;
    }
    return float(x);
}

/// One section over a chunk of at least three samples. `src` may be `dst` or the scratch outputs.
template <class Source, class Target>
static void IirBiquadChunk64(const typename Source::Sample* src, typename Target::Sample* dst, int32_t count,
                             Filter64& filter, int32_t section, IirScratch<double>& scratch) {
    const double* coefs = filter.coefs + section * kSectionCoefs;
    const double* blockCoefs = filter.blockCoefs + section * kSectionCoefs;
    const double* table = filter.blockTable + section * kSectionWeights;
    double* delay = filter.delay + section * 2;
    double* out = scratch.outputs;

    IirFeedForwardBiquad64<Source>(src, scratch.sums, count - 2, blockCoefs);
    double first = Source::Read(src), second = Source::Read(src + 1);
    double previous = Source::Read(src + count - 2), last = Source::Read(src + count - 1);
    out[0] = coefs[0] * first + delay[0];
    double newer = coefs[0] * second, older = coefs[1] * first;
    if (section > 0) std::swap(newer, older);  // the first section adds the newer input first
    out[1] = ((delay[1] - coefs[3] * out[0]) + newer) + older;
    Target().Write(dst, out[0]);
    Target().Write(dst + 1, out[1]);
    IirFeedbackBiquad64<Target>(scratch.sums, out, count - 2, table, dst);

    // What the next sample will need of this chunk: first its inputs' part, then its outputs'.
    delay[0] = coefs[2] * previous + coefs[1] * last;
    delay[1] = coefs[2] * last;
    delay[0] += table[4] * out[count - 2] + table[0] * out[count - 1];
    delay[1] += table[4] * out[count - 1];
}

static void IirCascadeChunk64(const float* src, float* dst, int32_t count, Filter64& filter) {
    IirScratch<double> scratch;
    double* out = scratch.outputs;
    const int32_t end = filter.sections - 1;
    if (end == 0) return IirBiquadChunk64<F32, F32>(src, dst, count, filter, 0, scratch);
    IirBiquadChunk64<F32, F64>(src, out, count, filter, 0, scratch);
    for (int32_t s = 1; s < end; ++s) IirBiquadChunk64<F64, F64>(out, out, count, filter, s, scratch);
    IirBiquadChunk64<F64, F32>(out, dst, count, filter, end, scratch);
}

DspStatus IirInitAllocBiquad64(IirState** state, const double* taps, int32_t numBq, const double* delay) {
    return IirInitAllocBiquad(state, taps, numBq, delay, IirCascade64);
}

DspStatus IirSetTaps64(const double* taps, IirState* state) {
    if (!state || !taps) return DspNullPointer;
    if (state->tag != IirCascade64) return DspWrongRecord;
    return IirSetTapsBiquad(taps, *static_cast<Filter64*>(state));
}

DspStatus IirProcess64(const float* src, float* dst, int32_t len, IirState* state) {
    if (!state || !src || !dst) return DspNullPointer;
    if (len < 1) return DspTooShort;
    if (state->tag != IirCascade64) return DspWrongRecord;
    Filter64& filter = *static_cast<Filter64*>(state);

    while (len > 0) {
        int32_t count = std::min(len, kIirChunk);
        // The preparations for a block pay only when it is long enough.
        if (filter.level > 0 && count > 4 * int64_t(filter.sections)) {
            IirCascadeChunk64(src, dst, count, filter);
        } else {
            const double* coefs = filter.level > 0 ? filter.blockCoefs : filter.coefs;
            for (int32_t i = 0; i < count; ++i)
                Store(dst + i, IirBiquadStep64(Load(src + i), coefs, filter.delay, filter.sections));
        }
        src += count, dst += count, len -= count;
    }
    return DspOk;
}

DspStatus IirFreeState64(IirState* state) {
    if (!state) return DspNullPointer;
    if (state->tag != IirCascade64) return DspWrongRecord;
    DspFree(state);
    return DspOk;
}
