/*
 * Leaves the painting to an axis renderer, if one is set, and takes the direction from the frame's
 * shape; a square one is upright.
 */
#include "gui/graphs/static_axis.h"

RStaticAxis::RStaticAxis(RControl* parent, const RString& name, const RAxisRenderer* axis)
    : RControl(parent, name, RControlType::Static), axis(axis) {
    flags.tabStop = false;
    flags.transparentToCursor = true;
    minimalClientSize = {12, 12};
    SetFont(RStdFont::Small);
}

void RStaticAxis::DrawContent(RDrawer& drawer) {
    const RRect& strip = GetFrameRect();
    if (axis) axis->Paint(drawer, strip, strip.Width() <= strip.Height(), settings);
}
