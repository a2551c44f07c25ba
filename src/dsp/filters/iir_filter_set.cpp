/*
 * Loads a section's weights into an engine that keeps the signal's memory, and filters buffers
 * with it; loaded tells which design the engine has, so an unchanged one is not loaded again.
 */
#include "dsp/filters/iir_filter_set.h"

#include "numeric/vector/vector.h"

void RIIRFilterSet::Prepare() {
    const double passThrough[] = {1, 0, 0, 1, 0, 0};
    IirState* made = nullptr;
    IirInitAllocBiquad64(&made, passThrough, 1, nullptr);
    state.reset(made);
    loaded = -1;
}

void RIIRFilterSet::UpdateBiquad64(const RAudioFilters::Filter& section) {
    if (!state) Prepare();
    if (loaded == section.changes) return;
    // Filter adds its earlier outputs, while these taps form a denominator, hence the changed
    // signs.
    const double taps[] = {section.b0, section.b1, section.b2, 1, -section.c1, -section.c2};
    IirSetTaps64(taps, state.get());
    loaded = section.changes;
}

void RIIRFilterSet::Process(const RAudioFilters::Filter& section, const float* src, float* dst, int count) {
    UpdateBiquad64(section);
    IirProcess64(src, dst, count, state.get());
    VecAddCInPlace_F32(RAudioFilters::kDenormalGuard, dst, count);
}
