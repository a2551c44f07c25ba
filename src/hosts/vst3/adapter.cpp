/*
 * Turns the calls of a VST3 host into calls on one plug-in object: lifetime, buses, state and
 * sound. A block first gathers the host's parameter changes and events in `changes`, then applies
 * them and renders under the plug-in's lock, and at the end hands back MIDI and the plug-in's own
 * parameter moves. When the lock is taken, the block is silent and `changes` carries over to the
 * next one. The agreed arrangements decide how many channels the plug-in prepares and whether it
 * works in mono, which the sound code reads later.
 */
#include "hosts/vst3/adapter.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <cstring>

#include "core/string_format.h"
#include "hosts/host_state.h"
#include "hosts/vst3/parameter_ids.h"

using namespace vst3;

namespace {

/// The host's stream, read from where it stands; the host keeps more in it than the plug-in's state.
class HostStream : public RStream {
public:
    explicit HostStream(vst3::Stream& stream) : stream(stream) {}
    /// The last bytes may come with any result; only their number counts.
    int Read(void* data, int count) override {
        // Starts at zero, so a host that leaves the count alone is taken to have delivered
        // nothing. The clamp below keeps a negative or too large count from reaching the caller.
        int32_t done = 0;
        stream.read(data, count, &done);
        return std::clamp(done, 0, count);
    }

private:
    vst3::Stream& stream;
};

// An arrangement has one bit for each speaker, so 0b101 counts as 2, wherever the bits stand.
int CountSpeakers(Arrangement arrangement) {
    return std::popcount(arrangement);
}

/// The most channels that the host wants in one of its buses.
int CountChannels(const Arrangement* arrangements, int count) {
    int most = 0;
    for (int i = 0; i < count; i++) most = std::max(most, CountSpeakers(arrangements[i]));
    return most;
}

/// How many channels of its buses the host uses. It may take unconnected speakers out of a main bus that was
/// agreed before: those that are left keep their places, and of an empty one nothing is known.
int CountUsedChannels(const Arrangement* arrangements, int count, Arrangement& whole) {
    const Arrangement main = count > 0 ? arrangements[0] : 0;
    // A speaker outside the remembered arrangement means that the host has agreed on a new one,
    // not reduced the old. `whole` belongs to the caller and lasts from one negotiation to the
    // next.
    if (main & ~whole) whole = main;
    // The mask reaches up to the highest speaker left. With whole 0b11 and main 0b10 it is 0b11
    // and gives 2 channels, since the right one keeps its place; with main 0b01 it gives 1. An
    // empty main is handled apart, as shifting by the full width is undefined.
    const Arrangement upToLast = main ? ~Arrangement(0) >> std::countl_zero(main) : whole;
    return std::max(CountChannels(arrangements, count), CountSpeakers(whole & upToLast));
}

/// Whether the host has agreed on a single channel for each of the buses.
bool AreMono(const Arrangement* arrangements, int count, int buses) {
    // Additional buses must be mono too. With no buses on either side this is true, so a plug-in
    // without inputs doesn't prevent mono operation.
    return count >= buses && std::count(arrangements, arrangements + count, kMono) == count;
}

}  // namespace

RAudioPluginVST3Adapter* RAudioPluginVST3Adapter::Create(RPluginCreator create,
                                                         REditorViewCreator createView) {
    auto* adapter = new RAudioPluginVST3Adapter(create, createView);
    if (adapter->plugin) return adapter;
    // The object starts with one reference, so this deletes it.
    adapter->release();
    return nullptr;
}

RAudioPluginVST3Adapter::RAudioPluginVST3Adapter(RPluginCreator create, REditorViewCreator createView)
    : plugin(create()) {
    // Leaves the rest unprepared; Create looks at `plugin` and gives such an object up.
    if (!plugin) return;
    // Blocks push into this list, and up to this size they do so without allocating memory.
    changes.reserve(1024 + plugin->GetParameterCount());  // some hosts send every parameter at once
    moves.Prepare(plugin->GetParameterCount() + 1);
    copies.Prepare(*plugin);
    // One place more than there are parameters: the last belongs to the bypass, as in `moves`.
    openEdits.resize(plugin->GetParameterCount() + 1);
    waitingOutputs.Prepare(plugin->GetParameterCount());
    if (createView) view = createView(*plugin);
}

Result RAudioPluginVST3Adapter::queryInterface(const Id* id, void** out) {
    // Every interface answers for the object with the same pointer.
    void* found = *id == Unknown::kId || *id == PluginBase::kId || *id == Component::kId
                      ? static_cast<Component*>(this)
                  : *id == AudioProcessor::kId  ? static_cast<AudioProcessor*>(this)
                  : *id == EditController::kId  ? static_cast<EditController*>(this)
                  : *id == MidiMapping::kId     ? static_cast<MidiMapping*>(this)
                  : *id == ConnectionPoint::kId ? static_cast<ConnectionPoint*>(this)
                                                : static_cast<void*>(nullptr);
    *out = found;
    // `*out` is already null here, so the caller never keeps a stale pointer.
    if (!found) return kNoInterface;
    // This reference belongs to the caller, who gives it back with release.
    addRef();
    return kOk;
}

uint32_t RAudioPluginVST3Adapter::release() {
    // The result of the single atomic decrement is kept: a second read could show another thread's
    // change, and after the delete there is no member left to read.
    const uint32_t left = --references;
    if (left == 0) delete this;
    return left;
}

Result RAudioPluginVST3Adapter::initialize(Unknown*) {
    return Guarded("RAudioPluginVST3Adapter::initialize", kFalse, [&] {
        // Only the first role sets the plug-in up; the second just counts. Stereo and 44100 Hz
        // stand until the host negotiates its own, and both must be set before InitProcessing.
        if (initialized == 0) {
            plugin->hostInterface = "VST3";
            plugin->adapter = this;
            inputArrangement = outputArrangement = wholeInput = wholeOutput = kStereo;
            plugin->SetChannelConfiguration(2, 2);
            plugin->SetHostSampleRate(44100);
            plugin->InitProcessing();
        }
        initialized++;
        return kOk;
    });
}

Result RAudioPluginVST3Adapter::terminate() {
    // After two calls of initialize the handler survives the first terminate and goes with the
    // second. The lower limit keeps a surplus call from spoiling the count for a later initialize.
    initialized = std::max(initialized - 1, 0);
    if (initialized == 0) handler = nullptr;
    return kOk;
}

// --- Buses ---

int RAudioPluginVST3Adapter::GetBusCount(int32_t direction) const {
    const RArray<RString>& names =
        direction == kInput ? plugin->inputChannelNames : plugin->outputChannelNames;
    // Only full buses count: 5 names at 2 channels per bus make 2 buses.
    const int count = names.Count() / plugin->channelsPerBus;
    // Inputs are offered as a main bus and at most one side chain; 6 names at 2 per bus would make
    // 3 buses, and the host is told of none.
    return direction == kInput && count > 2 ? 0 : count;
}

int32_t RAudioPluginVST3Adapter::getBusCount(int32_t media, int32_t direction) {
    if (media == kAudio) return GetBusCount(direction);
    // The MIDI flag serves as the number of event buses.
    return direction == kInput ? plugin->receivesMIDI : plugin->sendsMIDI;
}

Result RAudioPluginVST3Adapter::getBusInfo(int32_t media, int32_t direction, int32_t index, BusInfo* info) {
    // The count depends on medium and direction, so this also refuses an event bus that the
    // plug-in doesn't have.
    if (index < 0 || index >= getBusCount(media, direction)) return kInvalidArgument;
    return Guarded("RAudioPluginVST3Adapter::getBusInfo", kFalse, [&] {
        const bool sideChain = media == kAudio && direction == kInput && index == 1;
        RString name;
        if (media == kEvent)
            name = direction == kInput ? "Midi In" : "Midi Out";
        else if (direction == kInput)
            name = sideChain ? "Sidechain" : "Stereo In";
        else if (GetBusCount(kOutput) == 1)
            name = "Stereo Out";
        else
            name = RStringFormat("Stereo Out {0}") << index + 1;

        *info = {media, direction, 16, {}, sideChain ? kAuxiliary : kMain, sideChain ? 0 : kDefaultActive};
        // Event buses keep the 16 channels from above. Audio buses of one direction share one
        // arrangement, so a side chain is as wide as the main input.
        if (media == kAudio)
            info->channelCount = CountSpeakers(direction == kInput ? inputArrangement : outputArrangement);
        const std::u16string text = name.ToWide();
        // The additional unit is the terminating zero.
        std::copy_n(text.c_str(), text.size() + 1, info->name);
        return kOk;
    });
}

Result RAudioPluginVST3Adapter::activateBus(int32_t media, int32_t direction, int32_t index, uint8_t) {
    // The choice isn't stored: a block uses whatever buffers the host supplies, whether or not the
    // bus was activated.
    return index >= 0 && index < getBusCount(media, direction) ? kOk : kInvalidArgument;
}

Result RAudioPluginVST3Adapter::getBusArrangement(int32_t direction, int32_t index, Arrangement* out) {
    if (index < 0 || index >= GetBusCount(direction)) return kInvalidArgument;
    *out = direction == kInput ? inputArrangement : outputArrangement;
    return kOk;
}

Result RAudioPluginVST3Adapter::setBusArrangements(Arrangement* inputs, int32_t inputCount,
                                                   Arrangement* outputs, int32_t outputCount) {
    return Guarded("RAudioPluginVST3Adapter::setBusArrangements", kFalse, [&] {
        const int most = plugin->channelsPerBus;
        // The widest bus decides, so a side chain that is too wide also makes the request fail.
        const int wantedInputs = CountChannels(inputs, inputCount);
        const int wantedOutputs = CountChannels(outputs, outputCount);
        const auto choose = [&](const Arrangement* first, int count, int wanted, Arrangement current) {
            // Too wide a request still changes the arrangement, to the widest that fits. If the
            // host asks for 6 speakers where a bus holds 2, stereo is stored and kFalse returned,
            // and getBusArrangement then tells the host what it got.
            if (wanted > most) return most == 2 ? kStereo : kEightChannels;
            // Without buses in this direction the earlier arrangement stays.
            return count > 0 ? *first : current;
        };
        inputArrangement = choose(inputs, inputCount, wantedInputs, inputArrangement);
        outputArrangement = choose(outputs, outputCount, wantedOutputs, outputArrangement);
        // Hosts take unconnected speakers out of a bus and then bring all its channels. A block must find
        // everything prepared for them, and of a pair any may carry sound. Only in a mono bus it is the first
        // one for certain.
        const bool monoInputs = AreMono(inputs, inputCount, GetBusCount(kInput));
        // Mono needs both directions. Mono into stereo leaves this false, and the plug-in gets one
        // input channel but full outputs.
        isMono = monoInputs && AreMono(outputs, outputCount, GetBusCount(kOutput));
        const int used = std::max(CountUsedChannels(inputs, inputCount, wholeInput),
                                  CountUsedChannels(outputs, outputCount, wholeOutput));
        // The last argument lies between 2 and the bus width unless all is mono: 1 used channel
        // gives 2, and 6 used channels of 8 give 6. A lone channel may be either one of a pair, so
        // both are prepared.
        plugin->SetChannelConfiguration(monoInputs ? 1 : most, isMono ? 1 : most,
                                        isMono ? 1 : std::min(std::max(used, 2), most));
        return wantedInputs <= most && wantedOutputs <= most ? kOk : kFalse;
    });
}

// --- Set-up and state ---

Result RAudioPluginVST3Adapter::setupProcessing(ProcessSetup* setup) {
    Guarded("RAudioPluginVST3Adapter::setupProcessing", [&] {
        // Stored before the rate is checked, so the mode counts even when the rate is refused.
        copies.isOffline = setup->mode == kOffline;
        // A rate this low is ignored and the previous one stays in force.
        if (setup->sampleRate <= 100) return;
        // Rounds to whole hertz: 47999.6 becomes 48000.
        plugin->SetHostSampleRate(std::floor(setup->sampleRate + 0.5));
        plugin->InitProcessing();
    });
    // The answer depends on the sample size alone, and only size 0 is accepted.
    return canProcessSampleSize(setup->sampleSize);
}

Result RAudioPluginVST3Adapter::setActive(uint8_t on) {
    // While this is set, ReportLatency returns at once, so a change made by InitProcessing doesn't
    // call the host back in the middle of its own activation.
    activating = true;
    Guarded("RAudioPluginVST3Adapter::setActive", [&] {
        if (!on) return;
        // An older report is obsolete too, as the host reads the latency around activation anyway.
        isLatencyUntold = false;
        pace.Restart();
        plugin->InitProcessing();
    });
    activating = false;
    return kOk;
}

uint32_t RAudioPluginVST3Adapter::getLatencySamples() {
    return plugin->GetLatency();
}

uint32_t RAudioPluginVST3Adapter::getTailSamples() {
    const int tail = plugin->GetTail();
    // A negative tail stands for one without end.
    return tail < 0 ? kInfiniteTail : tail;
}

Result RAudioPluginVST3Adapter::getState(vst3::Stream* stream) {
    return Guarded("RAudioPluginVST3Adapter::getState", kFalse, [&] {
        RMemoryStream state;
        SaveHostState(*plugin, copies, state);
        const auto size = static_cast<int32_t>(state.GetSize());
        // Preset to the full size, so a host that leaves it untouched counts as having written
        // everything. A host that reports fewer bytes turns kOk into kFalse below; its own error
        // codes pass through unchanged.
        int32_t done = size;  // not every host tells
        const Result result = stream->write(const_cast<uint8_t*>(state.GetData()), size, &done);
        return result == kOk && done != size ? kFalse : result;
    });
}

Result RAudioPluginVST3Adapter::setState(vst3::Stream* stream) {
    return Guarded("RAudioPluginVST3Adapter::setState", kFalse, [&] {
        // Also reached through setControllerState, so one project may load its state twice, from
        // two streams.
        HostStream state(*stream);
        LoadHostState(*plugin, copies, state, moves);
        TellLatency();  // this is the main thread, whichever one made the instance
        return kOk;
    });
}

// --- Sound and notes ---

Result RAudioPluginVST3Adapter::process(ProcessData* data) {
    Guarded("RAudioPluginVST3Adapter::process", [&] {
        // Named, so that it lives until the end of the lambda and spans GiveOutput as well; a
        // temporary would end on this line.
        const RParameterMoves::Block block(moves);
        // Must come before DropOutdatedMoves, which goes through the collected changes. That in
        // turn must come before GiveOutput, or the host would get an old value back after its
        // newer one.
        CollectChanges(*data);
        pace.WaitForRequests(*plugin, data->frames, copies.isOffline);
        DropOutdatedMoves();
        // While somebody sets the plug-in up, the block is silent and what the host sent waits for the next
        // one.
        if (const RTryLocker setup(plugin->pluginLock); setup) {
            // Comes before ApplyChanges, which places notes by the tempo and song position set
            // here.
            if (data->context && plugin->hostTimeWanted) UpdateTransport(*data->context);
            ApplyChanges();
            ProcessSound(*data);
        } else {
            SilenceOutputs(*data);
        }
        // Outside the lock, so silent blocks count as well.
        copies.CountSound(data->frames);
        GiveOutput(*data);
    });
    return kOk;
}

void RAudioPluginVST3Adapter::CollectChanges(const ProcessData& data) {
    // What is left from an earlier block is overdue: its offsets belonged to that block, so it now
    // applies at the start, ahead of everything new.
    for (Change& late : changes) late.delta = late.note.delta = 0;
    if (data.inputChanges)
        for (int i = 0; i < data.inputChanges->getParameterCount(); i++) {
            ParamValueQueue* queue = data.inputChanges->getParameterData(i);
            // Only the last point of a queue counts: of 3 points the one at index 2 is read. A
            // missing or empty queue gives -1 and is skipped.
            const int last = queue ? queue->getPointCount() - 1 : -1;
            int32_t frame;
            double value;
            if (last >= 0 && queue->getPoint(last, &frame, &value) == kOk)
                changes.push_back({.kind = Change::Parameter, .id = queue->getParameterId(), .value = value});
        }
    if (data.inputEvents)
        for (int i = 0; i < data.inputEvents->getEventCount(); i++)
            if (Event event{}; data.inputEvents->getEvent(i, &event) == kOk) AddEvent(event);
}

void RAudioPluginVST3Adapter::DropOutdatedMoves() {
    const int count = plugin->GetParameterCount();
    for (const Change& change : changes) {
        if (change.kind != Change::Parameter) continue;
        // In `moves` the bypass stands behind the last parameter, whatever its id for the host is.
        if (change.id == kBypassId) moves.Drop(count);
        // The id is compared unsigned before the cast, so ids beyond the parameters, such as those
        // of hidden controllers, drop nothing.
        if (change.id < static_cast<uint32_t>(count)) moves.Drop(static_cast<int>(change.id));
    }
}

void RAudioPluginVST3Adapter::AddEvent(const Event& event) {
    Change change{.kind = Change::Note, .delta = event.frame};
    const auto setNote = [&](int channel, int pitch, double velocity, bool on) {
        // The offset is stored twice: ApplyChanges reads this one for notes and the one in Change
        // for raw bytes.
        change.note.delta = event.frame;
        change.note.channel = static_cast<uint8_t>(channel);
        change.note.note = static_cast<uint8_t>(pitch);
        change.note.velocity = velocity;
        change.note.on = on;
    };
    switch (event.type) {
        case kNoteOn:
            setNote(event.noteOn.channel, event.noteOn.pitch, event.noteOn.velocity, true);
            break;
        case kNoteOff:
            setNote(event.noteOff.channel, event.noteOff.pitch, event.noteOff.velocity, false);
            break;
        case kData:
            if (event.data.size == 0 || !event.data.bytes) return;
            change.kind = Change::Bytes;
            // Takes at most three bytes. A message of two leaves the third at zero; of a longer
            // one the rest is cut off.
            std::memcpy(change.bytes, event.data.bytes,
                        std::min<size_t>(event.data.size, sizeof change.bytes));
            break;
        default:
            // Other kinds of event never enter the list.
            return;
    }
    changes.push_back(change);
}

void RAudioPluginVST3Adapter::UpdateTransport(const ProcessContext& context) {
    // Starts afresh in each block, so a field that the host doesn't vouch for keeps its default
    // instead of the previous block's value.
    RHostTime time;
    if (context.state & kQuarterNotesValid) time.quarterNotes = context.quarterNotes;
    if (context.state & kTempoValid) time.tempo = context.tempo;
    if (context.state & kBarStartValid) time.barStart = context.barStart;
    if (context.state & kTimeSignatureValid) {
        time.numerator = context.beatsPerBar;
        time.denominator = context.beatUnit;
    }
    if (context.state & kCycleActive) {
        time.cycleStart = context.cycleStart;
        time.cycleEnd = context.cycleEnd;
    }
    time.playing = context.state & kPlaying;
    transport.Update(plugin->transport, time);
}

void RAudioPluginVST3Adapter::ApplyChanges() {
    // Spares a block without changes the lock.
    if (changes.empty()) return;
    const RLocker processing(plugin->processingLock);
    const RTransport& song = plugin->transport;
    // At 120 beats per minute and 48000 Hz this is 120 / 2880000, or 1/24000 of a quarter; a note
    // at offset 240 then lies 0.01 quarters after the song position.
    const double quartersPerSample = song.tempo / (plugin->GetHostSampleRate() * 60);
    for (Change& change : changes) {
        switch (change.kind) {
            case Change::Parameter:
                ApplyParameterChange(change.id, change.value);
                break;
            case Change::Bytes:
                plugin->ProcessMIDIEvent(change.delta, change.bytes);
                break;
            case Change::Note:
                change.note.time = song.songPosition + change.note.delta * quartersPerSample;
                plugin->ProcessNotePerform(change.note);
                break;
        }
    }
    // Keeps the memory, so the next block can push again without allocating.
    changes.clear();
}

void RAudioPluginVST3Adapter::ProcessSound(const ProcessData& data) {
    // Hosts may send a block without frames just to deliver parameters; those have been applied by
    // now.
    if (data.frames <= 0 || !data.outputs) return;
    const float* inputs[RAudioPlugin::kMaxChannels] = {};
    float* outputs[RAudioPlugin::kMaxChannels] = {};
    // Channel c of a bus goes to place bus * kBusStride + c. Whatever the host doesn't supply
    // stays null from the initialisation above, and buses or channels beyond the plug-in's own are
    // ignored.
    const auto fill = [&](const BusBuffers* buses, int supplied, int own, int mostOfMain, auto* table) {
        for (int bus = 0; buses && bus < std::min(supplied, own); bus++) {
            const int count =
                std::min(buses[bus].channelCount, bus == 0 ? mostOfMain : plugin->channelsPerBus);
            for (int c = 0; buses[bus].channels && c < count; c++)
                table[bus * RAudioPlugin::kBusStride + c] = buses[bus].channels[c];
        }
    };
    const int all = plugin->channelsPerBus;
    // With a mono arrangement only the first channel of the main input is read, even if the host's
    // buffer has more.
    fill(data.inputs, data.inputCount, GetBusCount(kInput), inputArrangement == kMono ? 1 : all, inputs);
    fill(data.outputs, data.outputCount, GetBusCount(kOutput), all, outputs);
    // Clears the host's silence marks, as the buffers are about to receive sound.
    for (int bus = 0; bus < data.outputCount; bus++) data.outputs[bus].silence = 0;
    plugin->ProcessBlock(inputs, outputs, data.frames, true);
    // In mono the plug-in fills only the first channel; the others of the first bus get a copy
    // where the host gave a buffer.
    for (int c = 1; isMono && c < all; c++)
        if (outputs[0] && outputs[c]) std::copy_n(outputs[0], data.frames, outputs[c]);
}

// Goes by the host's own counts, not the plug-in's, so additional buses and channels are cleared
// too.
void RAudioPluginVST3Adapter::SilenceOutputs(const ProcessData& data) {
    for (int bus = 0; data.outputs && bus < data.outputCount; bus++)
        for (int c = 0; data.outputs[bus].channels && c < data.outputs[bus].channelCount; c++)
            if (float* channel = data.outputs[bus].channels[c]) std::fill_n(channel, data.frames, 0.0f);
}

void RAudioPluginVST3Adapter::GenerateMIDIEvent(int delta, const uint8_t* message) {
    Guarded("RAudioPluginVST3Adapter::GenerateMIDIEvent", [&] {
        Event event{};
        event.frame = delta;
        // The low four bits are the channel: 0x93 is a note-on for channel 3, counted from zero.
        const int16_t channel = message[0] & 15, pitch = message[1];
        const float velocity = message[2] / 127.0f;
        switch (message[0] & 0xF0) {
            case 0x90:
                event.type = kNoteOn;
                event.noteOn = {channel, pitch, 0, velocity, 0, -1};
                break;
            case 0x80:
                event.type = kNoteOff;
                event.noteOff = {channel, pitch, velocity, -1, 0};
                break;
            default:
                // Leaves before the event is queued, so only note-on and note-off reach the host.
                return;
        }
        outgoing.Add(event);
    });
}

void RAudioPluginVST3Adapter::GiveOutput(const ProcessData& data) {
    // Without an event list the queue isn't emptied, and the events wait for a block that has one.
    // The same goes for the moves below.
    if (data.outputEvents)
        for (Event& event : outgoing.Take()) data.outputEvents->addEvent(&event);
    if (!data.outputChanges) return;
    for (const auto& [index, value] : moves.Take()) {
        copies.Tell(index, value);
        const uint32_t id = GetParameterId(index);
        int32_t place = 0;
        // The value holds from the last frame, 511 in a block of 512; the lower limit keeps a
        // block without frames from giving -1.
        if (ParamValueQueue* queue = data.outputChanges->addParameterData(&id, &place))
            queue->addPoint(std::max(data.frames - 1, 0), value, &place);
    }
}
