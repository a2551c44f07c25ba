/*
 * Sets up controls that group or part others; they switch off the tab stop, so the focus passes
 * them by, and the spacer's distance becomes its minimal size.
 */
#include "gui/controls/panel.h"

RPanel::RPanel(RControl* parent, const RString& name, bool painted)
    : RControl(parent, name, painted ? RControlType::Panel : RControlType::Empty) {
    flags.tabStop = false;
    flags.transparentToCursor = true;
}

RSpacer::RSpacer(RControl* parent, const RString& name, RPoint distance) : RControl(parent, name) {
    SetControlType(RControlType::Empty);
    flags.tabStop = false;  // the focus would vanish in it
    minimalClientSize = distance;
    layoutRatio = {};
}
