#pragma once
#include <atomic>
#include <mutex>
#include <vector>

#include "hosts/event_queue.h"
#include "hosts/host_copies.h"
#include "hosts/host_pace.h"
#include "hosts/library_use.h"
#include "hosts/parameter_moves.h"
#include "hosts/plugin_creator.h"
#include "hosts/transport_follower.h"
#include "hosts/vst2/interface.h"
#include "platform/main_loop_timer.h"
#include "streams/memory_stream.h"

/// Presents one plug-in object to a VST 2.4 host.
class RAudioPluginVSTAdapter final : public RAudioPluginAdapter {
public:
    /// The record that the host gets; null when there is no plug-in object.
    static vst2::Effect* Create(vst2::Callback host, RPluginCreator create,
                                REditorViewCreator createView = nullptr);

    void SendAutomation(int index, double value) override;
    void BeginEdit(int index) override;
    void EndEdit(int index) override;
    void GenerateMIDIEvent(int delta, const uint8_t* message) override;
    void ReportLatency() override;
    bool ChangeEditorSize(REditorSize size) override;

private:
    RAudioPluginVSTAdapter(vst2::Callback host, RPluginCreator create);
    void Start();

    intptr_t CallHost(vst2::HostOperation operation, int index = 0, intptr_t value = 0,
                      void* pointer = nullptr, float option = 0);
    static constexpr int kTimeForBlocks = 0x3EC7;  // everything but the times of clocks
    std::optional<RHostTime> GetHostTime(int wanted);

    intptr_t Dispatch(vst2::Operation operation, int index, intptr_t value, void* pointer, float option);
    /// In editor.cpp.
    intptr_t DispatchToEditor(vst2::Operation operation, int index, intptr_t value, void* pointer);
    bool GetEditorRectangle(vst2::EditorRectangle** rectangle);
    void IdleEditor();
    void IdleEditorOnMainLoop();
    intptr_t GetPinProperties(const RArray<RString>& names, int index, vst2::PinProperties* pin) const;
    intptr_t SetSpeakerArrangement(const vst2::SpeakerArrangement* input,
                                   const vst2::SpeakerArrangement* output);
    void SetParameter(int index, double value);
    bool IsOffline();
    void PassLateValues();
    double GetParameter(int index);
    RString GetParameterName(int index);
    int CanDo(std::string_view what) const;
    intptr_t GetChunk(void** data);
    void SetChunk(const void* data, intptr_t size);
    void Resume();
    void ProcessEvents(const vst2::EventList& events);
    void PassArrivedChanges();

    void PerformProcessing(float** inputs, float** outputs, int count, bool replacing);
    void Automate(int index, double value);
    void SendQueuedMIDIEvents();

    const vst2::Callback host;
    vst2::Effect effect{};
    RMemoryStream state;         // what the host got last; it reads it after the call
    RArray<RString> shortNames;  // of the parameters, made when the host first asks
    std::once_flag namesMade;
    RTransportFollower transport;
    RParameterMoves moves;
    RHostCopies copies;
    RHostPace pace;
    std::vector<vst2::MidiEvent> arrived;  // from the host, not yet with the plug-in
    RWaitingValues late;                   // the same for parameters
    REventQueue<vst2::MidiEvent> outgoing;
    std::vector<intptr_t> eventList;       // in the host's form
    std::atomic<int> automatedIndex = -1;  // on its way to the host, which may send it straight back

    // The host reads it after the call, and some make a window of it even when there is no editor.
    vst2::EditorRectangle editorRectangle{0, 0, 1, 1};
    /// Until the host closes the effect. It may do that inside a call from the editor, which shares the
    /// object.
    std::shared_ptr<RAudioPluginVSTAdapter> self;

    RLibraryUse library;
    std::unique_ptr<RAudioPlugin> plugin;  // goes early: it may talk to its host until the end
    std::unique_ptr<REditorView> view;     // null without an editor
    platform::MainLoopTimer ownIdle;       // while the host calls none
};
