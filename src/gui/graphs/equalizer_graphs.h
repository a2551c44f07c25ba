#pragma once
#include "dsp/equalizer/equalizer.h"
#include "gui/graphs/graph.h"

/// A graph of an equalizer: logarithms of the audible frequencies against the gains of a band.
class REqualizerGraph : public RGraphWithRanges {
public:
    /// The equalizer outlives the graph.
    explicit REqualizerGraph(REqualizerProcessor& equalizer) : equalizer(equalizer) {}

    RGraphArea GetRange() const override { return {kAudibleLogFrequencies, {-kMaxBandGain, kMaxBandGain}}; }

protected:
    REqualizerProcessor& equalizer;
};

/// The frequency response of what is heard.
class EqShapeGraph final : public REqualizerGraph {
public:
    using REqualizerGraph::REqualizerGraph;

    void Paint(RGraphEditor& editor, RDrawer& drawer) override;

    double baseline = 0;  ///< the area between it and the curve is filled
    uint8_t fillOpacity = 100;
};

/// While the left button is held, only a narrow band at the pointer is heard: the higher the wider. It takes
/// the button with Shift, or when the equalizer has `autoListen` on.
class RAutoListenGraph final : public REqualizerGraph {
public:
    using REqualizerGraph::REqualizerGraph;
    ~RAutoListenGraph() override { StopListening(); }

    void Paint(RGraphEditor& editor, RDrawer& drawer) override;
    bool OnMouseEvent(RGraphEditor& editor, const RSystemEvent& event) override;
    void OnCaptureLost(RGraphEditor&) override { StopListening(); }

private:
    bool ListensWithoutShift() const;
    void ListenAt(RPointF fractions);
    void StopListening();
};
