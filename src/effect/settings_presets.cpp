/*
 * Stores and loads presets of a parameter group under `lockInUse`, and loads those of a signal
 * generator. Loading works on a copy, so the caller's preset stays unchanged.
 */
#include "effect/settings_presets.h"

void RPresetManagerPluginGroup::StorePreset(RXmlItem& preset) {
    const RLocker lock(plugin.lockInUse);
    plugin.StoreGroupXml(group, preset);
}

bool RPresetManagerPluginGroup::LoadPreset(const RXmlItem& preset) {
    RXmlItem settings = preset;
    const RLocker lock(plugin.lockInUse);
    plugin.LoadGroupXml(group, settings);
    return true;
}

bool RSignalGeneratorPresets::LoadPreset(const RXmlItem& preset) {
    RXmlItem settings = preset;
    generator.Load(settings);
    generator.Update();
    return true;
}
