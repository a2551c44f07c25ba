#pragma once
#include <atomic>
#include <vector>

#include "hosts/event_queue.h"
#include "hosts/host_copies.h"
#include "hosts/host_pace.h"
#include "hosts/library_use.h"
#include "hosts/parameter_moves.h"
#include "hosts/plugin_creator.h"
#include "hosts/transport_follower.h"
#include "hosts/vst3/interface.h"

/// Presents one plug-in object to a VST3 host. One object is processor and controller, so `initialize` and
/// `terminate` may come twice.
class RAudioPluginVST3Adapter final : public vst3::Component,
                                      public vst3::AudioProcessor,
                                      public vst3::EditController,
                                      public vst3::MidiMapping,
                                      public vst3::ConnectionPoint,
                                      public RAudioPluginAdapter {
public:
    /// An object with one reference; null when there is no plug-in object.
    static RAudioPluginVST3Adapter* Create(RPluginCreator create, REditorViewCreator createView = nullptr);

    vst3::Result queryInterface(const vst3::Id* id, void** out) override;
    uint32_t addRef() override { return ++references; }
    uint32_t release() override;

    vst3::Result initialize(vst3::Unknown* hostContext) override;
    vst3::Result terminate() override;

    // Component
    vst3::Result getControllerClassId(vst3::Id*) override { return vst3::kNotImplemented; }
    vst3::Result setIoMode(int32_t) override { return vst3::kNotImplemented; }
    int32_t getBusCount(int32_t media, int32_t direction) override;
    vst3::Result getBusInfo(int32_t media, int32_t direction, int32_t index, vst3::BusInfo* info) override;
    vst3::Result getRoutingInfo(vst3::RoutingInfo*, vst3::RoutingInfo*) override {
        return vst3::kNotImplemented;
    }
    vst3::Result activateBus(int32_t media, int32_t direction, int32_t index, uint8_t on) override;
    vst3::Result setActive(uint8_t on) override;
    vst3::Result setState(vst3::Stream* stream) override;
    vst3::Result getState(vst3::Stream* stream) override;

    // AudioProcessor
    vst3::Result setBusArrangements(vst3::Arrangement* inputs, int32_t inputCount, vst3::Arrangement* outputs,
                                    int32_t outputCount) override;
    vst3::Result getBusArrangement(int32_t direction, int32_t index, vst3::Arrangement* out) override;
    vst3::Result canProcessSampleSize(int32_t size) override { return size == 0 ? vst3::kOk : vst3::kFalse; }
    uint32_t getLatencySamples() override;
    vst3::Result setupProcessing(vst3::ProcessSetup* setup) override;
    vst3::Result setProcessing(uint8_t) override { return vst3::kNotImplemented; }
    vst3::Result process(vst3::ProcessData* data) override;
    uint32_t getTailSamples() override;

    // EditController
    vst3::Result setComponentState(vst3::Stream*) override { return vst3::kNotImplemented; }
    vst3::Result setControllerState(vst3::Stream* stream) override { return setState(stream); }
    vst3::Result getControllerState(vst3::Stream* stream) override { return getState(stream); }
    int32_t getParameterCount() override;
    vst3::Result getParameterInfo(int32_t index, vst3::ParameterInfo* info) override;
    vst3::Result getParamStringByValue(uint32_t id, double value, vst3::Text128 out) override;
    vst3::Result getParamValueByString(uint32_t id, char16_t* text, double* out) override;
    double normalizedParamToPlain(uint32_t, double value) override { return value; }
    double plainParamToNormalized(uint32_t, double value) override { return value; }
    double getParamNormalized(uint32_t id) override;
    vst3::Result setParamNormalized(uint32_t id, double value) override;
    vst3::Result setComponentHandler(vst3::ComponentHandler* handler) override;
    vst3::PlugView* createView(const char* name) override;

    // MidiMapping: controllers arrive as changes of hidden parameters.
    vst3::Result getMidiControllerAssignment(int32_t bus, int16_t channel, int16_t controller,
                                             uint32_t* id) override;

    // ConnectionPoint: both sides are this object, there is nothing to say.
    vst3::Result connect(vst3::ConnectionPoint*) override { return vst3::kOk; }
    vst3::Result disconnect(vst3::ConnectionPoint*) override { return vst3::kOk; }
    vst3::Result notify(vst3::Unknown*) override { return vst3::kFalse; }

    // RAudioPluginAdapter
    void SendAutomation(int index, double value) override;
    void SendOutput(int index, double value) override;
    void BeginEdit(int index) override;
    void EndEdit(int index) override;
    void SendBypassAutomation(bool bypass) override;
    void GenerateMIDIEvent(int delta, const uint8_t* message) override;
    void ReportLatency() override;
    bool ChangeEditorSize(REditorSize size) override;

private:
    class REditor;

    /// A parameter change or an event, as the plug-in will get it.
    struct Change {
        enum Kind { Parameter, Note, Bytes } kind;
        uint32_t id = 0;
        double value = 0;
        RMIDINoteEvent note;
        int delta = 0;
        uint8_t bytes[3] = {};
    };

    RAudioPluginVST3Adapter(RPluginCreator create, REditorViewCreator createView);
    ~RAudioPluginVST3Adapter() = default;

    int GetBusCount(int32_t direction) const;
    /// The index behind the last parameter is the bypass.
    uint32_t GetParameterId(int index) const;
    void PerformEdit(int index, double value);
    /// With a beginning and an end.
    void PerformWholeEdit(int index, double value);
    /// Passes on a report that has waited for the host's main thread.
    void TellLatency();

    void CollectChanges(const vst3::ProcessData& data);
    /// What the host sends is newer than what waits for it.
    void DropOutdatedMoves();
    void AddEvent(const vst3::Event& event);
    void ApplyChanges();
    void ApplyParameterChange(uint32_t id, double value);
    void UpdateTransport(const vst3::ProcessContext& context);
    void ProcessSound(const vst3::ProcessData& data);
    static void SilenceOutputs(const vst3::ProcessData& data);
    void GiveOutput(const vst3::ProcessData& data);

    std::atomic<uint32_t> references = 1;
    int initialized = 0;  // roles that the host has initialised
    vst3::Arrangement inputArrangement = vst3::kStereo, outputArrangement = vst3::kStereo;
    vst3::Arrangement wholeInput = vst3::kStereo, wholeOutput = vst3::kStereo;  // with unconnected speakers
    bool isMono = false;                                     // the plug-in works on one channel
    std::atomic<vst3::ComponentHandler*> handler = nullptr;  // the host's, without a reference of ours
    std::atomic<bool> activating = false;                    // the host asks for the latency itself then
    std::atomic<bool> isLatencyUntold = false;

    RTransportFollower transport;
    RParameterMoves moves;
    RHostCopies copies;
    RHostPace pace;
    /// By parameter. The plug-in may move one while the user holds it, and hosts know no edit within an edit.
    std::vector<int> openEdits;
    RWaitingValues waitingOutputs;  // for the editor's next tick
    std::vector<Change> changes;    // left over while the plug-in was being set up
    REventQueue<vst3::Event> outgoing;
    std::atomic<int64_t> editedId = -1;  // on its way to the host, which may send it straight back

    REditor* attachedEditor = nullptr;  // of the objects that the host holds, the one that shows the view

    RLibraryUse library;
    std::unique_ptr<RAudioPlugin> plugin;  // goes early: it may talk to its host until the end
    std::unique_ptr<REditorView> view;     // null without an editor
};
