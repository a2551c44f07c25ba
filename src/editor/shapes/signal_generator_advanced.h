#pragma once
#include "gui/controls/window.h"

class RSignalGenerator;
class RSignalGeneratorEditor;

/// What is seldom needed of a shape: a sample as a layer, operations, added harmonics and two curves that
/// bend the result.
class RSignalGeneratorEditorAdvanced final : public RWindow {
public:
    explicit RSignalGeneratorEditorAdvanced(RSignalGeneratorEditor& editor);

private:
    void AddCustomSamplePanel(RControl& parent);
    void AddShapePanel(RControl& parent);
    void AddHarmonicsPanel(RControl& parent);
    void AddTransformations();
    void OnLoadSample(const ROnItemParams<RCaptionButton*>&);

    RSignalGeneratorEditor& editor;
    RSignalGenerator& generator;
};
