/*
 * Runs a VST3 component behind the HostedPlugin interface. The plug-in has two sides, a processor
 * for the audio and a controller for parameters and the editor, and this host carries changes
 * between them: SetParameter and edits in the open editor are gathered in `waiting`, and Process
 * hands them to the processor with the next block. MIDI is translated into events and parameter
 * changes on the way in, and back from events on the way out. The small classes before Vst3Plugin
 * are the lists and the stream that the plug-in reads and fills during those calls.
 */
#include <algorithm>
#include <array>
#include <cmath>
#include <cstring>
#include <mutex>

#include "core/exception.h"
#include "core/string_format.h"
#include "host/vst3_frame.h"

using namespace vst3;

namespace {

// Points stay in the order in which they were added; nothing sorts them by frame.
class ValueQueue final : public Lent<ParamValueQueue> {
public:
    explicit ValueQueue(uint32_t id) : id(id) {}
    uint32_t getParameterId() override { return id; }
    int32_t getPointCount() override { return static_cast<int32_t>(points.size()); }
    Result getPoint(int32_t index, int32_t* frame, double* value) override {
        if (index < 0 || index >= getPointCount()) return kInvalidArgument;
        std::tie(*frame, *value) = points[index];
        return kOk;
    }
    Result addPoint(int32_t frame, double value, int32_t* index) override {
        // Taken before the point is added, so the count is the new point's index.
        if (index) *index = getPointCount();
        points.push_back({frame, value});
        return kOk;
    }

private:
    const uint32_t id;
    std::vector<std::pair<int32_t, double>> points;
};

// Holds one queue for each parameter. The queues sit behind pointers, so one that was handed out
// stays where it is while others are added.
class Changes final : public Lent<ParameterChanges> {
public:
    int32_t getParameterCount() override { return static_cast<int32_t>(queues.size()); }
    ValueQueue* getParameterData(int32_t index) override {
        return index >= 0 && index < getParameterCount() ? queues[index].get() : nullptr;
    }
    ParamValueQueue* addParameterData(const uint32_t* id, int32_t* index) override {
        const auto found = std::find_if(queues.begin(), queues.end(),
                                        [&](const auto& queue) { return queue->getParameterId() == *id; });
        // For a new id the search ended at the end, so this is already the index that its queue is
        // about to get. It has to be worked out first, because adding makes `found` invalid.
        if (index) *index = static_cast<int32_t>(found - queues.begin());
        return found != queues.end() ? found->get() : queues.emplace_back(new ValueQueue(*id)).get();
    }
    void Add(uint32_t id, int frame, double value) {
        addParameterData(&id, nullptr)->addPoint(frame, value, nullptr);
    }

private:
    std::vector<std::unique_ptr<ValueQueue>> queues;
};

class Events final : public Lent<EventList> {
public:
    int32_t getEventCount() override { return static_cast<int32_t>(events.size()); }
    Result getEvent(int32_t index, Event* event) override {
        if (index < 0 || index >= getEventCount()) return kInvalidArgument;
        *event = events[index];
        return kOk;
    }
    Result addEvent(Event* event) override {
        events.push_back(*event);
        return kOk;
    }

private:
    std::vector<Event> events;
};

/// Bytes among others: songs keep the states of all their plug-ins in one piece. Gives a few at a time.
class StateStream final : public Lent<vst3::Stream> {
public:
    // Starts at the end, behind the bytes given. The member's size is asked for, as the parameter
    // has been moved from, and this needs `bytes` to be declared before `position`.
    explicit StateStream(std::string bytes) : bytes(std::move(bytes)), position(this->bytes.size()) {}
    Result read(void* data, int32_t size, int32_t* done) override {
        // At most 700 bytes at once, so a plug-in has to go on reading until it has everything:
        // 1500 bytes take three reads, of 700, 700 and 100. At the end it gets 0 bytes and still
        // kOk.
        const size_t count = std::min({static_cast<size_t>(size), bytes.size() - position, size_t{700}});
        std::memcpy(data, bytes.data() + position, count);
        position += count;
        if (done) *done = static_cast<int32_t>(count);
        return kOk;
    }
    Result write(void* data, int32_t size, int32_t* done) override {
        // Overwrites what is there and grows at the end: two bytes written at position 3 of four
        // replace the last one and make it five.
        bytes.replace(position, size, static_cast<char*>(data), size);
        position += size;
        if (done) *done = size;
        return kOk;
    }
    Result seek(int64_t offset, int32_t origin, int64_t* now) override {
        // Counts from the start for 0, from the present position for 1 and otherwise from the end.
        // The position may be the end itself but never beyond, which `read` and `write` rely on.
        const int64_t target = offset + (origin == 0 ? 0 : origin == 1 ? position : bytes.size());
        if (target < 0 || target > static_cast<int64_t>(bytes.size())) return kInvalidArgument;
        position = target;
        if (now) *now = target;
        return kOk;
    }
    Result tell(int64_t* now) override {
        *now = position;
        return kOk;
    }

    std::string bytes;
    size_t position;
};

const std::string kOtherStates(48, '\x78');  // looks like the start of compressed data

std::string ToNarrow(const char16_t* text) {
    return RString(text).ToUTF8();
}

class Vst3Plugin final : public HostedPlugin, private Lent<ComponentHandler> {
public:
    explicit Vst3Plugin(Vst3Entry entry) {
        PluginFactory* factory = entry();
        if (!factory) throw RException("The library gave no VST3 factory.");
        ClassInfo info{};
        FactoryInfo factoryInfo{};
        // Goes on until a class yields a component. As the loop then ends, `info` still describes
        // the class that was taken, and its name can be used below.
        for (int i = 0; i < factory->countClasses() && !component; i++)
            if (factory->getClassInfo(i, &info) == kOk && !std::strcmp(info.category, "Audio Module Class"))
                factory->createInstance(&info.id, &Component::kId, reinterpret_cast<void**>(&component));
        factory->getFactoryInfo(&factoryInfo);
        factory->release();
        if (!component) throw RException("The library gave no VST3 component.");
        name = info.name;
        maker = factoryInfo.vendor;

        // Processor and controller may be one object, which then is set up twice.
        if (component->initialize(nullptr) != kOk || !Find(processor) || !Find(controller) ||
            controller->initialize(nullptr) != kOk) {
            // The destructor does not run when the constructor throws, so the references have to
            // be given back here. Some of the pointers may still be null.
            ReleaseAll();
            throw RException("The VST3 component does not start.");
        }
        // Optional. Without it, controllers, channel pressure and pitch bend do not reach the
        // plug-in.
        Find(mapping);
        controller->setComponentHandler(this);
        ReadBuses();
        // Only what can be automated is kept, so an index here is not the controller's own: if the
        // second of three parameters is left out, the third gets index 1.
        for (int i = 0; i < controller->getParameterCount(); i++)
            if (ParameterInfo parameter; controller->getParameterInfo(i, &parameter) == kOk)
                if (parameter.flags & kCanAutomate) parameters.push_back(parameter);
    }
    // Takes things down in the reverse order: the editor, the processing, the way back to this
    // host, then both halves, and the references last. The handler is taken away before the
    // plug-in ends, so that it has no host to call from then on.
    ~Vst3Plugin() override {
        CloseEditor();
        Stop();
        controller->setComponentHandler(nullptr);
        controller->terminate();
        component->terminate();
        ReleaseAll();
    }

    bool SetChannels(int inputs, int outputs) override {
        // One bit for each speaker, from the lowest up: 2 channels give 3 and 6 give 63. Mono has
        // a speaker of its own and does not follow this rule.
        const auto arrange = [](int channels) {
            return channels == 1 ? kMono : (Arrangement{1} << channels) - 1;
        };
        std::vector<Arrangement> in(inputBuses.size(), arrange(inputs)),
            out(outputBuses.size(), arrange(outputs));
        const Result result = processor->setBusArrangements(in.data(), static_cast<int32_t>(in.size()),
                                                            out.data(), static_cast<int32_t>(out.size()));
        // Read again whatever the answer was, since the plug-in may have settled on channels other
        // than those asked for.
        ReadBuses();
        return result == kOk;
    }
    void Start(double sampleRate, int longestBlock) override {
        // `isOffline` is read here and nowhere else, so it has to be set before the start.
        ProcessSetup setup{isOffline ? kOffline : 0, 0, longestBlock, sampleRate};
        if (processor->setupProcessing(&setup) != kOk)
            throw RException("The plug-in refuses the sample rate.");
        // Buses are switched on while the component is still inactive; then the component is
        // activated, and processing begins last. Stop goes back in the opposite order.
        for (int32_t direction : {kInput, kOutput})
            for (int bus = 0; bus < component->getBusCount(kAudio, direction); bus++)
                component->activateBus(kAudio, direction, bus, 1);
        component->setActive(1);
        processor->setProcessing(1);
    }
    void Stop() override {
        processor->setProcessing(0);
        component->setActive(0);
    }

    std::vector<MidiMessage> Process(const SoundBlock& block) override {
        Changes in, out;
        Events inEvents, outEvents;
        {
            // Takes over the gathered changes in one swap. The lock is not held while the plug-in
            // processes, so SetParameter and performEdit on other threads never wait for a whole
            // block.
            const std::lock_guard held(lock);
            std::swap(in, waiting);
        }
        for (const MidiMessage& message : block.midi) AddMidi(message, in, inEvents);
        std::vector<BusBuffers> inputs = MakeBuffers(block.inputs), outputs = MakeBuffers(block.outputs);
        ProcessContext context = MakeContext(block.song);
        ProcessData data{.frames = block.frames};
        // With 0 frames the plug-in gets no buses, but parameter changes and events still reach
        // it.
        if (block.frames > 0) {
            data.inputCount = static_cast<int32_t>(inputs.size());
            data.outputCount = static_cast<int32_t>(outputs.size());
            data.inputs = inputs.data();
            data.outputs = outputs.data();
        }
        data.inputChanges = &in;
        data.outputChanges = &out;
        data.inputEvents = &inEvents;
        data.outputEvents = &outEvents;
        data.context = &context;
        processor->process(&data);

        // Of each parameter that the processor moved, only the last point in the block is
        // reported. For an empty queue the index is -1, which getPoint refuses.
        for (int i = 0; i < out.getParameterCount(); i++) {
            ValueQueue& queue = *out.getParameterData(i);
            int32_t frame;
            double value;
            if (queue.getPoint(queue.getPointCount() - 1, &frame, &value) == kOk)
                onAutomation(FindIndex(queue.getParameterId()), value);
        }
        return ReadMidi(outEvents);
    }
    int GetLatency() override { return static_cast<int>(processor->getLatencySamples()); }

    int GetParameterCount() override { return static_cast<int>(parameters.size()); }
    std::string GetParameterName(int index) override { return ToNarrow(parameters[index].title); }
    std::string GetParameterText(int index) override {
        const std::string unit = ToNarrow(parameters[index].units);
        return ShowValue(parameters[index].id, GetParameter(index)) + (unit.empty() ? "" : " " + unit);
    }
    double GetParameter(int index) override { return controller->getParamNormalized(parameters[index].id); }
    // Tells both sides: the controller at once, so that GetParameter and the editor show the
    // value, and the processor with the next block. The lock comes after the controller's call,
    // because the controller may answer with performEdit, which takes the same lock.
    void SetParameter(int index, double value) override {
        const uint32_t id = parameters[index].id;
        controller->setParamNormalized(id, value);
        const std::lock_guard held(lock);
        waiting.Add(id, 0, value);
    }
    double ParseParameter(int index, const std::string& text) override {
        const uint32_t id = parameters[index].id;
        const RString wanted = RString::FromUTF8(text);
        const std::optional<double> value = ReadText(id, wanted);
        // Shows what the plug-in made of the text, or the text for 0 if it took none. If even that
        // is empty, the parameter has no texts to compare with, and the text is read as a plain
        // value.
        const std::string shown = ShowValue(id, value.value_or(0));
        if (shown.empty()) return ReadPlainValue(index, text);
        // Plug-ins make something of any text. One that is no number has to be the value's own.
        const size_t start = text.find_first_not_of(' ');
        const bool isNumber = start != text.npos && std::strchr("+-.0123456789", text[start]);
        // A number need not come back as it was written, as "12" may be shown as "12.0", so it is
        // enough that the parameter takes numbers. Any other text has to come back the same except
        // for case: "sine" fits "Sine", but a "sin" that the plug-in turns into "Saw" is refused.
        const bool fits = (isNumber && TakesNumbers(id)) || wanted.EqualsNoCase(RString::FromUTF8(shown));
        if (!value || !fits)
            throw RException(RStringFormat("\"{0}\" is no value of {1}.")
                             << wanted << RString::FromUTF8(GetParameterName(index)));
        return *value;
    }

    // The plug-in writes behind bytes that stand for someone else's state. If these have changed,
    // it went back to the start of the stream instead of to where it began. They are cut off
    // again, so the result holds nothing but its own bytes.
    std::string SaveState() override {
        StateStream stream(kOtherStates);
        if (component->getState(&stream) != kOk) throw RException("The plug-in gave no state.");
        if (!stream.bytes.starts_with(kOtherStates)) throw RException("The plug-in wrote over other states.");
        return stream.bytes.substr(kOtherStates.size());
    }
    bool LoadState(const std::string& state) override {
        StateStream stream(kOtherStates);
        // Added after the stream was made, so the position still is the start of the state, with
        // foreign bytes on both sides. A state of 100 bytes lies from 48 to 148.
        stream.bytes += state + kOtherStates;
        const bool taken = component->setState(&stream) == kOk;
        // Catches both a plug-in that stops too early and one that reads on into what follows.
        // Either would put the next reader of a shared stream in the wrong place.
        if (taken && stream.position != kOtherStates.size() + state.size())
            throw RException("The plug-in did not end at the end of its state.");
        // The controller has read nothing yet. It gets the same state from its start, so that it
        // shows what the processor now plays.
        stream.position = kOtherStates.size();
        controller->setComponentState(&stream);
        return taken;
    }

    // Asking for the size already makes the view, which OpenEditor then uses and CloseEditor
    // releases.
    std::optional<REditorSize> GetEditorSize() override {
        ViewRectangle box{};
        if (!MakeView() || view->getSize(&box) != kOk) return {};
        return REditorSize{box.right - box.left, box.bottom - box.top};
    }
    bool OpenEditor(uintptr_t window) override {
        return MakeView() && view->attached(reinterpret_cast<void*>(window), kX11Window) == kOk;
    }
    void CloseEditor() override {
        // `view` is emptied first, so that calls arriving during the removal find no editor. It
        // also makes a second call harmless, and the destructor can call this whether or not an
        // editor was open.
        PlugView* const closing = std::exchange(view, nullptr);
        if (!closing) return;
        closing->removed();
        closing->setFrame(nullptr);
        closing->release();
    }
    void IdleEditor() override { frame.Idle(); }
    bool SendKey(char16_t character, int keyCode) override {
        if (!view) return false;
        const bool used = view->onKeyDown(character, keyCode, 0) == kOk;
        // The release is sent even if the press was used, which is why `used` stands last.
        return view->onKeyUp(character, keyCode, 0) == kOk || used;
    }

private:
    std::optional<double> ReadText(uint32_t id, const RString& text) {
        // A copy, because the interface wants text that it could write to.
        std::u16string wide = text.ToWide();
        double value = 0;
        const bool isTaken = controller->getParamValueByString(id, wide.data(), &value) == kOk;
        return isTaken ? std::optional(value) : std::nullopt;
    }
    std::string ShowValue(uint32_t id, double value) {
        Text128 shown{};
        controller->getParamStringByValue(id, value, shown);
        return ToNarrow(shown);
    }
    /// Not so a list, though its names may begin with digits: it makes the same of all numbers that are none
    /// of them.
    bool TakesNumbers(uint32_t id) {
        // Far below common ranges, so a parameter that limits numbers gives its lowest value. The
        // others are spread out so that one of them should lie inside: in a range from 20 to
        // 20000, 0.35 and 3.7 end at 20 like this one, but 40.3 gives another value, and the
        // answer is yes. If the plug-in refuses all five, they are equal too, and the answer is
        // no.
        const std::optional<double> least = ReadText(id, "-1000000.5");
        return std::ranges::any_of(std::array{"0.35", "3.7", "40.3", "1000000.5"},
                                   [&](const char* number) { return ReadText(id, number) != least; });
    }

    bool MakeView() {
        // Made once and kept until CloseEditor. The frame is set before the view is attached, so a
        // request for another size has somewhere to go from the beginning.
        if (!view && (view = controller->createView(kEditorView))) view->setFrame(&frame);
        return view && view->isPlatformTypeSupported(kX11Window) == kOk;
    }

    // The host's side: what the plug-in tells.
    Result beginEdit(uint32_t id) override {
        onGesture(FindIndex(id), true);
        return kOk;
    }
    Result performEdit(uint32_t id, double value) override {
        // Without a view the change is only reported and not queued.
        if (view) {
            // What the user has done goes to the processor like any other change.
            const std::lock_guard held(lock);
            waiting.Add(id, 0, value);
        }
        onAutomation(FindIndex(id), value);
        return kOk;
    }
    Result endEdit(uint32_t id) override {
        onGesture(FindIndex(id), false);
        return kOk;
    }
    Result restartComponent(int32_t flags) override {
        if (flags & kLatencyChanged) onLatency();
        return kOk;
    }

    template <class Interface>
    bool Find(Interface*& found) {
        // The component itself is asked, so the processor and the controller have to be reachable
        // from it. Each success takes a reference, which ReleaseAll gives back.
        return component->queryInterface(&Interface::kId, reinterpret_cast<void**>(&found)) == kOk;
    }
    void ReleaseAll() {
        if (mapping) mapping->release();
        if (controller) controller->release();
        if (processor) processor->release();
        component->release();
    }
    void ReadBuses() {
        const auto read = [&](int32_t direction, std::vector<int>& buses) {
            buses.clear();
            BusInfo info{};
            for (int bus = 0; bus < component->getBusCount(kAudio, direction); bus++)
                if (component->getBusInfo(kAudio, direction, bus, &info) == kOk)
                    buses.push_back(info.channelCount);
        };
        read(kInput, inputBuses);
        read(kOutput, outputBuses);
    }
    // For a parameter that was not kept, the result is the number of parameters, one past the last
    // index.
    int FindIndex(uint32_t id) const {
        const auto found = std::find_if(parameters.begin(), parameters.end(),
                                        [&](const ParameterInfo& parameter) { return parameter.id == id; });
        return static_cast<int>(found - parameters.begin());
    }

    // Nothing is copied: the buffers point at the channel lists of the block, which has to stay
    // until the processing is done. A bus without channels gets a null pointer and a count of 0.
    static std::vector<BusBuffers> MakeBuffers(const std::vector<BusChannels>& buses) {
        std::vector<BusBuffers> buffers;
        for (const BusChannels& bus : buses)
            buffers.push_back({static_cast<int32_t>(bus.size()), 0,
                               bus.empty() ? nullptr : const_cast<float**>(bus.data())});
        return buffers;
    }
    static ProcessContext MakeContext(const SongTime& song) {
        ProcessContext context{};
        context.state = kQuarterNotesValid | kTempoValid | kBarStartValid | kTimeSignatureValid;
        if (song.playing) context.state |= kPlaying;
        // An empty or reversed range means that no cycle is running, though its ends are passed on
        // all the same.
        if (song.cycleEnd > song.cycleStart) context.state |= kCycleActive;
        context.quarterNotes = song.quarterNotes;
        context.tempo = song.tempo;
        context.barStart = song.barStart;
        context.beatsPerBar = song.beatsPerBar;
        context.beatUnit = song.beatUnit;
        context.cycleStart = song.cycleStart;
        context.cycleEnd = song.cycleEnd;
        return context;
    }

    /// Notes are events; everything else has to go through the parameters that the plug-in names for it.
    void AddMidi(const MidiMessage& message, Changes& changes, Events& events) {
        // The lower four bits of the first byte are the channel, the upper four the kind of
        // message.
        const int16_t channel = message.bytes[0] & 15, data = message.bytes[1];
        // The plug-in decides which parameter stands for a controller on this channel. If it names
        // none, the message is dropped.
        const auto control = [&](int16_t controller, double value) {
            uint32_t id = 0;
            if (mapping && mapping->getMidiControllerAssignment(0, channel, controller, &id) == kOk)
                changes.Add(id, message.frame, value);
        };
        Event event{.frame = message.frame};
        switch (message.bytes[0] & 0xF0) {
            case 0x90:
                event.type = kNoteOn;
                // MIDI's 0 to 127 becomes 0 to 1, so a velocity of 100 is about 0.787. The last
                // number, -1, says that the note has no id, and the plug-in goes by channel and
                // pitch.
                event.noteOn = {channel, data, 0, message.bytes[2] / 127.0f, 0, -1};
                events.addEvent(&event);
                break;
            case 0x80:
                event.type = kNoteOff;
                event.noteOff = {channel, data, message.bytes[2] / 127.0f, -1, 0};
                events.addEvent(&event);
                break;
            case 0xB0:
                control(data, message.bytes[2] / 127.0);
                break;
            case 0xD0:
                // VST3 counts channel pressure as controller 128 and pitch bend as 129, right
                // after the 128 of MIDI.
                control(128, data / 127.0);
                break;
            case 0xE0:
                // Puts two groups of seven bits together, the lower first: 0 and 64 give 8192,
                // which is 0.50003 of the full range and the middle position of the wheel.
                control(129, (data | message.bytes[2] << 7) / 16383.0);
                break;
        }
    }
    static std::vector<MidiMessage> ReadMidi(Events& events) {
        std::vector<MidiMessage> messages;
        for (int i = 0; i < events.getEventCount(); i++) {
            Event event{};
            events.getEvent(i, &event);
            const bool on = event.type == kNoteOn;
            // Other kinds of events have no counterpart here and are left out.
            if (!on && event.type != kNoteOff) continue;
            const int channel = on ? event.noteOn.channel : event.noteOff.channel;
            const int pitch = on ? event.noteOn.pitch : event.noteOff.pitch;
            const float velocity = on ? event.noteOn.velocity : event.noteOff.velocity;
            // Undoes the scaling of AddMidi: 0.787 becomes 100 again. Rounding is needed, since
            // cutting off could end one lower.
            messages.push_back(
                {event.frame,
                 {static_cast<uint8_t>((on ? 0x90 : 0x80) | channel), static_cast<uint8_t>(pitch),
                  static_cast<uint8_t>(std::lround(velocity * 127))}});
        }
        return messages;
    }

    Component* component = nullptr;
    AudioProcessor* processor = nullptr;
    EditController* controller = nullptr;
    // Null if the plug-in has no such interface.
    MidiMapping* mapping = nullptr;
    PlugView* view = nullptr;
    Vst3Frame frame{*this};
    std::vector<ParameterInfo> parameters;  // those that a host can move
    // Guards `waiting`, which the threads of the editor, the caller and the audio may share.
    std::mutex lock;
    Changes waiting;  // for the next block
};

}  // namespace

std::unique_ptr<HostedPlugin> OpenVst3(Vst3Entry entry) {
    return std::make_unique<Vst3Plugin>(entry);
}
