#pragma once
#include "control_fixture.h"
#include "geometry_printing.h"
#include "gui/graphs/graph_editor.h"

/// A window that is filled by a graph editor.
class GraphWindow : public ControlFixture, public REventTarget {
public:
    GraphWindow() { window.flags.autoSaveState = false; }

    /// With a plot of this size.
    void Show(RPoint size = {401, 201}) {
        window.Show();
        Pump();
        window.Resize(window.size + size - Plot().Size());
        Pump();
    }
    const RRect& Plot() const { return editor.GetPlotRect(); }
    /// From the bottom left corner of the plot, upwards.
    RPoint InPlot(int x, int y) const { return {Plot().left + x, Plot().bottom - y}; }
    /// Whether the pixel differs from the editor's empty ground.
    bool IsPainted(RPoint point) {
        return PixelAt(editor, point) != PixelAt(editor, editor.GetFrameRect().TopLeft() + RPoint{60, 0});
    }
    /// Nothing but the graphs is left in the plot.
    void HideGrid() {
        editor.axisX.subdivisions = editor.axisY.subdivisions = 0;
        editor.showsAxisLines = false;
    }

    RWindow window{nullptr, "graphs", "Graphs"};
    RGraphEditor& editor = window.AddClient<RGraphEditor>("graph");
};
