/*
 * Reduces a float array to its smallest or largest element, with or without its index, or two
 * arrays to a dot product. The extremes share one routine that takes the comparison as an
 * argument, and the index comes from a second pass that looks for the value found. The dot product
 * has two routines that group the partial sums differently, picked by CpuLevel, so the same input
 * can round differently from one level to another.
 */
#include <functional>

#include "numeric/dispatch/processor_level.h"
#include "numeric/vector/elements.h"
#include "numeric/vector/lanes.h"
#include "numeric/vector/vector.h"

/// The extreme element; equal ones never replace one another.
template <class Beats>
static DspStatus Extreme(const float* src, int32_t len, float* result, Beats beats) {
    if (DspStatus status = CheckArrays(len, 1, src, result)) return status;
    const float first = Load(src);
    // All lanes start from the first element, so only values from the array can win. If that
    // element is not a number, nothing beats it and it stays the result; later ones that are not
    // numbers beat nothing and are skipped.
    Float4 lanes = {first, first, first, first};
    int32_t i = 0;
    for (; i + 4 <= len; i += 4) {
        Float4 x = LoadLanes<Float4>(src + i);
        lanes = beats(x, lanes) ? x : lanes;
    }
    float best = lanes[0];
    auto take = [&](float x) { best = beats(x, best) ? x : best; };
    for (int lane : {1, 2, 3}) take(lanes[lane]);
    for (; i < len; ++i) take(Load(src + i));
    *result = best;
    return DspOk;
}

template <class Beats>
static DspStatus ExtremeWithIndex(const float* src, int32_t len, float* result, int32_t* index, Beats beats) {
    DspStatus status = Extreme(src, len, result, beats);
    if (status != DspOk || !index) return status;
    int32_t i = 0;
    while (i < len && Load(src + i) != *result) ++i;
    *index = i < len ? i : 0;  // an extreme that is not a number equals nothing
    return DspOk;
}

DspStatus VecMin_F32(const float* src, int32_t len, float* min) {
    return Extreme(src, len, min, std::less<>());
}
DspStatus VecMax_F32(const float* src, int32_t len, float* max) {
    return Extreme(src, len, max, std::greater<>());
}
DspStatus VecMinMax_F32(const float* src, int32_t len, float* min, float* max) {
    // Checked before the first pass, which would otherwise write `min` before the missing `max`
    // was noticed.
    if (!max) return DspNullPointer;
    DspStatus status = VecMin_F32(src, len, min);
    return status == DspOk ? VecMax_F32(src, len, max) : status;
}
DspStatus VecMinIndx_F32(const float* src, int32_t len, float* min, int32_t* index) {
    return ExtremeWithIndex(src, len, min, index, std::less<>());
}
DspStatus VecMaxIndx_F32(const float* src, int32_t len, float* max, int32_t* index) {
    return ExtremeWithIndex(src, len, max, index, std::greater<>());
}

// Dot products. The partial sums and the order in which they meet are part of the result.

static Float4 Products(const float* a, const float* b) {
    return LoadLanes<Float4>(a) * LoadLanes<Float4>(b);
}

/// Elements before the next multiple of 16 bytes; 0 when steps of one element never reach it.
static int32_t Unaligned(const float* array) {
    // The negated address modulo 16 is the distance to the boundary in bytes: 4 bytes past one
    // leaves 12, so 3 elements.
    return uintptr_t(array) % 4 ? 0 : int32_t(-uintptr_t(array) % 16 / 4);
}

/// Eight partial sums, aligned to `b`.
static float DotProduct8(const float* a, const float* b, int32_t len) {
    float sum = 0;
    int32_t i = 0;
    auto single = [&](int32_t end) {
        for (; i < end; ++i) sum += Load(a + i) * Load(b + i);
    };
    int32_t head = Unaligned(b);
    if (uintptr_t(b) % 4 == 0 && len >= head + 8) {
        single(head);
        // The head's sum goes on in lane 0. With `b` 4 bytes past a boundary and len 20, the head
        // is elements 0 to 2, two blocks take 3 to 18, and element 19 is added last.
        Float4 first = {sum}, second = {};
        for (; i + 8 <= len; i += 8) {
            first += Products(a + i, b + i);
            second += Products(a + i + 4, b + i + 4);
        }
        first += second;
        sum = (first[0] + first[2]) + (first[1] + first[3]);
    }
    single(len);
    return sum;
}

/// Sixteen partial sums, or two for short arrays.
static float DotProduct16(const float* a, const float* b, int32_t len) {
    Float4 sums[4] = {};
    int32_t i = 0;
    auto single = [&](int32_t lane) { sums[0][lane] += Load(a + i) * Load(b + i), ++i; };
    if (len >= 16) {
        if (Unaligned(a) || Unaligned(b))
            for (int32_t head = Unaligned(a) ? Unaligned(a) : Unaligned(b); i < head;) single(0);
        for (; i + 16 <= len; i += 16)
            for (int32_t part = 0; part < 4; ++part)
                sums[part] += Products(a + i + part * 4, b + i + part * 4);
    }
    while (i + 2 <= len) single(0), single(1);
    // The length decides where a lone last element goes: with len 3, lane 1 gets elements 1 and 2,
    // while from 16 elements up it joins lane 0.
    if (i < len) single(len >= 16 ? 0 : 1);
    Float4 sum = (sums[0] + sums[1]) + (sums[2] + sums[3]);
    return (sum[1] + sum[3]) + (sum[0] + sum[2]);
}

DspStatus VecDotProduct_F32(const float* a, const float* b, int32_t len, float* result) {
    if (DspStatus status = CheckArrays(len, 1, a, b, result)) return status;
    *result = CpuLevel == 0 ? DotProduct8(a, b, len) : DotProduct16(a, b, len);
    return DspOk;
}
