#pragma once
#include "dsp/shapes/signal_generator.h"
#include "plugin/effects/effect_interface.h"
#include "presets/preset_manager.h"

/// Presets of one group of the effect's parameters. Groups of the same kind, such as two filters, share
/// theirs.
class RPresetManagerPluginGroup final : public RGroupPresets, private RPresetTarget {
public:
    /// `group` is the index of the group's header. The effect may store the current preset.
    RPresetManagerPluginGroup(const RString& name, RPlugin& plugin, int group,
                              RCurrentPreset* current = nullptr)
        : manager(name, *this, current), plugin(plugin), group(group) {}
    void RandomizePreset() override { manager.Randomize(); }
    std::span<RPluginParameterInfo> GetRecords() const { return plugin.GetGroup(group); }

    RPresetManager manager;

private:
    void StorePreset(RXmlItem& preset) override;
    bool LoadPreset(RXmlItem preset) override;

    RPlugin& plugin;
    const int group;
};

/// Presets of modulation shapes, shared by all signal generators.
class RSignalGeneratorPresets final : public RGroupPresets, private RPresetTarget {
public:
    explicit RSignalGeneratorPresets(RSignalGenerator& generator)
        : manager("RSignalGenerator", *this, &generator.currentPreset), generator(generator) {}
    void RandomizePreset() override { manager.Randomize(); }

    RPresetManager manager;

private:
    void StorePreset(RXmlItem& preset) override { generator.Store(preset); }
    bool LoadPreset(RXmlItem preset) override;

    RSignalGenerator& generator;
};
