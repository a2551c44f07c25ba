/*
 * Runs a VST 2.4 effect behind the HostedPlugin interface. Calls to the effect go through its
 * dispatcher, wrapped by Ask and AskText, apart from audio and parameter values, which have
 * functions of their own. Calls from the effect arrive at the static Callback, which finds the
 * instance through a pointer kept in the effect. The two directions meet in Process: the effect
 * fetches `time` and fills `received` by way of Callback while it works on a block.
 */
#include <algorithm>
#include <cmath>

#include "core/exception.h"
#include "host/hosted_plugin.h"

using vst2::HostOperation;
using vst2::Operation;

namespace {

class Vst2Plugin final : public HostedPlugin {
public:
    explicit Vst2Plugin(Vst2Entry entry) {
        // Callback falls back on `opening` while the entry function runs, and for no longer.
        opening = this;
        effect = entry(&Callback);
        opening = nullptr;
        if (!effect) throw RException("The library gave no VST 2.4 effect.");
        if (effect->magic != vst2::kMagic) throw RException("The library gave something that is no effect.");
        // Has to be set before the first Ask: from here on Callback finds this instance by it, as
        // `opening` is empty again.
        effect->hostReserved[0] = reinterpret_cast<intptr_t>(this);
        Ask(Operation::Open);
        name = AskText(Operation::GetEffectName);
        maker = AskText(Operation::GetVendorString);
        inputBuses = FindBuses(Operation::GetInputProperties, effect->inputCount);
        outputBuses = FindBuses(Operation::GetOutputProperties, effect->outputCount);
    }
    ~Vst2Plugin() override {
        // The effect is switched off before it is closed, even if it never was started.
        Stop();
        Ask(Operation::Close);
    }

    bool SetChannels(int inputs, int outputs) override {
        // The first number is the kind of arrangement: 0 is mono, and whatever has another number
        // of channels is announced as 1, stereo, with its true count. The inputs travel in the
        // integer argument, the outputs in the pointer.
        vst2::SpeakerArrangement in{inputs == 1 ? 0 : 1, inputs}, out{outputs == 1 ? 0 : 1, outputs};
        return Ask(Operation::SetSpeakerArrangement, 0, reinterpret_cast<intptr_t>(&in), &out) != 0;
    }
    void Start(double sampleRate, int longestBlock) override {
        // Rate and block size are told before the effect is switched on, so that it can prepare
        // for them.
        Ask(Operation::SetSampleRate, 0, 0, nullptr, static_cast<float>(sampleRate));
        Ask(Operation::SetBlockSize, 0, longestBlock);
        Ask(Operation::MainsChanged, 0, 1);
    }
    void Stop() override { Ask(Operation::MainsChanged, 0, 0); }

    // The order matters. The time has to be in place before the effect can ask for it, and
    // `received` is emptied before anything that may fill it. With 0 frames the MIDI is still
    // delivered, but no audio is processed.
    std::vector<MidiMessage> Process(const SoundBlock& block) override {
        TakeTime(block.song);
        received.clear();
        if (!block.midi.empty()) SendMidi(block.midi);
        if (block.frames > 0) {
            std::vector<float*> inputs = Flatten(block.inputs, inputBuses);
            std::vector<float*> outputs = Flatten(block.outputs, outputBuses);
            effect->processReplacing(effect, inputs.data(), outputs.data(), block.frames);
        }
        return received;
    }
    int GetLatency() override { return effect->latency; }

    int GetParameterCount() override { return effect->parameterCount; }
    std::string GetParameterName(int index) override { return AskText(Operation::GetParameterName, index); }
    std::string GetParameterText(int index) override {
        const std::string unit = AskText(Operation::GetParameterLabel, index);
        return AskText(Operation::GetParameterDisplay, index) + (unit.empty() ? "" : " " + unit);
    }
    double GetParameter(int index) override { return effect->getParameter(effect, index); }
    void SetParameter(int index, double value) override {
        effect->setParameter(effect, index, static_cast<float>(value));
    }
    double ParseParameter(int index, const std::string& text) override { return ReadPlainValue(index, text); }

    std::string SaveState() override {
        void* data = nullptr;
        const intptr_t size = Ask(Operation::GetChunk, 0, 0, &data);
        if (size <= 0 || !data) throw RException("The plug-in gave no state.");
        // The memory belongs to the effect, which merely lent a pointer to it, so the bytes are
        // copied out at once.
        return {static_cast<const char*>(data), static_cast<size_t>(size)};
    }
    bool LoadState(const std::string& state) override {
        return Ask(Operation::SetChunk, 0, state.size(), const_cast<char*>(state.data())) == 1;
    }

    std::optional<REditorSize> GetEditorSize() override {
        vst2::EditorRectangle* box = nullptr;
        // The effect points `box` at a rectangle of its own. Without the editor flag it is not
        // even asked.
        if (!(effect->flags & vst2::kHasEditor) || !Ask(Operation::EditGetRectangle, 0, 0, &box)) return {};
        return REditorSize{box->right - box->left, box->bottom - box->top};
    }
    bool OpenEditor(uintptr_t window) override {
        return Ask(Operation::EditOpen, 0, 0, reinterpret_cast<void*>(window));
    }
    void CloseEditor() override { Ask(Operation::EditClose); }
    void IdleEditor() override { Ask(Operation::EditIdle); }
    bool SendKey(char16_t character, int keyCode) override {
        const bool used = Ask(Operation::EditKeyDown, character, keyCode);
        // The key's release is asked first and `used` comes second; the other way round, an effect
        // that took the press would never hear of the release.
        return Ask(Operation::EditKeyUp, character, keyCode) || used;
    }

private:
    intptr_t Ask(Operation operation, int index = 0, intptr_t value = 0, void* pointer = nullptr,
                 float option = 0) {
        return effect->dispatcher(effect, static_cast<int32_t>(operation), index, value, pointer, option);
    }
    std::string AskText(Operation operation, int index = 0) {
        // Zeroed, so that an effect that writes nothing gives an empty text.
        char text[64] = {};
        Ask(operation, index, 0, text);
        return text;
    }

    /// The interface knows only channels; flags tell which of them belong together.
    std::vector<int> FindBuses(Operation operation, int channels) {
        constexpr int kStereo = 2, kUseArrangement = 4;
        std::vector<int> buses;
        for (int channel = 0; channel < channels; channel += buses.back()) {
            vst2::PinProperties pin{};
            Ask(operation, channel, 0, &pin);
            const int width = pin.flags & kUseArrangement ? 8 : pin.flags & kStereo ? 2 : 1;
            buses.push_back(std::min(width, channels - channel));
        }
        return buses;
    }
    // Lines up the channels of all buses as the effect counts them. The widths decide and not the
    // buses passed in, so the list is as long as the effect expects: with widths {2, 1} and a
    // single stereo bus it becomes left, right, null. Channels beyond a bus's width are left out.
    static std::vector<float*> Flatten(const std::vector<BusChannels>& buses,
                                       const std::vector<int>& widths) {
        std::vector<float*> channels;
        for (size_t bus = 0; bus < widths.size(); bus++)
            for (int c = 0; c < widths[bus]; c++) {
                const bool isThere = bus < buses.size() && size_t(c) < buses[bus].size();
                channels.push_back(isThere ? buses[bus][c] : nullptr);
            }
        return channels;
    }

    void TakeTime(const SongTime& song) {
        time = {.quarterNotes = song.quarterNotes,
                .tempo = song.tempo,
                .barStart = song.barStart,
                .cycleStart = song.cycleStart,
                .cycleEnd = song.cycleEnd,
                .beatsPerBar = song.beatsPerBar,
                .beatUnit = song.beatUnit,
                .flags = vst2::kQuarterNotesValid | vst2::kTempoValid | vst2::kBarStartValid |
                         vst2::kCycleValid | vst2::kTimeSignatureValid};
        if (song.playing) time.flags |= vst2::kTransportPlaying;
    }
    void SendMidi(const std::vector<MidiMessage>& messages) {
        // Made at full size beforehand, because the list takes the addresses of its elements and
        // growing would move them.
        std::vector<vst2::MidiEvent> events(messages.size());
        // Stands in for an event list of any length: the count, a zero, then one pointer for each
        // event.
        std::vector<intptr_t> list{static_cast<intptr_t>(messages.size()), 0};
        for (size_t i = 0; i < messages.size(); i++) {
            events[i].type = vst2::kMidiType;
            events[i].recordSize = sizeof events[i];
            events[i].frame = messages[i].frame;
            std::copy_n(messages[i].bytes, 3, events[i].bytes);
            list.push_back(reinterpret_cast<intptr_t>(&events[i]));
        }
        Ask(Operation::ProcessEvents, 0, 0, list.data());
    }

    static intptr_t Callback(vst2::Effect* effect, int32_t operation, int32_t index, intptr_t value,
                             void* pointer, float option) {
        // The entry function already asks, before there is an effect to know the instance by.
        Vst2Plugin* plugin = effect ? reinterpret_cast<Vst2Plugin*>(effect->hostReserved[0]) : nullptr;
        // Also reached when the effect exists already but does not carry the instance yet.
        if (!plugin) plugin = opening;
        switch (static_cast<HostOperation>(operation)) {
            case HostOperation::Version:
                return vst2::kInterfaceVersion;
            case HostOperation::GetTime:
                // The effect gets a pointer to the member itself, which stays valid after this
                // call and changes with the next block.
                return reinterpret_cast<intptr_t>(&plugin->time);
            case HostOperation::GetProcessLevel:
                return plugin->isOffline ? vst2::kOffline : 0;
            // The effect first gets its own value back, rounded to hundredths: 0.4567 returns as
            // 0.46. The listener then hears the exact one.
            case HostOperation::Automate:
                // Some hosts send it straight back, and not as exactly as it came.
                effect->setParameter(effect, index, std::round(option * 100) / 100);
                plugin->onAutomation(index, option);
                return 0;
            case HostOperation::BeginEdit:
            case HostOperation::EndEdit:
                plugin->onGesture(index, static_cast<HostOperation>(operation) == HostOperation::BeginEdit);
                return 1;
            case HostOperation::SizeWindow:
                // The width comes as the index and the height as the value. The listener's answer
                // goes back to the effect.
                return plugin->onEditorSize({index, static_cast<int>(value)});
            case HostOperation::IoChanged:
                plugin->onLatency();
                return 1;
            // Copies the events to where Process picks them up at the end of its block.
            case HostOperation::ProcessEvents: {
                const auto* events = static_cast<const vst2::EventList*>(pointer);
                for (int i = 0; i < events->count; i++) {
                    const auto* event = static_cast<const vst2::MidiEvent*>(events->events[i]);
                    plugin->received.push_back(
                        {event->frame, {event->bytes[0], event->bytes[1], event->bytes[2]}});
                }
                return 1;
            }
            default:
                return 0;
        }
    }

    // One for each thread, so that plug-ins opened on two threads at once do not get each other's
    // calls.
    static thread_local Vst2Plugin* opening;
    vst2::Effect* effect = nullptr;
    vst2::TimeInfo time{};
    std::vector<MidiMessage> received;
};
thread_local Vst2Plugin* Vst2Plugin::opening = nullptr;

}  // namespace

std::unique_ptr<HostedPlugin> OpenVst2(Vst2Entry entry) {
    return std::make_unique<Vst2Plugin>(entry);
}
