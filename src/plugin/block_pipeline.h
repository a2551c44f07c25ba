#pragma once
#include <vector>

#include "plugin/audio_plugin.h"

/// The road of one block through a plug-in object.
class RBlockPipeline {
public:
    explicit RBlockPipeline(RAudioPlugin& plugin) : plugin(plugin) {}

    /// Turns the plug-in's settings into the state that the next blocks use. Called with its locks held.
    void Init();
    void Process(const float* const* inputs, float* const* outputs, int count, bool replacing);

private:
    RAudioPlugin& plugin;
};
