#pragma once
#include "plugin/audio_plugin.h"
#include "streams/memory_stream.h"

/// The state as hosts keep it, the same for every interface: an element "settings", compressed.
void SaveHostState(RAudioPlugin& plugin, RMemoryStream& state);
/// Throws on damaged data before anything has changed. Reads no further than the state's own end.
void LoadHostState(RAudioPlugin& plugin, RStream& state);
