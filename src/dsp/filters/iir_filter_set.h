#pragma once
#include <memory>

#include "dsp/filters/biquad.h"
#include "numeric/iir/iir.h"

/// What one section remembers of one signal, for filtering whole buffers.
class RIIRFilterSet {
public:
    /// Silence, with everything allocated that processing needs. Without this call the first buffer
    /// allocates.
    void Prepare();
    /// Gives the memory back.
    void FreeStates() { state.reset(); }
    /// Takes a new design over and keeps the signal, so a filter can move without a click.
    void UpdateBiquad64(const RAudioFilters::Filter& section);
    /// Runs one section; `src` and `dst` may be the same buffer.
    void Process(const RAudioFilters::Filter& section, const float* src, float* dst, int count);

    /// For operations on several states at once.
    IirState* GetState() const { return state.get(); }

    /// The next design counts as new, whatever its number: it comes from another filter.
    void ForgetDesign() { loaded = -1; }

private:
    struct Free {
        void operator()(IirState* state) const { IirFreeState64(state); }
    };
    std::unique_ptr<IirState, Free> state;
    int64_t loaded = -1;  // the design's number of changes when it was loaded
};
