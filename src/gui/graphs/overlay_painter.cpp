/*
 * Paints one graph on a layer of its own, and nothing once the graph is gone or hidden.
 */
#include "gui/graphs/overlay_painter.h"

#include "gui/raster/drawer.h"

RGraph::ROverlayPainter::ROverlayPainter(RControl* editor, RGraph& graph)
    : RControl(editor, {}, RControlType::NoBackground), graph(&graph) {
    flags.overlay = flags.transparentToCursor = flags.useParentHelp = true;
    flags.receivesMouse = flags.tabStop = false;
    invalidator.SetControl(this);
}

void RGraph::ROverlayPainter::DrawContent(RDrawer& drawer) {
    auto& editor = static_cast<RGraphEditor&>(*GetParent());
    if (!graph || !graph->HasFlag(GraphVisible) || editor.GetPlotRect().IsEmpty()) return;
    const RRect area = editor.GetOverlayRect();
    // The graph paints in the editor's coordinates; the shift brings the corner of the overlay's
    // area to 0, 0.
    RDrawer shifted(drawer, -area.TopLeft(), area.Size());
    graph->Paint(editor, shifted);
}
