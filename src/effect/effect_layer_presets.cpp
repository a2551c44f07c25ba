/*
 * Connects the preset manager and the active presets with the storing of settings. Whatever
 * replaces settings here goes through ChangeSettings, while StepPreset only leaves a request for
 * the background task.
 */
#include "effect/effect_layer.h"

void RAudioEffectPluginToAudioPluginAdapter::StorePreset(RXmlItem& preset) {
    if (!StoreSettings(RXmlContext::Store(preset))) throw RException("The settings could not be read.");
}

bool RAudioEffectPluginToAudioPluginAdapter::LoadPreset(RXmlItem preset) {
    if (!StoreSettings(RXmlContext::Load(preset))) return false;
    // Only after success: a failed load has already brought the old values back.
    ResendAllAutomation();
    return true;
}

void RAudioEffectPluginToAudioPluginAdapter::StepPreset(int step) {
    // The step must be added before the request, or the task could find 0 and leave the step lying
    // until the next request.
    pendingPresetStep += step;
    presetStepping.Request();
}

void RAudioEffectPluginToAudioPluginAdapter::LoadActivePreset() {
    Guarded("RAudioEffectPluginToAudioPluginAdapter::LoadActivePreset", [&] {
        RXmlItem settings;
        if (!activePresets.ReadCurrent(settings)) return;
        ChangeSettings([&](RXmlItem&) {
            // Loading also reads the active presets' own entries, which may select another one.
            // The selection is therefore put back.
            const int index = activePresets.current;
            StoreSettingsUnlocked(RXmlContext::Load(settings));
            AssignDefaultMultiParameterControllers();
            activePresets.current = index;
            activePresets.isEditing = false;
        });
    });
}

void RAudioEffectPluginToAudioPluginAdapter::AssignDefaultMultiParameterControllers() {
    constexpr int kFirstController = 20;
    assignments.Propose(0, "MultiParameter 1");
    int place = 0;
    for (const RMultiParameter& multiParameter : modulation.multiParameters) {
        if (multiParameter.name.IsEmpty()) continue;
        // Places count only multiparameters with a name. If just the second and the fourth have
        // one, they get places 1 and 2 with controllers 21 and 22.
        place++;
        assignments.Propose(place, multiParameter.value.name, kFirstController + place);
    }
}
