#pragma once
#include <array>
#include <functional>
#include <memory>
#include <optional>

#include "core/product.h"
#include "core/ranked_lock.h"
#include "plugin/host_adapter.h"
#include "plugin/midi/midi_processor.h"
#include "xml/xml_context.h"

class RAutomationRegistry;
class RBlockPipeline;
class REditorListener;
class RParameterNames;

/// How the channels of a bus reach the effect.
enum class RChannelMode { LeftRight, Left, Right, Mono, Stereo, MonoStereo, LeftRightNegative, Surround };

/// One plug-in instance as every host interface sees it: parameters, notes, state and blocks of sound.
///
/// A host adapter wraps the object, sets `adapter` and `SetHostSampleRate`, calls `InitProcessing`, and then
/// `ProcessBlock` for every block. The layers above override the virtual operations.
///
/// Channel arrays have an entry for each channel: channel c of bus b is entry `kBusStride` b + c. Bus 0 is
/// the main bus, input bus 1 the side-chain. Parameter values are 0 to 1.
class RAudioPlugin : public RMIDIProcessor {
public:
    class AutomationAdapter;
    static constexpr int kBusStride = 8;
    static constexpr int kMaxChannels = 128;

    RAudioPlugin();
    ~RAudioPlugin() override;

    // --- Identity and channels, set by the layers above before a host sees the object ---

    RString name, makerName = kProduct.maker;
    RString GetNameWithoutBlanks() const;
    /// Main bus first, then the side-chains; whole buses only.
    RArray<RString> inputChannelNames, outputChannelNames;
    int channelsPerBus = 2;  // 8 for surround
    bool receivesMIDI = false, sendsMIDI = false;
    REditorSize editorSize;
    int defaultEditorMode = 0;

    // --- The host adapter's side ---

    RAudioPluginAdapter* adapter = nullptr;
    RString hostInterface;  // "VST" or "VST3"
    /// Writes the outputs, or adds to them when `replacing` is false. Missing channels are null; the inputs
    /// may be the outputs' buffers and stay as they are otherwise.
    void ProcessBlock(const float* const* inputs, float* const* outputs, int count, bool replacing);
    void SetHostSampleRate(double rate);
    double GetHostSampleRate() const { return hostSampleRate; }
    /// Channels in each bus that the host really has. Of those only `used` are worked on, if it is given, and
    /// the others pass by.
    void SetChannelConfiguration(int inputs, int outputs, std::optional<int> used = {});
    /// In samples of the host.
    int GetLatency();
    /// Negative when the sound may ring for ever.
    int GetTail();
    /// Waits for what notes and blocks have asked for, such as another preset. Adapters call this in front of
    /// a new state, and of every block while a host writes a file, far ahead of the clock.
    virtual void FinishRequests() {}
    /// Whether a program change is under way. Notes and controllers that follow it are meant for the new
    /// program.
    virtual bool IsChangingProgram() const { return false; }
    void SendMIDIEvent(int delta, const uint8_t* message) override;
    RAtomicValue<bool> bypass = false;

    /// The state, both directions. Every layer that overrides this takes `stateLock` first; only to load it
    /// goes on to the locks that silence a block.
    virtual void Store(const RXmlContext& /*xml*/) {}

    // --- Parameters (automation_registry.cpp) ---

    /// Those that hosts see.
    int GetParameterCount() const;
    /// With the temporary ones, which follow them.
    int GetTotalParameterCount() const;
    /// A silent change tells neither the effect nor the editor.
    void SetParameter(int index, double value, bool silent);
    void SetParameterIfChanged(int index, double value, bool silent);
    double GetParameter(int index) const;
    RString GetParameterName(int index) const;
    /// The name with everything in front of it that tells it from others.
    RString GetParameterID(int index) const;
    RString GetParameterValueName(int index) const;
    RString GetParameterValueNameFrom01(int index, double value) const;
    double ParseParameterValueName(int index, const RString& text) const;
    RString GetParameterUnitsName(int index) const;
    /// 1 continuous, 2 integer, 3 list, 4 switch.
    int GetParameterType(int index) const;
    double GetParameterDefaultValue(int index) const;
    bool IsParameterRandomizable(int index) const;
    /// A parameter whose ID holds none of the texts, or -1.
    int GetRandomParameter(const RArray<RString>& excluded);
    /// Moves every parameter that allows it by up to `amount`; from 1 on the old values play no part.
    void RandomizeParameters(double amount);
    /// Gives every parameter the value that it had when it was numbered, silently.
    void RestoreInitialValues();
    virtual bool CanRandomizeParameter(int /*index*/) { return true; }
    /// Reports a value to the host.
    virtual void SendAutomation(int index, double value);
    void ResendAllAutomation();
    /// Called when a glide within a block moved parameters.
    virtual void ParametersChanged() {}

    void AddAutomationAdapter(std::unique_ptr<AutomationAdapter> parameter);
    /// Registers an adapter that stays its maker's and outlives its registration.
    void AddAutomationAdapter(AutomationAdapter& parameter);
    /// Numbers the parameters; called after adapters were added.
    void RebuildAutomationMap();
    void ClearAutomationAdapters();
    void DestroyTemporaryAutomationAdapters();
    /// The first adapter that passes the test; null when none does.
    AutomationAdapter* FindAutomationAdapter(const std::function<bool(const AutomationAdapter&)>& test) const;
    bool sortAdapters = true;
    /// Parameters jump to their values at the next block, as after a new state.
    void ResetInterpolation();

    // Names in stored settings (parameter_lookup.cpp).
    /// -1 when there is none.
    int FindParameterByNameExact(const RString& id);
    /// Always finds something; `found` receives the ID unless it was the wanted one.
    int FindParameterByName(const RString& id, RString* found = nullptr);

    // --- Processing: what the layers above do within a block ---

    /// Turns the settings into the state that the next blocks use.
    virtual void InitProcessing();
    void UpdateLatency();
    void SetUpsamplingFactor(int factor);
    int GetUpsamplingFactor() const { return upsamplingFactor; }
    /// Tempo always; positions and signature are -1 while the host stands still.
    RTimeInfo GetTimeInfo() const;

    // Channels of each bus: those that carry sound, and those of them that the effect processes. The rest
    // goes around the effect.
    virtual int GetProcessedInputCount() const;
    virtual int GetProcessedOutputCount() const;
    virtual int GetInputChannelCount() const;
    virtual int GetOutputChannelCount() const;
    /// The four counts as the last `InitProcessing` found them.
    struct ChannelCounts {
        int inputs = 0, outputs = 0, processedInputs = 0, processedOutputs = 0;
    };
    const ChannelCounts& GetChannelCounts() const { return channelCounts; }
    virtual int GetInputBusCount() const;
    int GetOutputBusCount() const;
    /// In samples at the rate of processing; a negative tail is unknown.
    virtual int GetEffectLatency() { return 0; }
    virtual int GetEffectTail() { return -1; }

    /// Sets the two sub-block sizes; called first in a block.
    virtual void UpdateSubBlockSize() {}
    /// Called once in a block, in front of its sub-blocks.
    virtual void PrepareForProcessingOnce() {}
    /// Writes the outputs. Inputs and outputs are never the same buffers.
    virtual void Process(const float* const* /*inputs*/, float* const* /*outputs*/, int /*count*/) {}
    /// A channel that the channel mode leaves alone.
    virtual void ProcessChannelBuffer(float* /*channel*/, int /*count*/) {}
    virtual void FinishBlock() {}
    /// Called in front of the first block after a bypass: the effect must not go on with its old sound, nor
    /// glide from its old settings.
    virtual void RestartEffect() {}
    /// Negative: no clipping.
    virtual double GetOutputClipLevel() { return -1; }
    /// Idle work for the editor.
    virtual void ProcessUpdate() {}
    /// By how much the gain compensation changes the output now; 0 while it knows nothing.
    double GetCompensationGain() const;
    /// Has the gain compensation run for as long as it lives, while the user's switch stays as it is stored.
    class GainMeasurement {
    public:
        explicit GainMeasurement(RAudioPlugin& plugin);
        GainMeasurement(const GainMeasurement&) = delete;
        ~GainMeasurement();

    private:
        RAudioPlugin& plugin;
    };
    bool IsMeasuringGain() const { return gainMeasurements > 0; }
    /// Multiplies the effect's output gain; false when it has none.
    virtual bool AdjustOutputGain(double /*factor*/) { return false; }

    int maxSubBlockSize = INT32_MAX;
    int interpolationSubBlockSize = 256;
    bool accumulatingProcessing = false;  // `Process` adds to its outputs
    bool differenceOutput = false;        // only what the effect changes is heard
    bool hostTimeWanted = true;           // or the song stands at its start

    // --- Settings that take effect with the next `InitProcessing` ---

    RAtomicValue<bool> highQualityUpsampling = true;
    bool gainCompensation = false;
    double gainWindow = 0.4;  // seconds that the compensation looks back
    RChannelMode channelMode = RChannelMode::LeftRight;
    std::array<bool, 8> surroundChannels{true, true, true, true, true, true, true, true};

    // --- Settings that all instances share (plugin_settings.h) ---

    /// Applies the stored default settings; false when there are none.
    bool LoadDefaultSettings();
    /// Throws when they cannot be saved.
    void SetDefaultSettingsToCurrent();
    /// 0 sliders, 1 knobs, 2 buttons.
    int GetEditorMode() const;
    void SetEditorMode(int mode) const;
    /// 0 by 0 without a default size.
    REditorSize GetDefaultSize() const;
    void SetDefaultSize(REditorSize size) const;
    void ResetDefaultSize() const;

    // --- Presets (preset_list.cpp) ---

    /// Those outside of folders: at first the built-in ones, then those of the last file.
    RArray<const RXmlItem*> GetPresetList();
    /// The file is read when the list is next asked for: it may be large, and a song makes many instances.
    void SetPresetsFilePath(const RString& path) { unreadPresetFile = path; }
    /// A missing file changes nothing, and neither does a damaged one, which throws.
    void LoadPresetFile(const RString& path);

    // --- Editor ---

    /// Null while no editor is open. Changed with the editor and the processing lock held.
    REditorListener* editorListener = nullptr;
    /// Asks for a refresh of a parameter's controls. Called on any thread.
    void NeedUpdateEditor(AutomationAdapter& parameter);
    /// Whom this thread tells what is meant for the host; null when there is nobody. The editor's code may
    /// not call the host, so it gets a stand-in from `findStandIn`, which gives null to all others.
    RAudioPluginAdapter* GetHost();
    std::atomic<RAudioPluginAdapter* (*)(RAudioPlugin& plugin)> findStandIn = nullptr;

    // --- Locks, in their order ---

    RRankedLock stateLock{RLockRank::State};
    RRankedLock pluginLock{RLockRank::Plugin};
    RRankedLock editorLock{RLockRank::Editor};
    RRankedLock processingLock{RLockRank::Processing};
    RRankedLock modulationLock{RLockRank::ModulationTargets};

private:
    friend class RBlockPipeline;
    void LoadBuiltInPresets();
    int GetChannelCount() const;
    void SilenceOutputs(float* const* outputs, int count) const;

    RAtomicValue<double> hostSampleRate = 44100.0;
    RAtomicValue<int> upsamplingFactor = 1;
    // Negative while the host has not said how many channels a bus has.
    RAtomicValue<int> configuredChannels = -1, configuredInputs = -1, configuredOutputs = -1;
    std::atomic<int> reportedLatency = 0, gainMeasurements = 0;
    int busChannels = 0, processedChannels = 0;  // as the channel mode has them
    ChannelCounts channelCounts;
    RXmlItem presetDocument;
    RString unreadPresetFile;

    std::unique_ptr<RAutomationRegistry> parameters;
    std::unique_ptr<RBlockPipeline> pipeline;
    std::unique_ptr<RParameterNames> parameterNames;
};
