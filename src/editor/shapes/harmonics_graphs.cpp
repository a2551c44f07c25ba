/*
 * Stacks two bar graphs in a column, magnitudes above phases, each in its own graph editor. Both
 * are bound to the same count and share one label renderer, so one call of `UpdateLabels` serves
 * both.
 */
#include "editor/shapes/harmonics_graphs.h"

#include "core/translate.h"
#include "dsp/shapes/harmonics.h"
#include "gui/graphs/graph_editor.h"
#include "gui/layout/side_layout.h"

RHarmonicsGraphs::RHarmonicsGraphs(RControl& page, RHarmonicsSettings& harmonics) {
    RLayout& column = page.AddLayout<RLayoutVertical>();
    const auto add = [&](const char* key, RBarGraph& graph, std::span<float> values, const char* help) {
        graph.Bind(values, harmonics.count);
        graph.narrowestBar = 0;  // there are no zoomers, and the largest count must not leave the plot blank
        auto& editor = column.Add<RGraphEditor>(key);
        editor.SetControlType(RControlType::NoBackground);
        editor.SetHelp(RTranslate(help));
        editor.ShowZoomers(false, false);
        editor.axisX.showsLabels = false;
        editor.axisX.renderer = &labels;
        editor.AddGraph(graph);
    };
    add("Magnitudes", magnitudes, harmonics.magnitudes,
        "<name>Magnitudes graph</name> contains levels of the individual harmonics.");
    add("Phases", phases, harmonics.phases,
        "<name>Phases graph</name> contains phases of the individual harmonics.");
}

void RHarmonicsGraphs::UpdateLabels() {
    const int count = magnitudes.GetCount();
    // Stores the new count while comparing the old one. It starts at -1, which no real count
    // equals, so the first call sets the range. Bars have one edge more than their number: 16 bars
    // are labelled from 0 to 16.
    if (std::exchange(labelledCount, count) != count) labels.SetRange(0, count, 1);
}
