#pragma once
#include "gui/controls/value_control.h"

/// The smallest value control: a text on a bar, dragged up and down.
class RValueButton : public RControlValue {
public:
    RValueButton(RControl* parent, const RString& name, RValueHolder value = {});

    void Describe(RXmlItem& info) const override;

    bool menuMode;           ///< a click opens the menu of choices; set when they are few
    bool cycleMode = false;  ///< a left click takes the next choice, a right click the previous one

protected:
    Manner GetManner() const override;
};
