/*
 * Passes presets on to a group of the plug-in's parameters or to a signal generator; loading
 * reports success unless it throws.
 */
#include "effect/settings/settings_presets.h"

void RPresetManagerPluginGroup::StorePreset(RXmlItem& preset) {
    plugin.StoreGroupXml(group, preset);
}

bool RPresetManagerPluginGroup::LoadPreset(RXmlItem preset) {
    const RLocker lock(plugin.lockInUse);
    plugin.LoadGroupXml(group, preset);
    return true;
}

bool RSignalGeneratorPresets::LoadPreset(RXmlItem preset) {
    generator.Load(preset);
    return true;
}
