/*
 * Builds the graph, axes and preset bar that two envelope editors share. The control can be handed
 * another curve at any time; the window changes its one curve directly and keeps a copy for
 * Cancel. In both, an edit runs from the graph through `OnGraphChanged` to the holder's
 * `OnNotify`.
 */
#include "editor/shapes/envelope_editor.h"

#include "editor/editor.h"
#include "editor/presets/preset_bar.h"
#include "gui/controls/button.h"
#include "gui/graphs/graph_editor.h"

namespace {
constexpr RPoint kSmallestGraph{300, 200};
constexpr RPoint kFirstWindowSize{640, 460};  // room for every label, and so for an even grid to snap to

const RAxisRenderer* Label(RAxisRendererPercents& labels, const RGraphRange& range) {
    // A range of 0 to 1 is labelled from 0 to 100. The axis keeps the returned pointer, so the
    // labels have to live as long as the axis uses them.
    labels.SetRange(RoundToPixel(100 * range.minimum), RoundToPixel(100 * range.maximum), 20);
    return &labels;
}
}  // namespace

REnvelopeEditorParts::REnvelopeEditorParts(RControl& holder, const RString& graphKey, RControlPointList* list)
    : graphEditor(holder.AddClient<RGraphEditor>(graphKey)), holder(holder) {
    graphEditor.minimalClientSize = kSmallestGraph;
    // Must come before the axes are set up, as `GetRange` below is asked for the range of this
    // list.
    graph.Edit(list);
    if (list) {
        graphEditor.axisX.renderer = Label(labelsX, graph.GetRange().x);
        graphEditor.axisY.renderer = Label(labelsY, graph.GetRange().y);
    }
    graph.ShowIn(graphEditor);
    graph.OnNotify.Connect(this, &REnvelopeEditorParts::OnGraphChanged);
    CreatePresetBar(holder, presets, {.makePicture = [this](const RXmlItem& preset, const RControl& shower) {
                        return graph.CreatePreview(preset, shower);
                    }});
}

REnvelopeEditorControl::REnvelopeEditorControl(RControl* parent, const RString& key, RControlPointList* list)
    : RControl(parent, key), parts(*this, "Graph", list) {
    parts.graphEditor.SetControlType(RControlType::NoBackground);
    SetEnabled(list != nullptr);
}

void REnvelopeEditorControl::SetList(RControlPointList* list) {
    // Null becomes an empty finder, not a finder that returns null: the other overload tests the
    // finder itself to disable the control.
    SetList(list ? [list] { return list; } : REnvelopeGraph::ListFinder());
}

void REnvelopeEditorControl::SetList(REnvelopeGraph::ListFinder finder) {
    // Tested before the move below, after which the finder may be empty.
    SetEnabled(finder != nullptr);
    parts.graph.Edit(std::move(finder));
    const RGraphArea range = parts.graph.GetRange();
    parts.graphEditor.axisX.range = range.x;
    parts.graphEditor.axisY.range = range.y;
}

// `backup` is read through `parts`, so `parts` has to stay declared before it.
REnvelopeEditor::REnvelopeEditor(const RString& key, const RString& title, RControlPointList& list)
    : RWindow(nullptr, key, title, kFirstWindowSize),
      parts(*this, "graph", &list),
      backup(*parts.graph.GetPoints()) {
    flags.saveSubControlState = false;
    AddOkCancel().second->OnClick.Connect(this, &REnvelopeEditor::OnCancel);
    // Cancel must not carry the curve into the settings that have come meanwhile.
    if (REditor* editor = REditor::CurrentOrNull())
        editor->OnSettingsReplaced.Connect(this, [this](auto*, auto&) { backup = *parts.graph.GetPoints(); });
}

void REnvelopeEditor::OnCancel(const ROnClickParams&) {
    *parts.graph.GetPoints() = backup;
    // The assignment goes past the graph's own editing, so the host has to be told here.
    parts.graph.SendAutomation();
}
