#pragma once
#include <span>
#include <variant>

#include "core/dispatch_arguments.h"
#include "plugin/audio_plugin.h"
#include "plugin/parameters/parameter_info.h"
#include "xml/xml_context.h"

class RADSR;
struct RControlPointList;
class RSignalGenerator;

/// A whole modulation object that the host sees as a run of parameters.
struct RPluginSpecialParameter {
    /// An adapter in this place is registered as it is and stays its maker's.
    std::variant<RSignalGenerator*, RADSR*, RControlPointList*, RAudioPlugin::AutomationAdapter*> object;
    bool withHarmonics = false;  // of a signal generator
    RString name, group, subGroup;
    int orderKey = 0;
    std::shared_ptr<RGroupPresets> presets;  // that full randomisation draws from
    int divisor = 1;                         // it changes one object in so many
};

/// What an effect tells about itself. Everything it lists stays the effect's and stays where it is.
struct RPluginDescription {
    std::span<RPluginParameterInfo> parameters;
    std::span<RPluginSpecialParameter> specialParameters;
    /// Parameters that come and go: modulators and controllers can move them, hosts cannot. Their positions
    /// follow those of the table.
    bool hasTemporaryLists = false;
    std::vector<RPluginParameterInfo*> temporaryParameters;
    std::vector<RPluginSpecialParameter*> temporarySpecialParameters;

    RAtomicValue<bool> updatePending = false;  // the next block starts with `Update`
    bool reportsGainReduction = false;
    int inputBusCount = 1;                        // with side-chains
    RAtomicValue<int> usedInputBusCount = 1;      //
    RMIDIProcessorBase* midiProcessor = nullptr;  // receives every channel

    /// Factors by which the effect turns its channels down, for the meters.
    std::array<double, 8> ownChannelGains{1, 1, 1, 1, 1, 1, 1, 1};
    std::array<double, 8>* channelGains = &ownChannelGains;

    // For the editor's panels.
    bool fillPanel = true, customAreas = false, fixedRightArea = false, splitAreas = true;
};

/// What hosts ask of an effect, by number.
namespace EffectOperation {
enum : int64_t {
    Connect = 0,  // takes the host and its entry function, and gives the effect
    End = 1,
    GetDescription = 2,
    Attached = 3,
    ParameterChanged = 4,
    CreateEditor = 5,
    EditorClosed = 6,
    GetObject = 7,
    StoreXml = 11,
    LoadXml = 12,
    Operation13 = 13,
    GetInfo = 14,
    Randomize = 15,
    Extension = 20,
    SetProcessingFormat = 100,
    Process = 101,
    GetLatency = 102,
    GetTail = 103,
    AdvancePhase = 104,
    GetMaxBlockSize = 105,
    ProcessUpdate = 106,
    InitProcessingGUI = 107,
};
}
/// What an effect tells its host.
namespace EffectMessage {
enum : int64_t {
    AllParametersChanged = 2,
    ParameterChanged = 3,
    // The rest is for the main thread, outside of parameter changes.
    TemporaryParametersEnd = 4,  // before the effect deletes any of them
    ParameterSetChanged = 5,     // the temporary lists are complete again
    TemporaryControlsChanged = 6,
    MaxBlockSizeChanged = 7,
};
}

/// The effect's side of the interface: numbered operations become calls of its virtual ones.
class RPlugin : public RObject {
public:
    RPlugin() = default;
    RPlugin(const RPlugin&) = delete;
    RPlugin& operator=(const RPlugin&) = delete;

    virtual int64_t Dispatch(int64_t operation, RDispatchArguments& arguments);
    /// Called once the host is attached and knows the description.
    virtual void OnAttached() {}
    virtual void ParameterChanged(int /*index*/) {}
    /// Derives the effect's state from its parameters.
    virtual void Update() {}
    /// Runs a pending `Update`; called in front of every block.
    void UpdateIfPending();
    /// Parameters jump instead of gliding from what they were.
    void SyncPreviousValues();

    virtual void StoreXml(RXmlItem& item);
    /// Adds the parameters that `StoreXml` left out because they are not heard now, if they were moved.
    virtual void StoreUnusedXml(RXmlItem& /*item*/) {}
    virtual void LoadXml(RXmlItem& item);
    /// The effect's own settings besides its parameters, both directions.
    virtual void StoreSettings(const RXmlContext& /*xml*/) {}
    /// A group starts at its header and ends before the next one.
    virtual void StoreGroupXml(int index, RXmlItem& item);
    virtual void LoadGroupXml(int index, RXmlItem& item);
    std::span<RPluginParameterInfo> GetGroup(int index);
    virtual void OnParametersLoaded() {}

    virtual void Randomize(double amount);
    virtual void RandomizeSpecialValues();
    void RandomizeAttachedObjects();

    // For whatever an effect and its host agree on; -1 is no answer.
    virtual void OnOperation13() {}
    virtual int GetInfo(int64_t /*value*/) { return -1; }
    virtual int64_t DispatchExtension(int64_t /*first*/, int64_t /*second*/) { return -1; }

    RPluginDescription description;
    /// Excludes settings changes and blocks from each other; the plug-in puts its processing lock here.
    RSynchronizer* lockInUse = &ownLock;

protected:
    // Tell the host what looks different now.
    void ReportAllParameters();
    void ReportParameter(int index);
    /// A message without arguments.
    void Report(int64_t message);

private:
    int64_t CallHost(int64_t message, RDispatchArguments& arguments);
    void ParametersLoaded();

    RDispatchEntry hostEntry = nullptr;
    void* host = nullptr;
    RLock ownLock;
};

class RAudioEffectPlugin : public RPlugin {
public:
    /// A limit of 4294967295 samples, which is none.
    static constexpr int kAnyBlockSize = -1;

    int64_t Dispatch(int64_t operation, RDispatchArguments& arguments) override;

    virtual void SetProcessingFormat(int channelCount, double sampleRate) = 0;
    virtual void InitProcessingGUI() {}
    /// Channel c of input bus b is entry 8 b + c.
    virtual void Process(const RTimeInfo& time, const float* const* inputs, float* const* outputs,
                         int count) = 0;
    /// Forgets the sound so far. Called in front of a block, so it must not allocate.
    virtual void Restart() {}
    virtual void ProcessUpdate() {}
    /// In samples at the rate of processing.
    virtual int GetLatency() { return 0; }
    virtual int GetTail() { return 0; }
    virtual int GetMaxBlockSize() { return kAnyBlockSize; }
    /// Lets time pass without processing.
    virtual void AdvancePhase(int /*samples*/) {}
};
