#pragma once

class RAudioEffectPluginToAudioPluginAdapter;
class RControl;

/// For the "Set" button of the automatic gain. With Ctrl, Alt and Shift held it plays every stored preset for
/// a few seconds and stores it back as loud as the input, which waits. False, with nothing done, otherwise.
bool RunLoudnessBatchIfAsked(RControl& parent, RAudioEffectPluginToAudioPluginAdapter& plugin);
