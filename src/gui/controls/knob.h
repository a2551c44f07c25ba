/*
 * Declares two dials over RControlValue, which holds their value; the rotator leaves content size
 * and painting to the base, while the knob overrides both to make room for its label.
 */
#pragma once
#include "gui/controls/value_control.h"

/// A small dial.
class RRotator : public RControlValue {
public:
    RRotator(RControl* parent, const RString& name, RValueHolder value = {});

    void Describe(RXmlItem& info) const override;
    // Passes over the answer of RControlValue to that of RControl.
    uint8_t GetResizableDirections() const override { return RControl::GetResizableDirections(); }
};

/// A dial with a label and the value's text beside it.
class RKnob : public RControlValue {
public:
    RKnob(RControl* parent, const RString& name, RValueHolder value = {}, RContentDataPtr label = {});

    void SetLabel(RContentDataPtr newLabel);

    void Describe(RXmlItem& info) const override;
    RPoint GetContentSize() const override;
    void DrawContent(RDrawer& drawer) override;

protected:
    RRect GetTextRect() const override;

private:
    RContentDataPtr GetStyledLabel() const;

    // Kept with the font it came with; GetStyledLabel derives the one to show.
    RContentDataPtr label;
};
