/*
 * Keeps a copy of the bands' values so that the host can read them without the lock that guards
 * the bands. Whatever changes a band has to renew the copy, through `Refresh`, `SendChangedBand`
 * or `SetParameter`.
 */
#include "product/equalizer_automation.h"

REqualizerAutomation::REqualizerAutomation(REqualizerProcessor& equalizer)
    : AutomationAdapter(REqualizerParameters::kCount), equalizer(equalizer), bands(equalizer) {
    Refresh();
}

void REqualizerAutomation::Refresh() {
    const RLocker lock(equalizer.settingsLock);
    for (int i = 0; i < count; i++) values[i] = bands.Get(i);
}

void REqualizerAutomation::SendChangedBand(int band) {
    // A band's parameters lie in a row: with 4 to a band, band 2 would have 8 to 11.
    constexpr int kPerBand = REqualizerParameters::kCount / REqualizerProcessor::kBands;
    for (int index = band * kPerBand; index < (band + 1) * kPerBand; index++) {
        double value = 0;
        {
            const RLocker lock(equalizer.settingsLock);
            value = bands.Get(index);
            if (values[index] == value) continue;
            values[index] = value;
        }
        // Sent outside the lock, as an answer through `SetParameter` takes it too.
        SendAutomationValue(index, value);
    }
}

void REqualizerAutomation::SetParameter(int index, double value, bool silent) {
    const RLocker lock(equalizer.settingsLock);
    bands.Set(index, value);
    // Read back, so that the copy shows what the band holds even if `Set` has adjusted the value.
    values[index] = bands.Get(index);
    equalizer.Update();  // also when silent: the effect's `Update` leaves the equalizer alone
    if (!silent) plugin->NeedUpdateEditor(*this);
}

RString REqualizerAutomation::GetParameterValueName(int index) const {
    return bands.TextOf(index);
}
RString REqualizerAutomation::GetParameterValueNameFrom01(int index, double value) const {
    return REqualizerParameters::TextOf(index, value);
}
double REqualizerAutomation::ParseParameterValueName(int index, const RString& text) const {
    return REqualizerParameters::ValueOf(index, text);
}
