#pragma once
#include "editor/owned_window.h"
#include "gui/graphs/areas_graph.h"
#include "gui/graphs/axis_renderer.h"
#include "gui/graphs/equalizer_band_graph.h"
#include "gui/graphs/graph_editor.h"

class RBandWindow;
class REqualizerAutomation;

/// The bands of an equalizer over its response. It makes its edits heard, follows what others do to the
/// equalizer, and opens the window of a band.
class REqualizerEditor final : public RGraphEditor {
public:
    struct Options {
        REqualizerAutomation* automation = nullptr;  ///< when the bands are parameters of the host
        bool showsResponse = true;
        bool showsSecondResponse = false;  ///< then each of the two has a colour of its own
    };
    /// The equalizer outlives the editor.
    REqualizerEditor(RControl* parent, REqualizerProcessor& equalizer, const Options& options);
    ~REqualizerEditor() override;

    REqualizerBandGraph bandGraph;

private:
    void AddGraphs(const Options& options);
    void ShowEqualizer();
    void OnBandChanged(int band);
    void OpenBandWindow(int band);

    REqualizerProcessor& equalizer;
    REqualizerAutomation* const automation;
    RAutoListenGraph listenGraph{equalizer};
    EqShapeGraph response{equalizer}, secondResponse{equalizer};
    RAreasGraph areasGraph;
    RAxisRendererFrequencyLog frequencies;
    RAxisRendererVolumedBValues decibels;
    ROwnedWindow<RBandWindow> bandWindow;
};
