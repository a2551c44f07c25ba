#pragma once
#include "plugin/editor_listener.h"
#include "presets/preset_manager.h"

/// A part of an effect that has presets of its own. Loading one is a change of the effect's state.
class RPresetPart : public RPresetTarget {
public:
    explicit RPresetPart(RAudioPlugin& plugin) : plugin(plugin) {}

    void StorePreset(RXmlItem& preset) final {
        const RLocker state(plugin.stateLock);
        ReadWritePreset(RXmlContext::Store(preset));
    }
    bool LoadPreset(RXmlItem preset) final {
        const RLocker state(plugin.stateLock), processing(plugin.processingLock);
        ReadWritePreset(RXmlContext::Load(preset));
        if (plugin.editorListener) plugin.editorListener->Refresh();
        return true;
    }

protected:
    ~RPresetPart() = default;

    virtual void ReadWritePreset(const RXmlContext& xml) = 0;

    RAudioPlugin& plugin;
};
