#pragma once
#include "effect/effect_layer.h"

/// The plug-in as a host gets it: the effect layer with eight snapshots of its settings, of which one is
/// live.
class RSundrelAudioEffectPlugin final : public RAudioEffectPluginToAudioPluginAdapter {
public:
    static constexpr int kSnapshots = 8;

    /// Null when the factory gives no effect.
    static std::unique_ptr<RSundrelAudioEffectPlugin> Create(RDispatchEntry effectFactory);
    ~RSundrelAudioEffectPlugin() override;
    /// A new instance that numbers its parameters alike, for looking into settings that are not to be heard.
    std::unique_ptr<RSundrelAudioEffectPlugin> CreateTwin() const;

    /// Chooses a snapshot by MIDI.
    void ProcessProgramChange(int delta, double time, uint8_t channel, uint8_t program) override;
    /// Goes to a snapshot soon; may be called within a block.
    void SelectSnapshot(int index);
    /// Goes to a snapshot now; not within a block.
    void SwitchSnapshot(int index);
    /// Makes the live settings those of another snapshot. The one that is left gets `left` in their place.
    void MoveToSnapshot(int index, RXmlItem left);
    void FinishRequests() override;
    bool IsChangingProgram() const override { return requestedSnapshot != currentSnapshot; }
    int GetCurrentSnapshot() const { return currentSnapshot; }
    /// The one before, -1 when there was none.
    int GetPreviousSnapshot() const { return previousSnapshot; }

    /// The settings in front of the editor's last randomisation. Only the editor uses it.
    std::optional<RXmlItem> randomBackup;

protected:
    void StoreState(const RXmlContext& xml) override;

private:
    RSundrelAudioEffectPlugin(RDispatchEntry effectFactory, bool sortsParameters);
    void Initialize();
    void OnChangePreset();

    const RDispatchEntry effectFactory;
    std::array<RXmlItem, kSnapshots> snapshots;  // the current one is out of date; guarded by the state lock
    RAtomicValue<int> currentSnapshot = 0, previousSnapshot = -1, requestedSnapshot = 0;
    RBackgroundTask snapshotSwitching{[this] { OnChangePreset(); }};
};
