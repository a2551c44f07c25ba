/*
 * Invents settings in three ways: by moving parameters, by moving named multiparameters, or by
 * mixing presets. The first two work within ChangeSettings, which silences blocks and restores the
 * old settings on failure. Modulators are randomized outside it, because RandomizeModulators
 * prepares processing and refreshes the editor itself.
 */
#include <cmath>

#include "effect/effect_layer.h"
#include "plugin/parameters/parameter_base.h"

using Layer = RAudioEffectPluginToAudioPluginAdapter;

void Layer::GenerateRandomSettings(double amount) {
    ChangeSettings([&](RXmlItem&) { RandomizeParameters(amount); });
    // Only an amount of 1 replaces the modulators, too. With 0.1, say, they stay as they are.
    if (std::abs(amount - 1) < 1e-50)
        Guarded("RAudioEffectPluginToAudioPluginAdapter::GenerateRandomSettings",
                [&] { RandomizeModulators(); });
}

void Layer::GenerateRandomSettingsForMultiParameters(double amount) {
    std::vector<RMultiParameter*> moved;
    ChangeSettings([&](RXmlItem&) {
        for (RMultiParameter& multiParameter : modulation.multiParameters) {
            if (multiParameter.name.IsEmpty()) continue;
            multiParameter.value.Randomize(amount, true);
            multiParameter.UpdateTargets(false);
            moved.push_back(&multiParameter);
        }
    });
    // The host is told after ChangeSettings has released its locks, so it can call back without
    // waiting for them.
    for (RMultiParameter* multiParameter : moved) multiParameter->value.adapter->SendAllAutomation();
}

int Layer::GenerateRandomSettingsSmart() {
    return Guarded("RAudioEffectPluginToAudioPluginAdapter::GenerateRandomSettingsSmart", 0, [&] {
        const int count = presets->Randomize();
        // Without a mix everything below is left alone as well.
        if (count == 0) return 0;
        // Each of them reads its own presets first and stops the sound only to apply the result.
        GetEffect().RandomizeAttachedObjects();
        GetEffect().RandomizeSpecialValues();
        RandomizeModulators();
        return count;
    });
}

void Layer::RandomizeModulators() {
    modulation.RandomizeModulators();
    ResetInterpolation();
    InitProcessing();
    RefreshEditor();
}
