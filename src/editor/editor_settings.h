#pragma once
#include "gui/controls/tablet_mode.h"

class REditor;

// The settings that all instances share, as far as they need windows. Saving throws when it fails.

/// Without a stored mode the flag stays as it is.
void LoadTabletMode();
void SaveTabletMode();
void SetDefaultSizeToCurrent(const REditor& editor);
