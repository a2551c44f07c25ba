#pragma once
#include "numeric/iir/block_real.h"
#include "numeric/iir/one_sample.h"
#include "numeric/iir/order2.h"
#include "numeric/vector/vector.h"

// The ways of a signal through a filter. `src` and `dst` may be the same array everywhere.

/// The first two outputs of a chunk, which depend on what the delay holds. The order in which two parts are
/// added differs between cascades.
template <class Value>
void IirFirstOutputs(Value first, Value second, const Value* coefs, const Value* delay, bool olderFirst,
                     Value* out) {
    out[0] = coefs[0] * first + delay[0];
    const Value newer = coefs[0] * second, older = coefs[1] * first, rest = delay[1] - coefs[3] * out[0];
    out[1] = olderFirst ? (rest + older) + newer : (rest + newer) + older;
}

/// What the next sample will need of a chunk's last two inputs and outputs: first the inputs' part, then the
/// outputs'.
template <class Value>
void IirKeepDelay(Value previous, Value last, const Value* out, const Value* coefs, const Value* table,
                  Value* delay) {
    delay[0] = coefs[2] * previous + coefs[1] * last;
    delay[1] = coefs[2] * last;
    delay[0] = delay[0] + (table[kWeights] * out[0] + table[0] * out[1]);
    delay[1] = delay[1] + table[kWeights] * out[1];
}

/// A section over a chunk of at least three samples, from `src` to the scratch outputs.
template <class Value, class Source>
void IirSectionChunk(const Source* src, int32_t count, IirFilter<Value>& filter, int32_t section,
                     IirScratch<Value>& scratch) {
    const Value* coefs = filter.coefs + section * kSectionCoefs;
    const Value* table = filter.blockTable + section * kSectionWeights;
    Value *delay = filter.delay + section * kSectionDelay, *out = scratch.outputs;

    IirFeedForward(src, scratch.sums, count - 2, filter.blockCoefs + section * kSectionCoefs, 2);
    const Value first(Load(src)), second(Load(src + 1));
    const Value previous(Load(src + count - 2)), last(Load(src + count - 1));
    const bool olderFirst = std::same_as<Value, double> ? section > 0 : filter.level == 4;
    IirFirstOutputs(first, second, coefs, delay, olderFirst, out);
    IirFeedback(scratch.sums, out, count - 2, table, 2);
    IirKeepDelay(previous, last, out + count - 2, coefs, table, delay);
}

template <class Value, class Sample>
void IirCascadeChunk(const Sample* src, Sample* dst, int32_t count, IirFilter<Value>& filter,
                     const IirOutput<Sample>& output) {
    IirScratch<Value> scratch;
    // The preparations for a block pay only when it is long enough.
    if (filter.level == 0 || count <= 4 * int64_t(filter.sections)) {
        const Value* coefs = filter.level == 0 ? filter.coefs : filter.blockCoefs;
        for (int32_t i = 0; i < count; ++i) scratch.outputs[i] = Value(Load(src + i));
        for (int32_t s = 0; s < filter.sections; ++s)
            IirBiquadSamples(scratch.outputs, count, coefs + s * kSectionCoefs,
                             filter.delay + s * kSectionDelay, filter.sections);
    } else {
        IirSectionChunk(src, count, filter, 0, scratch);
        for (int32_t s = 1; s < filter.sections; ++s)
            IirSectionChunk(scratch.outputs, count, filter, s, scratch);
    }
    for (int32_t i = 0; i < count; ++i) output(dst + i, scratch.outputs[i]);
}

template <class Value, class Sample>
void IirDirectChunk(const Sample* src, Sample* dst, int32_t count, IirFilter<Value>& filter,
                    const IirOutput<Sample>& output) {
    const int32_t N = filter.order;
    const Value *b = filter.coefs, *a = b + N;
    if constexpr (std::same_as<Sample, float>)
        if (N == 0 && filter.level > 0) return void(VecMulC_F32(src, float(b[0]), dst, count));
    const bool order2 = UsesOrder2(filter);
    // Order 0 is a gain: it has no recursion and no table for one.
    if (filter.level == 0 || N == 0 || count <= (order2 ? 2 : 4 * int64_t(N))) {
        for (int32_t i = 0; i < count; ++i) output(dst + i, IirOne(Value(Load(src + i)), b, filter.delay, N));
        return;
    }
    IirScratch<Value> scratch;
    Value *out = scratch.outputs, *delay = filter.delay;
    for (int32_t i = 0; i < N; ++i) out[i] = IirOne(Value(Load(src + i)), b, delay, N);
    if (!order2) {
        IirFeedForward(src, scratch.sums, count - N, b, N);
        IirFeedback(scratch.sums, out, count - N, filter.blockTable, N);
    } else if constexpr (std::same_as<Value, float>) {
        IirOrder2Block32(src, out, count - N, b, filter.blockTable);
    }
    for (int32_t i = 0; i < N; ++i) {
        delay[i] = Value(0);
        for (int32_t m = 0; m < N - i; ++m)
            delay[i] = delay[i] + b[N - m] * Value(Load(src + count - N + i + m));
        for (int32_t m = 0; m < N - i; ++m) delay[i] = delay[i] - a[N - m] * out[count - N + i + m];
    }
    for (int32_t i = 0; i < count; ++i) output(dst + i, out[i]);
}

/// Filters any number of samples in chunks.
template <class Value, class Sample>
void IirProcess(const Sample* src, Sample* dst, int32_t len, IirFilter<Value>& filter,
                const IirOutput<Sample>& output) {
    const bool cascade =
        filter.tag == IirCascade64 || filter.tag == IirCascade32 || filter.tag == IirComplexCascade;
    for (int32_t count; len > 0; src += count, dst += count, len -= count) {
        count = std::min(len, kIirChunk);
        if (cascade)
            IirCascadeChunk(src, dst, count, filter, output);
        else
            IirDirectChunk(src, dst, count, filter, output);
    }
}
