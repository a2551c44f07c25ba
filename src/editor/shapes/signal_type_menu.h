#pragma once
#include "gui/lists/menu.h"

/// The built-in shapes by their pictures, each with its number as identifier, and two ways to the presets.
class RSignalTypeMenu final : public RMenu {
public:
    enum Command { kPresets = 100, kRandomize };

    explicit RSignalTypeMenu(RControl& owner);
};
