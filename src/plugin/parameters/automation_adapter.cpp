/*
 * Gives adapters their shared behaviour: setting on change, random moves and reports to the host.
 * Local indices become the host's by adding `firstIndex`, so reports are right only once the
 * adapter has been numbered; without a plug-in they do nothing.
 */
#include "plugin/parameters/automation_adapter.h"

#include <algorithm>
#include <cmath>

#include "core/random.h"

void RAudioPlugin::AutomationAdapter::SetParameterIfChanged(int index, double value, bool silent) {
    if (std::abs(value - GetParameter(index)) >= 1e-50) SetParameter(index, value, silent);
}

void RAudioPlugin::AutomationAdapter::Randomize(double amount) {
    Guarded("RAudioPlugin::AutomationAdapter::Randomize", [&] {
        if (!CanRandomize()) return;
        for (int i = 0; i < count; i++) {
            double value = RRandom::NextUnit();
            // The draw is centred and scaled: with `amount` 0.2, a draw of 0.75 adds 0.1. Clamping
            // stops moves at the ends of the range.
            if (amount < 1) value = std::clamp(GetParameter(i) + (value - 0.5) * 2 * amount, 0.0, 1.0);
            SetParameter(i, value, true);
        }
    });
}

void RAudioPlugin::AutomationAdapter::SendAutomation(int index) {
    Guarded("RAudioPlugin::AutomationAdapter::SendAutomation", [&] {
        if (plugin) plugin->SendAutomation(firstIndex + index, plugin->GetParameter(firstIndex + index));
    });
}

void RAudioPlugin::AutomationAdapter::SendAutomationValue(int index, double value) {
    Guarded("RAudioPlugin::AutomationAdapter::SendAutomationValue", [&] {
        if (plugin) plugin->SendAutomation(firstIndex + index, value);
    });
}

void RAudioPlugin::AutomationAdapter::SendAutomationValueWithChange(int index, double value) {
    constexpr double kNudge = 1e-10;
    Guarded("RAudioPlugin::AutomationAdapter::SendAutomationValueWithChange", [&] {
        if (!plugin) return;
        // The nudge goes down, except close to 0, where it goes up, so the first value also stays
        // within 0 to 1.
        plugin->SendAutomation(firstIndex + index, value > kNudge ? value - kNudge : value + kNudge);
        plugin->SendAutomation(firstIndex + index, value);
    });
}

void RAudioPlugin::AutomationAdapter::SendAllAutomation() {
    for (int i = 0; i < count; i++) SendAutomation(i);
}
