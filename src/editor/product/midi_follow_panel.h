#pragma once
#include "gui/controls/panel.h"

class RFilterFollowMIDIProcessor;
class RPluginParameterInfo;

/// Which notes set the frequency of one filter. Without a parent it is a window.
class RFilterFollowMIDIProcessorEditor : public RPanel {
public:
    RFilterFollowMIDIProcessorEditor(RControl* parent, RFilterFollowMIDIProcessor& processor,
                                     RPluginParameterInfo& offset);
};
