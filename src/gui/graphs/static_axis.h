#pragma once
#include "gui/controls/control.h"
#include "gui/graphs/axis_renderer.h"

/// Shows a scale: lying when it is wider than high, else upright.
class RStaticAxis : public RControl {
public:
    RStaticAxis(RControl* parent, const RString& name, const RAxisRenderer* axis = nullptr);

    void DrawContent(RDrawer& drawer) override;

    const RAxisRenderer* axis;
    RAxisSettings settings;
};
