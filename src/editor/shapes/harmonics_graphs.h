#pragma once
#include "gui/graphs/axis_renderer.h"
#include "gui/graphs/bar_graph.h"

class RControl;
struct RHarmonicsSettings;

/// The levels of a shape's harmonics above their phases, as bars to draw.
class RHarmonicsGraphs {
public:
    /// Their editors take what the page's layouts leave.
    RHarmonicsGraphs(RControl& page, RHarmonicsSettings& harmonics);
    /// Numbers the edges of the bars, when their count has changed.
    void UpdateLabels();

    RBarGraph magnitudes, phases;

private:
    RAxisRendererIntegers labels;
    int labelledCount = -1;
};
