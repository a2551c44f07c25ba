#pragma once
#include "dsp/shapes/shape_settings.h"
#include "gui/controls/window.h"
#include "gui/graphs/bar_graph.h"
#include "gui/graphs/envelope_graph.h"
#include "presets/preset_manager.h"

/// A window in which 2 to 32 steps are drawn, in place; Cancel takes everything back. `OnNotify` tells of
/// every change.
///
///     steps.Create(generator).ShowModeless(this);  // an ROwnedWindow
class RStepSequencerEditor : public RWindow, public RPresetTarget {
public:
    /// With shapes for the steps. The owner rebuilds the generator and tells the host.
    explicit RStepSequencerEditor(RSignalGenerator& generator);
    /// Plain bars, of which the menu of an envelope makes points.
    explicit RStepSequencerEditor(REnvelopeGraph::Steps& steps);

    void StorePreset(RXmlItem& preset) override;
    bool LoadPreset(RXmlItem preset) override;
    void Update() override;
    /// Other settings have come meanwhile: Cancel must not carry the steps into them. Those that have left
    /// the steps alone change nothing.
    void RenewBackup();

    /// The mouse has set the level, or the type, of the step with this index. `OnNotify` follows.
    REvent<ROnItemParams<int>> OnLevelDrawn, OnTypeDrawn;
    RPresetManager presets{"RStepSequence", *this};

private:
    using Steps = RShapeSettings::Steps;
    using Levels = std::array<float, Steps::kCapacity>;

    /// With a generator it shows the steps as they sound.
    class Graph : public RStepSequencerGraph {
    public:
        void Paint(RGraphEditor& editor, RDrawer& drawer) override;
    };

    RStepSequencerEditor(const RString& key, int& count, Levels& levels, RGraphRange range, double base,
                         RSignalGenerator* generator);
    void AddShapeControls();
    /// Only count and levels mean anything without a generator.
    Steps Read() const;
    void Write(const Steps& steps);
    void Changed();

    void OnStepDrawn(const ROnItemParams<int>& step);
    void OnStepTypeSet(const ROnItemParams<int>& step) { OnTypeDrawn.Fire({this, step.item}); }
    void OnTypeChosen(const ROnClickParams&) { Invalidate(); }
    void OnRandomValues(const ROnClickParams&);
    void OnRandomShapes(const ROnClickParams&);
    void OnCancel(const ROnClickParams&) { Write(backup); }

    int& count;
    Levels& levels;
    RSignalGenerator* const generator;
    Graph graph;
    RGraphEditor* graphEditor = nullptr;
    RAxisRendererIntegers stepLabels;
    RAxisRendererPercents levelLabels;
    Steps backup;  // for Cancel
    Steps edited;  // as this window has left them
};
