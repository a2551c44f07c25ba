/*
 * Ties an envelope graph to the plug-in's locks and to the host's parameters. An edit in the graph
 * raises `OnNotify`, which sends the curve as automation; a changed parameter redraws the graph if
 * it holds the same curve. Without a current editor no locks are listed, so locking does nothing,
 * and no automation is sent.
 */
#include "editor/shapes/curve_graph.h"

#include "editor/editor.h"
#include "editor/setting.h"
#include "editor/shapes/step_sequencer_editor.h"
#include "gui/graphs/graph_editor.h"
#include "plugin/parameters/envelope_parameters.h"

namespace {
bool IsParameterOf(const RCurveGraph& graph, const REditor::Parameter& parameter) {
    const auto* points = dynamic_cast<const ParameterEnvelope*>(&parameter);
    // Compares the addresses of the lists, not their points, so two equal curves still count as
    // different parameters. A parameter that is no envelope fails the cast and gives false.
    return points && &points->GetList() == &*graph.GetPoints();
}
}  // namespace

RCurveGraph::RCurveGraph() {
    if (REditor* editor = REditor::CurrentOrNull()) {
        locks.inOrder = {&editor->plugin.stateLock, &editor->plugin.processingLock,
                         &editor->plugin.modulationLock};
        editor->OnParameterChanged.Connect(&connections, [this](auto*, auto& changed) {
            if (IsParameterOf(*this, *changed.item)) Update();
        });
    }
    OnNotify.Connect(&connections, [this](auto*, auto&) { SendAutomation(); });
    askForSteps = [](RControl& owner, Steps& edited) {
        return RStepSequencerEditor(edited).ShowModal(&owner) == kModalOk;
    };
}

void RCurveGraph::ShowIn(RGraphEditor& editor) {
    // The curve is the plug-in's, and never comes from a window's state file.
    editor.flags.enableSaveState = false;
    editor.AddGraph(*this);
    Follow(
        editor, [] { return 0; },
        [self = RWeakPtr<REnvelopeGraph>(this)] {
            if (self) self->Update();
        });
}

void RCurveGraph::SendAutomation() {
    REditor* editor = REditor::CurrentOrNull();
    if (!editor) return;
    const auto isOwn = [this](const REditor::Parameter& parameter) {
        return IsParameterOf(*this, parameter);
    };
    if (REditor::Parameter* parameter = editor->plugin.FindAutomationAdapter(isOwn))
        parameter->SendAllAutomation();
}

bool RCurveGraph::LoadPreset(RXmlItem preset) {
    REnvelopeGraph::LoadPreset(preset);
    return true;
}

bool RCurveGraph::Locks::Lock(uint32_t) {
    // Waits for each lock in turn and ignores the timeout, hence the constant true. `Unlock` goes
    // backwards through the same list.
    for (RSynchronizer* lock : inOrder) lock->Lock();
    return true;
}

void RCurveGraph::Locks::Unlock() {
    std::for_each(inOrder.rbegin(), inOrder.rend(), [](RSynchronizer* lock) { lock->Unlock(); });
}
