#pragma once
#include "editor/shapes/curve_graph.h"
#include "gui/controls/window.h"

/// What both envelope editors consist of: the graph with its axes as the client of `holder`, and the presets
/// of envelopes in its caption bar. Every change of the curve raises the holder's `OnNotify`.
class REnvelopeEditorParts : public REventTarget {
public:
    /// Without a list the graph shows an empty one, on the graph editor's own axes.
    REnvelopeEditorParts(RControl& holder, const RString& graphKey, RControlPointList* list);

    RCurveGraph graph;
    RPresetManager presets{"renvelope", graph};
    RGraphEditor& graphEditor;

private:
    void OnGraphChanged(const ROnNotifyParams&) { holder.Notify(); }

    RControl& holder;
    RAxisRendererPercents labelsX, labelsY;
};

/// Edits a curve in place and takes the plug-in's locks for that itself. Its owner gives it a caption, and
/// makes the curve heard in `OnNotify`.
class REnvelopeEditorControl : public RControl {
public:
    REnvelopeEditorControl(RControl* parent, const RString& key, RControlPointList* list = nullptr);

    /// Null disables the control. Either ends a drag, so call it only for another curve.
    void SetList(RControlPointList* list);
    /// For the curve of something that may be replaced while it is shown, such as a target.
    void SetList(REnvelopeGraph::ListFinder finder);

    REnvelopeEditorParts parts;
};

/// The same as a window for `ShowModal`. Cancel brings the curve back and tells only the host, so the opener
/// makes it heard once more, whatever the result.
class REnvelopeEditor : public RWindow {
public:
    REnvelopeEditor(const RString& key, const RString& title, RControlPointList& list);

    REnvelopeEditorParts parts;

private:
    void OnCancel(const ROnClickParams&);

    RControlPointList backup;
};
