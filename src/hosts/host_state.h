#pragma once
#include "hosts/parameter_moves.h"
#include "plugin/audio_plugin.h"
#include "streams/memory_stream.h"

/// The state as hosts keep it, the same for every interface: an element "settings", compressed.
void SaveHostState(RAudioPlugin& plugin, RMemoryStream& state);
/// Throws on damaged data before anything has changed. Reads no further than the state's own end. Moves
/// that wait for the host are older than the state, and go.
void LoadHostState(RAudioPlugin& plugin, RStream& state, RParameterMoves& moves);
