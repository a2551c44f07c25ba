#pragma once
#include <memory>

#include "core/dispatch_arguments.h"
#include "plugin/audio_plugin.h"

/// The entry function through which a host of our framework creates and drives the effect. Without an object
/// it makes a new one; 0 means that this was impossible.
extern "C" [[gnu::visibility("default")]] int64_t BrivokelAudioEffectPluginInterface(
    void* object, int64_t operation, RDispatchArguments* arguments);

/// The whole plug-in, as the host interfaces present it. Null when that is impossible.
std::unique_ptr<RAudioPlugin> CreateBrivokelPlugin();
