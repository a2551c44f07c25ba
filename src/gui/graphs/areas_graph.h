#pragma once
#include "core/lock.h"
#include "dsp/equalizer/frequency_areas.h"
#include "gui/graphs/graph.h"

/// Shows its areas over an axis of audible frequencies.
class RAreasGraph : public RGraph, public RFrequencyAreas {
public:
    RAreasGraph() { fitRows = true; }

    void Paint(RGraphEditor& editor, RDrawer& drawer) override;

    RLock lock;  ///< for other threads that change the areas
};
