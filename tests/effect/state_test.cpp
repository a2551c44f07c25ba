/*
 * Saves states, changes the plug-in, loads them again and checks that sound, stored text,
 * snapshots and messages to the host come out right. Program changes and preset triggers are
 * requests that may be carried out later, so the tests either poll until the result is there or
 * call FinishRequests. A fixture supplies repeatable changes and repeatable input, and a small
 * host records what the plug-in reports to it.
 */
#include <thread>

#include "core/random.h"
#include "core/thread.h"
#include "play_through.h"
#include "plugin/plugin_settings.h"
#include "shell_fixture.h"
#include "xml/xml_binary.h"

namespace {

class State : public ShellTest {
protected:
    static constexpr int kLength = 5000;

    /// Gives everything that is stored another value, one that a stored text holds exactly.
    static void Change(Plugin& plugin, int variant) {
        RRandom::Seed(variant);
        // Multiples of 1/64 such as 33/64 = 0.515625 have few digits and are exact in binary.
        const auto draw = [] { return RRandom::NextBelow(65) / 64.0; };
        for (int i = 0; i < plugin.GetParameterCount(); i++)
            if (plugin.IsParameterRandomizable(i)) plugin.SetParameter(i, draw(), false);
        EffectOf(plugin).depth = draw();
        plugin.channelMode = static_cast<RChannelMode>(variant % 7);
        // Never both: behind a latency the compensation goes on measuring what played before.
        plugin.gainCompensation = variant % 2;
        plugin.highQualityUpsampling = !plugin.gainCompensation;
        plugin.maxLFOBlockSize = 10 + variant;
        // Variants 1 to 7 give the factors 2, 3, 4, 1, 2, 3 and 4.
        plugin.SetUpsamplingFactor(1 + variant % 4);
    }
    static std::vector<Signal> Play(Plugin& plugin) {
        // Made once and kept, so that two calls differ by the plug-in alone. Channels 8 and 9 give
        // the side-chain something to hear.
        static const std::map<int, Signal> inputs{
            {0, Noise(kLength, 1)}, {1, Noise(kLength, 2)}, {8, Noise(kLength, 3)}, {9, Noise(kLength, 4)}};
        return PlayThrough(plugin, inputs, kLength, {512, 100, 3000});
    }
};

TEST_F(State, BringsBackTheSound) {
    const auto plugin = Create(), other = Create();
    for (int variant = 1; variant < 8; variant++) {
        Change(*plugin, variant);
        // Ends the glide from the previous values; otherwise this sound would contain it while the
        // one after a load would not.
        plugin->ResetInterpolation();
        plugin->InitProcessing();
        const auto sound = Play(*plugin);
        const RXmlItem state = Save(*plugin);
        Change(*plugin, 99);
        // Shows that the change can be heard, without which the equality below would prove little.
        EXPECT_TRUE(Play(*plugin) != sound);
        // One instance has just played with other settings, the other has a different past;
        // neither may shine through.
        for (Plugin* loading : {plugin.get(), other.get()}) {
            Load(*loading, state);
            // Compared exactly, sample by sample. EXPECT_TRUE keeps a failure from printing
            // thousands of values.
            EXPECT_TRUE(Play(*loading) == sound) << variant;
            EXPECT_EQ(Text(Save(*loading)), Text(state));
        }
    }
}

/// What a host hears from the plug-in.
struct TestHost : RAudioPluginAdapter {
    explicit TestHost(RAudioPlugin& plugin) : plugin(plugin) { plugin.adapter = this; }
    void SendAutomation(int index, double value) override { values[index] = value; }
    void GenerateMIDIEvent(int, const uint8_t*) override {}
    /// A host may have another thread answer, and wait for it.
    void ReportLatency() override {
        latencyReports++;
        // A lock held by the reporting thread makes the try fail here. Waiting for the thread
        // imitates a host that would then hang.
        std::thread([&] {
            for (auto* lock : {&plugin.stateLock, &plugin.pluginLock, &plugin.processingLock})
                EXPECT_TRUE(RTryLocker(*lock));
        }).join();
    }
    RAudioPlugin& plugin;
    std::map<int, double> values;
    int latencyReports = 0;
};

void SendProgram(RSundrelAudioEffectPlugin& plugin, uint8_t program) {
    const uint8_t message[] = {0xC0, program, 0};
    plugin.ProcessMIDIEvent(0, message);
}
void ChangeProgram(RSundrelAudioEffectPlugin& plugin, uint8_t program) {
    SendProgram(plugin, program);
    const int index = program % plugin.kSnapshots;
    // The change is made later by another thread, so this waits up to about five seconds before
    // giving up.
    for (int i = 0; i < 5000 && plugin.GetCurrentSnapshot() != index; i++) RThread::Sleep(1);
    ASSERT_EQ(plugin.GetCurrentSnapshot(), index);
}

TEST_F(State, ProgramChangesGoThroughTheSnapshots) {
    const auto plugin = Create(), other = Create();
    plugin->SetParameter(0, 0.25, false);
    ChangeProgram(*plugin, 2);
    // Snapshot 2 was not used before and starts with the default, 0 dB in the middle of -24 to 24,
    // and not with the 0.25 of snapshot 0.
    EXPECT_EQ(plugin->GetParameter(0), 0.5);
    plugin->SetParameter(0, 1, false);

    const RXmlItem state = Save(*plugin);
    EXPECT_EQ(state.GetAttribute("PresetIndex"), "2");
    // The current snapshot is what the state itself describes, so it gets no item of its own.
    EXPECT_FALSE(state.FindSubItem("Preset2"));
    Load(*other, state);
    for (Plugin* each : {plugin.get(), other.get()}) {
        EXPECT_EQ(each->GetParameter(0), 1);
        // Program 8 wraps round to snapshot 0, where 0.25 was left.
        ChangeProgram(*each, 8);
        EXPECT_EQ(each->GetParameter(0), 0.25);
        EXPECT_EQ(each->GetPreviousSnapshot(), 2);
        ChangeProgram(*each, 2);
        EXPECT_EQ(each->GetParameter(0), 1);
    }
}

TEST_F(State, AFootSwitchChangesSnapshotAndPresetInItsOrder) {
    const auto other = Create(), plugin = Create();
    plugin->SetParameter(0, 0.25, false);
    plugin->GetPresets().AddPreset("quiet");
    plugin->SetParameter(0, 1, false);
    {
        // Keeps the other instance's program change from finishing while the two requests below
        // are made.
        const RLocker busy(other->stateLock);
        SendProgram(*other, 1);
        SendProgram(*plugin, 1);
        // Requested after the program change, so the preset belongs into snapshot 1. In the wrong
        // order it would overwrite snapshot 0, and the last check would not find 1 there.
        plugin->StepPreset(1);
    }
    for (int i = 0; i < 5000 && plugin->GetParameter(0) != 0.25; i++) RThread::Sleep(1);
    EXPECT_EQ(plugin->GetParameter(0), 0.25);
    ChangeProgram(*plugin, 0);
    EXPECT_EQ(plugin->GetParameter(0), 1);
}

TEST_F(State, AHostThatWritesAFileHearsEveryChangeInItsPlace) {
    const auto plugin = Create();
    plugin->InitProcessing();
    plugin->SetParameter(0, 0.25, false);
    plugin->GetPresets().AddPreset("quiet");
    for (int i = 0; i < 100; i++) {
        SendProgram(*plugin, static_cast<uint8_t>(i));
        // Carries out what is waiting before the next line runs, so no polling is needed here.
        plugin->FinishRequests();
        EXPECT_EQ(plugin->GetCurrentSnapshot(), i % plugin->kSnapshots);
        plugin->StepPreset(1);
        plugin->FinishRequests();
        EXPECT_EQ(plugin->GetParameter(0), 0.25);
        // Noise in has to give sound out in the very next block, straight after a snapshot and a
        // preset were changed.
        EXPECT_NE(PlayThrough(*plugin, {{0, Noise(64)}}, 64)[0], Signal(64)) << "nobody prepares anything";
    }
}

/// Hosts send the values of a song again, before or after the first block.
TEST_F(State, ATriggerThatIsStillUpLeavesTheSongAlone) {
    const auto plugin = Create();
    const int next = plugin->FindParameterByNameExact("Preset trigger - next");
    // The block in between is what lets the plug-in notice the trigger; the request that follows
    // from it is then finished.
    const auto send = [&](Plugin& to, double value) {
        to.SetParameter(next, value, false);
        PlayThrough(to, {}, 64);
        to.FinishRequests();
    };
    plugin->GetPresets().AddPreset("any");
    send(*plugin, 1);
    // Differs from the 0.5 in the preset, so an unwanted load would show.
    plugin->SetParameter(0, 1, false);
    const RXmlItem state = Save(*plugin);
    RXmlItem older = state;
    older.RemoveAttribute("NextPresetTrigger");

    // The host repeats the value before the first block, after one, and for a song that does not
    // know the trigger's position.
    for (const auto& [song, isPlaying] : {std::pair{state, false}, {state, true}, {older, false}}) {
        const auto reopened = Create();
        Load(*reopened, song);
        if (isPlaying) PlayThrough(*reopened, {}, 64);
        send(*reopened, 1);
        EXPECT_EQ(reopened->GetParameter(0), 1);
        // Going down and up again is a new press, and this time the preset is loaded.
        send(*reopened, 0);
        send(*reopened, 1);
        EXPECT_EQ(reopened->GetParameter(0), 0.5);
    }
}

TEST_F(State, HostileValuesAreLimited) {
    const auto plugin = Create();
    const RXmlItem good = Save(*plugin);
    // Key, the value written into the state, and the text expected after a load and a save. Out of
    // range values go to the nearest limit, as 1e9 does to 24 dB. What is no finite number gives
    // the default: 1e999 is too large for a double and becomes 0 dB, and nan becomes 0.5.
    const struct {
        const char *key, *value, *kept;
    } cases[] = {
        {"PresetIndex", "99", "7"},
        {"PresetIndex", "-1", "0"},
        {"upsampling", "100000", "16"},
        {"upsampling", "0", "1"},
        {"MaxLFOBlockSize", "-5", "1"},
        {"CurrentPresetIndex", "-3", "-1"},
        {"ChannelMode", "Surround", "Left + Right"},
        {"ChannelMode", "?", "Left + Right"},
        {"parameterGain", "1e999", "0"},
        {"parameterGain", "1e9", "24"},
        {"Depth", "nan", "0.5"},
    };
    for (const auto& c : cases) {
        // Starts from the good state again, so that one bad value is tested at a time.
        RXmlItem state = good;
        state.SetAttribute(c.key, c.value);
        Load(*plugin, state);
        EXPECT_EQ(Save(*plugin).GetAttribute(c.key).ToUTF8(), c.kept) << c.key << "=" << c.value;
    }
    // Nothing that is expected, as from another program.
    Load(*plugin, RXmlItem("html"));
    EXPECT_EQ(plugin->maxLFOBlockSize, 256);
    EXPECT_EQ(Play(*plugin).size(), 2u);
}

TEST_F(State, TheHostHearsOfALatencyWithoutALock) {
    const auto plugin = Create();
    TestHost host(*plugin);
    RXmlItem state = Save(*plugin);
    state.SetAttribute("upsampling", 2);
    Load(*plugin, state);
    EXPECT_EQ(host.latencyReports, 1);
    plugin->SetUpsamplingFactor(1);
    // Going back from 2 to 1 changes the latency once more. The host checks the locks at both
    // reports.
    EXPECT_EQ(host.latencyReports, 2);
}

TEST_F(State, KeepsTheSurroundChannels) {
    // Without this a stored Surround mode falls back to Left + Right.
    kSurround.Set(true);
    const auto plugin = Create(), other = Create();
    plugin->channelMode = RChannelMode::Surround;
    plugin->surroundChannels[3] = false;
    RXmlItem state = Save(*plugin);
    // Channel 3, counted from 0, is the fourth digit. Seven of eight outputs remain.
    EXPECT_EQ(state.GetAttribute("SurroundChannelsEnable"), "11101111");
    Load(*other, state);
    EXPECT_EQ(other->surroundChannels, plugin->surroundChannels);
    EXPECT_EQ(other->GetChannelCounts().processedOutputs, 7);

    // Older states have a switch only.
    for (const auto& [value, mode] :
         {std::pair{"0", RChannelMode::LeftRight}, {"1", RChannelMode::Surround}}) {
        // The state still has ChannelMode set to Surround, so the older switch has to win for 0 to
        // give Left + Right.
        state.SetAttribute("EnableSurroundProcessing", value);
        Load(*other, state);
        EXPECT_EQ(other->channelMode, mode);
    }
}

TEST_F(State, APresetIsLoadedWhollyOrNotAtAll) {
    const auto plugin = Create();
    TestHost host(*plugin);
    plugin->SetParameter(0, 0.25, false);
    RXmlItem preset("preset"), packed("preset");
    ASSERT_TRUE(plugin->StoreSettings(RXmlContext::Store(preset)));
    packed.SetAttribute("compressed", true);
    // Holds the same settings as the plain preset, but packed into its text, so both ways of
    // loading are covered.
    SaveToItemText(packed, preset, true);

    plugin->SetParameter(0, 1, false);
    RString& knob = plugin->modulation.multiParameters[0].name;  // it moves nothing, so states leave it out
    knob = "Wobble";
    const std::string before = Text(Save(*plugin));
    RXmlItem damaged = preset, unreadable = packed;
    // The effect throws at this after reading its depth, so the refusal comes in the middle of a
    // load. The other one fails when it is unpacked.
    damaged.SetAttribute("Damaged", true);
    unreadable.SetText("1234");
    const auto load = [&](const RXmlItem& stored) {
        // Turns an exception into false, so both kinds of refusal look the same to the checks.
        return Guarded("", false, [&] { return plugin->GetPresets().ApplyPresetNode(stored); });
    };
    for (const RXmlItem& refused : {damaged, unreadable}) {
        EXPECT_FALSE(load(refused));
        EXPECT_EQ(Text(Save(*plugin)), before);
        EXPECT_EQ(knob, "Wobble");
    }
    // The host must not hear of values that were taken back.
    EXPECT_TRUE(host.values.empty());

    for (const RXmlItem& accepted : {preset, packed}) {
        plugin->SetParameter(0, 1, false);
        EXPECT_TRUE(load(accepted));
        EXPECT_EQ(host.values[0], 0.25);
        // Cleared so that the second preset has to report the value anew.
        host.values.clear();
    }
}

TEST_F(State, NewInstancesStartFromTheDefaultSettings) {
    {
        // This instance is gone before the next one is made, so the value has to come from what
        // was stored.
        const auto plugin = Create();
        plugin->SetParameter(0, 0.25, false);
        plugin->SetDefaultSettingsToCurrent();
    }
    const auto plugin = Create();
    EXPECT_EQ(plugin->GetParameter(0), 0.25);
    // A snapshot not used before starts from the stored defaults too, not from those of the
    // effect.
    ChangeProgram(*plugin, 5);
    EXPECT_EQ(plugin->GetParameter(0), 0.25);
}

}  // namespace
