#pragma once
#include <utility>

#include "numeric/iir/state.h"

// Creating and tuning cascades of second-order sections, in double or single precision.

/// Weights of the outputs y[i-1] and y[i-2] in the outputs i to i+3, when y[i] adds c1 y[i-1] and
/// c2 y[i-2].
template <class Value>
void IirSectionWeights(Value c1, Value c2, int32_t level, Value* table) {
    const Value h2 = c1 * c1 + c2;
    const bool expanded = std::same_as<Value, float> && level == 4;  // rounds differently
    const Value h3 = expanded ? c1 * h2 + c2 * c1 : (h2 + c2) * c1;
    const Value g1 = c1 * c2, g2 = c2 * c2 + c1 * g1;
    const Value weights[] = {c1, h2, h3, h2 * c2 + c1 * h3, c2, g1, g2, c2 * g1 + g2 * c1};
    std::copy_n(weights, kSectionWeights, table);
}

/// A refusal leaves the sections before the refused one with their new coefficients.
template <class Value>
DspStatus IirSetTapsBiquad(const Value* taps, IirFilter<Value>& filter) {
    for (int32_t s = 0; s < filter.sections; ++s) {
        const Value* tap = taps + s * kSectionTaps;
        if (tap[3] == 0 || tap[0] == 0) return DspZeroDivisor;
        Value* coefs = filter.coefs + s * kSectionCoefs;
        const Value r = 1 / tap[3];
        for (int i : {0, 1, 2, 4, 5}) *coefs++ = tap[i] * r;
    }
    if (filter.level == 0) return DspOk;
    std::copy_n(filter.coefs, filter.sections * kSectionCoefs, filter.blockCoefs);
    for (int32_t s = 0; s < filter.sections; ++s) {
        const Value* coefs = filter.coefs + s * kSectionCoefs;
        IirSectionWeights(-coefs[3], -coefs[4], filter.level, filter.blockTable + s * kSectionWeights);
    }
    return DspOk;
}

/// A state starts at the first multiple of this in its block.
constexpr size_t kIirAlignment = 32;

/// Gives a cascade its arrays, which follow the place of the state itself.
template <class Value>
void IirArrange(IirFilter<Value>& filter, BlockParts& parts) {
    const size_t count = size_t(filter.sections);
    parts.Take<IirFilter<Value>>(1);
    filter.coefs = parts.Take<Value>(count * kSectionCoefs);
    filter.delay = parts.Take<Value>(count * kSectionDelay);
    filter.blockCoefs = parts.Take<Value>(count * kSectionCoefs);
    filter.blockTable = parts.Take<Value>(count * kSectionWeights);
}

template <class Value>
DspStatus IirStateSize(int32_t sections, uint32_t* bytes) {
    if (!bytes) return DspNullPointer;
    if (sections < 1) return DspNoSections;
    IirFilter<Value> filter{{}, sections, 0};
    BlockParts measure(nullptr);
    IirArrange(filter, measure);
    if (measure.Used() + kIirAlignment > INT32_MAX) return DspNoMemory;
    *bytes = uint32_t(measure.Used() + kIirAlignment);
    return DspOk;
}

/// Lays out a cascade that belongs to the current processor level.
template <class Value>
DspStatus IirStateInit(IirState** state, const Value* taps, int32_t sections, const Value* delay, void* block,
                       IirTag tag) {
    void* start = static_cast<char*>(block) + -uintptr_t(block) % kIirAlignment;
    auto* filter = new (start) IirFilter<Value>{{tag, CpuLevel}, sections, 0};
    BlockParts parts(start);
    IirArrange(*filter, parts);
    const size_t delayCount = size_t(sections) * kSectionDelay;
    if (delay)
        std::copy_n(delay, delayCount, filter->delay);
    else
        std::fill_n(filter->delay, delayCount, Value(0));
    *state = filter;
    return IirSetTapsBiquad(taps, *filter);
}

template <class Value>
DspStatus IirInitAllocBiquad(IirState** state, const Value* taps, int32_t sections, const Value* delay,
                             IirTag tag) {
    if (!taps || !state) return DspNullPointer;
    uint32_t bytes;
    if (DspStatus status = IirStateSize<Value>(sections, &bytes)) return status;
    void* block = DspMalloc(int32_t(bytes));
    if (!block) return DspNoMemory;
    const DspStatus status = IirStateInit(state, taps, sections, delay, block, tag);
    (*state)->owned = true;
    if (status != DspOk) DspFree(std::exchange(*state, nullptr));
    return status;
}
