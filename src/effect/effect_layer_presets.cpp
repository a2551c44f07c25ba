#include "effect/effect_layer.h"

void RAudioEffectPluginToAudioPluginAdapter::StorePreset(RXmlItem& preset) {
    if (!StoreSettings(RXmlContext::Store(preset))) throw RException("The settings could not be read.");
}

bool RAudioEffectPluginToAudioPluginAdapter::LoadPreset(const RXmlItem& preset) {
    RXmlItem settings = preset;
    if (!StoreSettings(RXmlContext::Load(settings))) return false;
    ResendAllAutomation();
    return true;
}

void RAudioEffectPluginToAudioPluginAdapter::StepPreset(int step) {
    pendingPresetStep += step;
    presetStepping.Request();
}
