#pragma once
#include "gui/controls/panel.h"

class RMIDIResetProcessor;

/// Which notes restart an oscillator, and at which phase. Without a parent it is a window.
///
///     page.AddLayout<RLayoutTop>().Add<RMIDIResetProcessorEditor>(processor);
class RMIDIResetProcessorEditor : public RPanel {
public:
    RMIDIResetProcessorEditor(RControl* parent, RMIDIResetProcessor& processor);
};
