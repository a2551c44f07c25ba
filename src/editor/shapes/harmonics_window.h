#pragma once
#include "dsp/shapes/harmonics.h"
#include "gui/controls/window.h"
#include "gui/graphs/audio_image_graph.h"
#include "gui/graphs/axis_renderer.h"
#include "gui/graphs/line_graph.h"

class REdit;
class RSignalGenerator;
class RSignalGeneratorEditor;

/// Makes a shape's harmonics from a seeded series and one period of a sound file.
class RSignalGeneratorEditorHarmonicsGenerator final : public RWindow {
public:
    explicit RSignalGeneratorEditorHarmonicsGenerator(RSignalGeneratorEditor& editor);

private:
    void FillAnalyzer(RControl& panel);
    void LoadSample(const RString& path);
    void ReloadSample();
    void ShowAnalysis();
    void OnNewSeed(const ROnClickParams&);
    void OnLoadFile(const ROnClickParams&);

    RSignalGeneratorEditor& editor;
    RSignalGenerator& generator;
    RHarmonics shown;  // a copy, so that painting needs no lock
    RAudioImageGraph samplePicture, periodPicture;
    RLineGraphVertical positionMark;
    RAxisRendererPercents percents;
    REdit* log = nullptr;
    RControl *sampleView = nullptr, *periodView = nullptr;
    unsigned shownRevision = 0;
};
