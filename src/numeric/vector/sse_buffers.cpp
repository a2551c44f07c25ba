/*
 * Takes the peak and the sum of float buffers through one folding routine, and clips, scales,
 * adds, multiplies and mixes them in plain loops. Each loop reads element i of its inputs before
 * it writes element i, so the destination may be one of the sources, but must not overlap it at an
 * offset.
 */
#include "numeric/vector/sse_buffers.h"

#include <algorithm>

#include "numeric/vector/elements.h"
#include "numeric/vector/lanes.h"

/// Folds an array into four partial results: single elements up to the next 16-byte boundary, fours
/// while they last, single elements again. Single elements go to the first partial result.
template <class Op>
static Float4 Fold(const float* src, const float* end, Float4 parts, Op op) {
    // Widened to four lanes so that the same `op` serves; only lane 0 is kept. A pointer that is
    // not a multiple of 4 never meets a 16-byte boundary, so its whole array goes through here.
    auto single = [&] { parts[0] = op(Float4{parts[0]}, Float4{Load(src++)})[0]; };
    while (src < end && uintptr_t(src) % 16) single();
    for (; end - src >= 4; src += 4) parts = op(parts, LoadLanes<Float4>(src));
    while (src < end) single();
    return parts;
}

void SseMaxAbs(const float* src, uint32_t count, float* result) {
    auto larger = [](Float4 peak, Float4 x) {
        x = x < 0 ? -x : x;
        // False when x is not a number, so such elements leave the peak as it was.
        return x > peak ? x : peak;
    };
    Float4 peak = Fold(src, src + count, Float4{}, larger);
    *result = std::max(std::max(peak[0], peak[2]), std::max(peak[1], peak[3]));
}

void SseSum(const float* src, uint32_t count, float* result) {
    Float4 sum = Fold(src, src + count, Float4{}, [](Float4 a, Float4 b) { return a + b; });
    *result = (sum[0] + sum[2]) + (sum[1] + sum[3]);
}

void SseClip(float* srcdst, uint32_t count, float low, float high) {
    for (uint32_t i = 0; i < count; ++i) {
        // If `low` exceeds `high`, every element becomes `high`.
        float x = srcdst[i] > low ? srcdst[i] : low;
        srcdst[i] = x < high ? x : high;
    }
}

void SseScale(float* srcdst, uint32_t count, float k) {
    for (uint32_t i = 0; i < count; ++i) srcdst[i] *= k;
}

void SseScaleCopy(float* dst, const float* src, uint32_t count, float k) {
    for (uint32_t i = 0; i < count; ++i) dst[i] = src[i] * k;
}

void SseAddScaled(float* dst, const float* src, uint32_t count, float k) {
    for (uint32_t i = 0; i < count; ++i) dst[i] = src[i] * k + dst[i];
}

void SseMultiply(float* dst, const float* a, const float* b, uint32_t count) {
    for (uint32_t i = 0; i < count; ++i) dst[i] = a[i] * b[i];
}

void SseMix2(float* dst, const float* a, float ka, const float* b, float kb, uint32_t count) {
    for (uint32_t i = 0; i < count; ++i) dst[i] = a[i] * ka + b[i] * kb;
}
