/*
 * Arranges an editor of graphs, keeps its zoomed view, and saves and restores its state. The
 * visible part is held as fractions of the axes: the zoomers are the source, OnZoomChanged copies
 * them into the view, and the graphs build their mappings from the view and the plot in
 * UpdateMapping. A new layout has them do so again, so plotRect and view must be current before
 * that call. Graphs are held by weak pointers, which is why the loops test each one; an ended
 * graph keeps its place in the list.
 */
#include "gui/graphs/graph_editor.h"

#include "core/string_format.h"
#include "gui/controls/zoomer.h"
#include "gui/graphs/overlay_painter.h"
#include "gui/layout/corner_layout.h"
#include "gui/layout/xml_loader.h"
#include "gui/style/style.h"
#include "values/formatters.h"
#include "xml/xml_item.h"

namespace {
constexpr double kSmallestView = 1e-8;
constexpr int kMargin = 5, kSideLabelMargin = 41, kBottomLabelMargin = 17;
constexpr int kSmallestPlotHeight = 30, kComfortableRoom = 96;

RString Format(const RGraphEditor::Axis& axis, double value) {
    return axis.formatter ? axis.formatter(value) : FormatPercentsFrom01(value);
}

// The name holds the graph's place in the order of AddGraph, so a saved state finds its graphs
// only if they are added in the same order.
RString GraphItemName(size_t index) {
    return "graph" + RString::FromInteger(static_cast<int64_t>(index));
}
}  // namespace

RGraphEditor::RGraphEditor(RControl* parent, const RString& name)
    : RControl(parent, name, RControlType::Control) {
    auto& layout = AddLayout<RLayoutCorner>();
    const auto addZoomer = [&](const char* key, ROrientation orientation, RLayoutCorner::Target edge) {
        auto& zoomer = Add<RZoomer>(key, orientation, 0, 1, RZoomer::kAllButtons, kSmallestView);
        zoomer.OnNotify.Connect(this, &RGraphEditor::OnZoomChanged);
        layout.Insert(zoomer, edge);
        return &zoomer;
    };
    zoomerX = addZoomer("ZoomerX", ROrientation::Horizontal, RLayoutCorner::Target::Bottom);
    zoomerY = addZoomer("ZoomerY", ROrientation::Vertical, RLayoutCorner::Target::Right);
    invalidator.SetControl(this);
}

void RGraphEditor::RegisterCreator() {
    RXmlLoader::Register("grapheditor", RXmlLoader::Control<RGraphEditor>);
}

void RGraphEditor::AddGraph(RGraph& graph, bool takeRange) {
    graphs.emplace_back(&graph);
    // The graph is already in the list, so a size of 1 means that it is the first; later graphs
    // leave the axes as they are.
    if (takeRange && graphs.size() == 1) {
        const RGraphArea area = graph.GetRange();
        axisX.range = area.x;
        axisY.range = area.y;
    }
    if (graph.HasFlag(GraphOwnOverlay)) {
        graph.overlay = &Add<RGraph::ROverlayPainter>(graph);
        overlays.push_back(graph.overlay);
        Refresh();
    }
    // Gives the graph a mapping at once, without waiting for the next layout or zoom.
    graph.UpdateMapping(*this);
    Invalidate();
}

// The visibility of a zoomer is itself the state that ZoomsX and ZoomsY read; no separate flag
// says whether an axis can be zoomed.
void RGraphEditor::ShowZoomers(bool x, bool y) {
    zoomerX->SetVisible(x);
    zoomerY->SetVisible(y);
}

bool RGraphEditor::ZoomsX() const {
    return zoomerX->IsVisible();
}

bool RGraphEditor::ZoomsY() const {
    return zoomerY->IsVisible();
}

// --- Places ---

int RGraphEditor::ScaleForLabels(int length) const {
    // Never below the unscaled length: at a factor of 0.5 a side margin stays 41, and at 2 it
    // becomes 82.
    return std::max(length, GetStyle().ScaleY(length));
}

RRect RGraphEditor::GetMargins() const {
    const int side = ScaleForLabels(kSideLabelMargin);
    return {axisY.showsLabels ? side : kMargin, kMargin, axisY2.showsLabels ? side : kMargin,
            axisX.showsLabels ? ScaleForLabels(kBottomLabelMargin) : kMargin};
}

RPoint RGraphEditor::GetContentSize() const {
    const RRect margins = GetMargins();
    // At scale 1 with the default axes this is 41 + 60 + 5 = 106 wide and 5 + 30 + 17 = 52 high.
    return {margins.left + axisX.labelSpacing + margins.right,
            margins.top + kSmallestPlotHeight + margins.bottom};
}

RPoint RGraphEditor::GetMinimalContentSize() const {
    return GetContentSize() + RPoint{kComfortableRoom, kComfortableRoom};
}

void RGraphEditor::Arrange() {
    RControl::Arrange();
    const RRect &client = GetFrameRect(), margins = GetMargins();
    // Comes before the loops below, since the overlay rectangle and the mappings are computed from
    // plotRect.
    plotRect = {client.left + margins.left, client.top + margins.top, client.right - margins.right,
                client.bottom - margins.bottom};
    for (RControl* overlay : overlays) {
        overlay->position = GetOverlayRect().TopLeft();
        // In a very small frame the margins can exceed the room, and the size is then held at zero
        // rather than negative.
        overlay->size = Max(GetOverlayRect().Size(), {});
    }
    for (RGraph* graph : graphs)
        if (graph) graph->UpdateMapping(*this);
}

RRect RGraphEditor::GetOverlayRect() const {
    return {plotRect.left - 2, GetFrameRect().top, GetFrameRect().right, plotRect.bottom + 2};
}

RGraphMapping RGraphEditor::MapX(const RGraphRange& range) const {
    // With the fractions 0.25 to 0.75 in view, a range of 0 to 10 is mapped as 2.5 to 7.5 across
    // the plot.
    return {range.Part(view.x), plotRect.left, plotRect.right};
}

RGraphMapping RGraphEditor::MapY(const RGraphRange& range) const {
    // The bottom is given first because rows count downwards while values grow upwards.
    return {range.Part(view.y), plotRect.bottom, plotRect.top};
}

RPointF RGraphEditor::GetFractionsAt(RPoint point) const {
    return {MapX().ToValue(point.x), MapY().ToValue(point.y)};
}

// --- The view. The upright zoomer counts from the top. ---

void RGraphEditor::OnZoomChanged(const ROnNotifyParams&) {
    view.x = {zoomerX->GetPosition(), zoomerX->GetPosition() + zoomerX->GetPageSize()};
    // A zoomer at 0.1 with a page of 0.25 shows the fractions 0.65 to 0.9.
    view.y = {1 - zoomerY->GetPageSize() - zoomerY->GetPosition(), 1 - zoomerY->GetPosition()};
    for (RGraph* graph : graphs)
        if (graph) graph->UpdateMapping(*this);
    Invalidate();
}

void RGraphEditor::ZoomInAt(RPoint point) {
    // Taken once, before either zoomer moves, so that both zoom about the same point of the old
    // view.
    const RPointF fixed = GetFractionsAt(point);
    if (ZoomsX()) zoomerX->ZoomInAt(fixed.x);
    if (ZoomsY()) zoomerY->ZoomInAt(1 - fixed.y);
    OnZoomChanged();
}

void RGraphEditor::ZoomOutAt(RPoint point) {
    const RPointF fixed = GetFractionsAt(point);
    if (ZoomsX()) zoomerX->ZoomOutAt(fixed.x);
    if (ZoomsY()) zoomerY->ZoomOutAt(1 - fixed.y);
    OnZoomChanged();
}

// --- Texts ---

RString RGraphEditor::FormatX(double value) const {
    return Format(axisX, value);
}

RString RGraphEditor::FormatY(double value) const {
    return Format(axisY, value);
}

RString RGraphEditor::FormatY2(double value) const {
    return Format(axisY2, value);
}

RString RGraphEditor::FormatPoint(RPointF value) const {
    return pointFormatter ? pointFormatter(value) : FormatX(value.x) + "\n" + FormatY(value.y);
}

RString DecibelText(double decibels) {
    return RStringFormat("{0;+.2} dB") << decibels;
}

RString FrequencyText(double log10Hertz) {
    return FormatFrequencyFromLog10(log10Hertz);
}

void RGraphEditor::Describe(RXmlItem& info) const {
    RControl::Describe(info);
    DescribeType(info, "Graph editor", "Graph editor will show and edit one or more graphs.");
    if (ZoomsX() || ZoomsY())
        AddUsage(info,
                 "<control>Zoomers</control> below and on the right control zoom and position of the view.");
    if (ZoomsX() && ZoomsY()) {
        AddUsage(
            info,
            "<control>Mouse wheel</control> zooms in or out. Alternatively you can zoom in using "
            "<control>Alt + right button double click</control> and out using <control>Alt + left button "
            "double click</control>. You can also use keyboard <control>numbers 0 to 9</control> to "
            "quickly set zoom level.");
        AddUsage(
            info,
            "<control>Drag a rectangle using the left mouse button while holding Alt</control> zooms into "
            "the selected rectangle if possible.");
        AddUsage(
            info,
            "<control>Drag using the left mouse button while holding Alt and Ctrl</control> to scroll the "
            "view. This is not possible when zoomed all the way out.");
    }
    for (const RGraph* graph : graphs)
        if (graph) graph->Describe(info);
}

// --- State ---

bool RGraphEditor::StoreState(RXmlItem& state) const {
    bool stored = RControl::StoreState(state);
    // The |= does not short-circuit, so every living graph gets to store its share even after
    // another has stored something.
    for (size_t i = 0; i < graphs.size(); i++)
        if (graphs[i]) stored |= graphs[i]->StoreXML(state.GetOrAddSubItem(GraphItemName(i)));
    return stored;
}

void RGraphEditor::LoadState(const RXmlItem& state) {
    RControl::LoadState(state);
    for (size_t i = 0; i < graphs.size(); i++)
        if (const RXmlItem* item = state.FindSubItem(GraphItemName(i)); item && graphs[i])
            graphs[i]->LoadXML(*item);
    // The zoomers hold fractions, whatever the file says of their range.
    for (RZoomer* zoomer : {zoomerX, zoomerY})
        zoomer->SetRange(0, 1, zoomer->GetPosition(), zoomer->GetPageSize());
    // Must follow the restoring of the zoomers, because it derives the view from them and has the
    // graphs renew their mappings.
    OnZoomChanged();
}

void RequestGraphRepaint(RGraphEditor& editor, const RGraph& graph) {
    (graph.overlay ? graph.overlay->invalidator : editor.invalidator).InvalidateWholeControl();
}
