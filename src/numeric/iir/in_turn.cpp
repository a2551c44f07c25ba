#include "numeric/iir/process.h"

// Sections that a signal passes in turn, computed side by side: each lane of a vector is a section, one step
// behind the one before it, so that none waits for another's last result. The order of additions is that of a
// section alone (block_real.h).

namespace {

using Double4 [[gnu::vector_size(32)]] = double;
constexpr int32_t kLanes = 4;
constexpr int32_t kStep = 8;  // samples
/// Below this, starting and ending takes longer than it saves.
constexpr int32_t kShortest = 64;

/// One lane for each section.
struct Lanes {
    Double4 taps[3] = {}, weights[kSectionWeights] = {};
    Double4 inputs[2] = {}, outputs[2] = {};  // the last two
};

/// Filters `steps` times eight samples. Calls nothing: an inline function compiled for newer processors might
/// be linked into code that must run on older ones.
[[gnu::target("avx")]] void FilterSteps(Lanes& lanes, int32_t sections, const float* src, float* dst,
                                        int32_t steps, float offset) {
    const Double4 b0 = lanes.taps[0], b1 = lanes.taps[1], b2 = lanes.taps[2], *weights = lanes.weights;
    const Double4 c = weights[0], d = weights[1], e = weights[2], lag = {0, 1, 2, 3};
    const int32_t last = sections - 1;
    Float4 results[kStep] = {};  // of all sections in the last step
    for (int32_t step = 0; step < steps + last; ++step) {
        const float* next = src + kStep * (step < steps ? step : steps - 1);
        Double4 x2 = lanes.inputs[0], x1 = lanes.inputs[1], y2 = lanes.outputs[0], y1 = lanes.outputs[1];
#pragma GCC unroll 2
        for (int32_t i = 0; i < kStep; i += kWeights) {
            Double4 x[kWeights], y[kWeights];
#pragma GCC unroll 4
            for (int32_t k = 0; k < kWeights; ++k) {
                float sample;
                __builtin_memcpy(&sample, next + i + k, sizeof sample);
                const Float4 before = results[i + k];
                x[k] = Double4{sample, before[0], before[1], before[2]};
            }
            const Double4 w0 = x2 * b2 + (x1 * b1 + x[0] * b0), w1 = x1 * b2 + (x[0] * b1 + x[1] * b0);
            const Double4 w2 = x[0] * b2 + (x[1] * b1 + x[2] * b0), w3 = x[1] * b2 + (x[2] * b1 + x[3] * b0);
            y[0] = (y1 * weights[0] + y2 * weights[4]) + w0;
            y[1] = (y1 * weights[1] + y2 * weights[5]) + (w1 + w0 * c);
            y[2] = (y1 * weights[2] + y2 * weights[6]) + ((w1 * c + w0 * d) + w2);
            y[3] = (y1 * weights[3] + y2 * weights[7]) + ((w1 * d + w0 * e) + (w2 * c + w3));
#pragma GCC unroll 4
            for (int32_t k = 0; k < kWeights; ++k)
                results[i + k] = __builtin_convertvector(y[k], Float4) + offset;
            x2 = x[2], x1 = x[3], y2 = y[2], y1 = y[3];
        }
        if (step >= last && step < steps) {
            lanes.inputs[0] = x2, lanes.inputs[1] = x1, lanes.outputs[0] = y2, lanes.outputs[1] = y1;
        } else {  // some sections have not begun or are through
            const auto active = (lag <= double(step)) & (lag > double(step - steps));
            lanes.inputs[0] = active ? x2 : lanes.inputs[0];
            lanes.inputs[1] = active ? x1 : lanes.inputs[1];
            lanes.outputs[0] = active ? y2 : lanes.outputs[0];
            lanes.outputs[1] = active ? y1 : lanes.outputs[1];
        }
        if (step < last) continue;
        for (int32_t i = 0; i < kStep; ++i) {
            const float result = results[i][last];
            __builtin_memcpy(dst + kStep * (step - last) + i, &result, sizeof result);
        }
    }
}

/// Up to four sections over a chunk.
void FilterChunk(const float* src, float* dst, int32_t count, IirState* const* states, int32_t sections,
                 float offset) {
    Lanes lanes;
    const int32_t steps = (count - 2) / kStep, rest = (count - 2) % kStep;
    float first[2] = {Load(src), Load(src + 1)}, end[kStep];
    std::memcpy(end, src + count - rest, rest * sizeof(float));
    for (int32_t s = 0; s < sections; ++s) {
        const auto& filter = *static_cast<const IirFilter<double>*>(states[s]);
        for (int32_t i = 0; i < 3; ++i) lanes.taps[i][s] = filter.coefs[i];
        for (int32_t i = 0; i < kSectionWeights; ++i) lanes.weights[i][s] = filter.blockTable[i];
        double out[2];
        IirFirstOutputs<double>(first[0], first[1], filter.coefs, filter.delay, false, out);
        for (int32_t i = 0; i < 2; ++i) {
            lanes.inputs[i][s] = first[i], lanes.outputs[i][s] = out[i];
            first[i] = float(out[i]) + offset;
        }
    }
    FilterSteps(lanes, sections, src + 2, dst + 2, steps, offset);
    for (int32_t i = 0; i < 2; ++i) Store(dst + i, first[i]);
    for (int32_t s = 0; s < sections; ++s) {
        const auto& filter = *static_cast<const IirFilter<double>*>(states[s]);
        double in[kStep + 2] = {lanes.inputs[0][s], lanes.inputs[1][s]}, sums[kStep];
        double out[kStep + 2] = {lanes.outputs[0][s], lanes.outputs[1][s]};
        std::copy_n(end, rest, in + 2);
        IirFeedForward(in, sums, rest, filter.coefs, 2);
        IirFeedback(sums, out, rest, filter.blockTable, 2);
        IirKeepDelay(in[rest], in[rest + 1], out + rest, filter.coefs, filter.blockTable, filter.delay);
        for (int32_t i = 0; i < rest; ++i) end[i] = float(out[i + 2]) + offset;
    }
    for (int32_t i = 0; i < rest; ++i) Store(dst + count - rest + i, end[i]);
}

}  // namespace

DspStatus IirProcessInTurn64(const float* src, float* dst, int32_t len, IirState* const* states,
                             int32_t count, float offset) {
    if (!src || !dst || std::find(states, states + count, nullptr) != states + count) return DspNullPointer;
    if (len < 1) return DspTooShort;
    for (int32_t size; len > 0; src += size, dst += size, len -= size) {
        size = std::min(len, kIirChunk);
        const float* from = src;
        for (int32_t s = 0, sections; s < count; s += sections, from = dst) {
            const bool sideBySide = states[s]->level == 4 && size >= kShortest;
            sections = sideBySide ? std::min(count - s, kLanes) : 1;
            if (sections > 1) {
                FilterChunk(from, dst, size, states + s, sections, offset);
            } else {
                IirProcess64(from, dst, size, states[s]);
                VecAddCInPlace_F32(offset, dst, size);
            }
        }
    }
    return DspOk;
}
