#pragma once
#include "hosts/host_copies.h"
#include "hosts/parameter_moves.h"
#include "plugin/audio_plugin.h"
#include "streams/memory_stream.h"

/// The state as hosts keep it, the same for every interface: an element "settings", compressed.
void SaveHostState(RAudioPlugin& plugin, const RHostCopies& copies, RMemoryStream& state);
/// Throws on damaged data before anything has changed. Reads no further than the state's own end. Moves
/// that wait for the host are older than the state, and go.
void LoadHostState(RAudioPlugin& plugin, RHostCopies& copies, RStream& state, RParameterMoves& moves);
