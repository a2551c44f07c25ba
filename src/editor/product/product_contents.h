#pragma once

class BrivokelAudioEffectPlugin;
class RPluginParameters;

/// Adds what the effect has beside its parameters to the panel that shows these: the oscillator's shape, the
/// meters, and the caption buttons that open its windows.
void CreateProductContents(BrivokelAudioEffectPlugin& effect, RPluginParameters& panel);
