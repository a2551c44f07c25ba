#pragma once
#include "dsp/levels/level_meter.h"
#include "effect/midi/midi_assignments.h"
#include "effect/modulation/modulation.h"
#include "effect/settings/active_presets.h"
#include "effect/settings/background_task.h"
#include "plugin/effects/plugin_host.h"
#include "presets/preset_manager.h"

/// Turns one effect into the plug-in object that a host drives, and adds what is the same for every effect:
/// the state in which everything is stored, small blocks while something moves the parameters, and presets
/// that automation steps through.
///
/// `Initialize` shows the parameters to the host, in an order that songs rely on. A block passes
/// `UpdateSubBlockSize`, `PrepareForProcessingOnce` and, in pieces, `Process`. `StoreParts` lists everything
/// that presets hold.
class RAudioEffectPluginToAudioPluginAdapter : public RAudioPlugin, public RPresetTarget {
public:
    RAudioEffectPluginToAudioPluginAdapter();

    /// Creates the effect; called once, before a host sees the object. Throws when there is no effect, and
    /// then the object is of no use.
    void Initialize(const RString& productName, const RString& productMaker, RDispatchEntry effectFactory,
                    REditorSize size);
    RAudioEffectPlugin& GetEffect() const { return pluginHost->GetEffect(); }

    // --- State (effect_layer_settings.cpp) ---

    /// The host's state. Loading keeps what could be read of a damaged one.
    void Store(const RXmlContext& xml) final;
    /// Counts them, so that an editor can tell one from a preset.
    std::atomic<int> loadedStates = 0;
    /// Counts presets and snapshots, too: whatever takes the place of all settings.
    std::atomic<int> loadedSettings = 0;
    /// Only what sounds, as presets hold it. False when that failed; then everything is as before.
    bool StoreSettings(const RXmlContext& xml);
    void StorePreset(RXmlItem& preset) override;
    /// Tells the host every value.
    bool LoadPreset(RXmlItem preset) override;
    /// For coming back to them: unlike a preset it also holds what nothing uses at present.
    RXmlItem BackUpSettings();
    /// Tells the host every value.
    void RestoreSettings(RXmlItem backup);
    /// The presets of the whole plug-in.
    RPresetManager& GetPresets() { return *presets; }
    /// Goes to another preset soon; may be called within a block.
    void StepPreset(int step);

    /// Runs `change` while nobody else reads or changes settings and blocks are silent. Then processing is
    /// prepared for what it left, and host and editor hear of it. When it throws, the settings from before,
    /// a backup, come back, and the result is false.
    bool ChangeSettings(const std::function<void(RXmlItem& before)>& change);

    /// Blocks are no longer while something moves the parameters.
    RAtomicValue<int> maxLFOBlockSize = 32;

    RModulation modulation{*this};
    RMIDIAssignments assignments{*this, [this](int step) { StepPreset(step); }};

    RActivePresets activePresets;
    /// Applies the current one.
    void LoadActivePreset();

    // --- New settings by chance (effect_layer_random.cpp) ---

    /// Moves every parameter by up to `amount`, or invents all when that is 1.
    void GenerateRandomSettings(double amount);
    /// Moves only the multiparameters that have a name.
    void GenerateRandomSettingsForMultiParameters(double amount);
    /// Mixes stored presets. Returns how rich the choice was, 0 when nothing was applied.
    int GenerateRandomSettingsSmart();
    void RandomizeModulators();

    // --- What the framework asks ---

    int GetProcessedInputCount() const override {
        return std::max(RAudioPlugin::GetProcessedInputCount(), 1);
    }
    int GetProcessedOutputCount() const override {
        return std::max(RAudioPlugin::GetProcessedOutputCount(), 1);
    }
    int GetInputChannelCount() const override { return std::max(RAudioPlugin::GetInputChannelCount(), 1); }
    int GetOutputChannelCount() const override { return std::max(RAudioPlugin::GetOutputChannelCount(), 1); }
    int GetInputBusCount() const override;
    int GetEffectLatency() override { return GetEffect().GetLatency(); }
    int GetEffectTail() override { return GetEffect().GetTail(); }
    void ParametersChanged() override { GetEffect().Update(); }
    /// Null when the effect has none.
    RPluginParameterInfo* FindOutputGain() const;
    bool AdjustOutputGain(double factor) override;
    /// Makes all banks of a multiparameter equally loud, if one of its targets is the output gain. `listen`
    /// waits for a few seconds while sound plays.
    void ComputeAutoGain(RMultiParameter& multiParameter, const std::function<void(int bank)>& listen);
    /// Makes all stored presets as loud as the input and returns how many. Ends early when nothing was heard
    /// or `listen` answers false. The compensation stays on.
    int ComputeAutoGainOfPresets(const std::function<bool(int preset, int count)>& listen);

    // --- Notes, controllers and what the user moves (effect_layer_midi.cpp) ---

    void ProcessNote(const RMIDINoteEvent& event) override;
    void ProcessAftertouch(int delta, double time, uint8_t channel, uint8_t note, double pressure) override;
    void ProcessPitchBend(int delta, double time, uint8_t channel, double bend) override;
    bool ProcessMIDIController(int delta, double time, uint8_t channel, uint8_t controller,
                               double value) override;
    void SendAutomation(int index, double value) override;

    // --- Processing (effect_layer_processing.cpp) ---

    void InitProcessing() override;
    void UpdateSubBlockSize() override;
    void PrepareForProcessingOnce() override;
    void Process(const float* const* inputs, float* const* outputs, int count) override;
    void FinishBlock() override;
    void RestartEffect() override;
    void FinishRequests() override { presetStepping.Finish(); }
    void ProcessUpdate() override;
    /// Starts the sound anew from the settings as they are: nothing rings on, and nothing glides.
    void Panic();

    /// Around the effect, for the view of the active presets.
    RMeterGroup meters;

protected:
    /// Everything that the host's state holds, both directions. Called with the locks that the direction
    /// needs.
    virtual void StoreState(const RXmlContext& xml);
    void StoreSettingsUnlocked(const RXmlContext& xml);
    /// As `RestoreSettings`, within `ChangeSettings`.
    void LoadBackup(RXmlItem& backup, const RXmlItem& before);
    /// Subclasses call this first in their destructors.
    void StopBackgroundWork() { presetStepping.Stop(); }
    void RefreshEditor();

private:
    /// Automation steps through the presets: a rise past two thirds is one step.
    struct PresetTrigger {
        PresetTrigger(const RString& name, int step);
        void ReadWriteXML(const RXmlContext& xml, const RString& key);
        RPluginParameterInfo parameter;
        const int step;
    };

    /// `run` carries out one part after the other, and decides what a failure ends.
    void StoreParts(const RXmlContext& xml,
                    const std::function<void(const std::function<void()>& store)>& run);
    void StoreUnused(RXmlItem& item);
    /// What a host's state or a backup leaves out is as in a new instance. Adds that where the settings from
    /// `before` have something else.
    void AddInitialSettings(RXmlItem& settings, const RXmlItem& before) const;
    /// In front of such settings, which also leave out parameters that were never moved.
    void ResetParameters();
    void AssignDefaultMultiParameterControllers();
    void StoreChannelMode(const RXmlContext& xml);
    void InitProcessing_LockedPart();
    void UpdateMaxBufferSize();
    void ConnectPluginInstance();
    /// Takes over the effect's temporary parameters; whatever moves parameters finds its own again.
    void RefreshModulatorTargets();

    std::unique_ptr<RPluginHost> pluginHost;
    int effectBlockLimit = 1;
    RXmlItem initialSettings;         // of all that a song leaves out unless it was changed
    int stateVersion = 0x070A00;      // of the program that made the state, in bytes: 7.10.0
    bool isChangingSettings = false;  // guarded by the plug-in lock

    PresetTrigger previousPreset{"Preset trigger - previous", -1}, nextPreset{"Preset trigger - next", 1};
    std::optional<RPresetManager> presets;
    std::atomic<int> pendingPresetStep = 0;
    RBackgroundTask presetStepping{[this] {
        // Two steps may be taken at once, or annul each other: loading the preset again would undo edits.
        if (const int step = pendingPresetStep.exchange(0)) presets->LoadAdjacentPreset(step);
    }};
};
