#pragma once
#include "gui/graphs/graph_editor.h"

/// A clear layer over an editor's plot that paints one graph, so that the axes and the other graphs need not
/// be painted again when it changes. The mouse goes through it.
class RGraph::ROverlayPainter : public RControl {
public:
    /// The parent is a graph editor.
    ROverlayPainter(RControl* editor, RGraph& graph);

    void DrawContent(RDrawer& drawer) override;

    RControlInvalidator invalidator;

private:
    RWeakPtr<RGraph> graph;
};
