#pragma once
#include "gui/controls/value_control.h"

/// A horizontal slider. With a second value it edits an interval: the right button moves its upper end.
class RTracker : public RControlValue {
public:
    RTracker(RControl* parent, const RString& name, RValueHolder value = {}, RValueHolder secondValue = {});

    void Describe(RXmlItem& info) const override;

    bool hasValueButton = true;  ///< the text stands beside the track where there is room

protected:
    Manner GetManner() const override;
    RRect GetTextRect() const override;
};
