/*
 * Builds the two dials and lays out the texts of the larger one, its label in the upper half and
 * the value's content in the lower. The label passes through GetStyledLabel both when measured and
 * when painted, so the size allows for the bold face. The stored label itself stays as it was
 * given.
 */
#include "gui/controls/knob.h"

#include "gui/style/style.h"
#include "gui/style/style_drawer.h"

RRotator::RRotator(RControl* parent, const RString& name, RValueHolder value)
    : RControlValue(parent, name, RControlType::Rotator, std::move(value)) {
    layoutRatio = {0, 0};
}

RKnob::RKnob(RControl* parent, const RString& name, RValueHolder value, RContentDataPtr label)
    : RControlValue(parent, name, RControlType::Knob, std::move(value)) {
    SetLabel(std::move(label));
}

void RKnob::SetLabel(RContentDataPtr newLabel) {
    label = std::move(newLabel);
    label.Edit().textFlags = kCenteredCaptionText;
    Invalidate();
}

RContentDataPtr RKnob::GetStyledLabel() const {
    RContentDataPtr styled = label;
    // Only a label that leaves its font to the control turns bold, and only while the control's
    // own font is the normal one.
    if (label->font == RStdFont::OfControl && GetStdFont() == RStdFont::Normal)
        styled.Edit().font = RStdFont::Bold;
    return styled;
}

RPoint RKnob::GetContentSize() const {
    return Max(RControlValue::GetContentSize(), GetStyledLabel()->GetSize(RStyleDrawer(*this)));
}

RRect RKnob::GetTextRect() const {
    RRect besideDial = GetFrameRect();
    // Leaves free a square as wide as the control is high: at height 30 the text begins at 31 or
    // further right.
    besideDial.left = std::max(besideDial.left, GetHeight() + 1);
    return besideDial;
}

void RKnob::DrawContent(RDrawer& drawer) {
    RRect upper = GetFrameRect();
    GetStyle().AdjustContentRect(*this, upper);
    RRect lower = upper;
    upper.bottom = lower.top = (upper.top + upper.bottom) / 2;
    GetStyledLabel()->Paint(drawer, upper);
    GetContent()->Paint(drawer, lower);
}
