#pragma once
#include "editor/shapes/curve_graph.h"
#include "gui/controls/window.h"

class RLFO;
class RSetting;

/// How the follower of a modulator measures the level and follows it, and its equalizer. Every change is
/// heard at once; `OnNotify` comes after those that are not the equalizer's bands.
class RDynamicsProcessorAdvancedSettings final : public RWindow {
public:
    RDynamicsProcessorAdvancedSettings(RLFO& modulator, const RString& title, const RString& key);

private:
    /// Makes the edits of a setting heard, and announces them.
    RSetting Heard(const RSetting& setting);
    void Configure();
    void AddLevelPanel(RControl& column);
    void AddEnvelopePanel(RControl& column);
    void AddEqualizerPanel(RLayout& columns);

    RLFO& modulator;
    RCurveGraph attackGraph, releaseGraph;
    RAxisRendererPercents distances, speeds;
};
