/*
 * Ties controls to a multiparameter: a value control to its value and default, a button to its
 * switch. The user's texts are copied under the plugin's state lock, so that name, group and info
 * belong together.
 */
#include "editor/modulation/multiparameter_controls.h"

#include "core/translate.h"
#include "editor/setting.h"
#include "effect/modulation/multiparameter.h"
#include "gui/controls/value_control.h"
#include "plugin/parameters/parameter_base.h"

RString GetMultiParameterTitle(int index) {
    return RTranslate("Multiparameter ") + RString::FromInteger(index + 1);
}

RMultiParameterTexts::RMultiParameterTexts(const RMultiParameter& multiParameter) {
    const RLocker state(multiParameter.targets.plugin.stateLock);
    name = multiParameter.name;
    group = multiParameter.group;
    info = multiParameter.info;
}

void TieValue(RControlValue& control, RMultiParameter& multiParameter) {
    Tie(control, multiParameter.value);
    auto& number = dynamic_cast<RValueNumber<double>&>(*control.GetValue());
    const RAtomicValue<double>& standard = multiParameter.value.standard;
    // The default is followed separately from the value, as the multiparameter window can change
    // it while the control is shown.
    Follow(
        control, [&] { return standard.Get(); }, [&] { number.standard = standard; });
}

void TieSwitch(RButton& button, RMultiParameter& multiParameter) {
    // In Switch mode a value of 0.49 leaves the button dark and 0.5 lights it.
    const auto isOn = [&] {
        return multiParameter.mode == RMultiParameterMode::Switch && multiParameter.value.value >= 0.5;
    };
    const auto toggle = [&](double) {
        multiParameter.FollowSwitch();  // no block may have run since the value was moved
        multiParameter.ToggleSwitch();
    };
    Tie(button, RSetting(isOn, toggle).SendAs(multiParameter.value.adapter));
}
