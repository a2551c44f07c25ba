#pragma once
#include "editor/owned_window.h"
#include "gui/graphs/areas_graph.h"
#include "gui/graphs/axis_renderer.h"
#include "gui/graphs/equalizer_band_graph.h"
#include "gui/graphs/graph_editor.h"
#include "gui/graphs/line_graph.h"

class RBandWindow;
class RControlContent;
class REqualizerAutomation;

/// The bands of an equalizer over its response. It makes its edits heard, follows what others do to the
/// equalizer, and opens the window of a band.
class REqualizerEditor final : public RGraphEditor {
public:
    struct Options {
        REqualizerAutomation* automation = nullptr;  ///< when the bands are parameters of the host
        bool showsResponse = true;
        bool showsSecondResponse = false;  ///< then each of the two has a colour of its own
        bool showsPassFilters = false;     ///< a line at each one's frequency, by which it is dragged
    };
    /// What an owner shows of one band outside of the graph. Any of them may be missing, or go first.
    struct SlotControls {
        RWeakPtr<RControlContent> imageButton;  ///< gets the picture of the band's type
        RWeakPtr<RControl> enableLink;          ///< is enabled while the band is
        RWeakPtr<RControl> gain, q;             ///< are enabled for the types that use them
    };
    /// The equalizer outlives the editor.
    REqualizerEditor(RControl* parent, REqualizerProcessor& equalizer, const Options& options);
    ~REqualizerEditor() override;

    /// They follow the band from now on.
    void SetSlotControls(int band, const SlotControls& controls);

    REqualizerBandGraph bandGraph;

private:
    struct PassFilterLine {
        RLineGraphVerticalLogFrequency graph;
        double logFrequency = 0;  // a copy, as the line knows no lock
    };

    void AddPassFilterLine(PassFilterLine& line, REqualizerProcessor::PassFilter& filter);
    void UpdateSlotControls(int band);
    void AddGraphs(const Options& options);
    void ShowEqualizer();
    void OnBandChanged(int band);
    void OpenBandWindow(int band);

    REqualizerProcessor& equalizer;
    REqualizerAutomation* const automation;
    RAutoListenGraph listenGraph{equalizer};
    EqShapeGraph response{equalizer}, secondResponse{equalizer};
    RAreasGraph areasGraph;
    PassFilterLine highPassLine, lowPassLine;
    std::array<SlotControls, REqualizerProcessor::kBands> slots;
    RAxisRendererFrequencyLog frequencies;
    RAxisRendererVolumedBValues decibels;
    ROwnedWindow<RBandWindow> bandWindow;
};
