/*
 * Puts the same test plug-in behind the VST2 and the VST3 interface and expects the same behaviour
 * from both. Each test holds two ends: plugin is what a host sees, and inside is the plug-in
 * object behind it, which the creator leaves in the variable created. Tests act on one end and
 * check the other, for sound, parameters, states, notes, song position and latency. Several of
 * them use a second thread, because hosts call from more than one and the locks must not hold them
 * up.
 */
#include <gtest/gtest.h>

#include <cmath>
#include <thread>

#include "../plugin/test_plugin.h"
#include "host/hosted_plugin.h"
#include "hosts/vst2/adapter.h"
#include "hosts/vst3/factory.h"

// What hosts do and what they rarely do, the same over both interfaces.

namespace {

/// Writes down what arrives.
struct Listener : RMIDIProcessorBase {
    void ProcessNote(const RMIDINoteEvent& event) override { notes.push_back(event); }
    void ProcessPitchBend(int, double, uint8_t, double newBend) override { bend = newBend; }
    void ProcessAftertouch(int, double, uint8_t, uint8_t, double pressure) override {
        // MIDI controllers end at 127, so 128 is free to hold the channel pressure in the same
        // map.
        controllers[128] = pressure;
    }
    bool ProcessMIDIController(int, double, uint8_t, uint8_t controller, double value) override {
        controllers[controller] = value;
        return true;
    }
    std::vector<RMIDINoteEvent> notes;
    std::map<int, double> controllers;
    double bend = 0;
};

// Each thread has its own, so that threads which open plug-ins at the same time don't overwrite
// each other's pointer. It owns nothing and is valid only as long as the plug-in that the creator
// returned.
thread_local TestPlugin* created;  // by the last call
std::unique_ptr<RAudioPlugin> CreateTestPlugin() {
    auto plugin = std::make_unique<TestPlugin>();
    plugin->receivesMIDI = plugin->sendsMIDI = true;
    created = plugin.get();
    return plugin;
}
// Two input buses of up to eight channels.
std::unique_ptr<RAudioPlugin> CreateSurroundPlugin() {
    auto plugin = std::make_unique<TestPlugin>(2, 8);
    plugin->channelMode = RChannelMode::Surround;
    created = plugin.get();
    return plugin;
}
// Stands for a plug-in that cannot be made, which opening has to answer with an exception.
std::unique_ptr<RAudioPlugin> CreateNothing() {
    return nullptr;
}

// The creator is a template argument because the table below holds plain function pointers, which
// cannot carry a captured value.
template <RPluginCreator creator>
std::unique_ptr<HostedPlugin> OpenOverVst2() {
    return OpenVst2([](vst2::Callback host) { return RAudioPluginVSTAdapter::Create(host, creator); });
}
template <RPluginCreator creator>
std::unique_ptr<HostedPlugin> OpenOverVst3() {
    return OpenVst3([]() -> vst3::PluginFactory* {
        // There is one factory for each creator, and it lives until the program ends. Its
        // initialization is guarded by the language, so two threads may open at once. The added
        // reference belongs to the receiver, who releases it as usual in VST3.
        static RPluginFactory factory(creator);
        factory.addRef();
        return &factory;
    });
}

struct Interface {
    const char* name;
    std::unique_ptr<HostedPlugin> (*open)();
    std::unique_ptr<HostedPlugin> (*openSurround)();
    std::unique_ptr<HostedPlugin> (*openNothing)();
};
// Adding a row here runs the BothInterfaces tests over a further interface. Some tests also walk
// through the table themselves, and ComeAndGoByTheHundreds counts on two rows.
constexpr Interface kInterfaces[] = {
    {"Vst2", OpenOverVst2<CreateTestPlugin>, OpenOverVst2<CreateSurroundPlugin>, OpenOverVst2<CreateNothing>},
    {"Vst3", OpenOverVst3<CreateTestPlugin>, OpenOverVst3<CreateSurroundPlugin>, OpenOverVst3<CreateNothing>},
};

struct BothInterfaces : testing::TestWithParam<Interface> {
    // The members below are ready before this body runs, so the plug-in is already open here.
    BothInterfaces() { plugin->Start(48000, 512); }

    std::unique_ptr<HostedPlugin> plugin = GetParam().open();
    // Has to stay below plugin: members are initialized in the order of their declaration, and
    // created points to this plug-in only after open() has run.
    TestPlugin& inside = *created;
    Signal left = Noise(512, 1), right = Noise(512, 2), side = Signal(512, 0.25f);
    // The 99 is far outside the sound, so a sample that was never written stands out.
    Signal outLeft = Signal(512, 99), outRight = Signal(512, 99);
};
INSTANTIATE_TEST_SUITE_P(Over, BothInterfaces, testing::ValuesIn(kInterfaces),
                         [](const auto& info) { return info.param.name; });

// These are the only two parameters of the test plug-in; index 2 is used below as one that does
// not exist.
constexpr int kGain = 0, kSideChain = 1;

}  // namespace

TEST_P(BothInterfaces, ShowWhatThereIs) {
    // The name is a plain pointer, so one side has to be a std::string for the texts to be
    // compared and not the addresses.
    EXPECT_EQ(plugin->name, GetParam().name == std::string("Vst3") ? "Brivokel" : "Test effect");
    EXPECT_EQ(plugin->maker, "Sundrel");
    EXPECT_EQ(plugin->inputBuses, (std::vector{2, 2}));
    EXPECT_EQ(plugin->outputBuses, (std::vector{2}));
    EXPECT_EQ(plugin->GetParameterName(kGain), "Gain");
    plugin->SetParameter(kGain, 0.5);
    // In VST3 a new value travels with the next block, so an empty one is sent before the value is
    // read. Other tests do the same after SetParameter.
    plugin->Process({});
    EXPECT_EQ(plugin->GetParameterText(kGain), "50.0%");
    EXPECT_THROW(GetParam().openNothing(), RException);
}

TEST_P(BothInterfaces, TakeWhateverChannelsComeAlong) {
    struct Case {
        const char* what;
        std::vector<BusChannels> inputs, outputs;
        bool fromSideChain = false;
        // A null pointer here means that this side is not checked.
        float *wantedLeft, *wantedRight;
    };
    float* none = nullptr;
    Signal silence(512);
    float *l = left.data(), *r = right.data(), *s = side.data();
    float *ol = outLeft.data(), *orr = outRight.data(), *quiet = silence.data();
    // A missing bus and null channels count as silence, and a left input alone is heard on both
    // sides. Null outputs must simply be left out.
    const Case cases[] = {
        {"all", {{l, r}, {s, s}}, {{ol, orr}}, false, l, r},
        {"side-chain", {{l, r}, {s, s}}, {{ol, orr}}, true, s, s},
        {"no side-chain", {{l, r}, {}}, {{ol, orr}}, true, quiet, quiet},
        {"one bus", {{l, r}}, {{ol, orr}}, false, l, r},
        {"no input", {}, {{ol, orr}}, false, quiet, quiet},
        {"null input", {{none, none}, {none, none}}, {{ol, orr}}, false, quiet, quiet},
        {"left input", {{l, none}}, {{ol, orr}}, false, l, l},
        {"left output", {{l, r}}, {{ol, none}}, false, l, none},
        {"in place", {{ol, orr}}, {{ol, orr}}, false, l, r},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.what);
        plugin->SetParameter(kSideChain, c.fromSideChain);
        plugin->Process({});
        // In the last case the output buffers are also the input, so they need the sound before
        // each run.
        outLeft = left;
        outRight = right;
        plugin->Process({.frames = 512, .inputs = c.inputs, .outputs = c.outputs});
        for (int i = 0; i < 512; i += 73) {
            EXPECT_NEAR(outLeft[i], c.wantedLeft[i], 1e-6);
            if (c.wantedRight) {
                EXPECT_NEAR(outRight[i], c.wantedRight[i], 1e-6);
            }
        }
    }
    plugin->Process({.frames = 512, .inputs = {{l, r}}});  // nowhere to go
}

TEST_P(BothInterfaces, PlayMonoTracks) {
    ASSERT_TRUE(plugin->SetChannels(1, 2));
    plugin->Process(
        {.frames = 512, .inputs = {{left.data()}}, .outputs = {{outLeft.data(), outRight.data()}}});
    // One input channel has to reach both outputs at full level.
    EXPECT_NEAR(outLeft[500], left[500], 1e-6);
    EXPECT_NEAR(outRight[500], left[500], 1e-6);

    ASSERT_TRUE(plugin->SetChannels(1, 1));
    plugin->Process({.frames = 512, .inputs = {{right.data()}}, .outputs = {{outLeft.data()}}});
    EXPECT_NEAR(outLeft[500], right[500], 1e-6);
    // This plug-in is not in surround mode, so six channels are refused.
    EXPECT_FALSE(plugin->SetChannels(6, 6));
}

TEST_P(BothInterfaces, WorkOnTheChannelsOfASurroundBusAndNoMore) {
    // Opening this one moves created on to the surround plug-in, while inside still means the one
    // of the fixture.
    const auto surround = GetParam().openSurround();
    surround->Start(48000, 512);
    surround->SetParameter(kGain, 0.5);
    for (int count = 1; count <= 8; count++) {
        ASSERT_TRUE(surround->SetChannels(count, count));
        std::vector<Signal> sounds;
        for (int c = 0; c < count; c++) sounds.push_back(Noise(512, c + 1));
        BusChannels bus;
        for (Signal& sound : sounds) bus.push_back(sound.data());
        // The same buffers are input and output, so the sound is halved in place. Noise gives the
        // same samples for the same seed, which is why the original can be made again for the
        // comparison.
        surround->Process({.frames = 512, .inputs = {bus}, .outputs = {bus}});
        // The plug-in could take eight channels but may work only on those that the host has set.
        EXPECT_EQ(created->GetChannelCounts().processedInputs, count);
        EXPECT_EQ(created->GetChannelCounts().processedOutputs, count);
        for (int c = 0; c < count; c++) EXPECT_NEAR(sounds[c][500], Noise(512, c + 1)[500] / 2, 1e-6);
    }
}

TEST_P(BothInterfaces, KeepTimeInBlocksOfAnyLength) {
    inside.delay = 100;
    int reports = 0;
    plugin->onLatency = [&] { reports++; };
    inside.InitProcessing();
    inside.UpdateLatency();
    // The host hears of the new latency exactly once.
    EXPECT_EQ(reports, 1);
    EXPECT_EQ(plugin->GetLatency(), 100);

    const Signal in = Noise(20000);
    Signal out(in.size());
    // Some blocks are empty, and two are longer than the 512 frames announced to Start.
    const int lengths[] = {1, 64, 0, 511, 3000, 7, 512, 9000};
    for (size_t start = 0, block = 0; start < in.size(); block++) {
        // The last block is cut to what remains. One round of lengths makes 13095 frames; in the
        // second the 9000 shrink to 2810, which ends exactly at 20000.
        const int count = std::min<int>(lengths[block % std::size(lengths)], in.size() - start);
        float *from = const_cast<float*>(in.data()) + start, *to = out.data() + start;
        plugin->Process({.frames = count, .inputs = {{from, from}}, .outputs = {{to, to}}});
        start += count;
    }
    // Each sample has to arrive 100 frames later, also across the borders of blocks. The first 100
    // have no counterpart in the input and are skipped.
    for (size_t i = 100; i < in.size(); i++) ASSERT_NEAR(out[i], in[i - 100], 1e-6) << i;
}

TEST_P(BothInterfaces, RestoreTheStateAndRefuseDamage) {
    const auto set = [&](double value) {
        plugin->SetParameter(kGain, value);
        plugin->Process({});
    };
    set(0.25);
    const std::string state = plugin->SaveState();
    // The damage is an empty state, one cut in half and one of foreign characters. The gain is
    // moved to 0.75 before each, so if a damaged state were applied even partly, the saved 0.25
    // would show.
    for (const std::string& damaged :
         {std::string(), state.substr(0, state.size() / 2), std::string(40, 'x')}) {
        set(0.75);
        plugin->LoadState(damaged);
        EXPECT_EQ(plugin->GetParameter(kGain), 0.75);
    }
    for (const Interface& other : kInterfaces) {  // songs move from one to the other
        const auto copy = other.open();
        EXPECT_TRUE(copy->LoadState(state));
        EXPECT_EQ(copy->GetParameter(kGain), 0.25);
        // A state that has moved to the other interface must be saved again without a changed
        // byte.
        EXPECT_EQ(copy->SaveState(), state);
        EXPECT_TRUE(copy->LoadState("<settings parameterGain=\"0.5\"/>\n")) << "plain text";
        EXPECT_EQ(copy->GetParameter(kGain), 0.5);
    }
}

TEST_P(BothInterfaces, IgnoreOnlyTheEchoOfTheirOwnAutomation) {
    std::vector<std::pair<int, double>> told;
    plugin->onAutomation = [&](int index, double value) {
        told.push_back({index, value});
        plugin->SetParameter(index, 0.89);  // some hosts send it straight back, rounded
        plugin->SetParameter(kSideChain, 1);
        plugin->Process({});
    };
    // The plug-in moves its own parameter first and tells the host afterwards. The 0.89 that comes
    // back from within that call is an echo and must not replace the exact 0.891.
    inside.SetParameter(kGain, 0.891, true);
    inside.SendAutomation(kGain, 0.891);
    inside.SendAutomation(2, 1);  // there is none
    ASSERT_EQ(told.size(), 1u);
    EXPECT_EQ(told[0].first, kGain);
    // The tolerance is there because a value may pass the interface as a float.
    EXPECT_NEAR(told[0].second, 0.891, 1e-6);
    EXPECT_EQ(inside.GetParameter(kGain), 0.891);
    EXPECT_EQ(inside.GetParameter(kSideChain), 1) << "other parameters may move meanwhile";
}

// A host may wait for another thread while it is told, and that thread for the plug-in.
TEST_P(BothInterfaces, TellOfOtherMovesAfterABlockAndWithoutLocks) {
    // Moves a parameter twice while a block is being processed. The host may hear of it only after
    // the block, and only of the last value.
    struct Mover : RMIDIProcessorBase {
        void ProcessNote(const RMIDINoteEvent&) override {
            created->SendAutomation(kGain, 0.25);
            created->SendAutomation(kGain, 0.5);
        }
    } mover;
    std::vector<std::pair<int, double>> told;
    plugin->onAutomation = [&](int index, double value) {
        told.push_back({index, value});
        // The lock is tried on another thread because the question is whether others can have it
        // while the host is told. Joining keeps the host's call open until the answer is there.
        std::thread([this] { EXPECT_TRUE(RTryLocker(inside.processingLock)); }).join();
    };
    inside.subProcessors.Append(&mover);
    // A move from a thread other than the host's must wait for the next block, so nothing has been
    // told yet in the next line.
    std::thread([this] { inside.SendAutomation(kSideChain, 1); }).join();
    EXPECT_TRUE(told.empty());
    plugin->Process({.frames = 512, .outputs = {{outLeft.data()}}, .midi = {{0, {0x90, 64, 127}}}});
    // The parameter that moved first comes first, and the two moves of the gain have become one.
    EXPECT_EQ(told, (std::vector<std::pair<int, double>>{{kSideChain, 1}, {kGain, 0.5}}));
}

TEST_P(BothInterfaces, TellNothingThatIsOutdated) {
    const std::string state = plugin->SaveState();
    const std::pair<const char*, std::function<void()>> newer[] = {
        {"a state", [&] { plugin->LoadState(state); }},
        {"the host's value", [&] { plugin->SetParameter(kGain, 0.9); }},
        {"a move that it hears at once", [&] { inside.SendAutomation(kGain, 0.9); }},
    };
    for (const auto& [what, happen] : newer) {
        // This leaves a move waiting for the next block; what happens next is newer and has to
        // cancel it.
        std::thread([this] { inside.SendAutomation(kGain, 0.5); }).join();
        happen();
        // Set only after the newer event, since the third case is told at once and rightly so. The
        // empty handler at the end of the round lets the next one begin without this failure.
        plugin->onAutomation = [&](int, double) { ADD_FAILURE() << "told after " << what; };
        plugin->Process({.frames = 512, .outputs = {{outLeft.data()}}});
        plugin->onAutomation = [](int, double) {};
    }
}

TEST_P(BothInterfaces, FollowTheSong) {
    SoundBlock block{.frames = 16, .outputs = {{outLeft.data(), outRight.data()}}};
    block.song = {.quarterNotes = 8, .tempo = 90, .barStart = 7.99, .beatsPerBar = 3, .playing = true};
    plugin->Process(block);
    // A jump is reported as one stopped block, so that the plug-in can drop what belonged to the
    // old position. The same position in the second block then counts as the start of playing.
    EXPECT_FALSE(inside.transport.playing) << "the position jumped";
    EXPECT_TRUE(inside.transport.positionJumped && !inside.transport.changed);
    plugin->Process(block);
    EXPECT_TRUE(inside.transport.playing);
    EXPECT_TRUE(inside.transport.changed && !inside.transport.positionJumped);
    EXPECT_EQ(inside.transport.tempo, 90);
    // The bar start of 7.99 comes out as the whole quarter note 8.
    EXPECT_EQ(inside.transport.barStart, 8);
    EXPECT_EQ(inside.transport.numerator, 3);
    EXPECT_EQ(inside.transport.cycleEnd, -1);

    // Without the wish for the host's time the song is not read, so the tempo stays at 90 although
    // the host says 140.
    inside.hostTimeWanted = false;
    block.song = {.quarterNotes = 8, .tempo = 140};
    plugin->Process(block);
    EXPECT_EQ(inside.transport.tempo, 90);
}

TEST_P(BothInterfaces, PassNotesAndControllersBothWays) {
    Listener listener;
    inside.subProcessors.Append(&listener);
    // The arguments are frame 3, channel 2, note 60, full velocity and on. The next block hands it
    // to the host as the bytes 0x92, 60, 127.
    inside.SendNote(3, 2, 60, 1, true);
    SoundBlock block{.frames = 48, .outputs = {{outLeft.data(), outRight.data()}}};
    // The messages are deliberately not in the order of their frames. Channels count from 0, so
    // 0x91 arrives as channel 1.
    block.midi = {{24, {0x91, 64, 127}},
                  {30, {0x81, 64, 0}},
                  {0, {0xB0, 7, 127}},
                  {0, {0xE0, 127, 127}},
                  {0, {0xD0, 127, 0}}};
    block.song = {.quarterNotes = 1, .tempo = 60};
    const std::vector<MidiMessage> played = plugin->Process(block);
    ASSERT_EQ(played.size(), 1u);
    EXPECT_EQ(played[0].frame, 3);
    EXPECT_EQ(std::vector(played[0].bytes, played[0].bytes + 3), (std::vector<uint8_t>{0x92, 60, 127}));

    ASSERT_EQ(listener.notes.size(), 2u);
    EXPECT_NEAR(listener.notes[0].delta, 24, 1);
    // At tempo 60 a quarter note lasts one second, so frame 24 at 48000 Hz lies 24 / 48000 after
    // the position 1. One frame of rounding is allowed.
    EXPECT_NEAR(listener.notes[0].time, 1 + 24 / 48000.0, 1.01 / 48000);
    EXPECT_EQ(listener.notes[0].channel, 1);
    EXPECT_EQ(listener.notes[0].note, 64);
    EXPECT_TRUE(listener.notes[0].on);
    EXPECT_FALSE(listener.notes[1].on);
    // The largest values of controller, pitch bend and pressure all have to arrive as exactly 1.
    EXPECT_EQ(listener.controllers[7], 1);
    EXPECT_EQ(listener.bend, 1);
    EXPECT_EQ(listener.controllers[128], 1);
}

TEST_P(BothInterfaces, HoldNotesOfAnyChannelWithThePedal) {
    for (uint8_t channel : {0, 4}) {
        const auto send = [&](int kind, uint8_t number, uint8_t value) {
            // The channel fills the lower four bits of the status byte: 0xB0 on channel 4 becomes
            // 0xB4.
            plugin->Process({.midi = {{0, {static_cast<uint8_t>(kind | channel), number, value}}}});
        };
        send(0xB0, 64, 127);
        send(0x90, 60, 100);
        send(0x80, 60, 0);
        // The key is up again, but the pedal, controller 64, still holds the note.
        EXPECT_TRUE(inside.IsAnyNoteHeld());
        send(0xB0, 64, 0);
        EXPECT_FALSE(inside.IsAnyNoteHeld());
    }
}

// Nothing of what the host sends may get lost while somebody changes the set-up.
TEST_P(BothInterfaces, FallSilentDuringSetUpAndCatchUp) {
    Listener listener;
    inside.subProcessors.Append(&listener);
    SoundBlock block{.frames = 512, .inputs = {{left.data(), right.data()}}};
    block.outputs = {{outLeft.data(), outRight.data()}};
    {
        // The test thread keeps the lock while another one plays the host. If Process waited for
        // the lock, the join would never return.
        const RLocker setup(inside.pluginLock);
        std::thread([&] {
            plugin->SetParameter(kSideChain, 1);
            block.midi = {{24, {0x90, 64, 127}}};
            plugin->Process(block);
        }).join();
    }
    EXPECT_EQ(outLeft, Signal(512));
    EXPECT_EQ(outRight, Signal(512));
    // The second block brings no notes of its own, so the single note and the new value must be
    // those from the silent block.
    block.midi.clear();
    plugin->Process(block);
    EXPECT_EQ(inside.GetParameter(kSideChain), 1);
    EXPECT_EQ(listener.notes.size(), 1u);
}

TEST_P(BothInterfaces, WaitForRequestsOnlyWhereTheHostDoes) {
    // Plays one block and tells whether the plug-in waited for its requests in it. The flag is
    // cleared first, as it stays set otherwise.
    const auto waits = [&] {
        inside.hasWaited = false;
        plugin->Process({.frames = 512, .outputs = {{outLeft.data(), outRight.data()}}});
        return inside.hasWaited.load();
    };
    for (bool isOffline : {false, true}) {
        plugin->Stop();
        plugin->isOffline = isOffline;
        plugin->Start(48000, 512);
        EXPECT_TRUE(waits()) << "it may begin a file, which not every host tells";
        // A block of 512 frames lasts 10.7 ms at 48 kHz, so after 20 ms the host is no faster than
        // the sound. Only the offline setting can then justify a wait.
        std::this_thread::sleep_for(std::chrono::milliseconds(20));
        EXPECT_EQ(waits(), isOffline);
    }
    plugin->isOffline = false;
    plugin->Stop();
    plugin->Start(48000, 512);
    // Thirty blocks without a pause show a host that runs ahead of the sound, as when it writes a
    // file.
    for (int i = 0; i < 30; i++) waits();
    // The requests now last longer than a block, so the wait itself slows the host below the speed
    // of sound. That must not be mistaken for playing.
    inside.timeForRequests = std::chrono::milliseconds(30);  // longer than a block
    for (int i = 0; i < 10; i++) EXPECT_TRUE(waits()) << "nobody could listen";
}

TEST(HostPace, TellsWritingFromPlaying) {
    const struct {
        const char* what;
        double secondsOfBlock, millisecondsBetween;
        bool isFaster;
    } cases[] = {
        {"a sound card whose clock is fast", 0.01, 9.99, false},
        {"long blocks", 0.35, 350, false},
        {"a file at twice the speed", 0.01, 5, true},
    };
    for (const auto& c : cases) {
        RHostPace pace;
        double now = 1e6;
        // Runs a made-up clock in milliseconds through the given hours and returns the last
        // answer. No real time passes, and the time continues from one call to the next.
        const auto play = [&](double hours, double secondsOfBlock, double millisecondsBetween) {
            bool isFaster = false;
            for (const double end = now + hours * 3.6e6; now < end; now += millisecondsBetween)
                isFaster = pace.IsFasterThanSound(secondsOfBlock, static_cast<uint64_t>(now));
            return isFaster;
        };
        // A file at a hundred times the speed comes first, so that the pace has a strong history
        // to get rid of.
        EXPECT_TRUE(play(0.1, 0.1, 1)) << "another file";
        // The verdict has to turn within 3.6 s, which is only about ten of the long blocks.
        EXPECT_EQ(play(0.001, c.secondsOfBlock, c.millisecondsBetween), c.isFaster) << c.what;
        // Small errors must not add up: a card that calls every 9.99 ms for 10 ms of sound is
        // about 86 s ahead after a day and still counts as playing.
        EXPECT_EQ(play(24, c.secondsOfBlock, c.millisecondsBetween), c.isFaster) << c.what;
    }
}

TEST_P(BothInterfaces, PlayWhileOthersSaveLoadAndAutomate) {
    std::atomic<bool> done = false;
    std::thread player([&] {
        SoundBlock block{.inputs = {{left.data(), right.data()}},
                         .outputs = {{outLeft.data(), outRight.data()}}};
        block.midi = {{0, {0x90, 64, 127}}, {1, {0x80, 64, 0}}, {2, {0xB0, 1, 64}}};
        block.song.playing = true;
        for (int i = 0; !done; i++) {
            // The lengths run from 0 to 511, so in the shortest blocks some of the messages lie
            // behind the end.
            block.frames = i % 512;
            block.song.quarterNotes += 0.01;
            plugin->Process(block);
        }
    });
    std::thread automation([&] {
        for (int i = 0; !done; i++) {
            plugin->SetParameter(kGain, i % 100 / 100.0);
            plugin->GetParameterText(kGain);
            inside.SendNote(0, 0, 60, 1, i % 2);
        }
    });
    // The sound is not compared here. What counts is that each state taken in the midst of all
    // this loads again and that the threads come to an end.
    for (int i = 0; i < 100; i++) EXPECT_TRUE(plugin->LoadState(plugin->SaveState()));
    // Has to come before the joins, since both loops run until they see it.
    done = true;
    player.join();
    automation.join();
}

TEST_P(BothInterfaces, ComeAndGoByTheHundreds) {
    const auto churn = [this] {
        for (int round = 0; round < 10; round++) {
            std::vector<std::unique_ptr<HostedPlugin>> instances;
            for (int i = 0; i < 20; i++) {
                // The interfaces alternate, and which one comes first changes with each round.
                instances.push_back(kInterfaces[(round + i) % 2].open());
                // Of the twenty, seven are never started, so going away without a start is covered
                // too. Each thread opens 200 in all.
                if (i % 3) instances.back()->Start(44100, 64);
            }
        }
    };
    std::thread other(churn);
    churn();
    other.join();
    // The plug-in of the fixture was open all the time and must not have noticed.
    EXPECT_EQ(plugin->GetParameter(kGain), 1);
}
