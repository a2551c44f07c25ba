#pragma once
#include "gui/controls/window.h"

class RAudioPlugin;

/// Switches each of the eight surround channels, and says which speaker it is.
class RSurroundSettingsWindow final : public RWindow {
public:
    RSurroundSettingsWindow(RControl* owner, RAudioPlugin& plugin);
};
