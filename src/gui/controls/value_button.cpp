#include "gui/controls/value_button.h"

namespace {
constexpr int kMostMenuChoices = 19;
constexpr uint8_t kBarOpacity = 50;
}  // namespace

RValueButton::RValueButton(RControl* parent, const RString& name, RValueHolder value)
    : RControlValue(parent, name, RControlType::Edit, std::move(value)),
      menuMode(HasChoices() && GetValue()->GetStepCount() <= kMostMenuChoices) {
    flags.hoverRedraw = true;
    barOpacity = kBarOpacity;
}

RControlValue::Manner RValueButton::GetManner() const {
    return {.opensMenu = menuMode,
            .cycles = cycleMode,
            .middleButtonTurns = true,
            .escapeRestores = false,
            .doubleClickAsks = true};
}
