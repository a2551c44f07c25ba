#include "gui/controls/tracker.h"

#include "gui/style/style.h"

RTracker::RTracker(RControl* parent, const RString& name, RValueHolder value, RValueHolder secondValue)
    : RControlValue(parent, name, RControlType::Tracker, std::move(value), std::move(secondValue)) {
    flags.hoverRedraw = true;
}

RControlValue::Manner RTracker::GetManner() const {
    return {.follows = true, .stepsPerPixel = 1, .stepsPerNotch = 4, .middleButtonTurns = true};
}

RRect RTracker::GetTextRect() const {
    return GetStyle().GetTrackerValueButtonRect(*this);
}
