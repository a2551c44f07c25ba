#pragma once
#include "gui/graphs/envelope_graph.h"
#include "presets/preset_manager.h"

/// An envelope graph for a curve of the plug-in. It keeps blocks, saving hosts and readers of target lists
/// away while it touches the points, follows what presets do to them, and has the menu's step sequencer.
/// Where the points are parameters of the host, it sends its edits and shows automation.
///
///     graph.Edit(&follower.attackShape);
///     graph.ShowIn(panel.AddClient<RGraphEditor>("AttackShape"));
///     graph.OnNotify.Connect(this, &RMyWindow::OnCurveChanged);  // make the curve heard there
class RCurveGraph : public REnvelopeGraph, public RPresetTarget {
public:
    RCurveGraph();

    /// The list outlives the graph or the next call.
    void Edit(RControlPointList* list) { SetList(list, &locks); }
    void Edit(ListFinder finder) { SetList(std::move(finder), &locks); }
    void ShowIn(RGraphEditor& editor);
    /// After a change that `OnNotify` does not announce.
    void SendAutomation();

    void StorePreset(RXmlItem& preset) override { REnvelopeGraph::StorePreset(preset); }
    bool LoadPreset(RXmlItem preset) override;

private:
    /// Of the editor that was current when the graph was made; none without one.
    struct Locks final : RSynchronizer {
        bool Lock(uint32_t timeout) override;
        void Unlock() override;

        std::vector<RSynchronizer*> inOrder;
    };

    Locks locks;
    REventTarget connections;
};
