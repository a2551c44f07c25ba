#pragma once
#include "gui/controls/control.h"

/// Holds other controls, on the style's panel or on nothing.
class RPanel : public RControl {
public:
    explicit RPanel(RControl* parent, const RString& name = {}, bool painted = true);
};

/// Holds other controls and is not seen itself.
class RContainer : public RPanel {
public:
    explicit RContainer(RControl* parent, const RString& name = {}) : RPanel(parent, name, false) {}
};

/// Keeps a distance in a layout.
class RSpacer : public RControl {
public:
    RSpacer(RControl* parent, const RString& name, RPoint distance);
};
