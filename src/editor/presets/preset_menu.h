#pragma once
#include "editor/presets/preset_options.h"

class RPresetManager;

/// Offers the presets of the top folder at the pointer, waits, and carries out the choice; the current preset
/// stays the one it was. True when the presets window is wanted: by the user, or because there is no file to
/// read. Throws when loading or adding fails.
bool ShowPresetMenu(RControl& anchor, RPresetManager& manager, const RPresetOptions& options);
