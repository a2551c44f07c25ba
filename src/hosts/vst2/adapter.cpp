/*
 * Turns a VST 2 host's calls into calls on one plug-in object, and the plug-in's own moves, notes
 * and latency into calls on the host. Create fills the effect record, whose function pointers lead
 * back here: questions go through Dispatch, sound through PerformProcessing, parameters through
 * SetParameter and GetParameter. What comes at a bad moment is parked: host values in late, MIDI
 * in arrived, the plug-in's moves in moves and its notes in outgoing. PassArrivedChanges brings
 * the first two to the plug-in before a block when it can; PerformProcessing sends on the other
 * two after it.
 */
#include "hosts/vst2/adapter.h"

#include <algorithm>
#include <cmath>
#include <cstring>

#include "hosts/host_state.h"
#include "plugin/parameters/short_names.h"

using vst2::HostOperation;
using vst2::Operation;

namespace {

constexpr int kStride = RAudioPlugin::kBusStride;
/// The interface allows 8 characters; hosts give the room that parameter names have always needed.
constexpr int kParameterTextLength = 24;

RAudioPluginVSTAdapter& Adapter(vst2::Effect* effect) {
    return *static_cast<RAudioPluginVSTAdapter*>(effect->object);
}

/// Hosts promise little room for texts, or none at all; `size` counts the final zero. They read UTF-8, so
/// what is too long ends in front of a character's first byte.
void WriteText(const RString& text, void* target, size_t size) {
    if (!target) return;
    std::string bytes = text.ToUTF8();
    // The size must be at least 1. With size 4, "abé" is the bytes 61 62 C3 A9: end starts at 3,
    // on a continuation byte, and steps back to 2, so the host gets "ab".
    size_t end = std::min(bytes.size(), size - 1);
    while (end < bytes.size() && (bytes[end] & 0xC0) == 0x80) end--;
    bytes.resize(end);
    std::memcpy(target, bytes.c_str(), bytes.size() + 1);
}
void WriteParameterText(const RString& text, void* target) {
    WriteText(text, target, kParameterTextLength + 1);
}

}  // namespace

vst2::Effect* RAudioPluginVSTAdapter::Create(vst2::Callback host, RPluginCreator create,
                                             REditorViewCreator createView) {
    return Guarded<vst2::Effect*>("CreateVstEffect", nullptr, [&]() -> vst2::Effect* {
        const std::shared_ptr<RAudioPluginVSTAdapter> adapter(new RAudioPluginVSTAdapter(host, create));
        if (!adapter->plugin) {
            RReportException("Error creating Vst plugin object.");
            return nullptr;
        }
        // The view has to exist before Start, which derives the editor flag from it.
        if (createView) adapter->view = createView(*adapter->plugin);
        adapter->Start();
        // From here the adapter owns itself until Close. If Start throws, the local pointer is
        // still the only owner, and the adapter goes with it.
        adapter->self = adapter;
        return &adapter->effect;
    });
}

RAudioPluginVSTAdapter::RAudioPluginVSTAdapter(vst2::Callback host, RPluginCreator create)
    : host(host), plugin(create()) {}

void RAudioPluginVSTAdapter::Start() {
    plugin->hostInterface = "VST";
    plugin->adapter = this;
    // This notes the calling thread as the host's own, so Create has to run on the thread from
    // which the host may be called later.
    moves.Prepare(plugin->GetParameterCount());
    copies.Prepare(*plugin);
    late.Prepare(plugin->GetParameterCount());
    // Two numbers stand in front of the event pointers, see SendQueuedMIDIEvents. Up to kUsual
    // events then need no new memory while sound is played.
    eventList.reserve(2 + outgoing.kUsual);
    arrived.reserve(outgoing.kUsual);

    RArray<RString>&inputs = plugin->inputChannelNames, &outputs = plugin->outputChannelNames;
    const intptr_t version = std::max<intptr_t>(CallHost(HostOperation::Version), 1);
    if (version < 2300 && !inputs.IsEmpty()) {
        // Hosts of that time know nothing but stereo.
        inputs.Resize(std::min(inputs.Count(), inputs.Count() / plugin->channelsPerBus * 2));
        outputs.Resize(std::min(outputs.Count(), 2));
        plugin->channelsPerBus = 2;
    }
    const bool isInstrument = plugin->receivesMIDI && inputs.IsEmpty();

    effect.magic = vst2::kMagic;
    effect.object = this;
    effect.programCount = 1;  // some hosts refuse a plug-in without one
    effect.parameterCount = plugin->GetParameterCount();
    // The oldest hosts hear of two inputs even if the plug-in has none. PerformProcessing goes by
    // the plug-in's own names and never reads the extra ones.
    effect.inputCount = version < 100 ? std::max(inputs.Count(), 2) : inputs.Count();
    effect.outputCount = outputs.Count();
    effect.flags = vst2::kCanReplace | vst2::kStateIsChunk | (isInstrument ? vst2::kIsInstrument : 0) |
                   (view ? vst2::kHasEditor : 0);
    effect.obsoleteRatio = 1;
    effect.uniqueId = kProduct.vst2Id;
    effect.version = 1;
    effect.dispatcher = [](vst2::Effect* e, int32_t operation, int32_t index, intptr_t value, void* pointer,
                           float option) {
        return Guarded<intptr_t>("RAudioPluginVSTAdapter::dispatcher", 0, [&] {
            return Adapter(e).Dispatch(static_cast<Operation>(operation), index, value, pointer, option);
        });
    };
    effect.setParameter = [](vst2::Effect* e, int32_t index, float value) {
        RAudioPluginVSTAdapter& adapter = Adapter(e);
        // Within Automate the host may send the same parameter straight back. That echo is dropped
        // here; other parameters still pass.
        if (adapter.automatedIndex == index) return;
        Guarded("RAudioPluginVSTAdapter::setParameter", [&] { adapter.SetParameter(index, value); });
    };
    effect.getParameter = [](vst2::Effect* e, int32_t index) {
        return Guarded("RAudioPluginVSTAdapter::getParameter", 0.0f,
                       [&] { return static_cast<float>(Adapter(e).GetParameter(index)); });
    };
    effect.processReplacing = [](vst2::Effect* e, float** inputs, float** outputs, int32_t count) {
        Adapter(e).PerformProcessing(inputs, outputs, count, true);
    };
    effect.process = [](vst2::Effect* e, float** inputs, float** outputs, int32_t count) {
        Adapter(e).PerformProcessing(inputs, outputs, count, false);
    };

    effect.latency = plugin->GetLatency();
    // Leaves the plug-in ready to play even if the host never sends MainsChanged.
    Resume();
}

// --- Talking to the host ---

intptr_t RAudioPluginVSTAdapter::CallHost(HostOperation operation, int index, intptr_t value, void* pointer,
                                          float option) {
    return host(&effect, static_cast<int32_t>(operation), index, value, pointer, option);
}

std::optional<RHostTime> RAudioPluginVSTAdapter::GetHostTime(int wanted) {
    if (!plugin->hostTimeWanted) return std::nullopt;
    // The mask names the fields that the caller needs. The flags in the answer decide what is
    // really there: a field without its flag stays empty, and a denominator of 0 makes
    // UpdatePosition keep the old signature.
    const auto* info = reinterpret_cast<const vst2::TimeInfo*>(CallHost(HostOperation::GetTime, 0, wanted));
    if (!info) return std::nullopt;
    RHostTime time;
    if (info->flags & vst2::kQuarterNotesValid) time.quarterNotes = info->quarterNotes;
    if (info->flags & vst2::kTempoValid) time.tempo = info->tempo;
    if (info->flags & vst2::kBarStartValid) time.barStart = info->barStart;
    if (info->flags & vst2::kTimeSignatureValid) {
        time.numerator = info->beatsPerBar;
        time.denominator = info->beatUnit;
    }
    time.cycleStart = info->cycleStart;
    time.cycleEnd = info->cycleEnd;
    time.playing = info->flags & vst2::kTransportPlaying;
    return time;
}

void RAudioPluginVSTAdapter::SendAutomation(int index, double value) {
    if (index < 0 || index >= plugin->GetParameterCount()) return;
    // Keep stores the move if this thread may not call the host now; it then leaves with the end
    // of a block or a tick of the editor. Otherwise it discards an older waiting value, and the
    // host is told at once.
    if (!moves.Keep(index, value)) Automate(index, value);
}

void RAudioPluginVSTAdapter::Automate(int index, double value) {
    copies.Tell(index, value);
    // Set before the call, as the echo comes from within it, and cleared right after, so that the
    // host's later changes to this parameter are heard again.
    automatedIndex = index;
    CallHost(HostOperation::Automate, index, 0, nullptr, static_cast<float>(value));
    automatedIndex = -1;
}

void RAudioPluginVSTAdapter::GenerateMIDIEvent(int delta, const uint8_t* message) {
    vst2::MidiEvent event{};
    event.type = vst2::kMidiType;
    event.recordSize = sizeof event;
    event.frame = delta;
    // Four bytes are read whatever the length of the message, so the caller must provide that
    // many. The event leaves only after the block, with SendQueuedMIDIEvents.
    std::copy_n(message, 4, event.bytes);
    outgoing.Add(event);
}

void RAudioPluginVSTAdapter::ReportLatency() {
    // The record is updated first, so that a host which reads it during the call finds the new
    // latency.
    effect.latency = plugin->GetLatency();
    CallHost(HostOperation::IoChanged);
}

// --- Parameters ---

void RAudioPluginVSTAdapter::SetParameter(int index, double value) {
    // NaN has to be refused here, because clamp would hand it on unchanged.
    if (index < 0 || index >= plugin->GetParameterCount() || std::isnan(value)) return;
    value = std::clamp(value, 0.0, 1.0);
    moves.Drop(index);
    if (copies.IsExpectingRepetitions()) copies.isOffline = IsOffline();
    // Automation comes on the audio thread, which must not wait while somebody loads a state. And what
    // follows a program change is meant for the new program.
    const RTryLocker processing(plugin->processingLock);
    // One of the host's own threads goes ahead even without the lock; another thread that misses
    // it leaves the value to PassLateValues.
    const bool isOnTime = (processing || moves.IsHostThread()) && !plugin->IsChangingProgram();
    if (isOnTime && copies.Take(index, value)) plugin->SetParameter(index, value, false);
    // A value that is on time must also replace an older one still waiting, or that one would win
    // later. If 0.2 waits and 0.7 arrives, Get returns 0.2 and 0.7 is kept instead; if nothing
    // waits, Get returns 0.7 itself and nothing is kept.
    if (!isOnTime || late.Get(index, value) != value) late.Keep(index, value);
}

bool RAudioPluginVSTAdapter::IsOffline() {
    return CallHost(HostOperation::GetProcessLevel) == vst2::kOffline;
}

void RAudioPluginVSTAdapter::PassLateValues() {
    // Waits for the lock, unlike SetParameter. PassArrivedChanges calls this with the lock already
    // held, so it must let the same thread in twice.
    const RLocker processing(plugin->processingLock);
    for (const auto& [index, value] : late.Take()) {
        moves.Drop(index);
        if (copies.Take(index, value)) plugin->SetParameter(index, value, false);
    }
}

double RAudioPluginVSTAdapter::GetParameter(int index) {
    const double value = plugin->GetParameter(index);
    // A host that sets a value and reads it back gets its own value, even while that still waits.
    // An index out of range must not reach the waiting values.
    return index < 0 || index >= plugin->GetParameterCount() ? value : late.Get(index, value);
}

RString RAudioPluginVSTAdapter::GetParameterName(int index) {
    // The names are made together, once, even if several threads ask at the same time.
    std::call_once(namesMade, [&] { shortNames = MakeShortParameterNames(*plugin, kParameterTextLength); });
    return index >= 0 && index < shortNames.Count() ? shortNames[index] : RString();
}

// --- The host's questions ---

intptr_t RAudioPluginVSTAdapter::Dispatch(Operation operation, int index, intptr_t value, void* pointer,
                                          float option) {
    switch (operation) {
        case Operation::Close:
            // The timer's callback works with the view, so it has to stop before the view goes.
            ownIdle.Stop();  // there are hosts that close the effect with its editor open
            view.reset();
            // The pointer moves into a temporary first, so that self is already empty when the
            // destructor runs. Unless an editor call still holds a share, the adapter is gone
            // after this statement, and no member may be touched any more.
            std::exchange(self, nullptr);
            return 0;
        case Operation::EditGetRectangle:
        case Operation::EditOpen:
        case Operation::EditClose:
        case Operation::EditIdle:
        case Operation::EditKeyDown:
        case Operation::EditKeyUp:
            return view ? DispatchToEditor(operation, index, value, pointer) : 0;
        case Operation::GetProgramName:
            WriteText("", pointer, 1);
            return 0;
        case Operation::GetParameterLabel:
            WriteParameterText(plugin->GetParameterUnitsName(index), pointer);
            return 0;
        case Operation::GetParameterDisplay:
            WriteParameterText(plugin->GetParameterValueName(index), pointer);
            return 0;
        case Operation::GetParameterName:
            WriteParameterText(GetParameterName(index), pointer);
            return 0;
        case Operation::SetSampleRate:
            Guarded("RAudioPluginVSTAdapter::setSampleRate", [&] {
                // A rate of 100 or less is ignored and the former one stays in force. A new rate
                // takes effect together with a fresh start of the processing.
                if (option <= 100) return;
                plugin->SetHostSampleRate(option);
                plugin->InitProcessing();
            });
            return 0;
        case Operation::MainsChanged:
            // Only switching on has an effect; switching off, with value 0, leaves the plug-in as
            // it is.
            if (value) Resume();
            return 0;
        case Operation::Identify:
            return vst2::kIdentity;
        case Operation::GetChunk:
            return GetChunk(static_cast<void**>(pointer));
        case Operation::SetChunk:
            SetChunk(pointer, value);
            return 1;
        case Operation::ProcessEvents:
            Guarded("RAudioPluginVSTAdapter::processEvents", [&] {
                if (pointer) ProcessEvents(*static_cast<const vst2::EventList*>(pointer));
            });
            return 1;
        case Operation::CanBeAutomated:
            return 1;
        case Operation::GetInputProperties:
            return GetPinProperties(plugin->inputChannelNames, index,
                                    static_cast<vst2::PinProperties*>(pointer));
        case Operation::GetOutputProperties:
            return GetPinProperties(plugin->outputChannelNames, index,
                                    static_cast<vst2::PinProperties*>(pointer));
        case Operation::GetCategory:
            return vst2::kCategoryEffect;
        case Operation::SetSpeakerArrangement:
            return SetSpeakerArrangement(reinterpret_cast<const vst2::SpeakerArrangement*>(value),
                                         static_cast<const vst2::SpeakerArrangement*>(pointer));
        case Operation::GetSpeakerArrangement:
            // The answer 0 means that there is no arrangement; the host's pointers are cleared so
            // that it finds no stray address in them.
            if (value) *reinterpret_cast<void**>(value) = nullptr;
            if (pointer) *static_cast<void**>(pointer) = nullptr;
            return 0;
        case Operation::GetEffectName:
            WriteText(plugin->name, pointer, 32);
            return 1;
        case Operation::GetProductString:
            WriteText(plugin->name, pointer, 64);
            return 1;
        case Operation::GetVendorString:
            WriteText(plugin->makerName, pointer, 64);
            return 1;
        case Operation::CanDo:
            return pointer ? CanDo(static_cast<const char*>(pointer)) : 0;
        case Operation::GetInterfaceVersion:
            return vst2::kInterfaceVersion;
        default:
            return 0;
    }
}

intptr_t RAudioPluginVSTAdapter::GetPinProperties(const RArray<RString>& names, int index,
                                                  vst2::PinProperties* pin) const {
    if (index < 0 || index >= names.Count() || !pin) return 0;
    constexpr int kActive = 1, kStereo = 2, kUseArrangement = 4;
    // Some hosts pass a shorter record: nothing behind the arrangement may be touched.
    WriteText(names[index], pin->label, sizeof pin->label);
    // The bus width alone decides, so all pins get the same flags and differ only in their labels.
    switch (plugin->channelsPerBus) {
        case 1:
            pin->flags = kActive;
            pin->arrangement = 0;
            break;
        case 2:
            pin->flags = kActive | kStereo;
            pin->arrangement = 1;
            break;
        default:
            pin->flags = kActive | kUseArrangement;
            pin->arrangement = 25;
            break;
    }
    return 1;
}

intptr_t RAudioPluginVSTAdapter::SetSpeakerArrangement(const vst2::SpeakerArrangement* input,
                                                       const vst2::SpeakerArrangement* output) {
    // More channels than the plug-in has are refused before anything changes. Fewer are accepted.
    if (input && input->channelCount > plugin->inputChannelNames.Count()) return 0;
    if (output && output->channelCount > plugin->outputChannelNames.Count()) return 0;
    const int most = plugin->channelsPerBus;
    const bool hasInputs = plugin->inputChannelNames.Count() >= most;
    // The plug-in hears 0 if it has no full input bus, and -1 if the host named no input
    // arrangement. With buses of 2, an input of 1 and an output of 2 channels pass as 1 and 2; a
    // missing output counts as 1.
    const int inputs = !hasInputs ? 0 : input ? std::clamp(input->channelCount, 0, most) : -1;
    const int outputs = output ? std::clamp(output->channelCount, 1, most) : 1;
    plugin->SetChannelConfiguration(inputs, outputs);
    return 1;
}

// Answers 1 for yes, -1 for no and 0 for a text that is not known here.
int RAudioPluginVSTAdapter::CanDo(std::string_view what) const {
    const auto isAnyOf = [&](auto... texts) { return ((what == texts) || ...); };
    if (isAnyOf("receiveVstEvents", "receiveVstEvent", "receiveVstMidiEvents", "receiveVstMidiEvent"))
        return plugin->receivesMIDI ? 1 : -1;
    if (isAnyOf("sendVstEvents", "sendVstEvent", "sendVstMidiEvents", "sendVstMidiEvent"))
        return plugin->sendsMIDI ? 1 : -1;
    if (isAnyOf("plugAsChannelInsert", "canMono", "plugAsSend", "receiveVstTimeInfo")) return 1;
    return what == "bypass" ? -1 : 0;
}

intptr_t RAudioPluginVSTAdapter::GetChunk(void** data) {
    if (!data) return 0;
    // Waiting values are meant for the new program, so its change has to finish before they are
    // passed on and saved.
    if (plugin->IsChangingProgram()) plugin->FinishRequests();
    PassLateValues();  // no block may come any more
    RMemoryStream saved;
    SaveHostState(*plugin, copies, saved);
    // The local stream ends with this call, while the host reads afterwards. The member keeps the
    // bytes until the next GetChunk replaces them.
    state.AttachShared(saved.GetBuffer());
    *data = const_cast<uint8_t*>(state.GetData());
    return state.GetSize();
}

void RAudioPluginVSTAdapter::SetChunk(const void* data, intptr_t size) {
    Guarded("RAudioPluginVSTAdapter::setChunk", [&] {
        // The stream counts in int, so a larger size would be cut by the cast.
        if (!data || size <= 0 || size > INT32_MAX) return;
        // Values still waiting would otherwise reach the plug-in with the next block and overwrite
        // what was loaded.
        PassLateValues();  // the state is newer
        RMemoryStream loaded(data, static_cast<int>(size));
        LoadHostState(*plugin, copies, loaded, moves);
    });
}

void RAudioPluginVSTAdapter::Resume() {
    Guarded("RAudioPluginVSTAdapter::resume", [&] {
        if (plugin->receivesMIDI) CallHost(HostOperation::WantMidi, 0, 1);
        pace.Restart();
        plugin->InitProcessing();
    });
}

// --- Sound and notes ---

void RAudioPluginVSTAdapter::ProcessEvents(const vst2::EventList& events) {
    if (events.count < 1) return;
    constexpr int kWanted =
        vst2::kQuarterNotesValid | vst2::kTempoValid | vst2::kBarStartValid | vst2::kTimeSignatureValid;
    // Only the position is updated: the search for jumps belongs to Update, once for a block, and
    // a second look would disturb its last position.
    if (const auto time = GetHostTime(kWanted)) RTransportFollower::UpdatePosition(plugin->transport, *time);
    // Copies go behind those that still wait, which keeps the order of arrival. The copy is needed
    // because an event may have to outlast this call.
    for (int i = 0; i < events.count; i++)
        if (const vst2::Event* event = events.events[i]; event && event->type == vst2::kMidiType)
            arrived.push_back(*static_cast<const vst2::MidiEvent*>(event));
    PassArrivedChanges();
}

void RAudioPluginVSTAdapter::PassArrivedChanges() {
    auto next = arrived.begin();
    // Only tries the lock, since the audio thread must not wait for a setup. The order is the
    // plug-in's lock first, then the processing lock.
    if (const RTryLocker setup(plugin->pluginLock); setup) {
        const RParameterMoves::Block block(moves);
        const RLocker processing(plugin->processingLock);
        if (!plugin->IsChangingProgram()) PassLateValues();
        // The check is repeated for each event, as one of them may begin a program change. If the
        // third of five does, next stops at the fourth, and the last two wait for the new program.
        for (; next != arrived.end() && !plugin->IsChangingProgram(); ++next)
            plugin->ProcessMIDIEvent(next->frame, next->bytes);
    }
    // While somebody sets the plug-in up, events wait. A later block brings them, at its start.
    arrived.erase(arrived.begin(), next);
    // Their frames counted from a moment that has passed, so they now sound as early as possible.
    for (vst2::MidiEvent& event : arrived) event.frame = 0;
}

void RAudioPluginVSTAdapter::PerformProcessing(float** inputs, float** outputs, int count, bool replacing) {
    // Nothing happens without sound to make: events and values that wait stay for a later block.
    if (count <= 0 || !outputs) return;
    Guarded("RAudioPluginVSTAdapter::PerformProcessing", [&] {
        if (const auto time = GetHostTime(kTimeForBlocks)) transport.Update(plugin->transport, *time);
        PassArrivedChanges();
        // Requests may have held back events and values in the first pass, so a second one follows
        // before the sound is made.
        if (pace.WaitForRequests(*plugin, count, IsOffline())) PassArrivedChanges();

        // The host's channels stand one behind the other, the plug-in's buses start at fixed places.
        const float* in[RAudioPlugin::kMaxChannels] = {};
        float* out[RAudioPlugin::kMaxChannels] = {};
        const int perBus = plugin->channelsPerBus;
        // With buses of 2, channel 3 is the second channel of the second bus and lands at kStride
        // + 1. Places without a channel stay null.
        const auto place = [&](int channel) { return channel / perBus * kStride + channel % perBus; };
        if (inputs)
            for (int i = 0; i < plugin->inputChannelNames.Count(); i++) in[place(i)] = inputs[i];
        for (int i = 0; i < plugin->outputChannelNames.Count(); i++) out[place(i)] = outputs[i];
        {
            // Marks this thread as the player, so that moves made during the block are kept. The
            // scope must end before the host is called below.
            const RParameterMoves::Block block(moves);
            plugin->ProcessBlock(in, out, count, replacing);
        }
        copies.CountSound(count);
        for (const auto& [index, value] : moves.Take())
            if (late.Get(index, value) == value) Automate(index, value);  // or the host's own is newer
        SendQueuedMIDIEvents();
    });
}

void RAudioPluginVSTAdapter::SendQueuedMIDIEvents() {
    std::vector<vst2::MidiEvent>& events = outgoing.Take();
    if (events.empty()) return;
    // The list is the count, a zero and then one address for each event: two events make four
    // entries. The addresses point into the queue's own vector, which must stay unchanged until
    // the host has returned.
    eventList.assign({static_cast<intptr_t>(events.size()), 0});
    for (vst2::MidiEvent& event : events) eventList.push_back(reinterpret_cast<intptr_t>(&event));
    CallHost(HostOperation::ProcessEvents, 0, 0, eventList.data());
}
