/*
 * Calls the VST2 adapter the way a host does, through the bare effect structure, for what this
 * interface alone has to get right. Open creates an effect with a small host callback that notes
 * each request, and Ask sends operations to its dispatcher. The tests cover memory use, calls
 * during set-up or a program change, old hosts and short text buffers. Nothing closes the effect
 * on its own, so each test ends with Operation::Close.
 */
#include <gtest/gtest.h>

#include <cstring>
#include <future>

#include "../plugin/test_plugin.h"
#include "allocations.h"
#include "hosts/vst2/adapter.h"

using vst2::Operation;

// What only this interface knows; the rest is in both_interfaces_test.cpp.

namespace {

intptr_t hostVersion;
// Each thread has its own list, so a test sees only the calls made on its own thread. It is global
// because the host callback is a plain function without room for a context.
thread_local std::vector<vst2::HostOperation> hostCalls;
// Shared by the threads, unlike hostCalls, because one test opens the effect on a thread that has
// already ended and then uses it from others.
struct SurroundPlugin* created;
struct SurroundPlugin : TestPlugin {
    // Two input buses of eight channels make the 16 inputs that the tests below count on.
    SurroundPlugin() : TestPlugin(2, 8) {
        receivesMIDI = true;
        created = this;
        // Room is taken ahead, so that the plug-in's own records don't show up when a test counts
        // allocations within a block.
        blocks.reserve(100);
        wordy.SetSwitch("A name longer than others", "", "", false);
        AddRecord(*this, wordy);
        accented.SetSwitch(RString::FromUTF8("Kept whole: 90°; cut: °"), "", "", false);
        AddRecord(*this, accented);
        // Comes after both records are added, so that they can be reached as parameters 2 and 3.
        RebuildAutomationMap();
    }
    // The flag stays set until the test clears it, which lets the test decide how long the change
    // takes.
    void ProcessProgramChange(int, double, uint8_t, uint8_t) override { isChangingProgram = true; }
    bool IsChangingProgram() const override { return isChangingProgram; }

    RPluginParameterInfo wordy, accented;
    bool isChangingProgram = false;
};
/// Writes down the notes that arrive.
struct NoteListener : RMIDIProcessorBase {
    void ProcessNote(const RMIDINoteEvent& event) override { notes.push_back(event.note); }
    std::vector<int> notes;
};

struct Vst2Adapter : testing::Test {
    vst2::Effect* Open(intptr_t version = 2400) {
        hostVersion = version;
        hostCalls.clear();
        hostCalls.reserve(1000);  // one test counts allocations
        effect = RAudioPluginVSTAdapter::Create(
            [](vst2::Effect*, int32_t operation, int32_t, intptr_t, void*, float) -> intptr_t {
                hostCalls.push_back(static_cast<vst2::HostOperation>(operation));
                // A host that knows nothing but its version: each other request gets 0.
                return operation == static_cast<int32_t>(vst2::HostOperation::Version) ? hostVersion : 0;
            },
            []() -> std::unique_ptr<RAudioPlugin> { return std::make_unique<SurroundPlugin>(); });
        return effect;
    }
    intptr_t Ask(Operation operation, int index = 0, intptr_t value = 0, void* pointer = nullptr) {
        return effect->dispatcher(effect, static_cast<int32_t>(operation), index, value, pointer, 0);
    }
    vst2::Effect* effect;
};

}  // namespace

TEST_F(Vst2Adapter, AddsToTheOutputForOldHosts) {
    Open();
    Signal in(64, 0.5f), out(64, 1);
    // The other pointers are null, as only the first channel is of interest here.
    float *inputs[16] = {in.data()}, *outputs[8] = {out.data()};
    // The old call adds to what is in the buffer, 1 + 0.5, while processReplacing overwrites it
    // and leaves silence when there is no input.
    effect->process(effect, inputs, outputs, 64);
    EXPECT_NEAR(out[63], 1.5f, 1e-6);
    effect->processReplacing(effect, nullptr, outputs, 64);
    EXPECT_NEAR(out[63], 0, 1e-6);
    Ask(Operation::Close);
}

TEST_F(Vst2Adapter, TakesNoMemoryWithinABlock) {
    Open();
    Signal out(64);
    float *inputs[16] = {out.data()}, *outputs[8] = {out.data()};
    vst2::MidiEvent note{{vst2::kMidiType, sizeof note, 0, 0}, 0, 0, {0x90, 64, 127}};
    vst2::EventList events{1, 0, {&note}};
    // One block runs before the count starts, so that what is set up only once is not counted.
    effect->processReplacing(effect, inputs, outputs, 64);

    // From here on notes and automation go both ways, and nothing of it may allocate.
    const AllocationWatch watch;
    created->SendNote(0, 0, 60, 1, true);
    created->SendAutomation(0, 0.5);
    effect->setParameter(effect, 0, 0.25f);
    Ask(Operation::ProcessEvents, 0, 0, &events);
    effect->processReplacing(effect, inputs, outputs, 64);
    EXPECT_EQ(watch.Count(), 0);
    Ask(Operation::Close);
}

// Notes and automation come on the audio thread, also while another one loads a state.
TEST_F(Vst2Adapter, KeepsWhatComesDuringSetUpWithoutWaiting) {
    NoteListener listener;
    std::thread([this] { Open(); }).join();  // the next thread often gets the same std::thread::id
    created->subProcessors.Append(&listener);
    vst2::MidiEvent note{{vst2::kMidiType, sizeof note, 0, 0}, 0, 0, {0x90, 64, 127}};
    vst2::EventList events{1, 0, {&note}};
    // Declared ahead of the locks so that it outlives them. The destructor of such a future waits
    // for its task, and with the locks still held a task that needs them would hang the test.
    std::future<void> sent;
    {
        // Both locks are held by this thread, so the calls below have to put their data aside and
        // not wait.
        const RLocker setup(created->pluginLock), processing(created->processingLock);
        sent = std::async(std::launch::async, [&] {
            Ask(Operation::ProcessEvents, 0, 0, &events);
            effect->setParameter(effect, 0, 0.25f);
            effect->setParameter(effect, 1, 1);
        });
        EXPECT_EQ(sent.wait_for(std::chrono::seconds(5)), std::future_status::ready);
        // The plug-in has not received the value yet, but the host must read back what it has set.
        EXPECT_EQ(effect->getParameter(effect, 1), 1) << "as set";
    }
    sent.wait();
    void* state = nullptr;
    const intptr_t size = Ask(Operation::GetChunk, 0, 0, &state);
    // Sets the parameter back behind the host's back, so that the 1 can return only through the
    // loaded state.
    created->SetParameter(1, 0, false);
    Ask(Operation::SetChunk, 0, size, state);
    EXPECT_EQ(created->GetParameter(1), 1) << "a state holds what still waits";
    effect->setParameter(effect, 0, 0.75f);  // newer than what waits
    Signal out(64);
    float* outputs[8] = {out.data()};
    // Two blocks are played to show that the note arrives once and is not repeated.
    effect->processReplacing(effect, nullptr, outputs, 64);
    effect->processReplacing(effect, nullptr, outputs, 64);
    EXPECT_EQ(listener.notes, std::vector{64});
    EXPECT_EQ(created->GetParameter(0), 0.75);
    EXPECT_EQ(created->GetParameter(1), 1);
    Ask(Operation::Close);
}

TEST_F(Vst2Adapter, KeepsWhatFollowsAProgramChangeForTheNewProgram) {
    Open();
    NoteListener listener;
    created->subProcessors.Append(&listener);
    // A note, a program change and another note; the second note is meant for the new program.
    vst2::MidiEvent messages[] = {{{vst2::kMidiType, sizeof(vst2::MidiEvent), 0, 0}, 0, 0, {0x90, 60, 127}},
                                  {{vst2::kMidiType, sizeof(vst2::MidiEvent), 0, 0}, 0, 0, {0xC0, 1, 0}},
                                  {{vst2::kMidiType, sizeof(vst2::MidiEvent), 0, 0}, 0, 0, {0x90, 64, 127}}};
    for (vst2::MidiEvent& message : messages) {
        vst2::EventList events{1, 0, {&message}};
        Ask(Operation::ProcessEvents, 0, 0, &events);
    }
    effect->setParameter(effect, 0, 0.25f);
    // The note ahead of the change has gone through at once, while the one behind it still waits.
    EXPECT_EQ(listener.notes, std::vector{60});
    EXPECT_EQ(effect->getParameter(effect, 0), 0.25f) << "as set";
    std::thread([] {  // loads the program
        created->SetParameter(0, 0.75, false);
        created->SendAutomation(0, 0.75);
    })
        .join();
    // Only what the blocks report is to be counted below.
    hostCalls.clear();
    Signal out(64);
    float* outputs[8] = {out.data()};
    // In the first block the change is still going on, so the 0.75 of the new program stands. The
    // second block applies the waiting 0.25 and the waiting note.
    for (bool isChanging : {true, false}) {
        created->isChangingProgram = isChanging;
        effect->processReplacing(effect, nullptr, outputs, 64);
        EXPECT_EQ(created->GetParameter(0), isChanging ? 0.75 : 0.25);
    }
    EXPECT_EQ(listener.notes, (std::vector{60, 64}));
    EXPECT_EQ(std::ranges::count(hostCalls, vst2::HostOperation::Automate), 0) << "the host's own is newer";
    Ask(Operation::Close);
}

// Ardour crashes at a touch from a thread that has never asked for the time.
TEST_F(Vst2Adapter, AsksForTheTimeBeforeItReportsATouch) {
    Open();
    hostCalls.clear();
    created->GetHost()->BeginEdit(0);
    EXPECT_EQ(hostCalls, (std::vector{vst2::HostOperation::GetTime, vst2::HostOperation::BeginEdit}));
    Ask(Operation::Close);
}

TEST_F(Vst2Adapter, GivesOldHostsOnlyStereo) {
    // Two buses of eight channels give 16 inputs and 8 outputs. Below version 2400 the buses
    // shrink to stereo, 4 and 2, also for a host that answers 0 to the question for its version.
    const struct { int version, inputs, outputs; } cases[] = {{2400, 16, 8}, {2299, 4, 2}, {0, 4, 2}};
    for (const auto& [version, inputs, outputs] : cases) {
        Open(version);
        EXPECT_EQ(effect->inputCount, inputs) << version;
        EXPECT_EQ(effect->outputCount, outputs) << version;
        Ask(Operation::Close);
    }
}

TEST_F(Vst2Adapter, AnswersWithinTheRoomThatHostsGive) {
    Open();
    char text[32];
    // The filling shows afterwards which bytes were written.
    std::fill_n(text, 32, '#');
    Ask(Operation::GetParameterName, 2, 0, text);
    // Of the 25 characters 24 are kept, and the closing zero takes the 25th byte. The byte after
    // it must still be the filling.
    EXPECT_STREQ(text, "A name longer than other");
    EXPECT_EQ(text[25], '#');
    Ask(Operation::GetParameterName, 3, 0, text);
    // The degree sign takes two bytes in UTF-8. The text before the second one has 23 bytes, so
    // only half the sign would fit into 24, and it is dropped as a whole.
    EXPECT_STREQ(text, "Kept whole: 90°; cut: ");
    vst2::PinProperties pin;  // some hosts know only its first 80 bytes
    std::memset(&pin, '#', sizeof pin);
    ASSERT_EQ(Ask(Operation::GetOutputProperties, 0, 0, &pin), 1);
    EXPECT_EQ(pin.arrangement, 25);
    // Label and reserved bytes must keep the filling, as they may lie beyond the memory of such a
    // host.
    EXPECT_TRUE(pin.shortLabel[0] == '#' && pin.reserved[47] == '#');
    // Begins at 2 because VST2 gives 0 and 1 to opening and closing, and a close would end the
    // effect before the questions below.
    for (int operation = 2; operation < 100; operation++)
        Ask(static_cast<Operation>(operation));  // without any room
    // The answers are 1 for yes, -1 for no and 0 for an ability that the adapter does not know.
    // This plug-in receives MIDI but sends none.
    const std::pair<const char*, int> abilities[] = {{"receiveVstMidiEvent", 1},
                                                     {"sendVstEvents", -1},
                                                     {"receiveVstTimeInfo", 1},
                                                     {"bypass", -1},
                                                     {"juggle", 0}};
    for (const auto& [ability, answer] : abilities)
        EXPECT_EQ(Ask(Operation::CanDo, 0, 0, const_cast<char*>(ability)), answer) << ability;
    Ask(Operation::Close);
}
