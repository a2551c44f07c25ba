/*
 * Checks how modulators move parameters, from the bare mapping of a modulation value up to
 * complete runs of the plugin. Apart from the mapping test, the tests aim a modulator at
 * parameters, choose a mode and play samples; the modulation works while blocks are processed, so
 * its output is read from the target afterwards. State carries over from step to step within a
 * test, so the order of notes, levels and switching is part of what is checked.
 */
#include <numbers>

#include "modulation_fixture.h"

namespace {

using Modulator = ModulationTest;

TEST(ModulationRange, StaysWithinTheParameter) {
    using enum RRangeMode;
    // UpAndDown shrinks its swing to stay centred: 0.1 leaves only 0.1 on either side, so it runs
    // from 0 to 0.2. FullRange keeps the width and shifts it: 0.95 with a range of 0.5 becomes 0.5
    // to 1. UpOnly and DownOnly cut off at the end, so 0.3 less 0.5 gives 0. Interval runs from
    // value to maxValue, here downwards.
    const struct {
        RRangeMode mode;
        double value, maxValue, range, low, high;  // for modulations of -1 and 1
    } cases[] = {
        {UpAndDown, 0.1, 0, 1, 0, 0.2},       {UpAndDown, 0.5, 0, 0.5, 0.25, 0.75},
        {FullRange, 0.1, 0, 0.5, 0, 0.5},     {FullRange, 0.95, 0, 0.5, 0.5, 1},
        {FullRange, 0.5, 0, 0.5, 0.25, 0.75}, {UpOnly, 0.1, 0, 0.5, 0.1, 0.6},
        {UpOnly, 0.8, 0, 0.5, 0.8, 1},        {DownOnly, 0.3, 0, 0.5, 0.3, 0},
        {Interval, 0.8, 0.2, 1, 0.8, 0.2},
    };
    for (const auto& c : cases)
        for (bool invert : {false, true}) {
            const double at[] = {MapModulationValue(-1, c.value, c.maxValue, c.range, c.mode, invert),
                                 MapModulationValue(1, c.value, c.maxValue, c.range, c.mode, invert)};
            // Inverting swaps the two ends, so the bool serves as the index: without it the result
            // for -1 must be low, with it the result for 1.
            EXPECT_NEAR(at[invert], c.low, 1e-12) << int(c.mode) << " " << c.value;
            EXPECT_NEAR(at[!invert], c.high, 1e-12) << int(c.mode) << " " << c.value;
        }
}

TEST_F(Modulator, OscillatesFreelyOrWithTheSong) {
    Aim(lfo.targets, "Rate");
    lfo.settings.parameters[Settings::Frequency].value = 1;
    Set("LFO 1 - Enabled", 1);
    const auto wave = [](double turns) { return 0.5 + 0.5 * std::sin(turns * 2 * std::numbers::pi); };

    // Each block of 32 samples is moved as its start wants it.
    for (int block = 1; block <= 40; block++) {
        // Play divides its samples afresh, so the last piece of 1000 starts at 31 * 32 = 992,
        // which is 8 before the end. The target still shows that moment, and at a frequency of 1
        // the turns equal the seconds.
        Play(1000);
        EXPECT_NEAR(Get("Rate"), wave((block * 1000 - 8) / kRate), 1e-3) << block;
    }

    // A turn a bar: the song's position says where it stands.
    lfo.hostSync.enabled = true;
    lfo.hostSync.lengthRecord.value = 7;
    lfo.hostSync.phaseRecord.value = 0;
    plugin->transport.playing = true;
    // A turn takes four units of position: 1 is a quarter turn and gives 1, 3 gives 0, and of the
    // 25.625 turns at 102.5 only the 0.625 counts.
    for (double position : {1.0, 3.0, 102.5}) {
        plugin->transport.songPosition = position;
        Play(32);
        EXPECT_NEAR(Get("Rate"), wave(position / 4), 1e-3);
    }

    // Notes may restart it; then only the tempo counts.
    lfo.isOn = true;
    lfo.RMIDIResetProcessor::phase = 0.25;
    // The song still stands at 102.5, which would give about 0.15. The note restarts the wave at a
    // quarter turn, its crest, so a 1 shows that the position is ignored.
    PlayNote(60, true);
    Play(32);
    EXPECT_NEAR(Get("Rate"), 1, 1e-3);
}

TEST_F(Modulator, TheFirstOfAGroupLeads) {
    RLFO& other = plugin->modulation.modulators[1];
    Aim(lfo.targets, "Rate");
    Aim(other.targets, "Smoothness");
    for (RLFO* modulator : {&lfo, &other}) {
        modulator->settings.phaseSyncGroup = 2;
        modulator->SetEnabled(true);
    }
    lfo.settings.parameters[Settings::Frequency].value = 1;
    Play(5000);
    for (int i = 0; i < 10; i++) {
        Play(1000);
        EXPECT_EQ(Get("Smoothness"), Get("Rate"));
    }
    // Until here the second one matched the first exactly, although its own frequency was left
    // alone. Without its leader it must run on by itself rather than stand still.
    lfo.SetEnabled(false);
    const double before = Get("Smoothness");
    Play(1000);
    EXPECT_NE(Get("Smoothness"), before);
}

TEST_F(Modulator, FollowsTheLevel) {
    Aim(lfo.targets, "Rate");
    lfo.SetEnabled(true);
    lfo.settings.mode = RLFOMode::Envelope;
    const struct {
        RLFOFollowerMode mode;
        float level;
        double expected;
    } cases[] = {
        {RLFOFollowerMode::Linear, 0.5, 0.498},    {RLFOFollowerMode::Squared, 0.25, 0.498},
        {RLFOFollowerMode::Logarithmic, 0.1, 0.6}, {RLFOFollowerMode::Direct, -1, 0},
        {RLFOFollowerMode::Direct, 0, 0.00315},    {RLFOFollowerMode::Linear, 0, 0},
        {RLFOFollowerMode::Logarithmic, 10, 1},
    };
    // The follower is not reset between cases, so each run must be long enough for the previous
    // level to fade. Squared takes the root, so 0.25 reads like 0.5 in Linear. In Logarithmic, 0.1
    // or -20 dB gives 0.6, while 10 ends at the top.
    for (const auto& c : cases) {
        lfo.settings.followerMode = c.mode;
        Play(48000, c.level);
        EXPECT_NEAR(Get("Rate"), c.expected, 0.003) << int(c.mode) << " " << c.level;
    }

    // A longer release counts at once, and only the side-chain is heard when it is wanted.
    Set("LFO 1 - Follower - Release", 1);
    Play(48000, 1);
    Play(4800, 0);
    EXPECT_GT(Get("Rate"), 0.5);
    Set("LFO 1 - Side-chain", 1);
    // The level of 1 no longer counts here, so the output falls. The run is this long because the
    // slow release is still set.
    Play(480000, 1);
    EXPECT_LT(Get("Rate"), 0.2);
}

TEST_F(Modulator, NotesAndLevelsStartTheEnvelope) {
    Aim(lfo.targets, "Rate");
    lfo.SetEnabled(true);
    lfo.settings.mode = RLFOMode::MidiEnvelope;
    lfo.settings.envelopeMode = RLFOEnvelopeMode::Midi;
    PlayNote(60, true);
    PlayNote(64, true);
    Play(4800);
    EXPECT_NEAR(Get("Rate"), 0.5, 0.01);
    PlayNote(60, false);
    Play(48000);
    EXPECT_NEAR(Get("Rate"), 0.5, 0.01) << "a note is held";
    PlayNote(64, false);
    Play(4800);
    EXPECT_NEAR(Get("Rate"), 0, 0.01);

    // A note that ends while something else moves the parameter is over all the same.
    PlayNote(60, true);
    // The note ends in a mode that does not play the envelope. If its end were lost there, it
    // would count as held for good and the output would stay at 0.5 after the switch back.
    lfo.settings.mode = RLFOMode::Normal;
    PlayNote(60, false);
    lfo.settings.mode = RLFOMode::MidiEnvelope;
    Play(9600);
    EXPECT_NEAR(Get("Rate"), 0, 0.01);
    PlayNote(60, true);
    Play(4800);
    EXPECT_NEAR(Get("Rate"), 0.5, 0.01);
    PlayNote(60, false);
    Play(4800);

    // The power of both channels opens at 0.178 and closes at 0.056.
    lfo.settings.envelopeMode = RLFOEnvelopeMode::Audio;
    // The squares of both channels add up: 2 * 0.28² = 0.157 stays closed and 2 * 0.32² = 0.205
    // opens. Then 2 * 0.18² = 0.065 keeps it open and 2 * 0.15² = 0.045 closes it. The order
    // matters, as 0.18 could not open it.
    for (const auto& [level, expected] : {std::pair{0.28f, 0.0}, {0.32f, 0.5}, {0.18f, 0.5}, {0.15f, 0.0}}) {
        Play(9600, level);
        EXPECT_NEAR(Get("Rate"), expected, 0.01) << level;
    }
}

TEST_F(Modulator, ChanceBelongsToTheSong) {
    Aim(lfo.targets, "Rate");
    lfo.SetEnabled(true);
    lfo.settings.mode = RLFOMode::Random;
    plugin->transport.playing = true;
    const auto at = [&](double position) {
        plugin->transport.songPosition = position;
        Play(32);
        return Get("Rate");
    };
    const double first = at(1234.5), second = at(77);
    EXPECT_NE(first, second);
    // The same position must give exactly the same number after a jump elsewhere, so the value has
    // to come from the position and not from a generator that runs on.
    EXPECT_EQ(at(1234.5), first);
    // Worked out elsewhere, with whole numbers of any length.
    EXPECT_NEAR(at(1), 0.922850, 1e-5);
    EXPECT_NEAR(at(2), 0.880125, 1e-5);
    Set("LFO 1 - Randomizer - Smoothness", 0);
    EXPECT_NEAR(at(1.5), (0.922850 + 0.880125) / 2, 1e-5);
}

TEST_F(Modulator, FollowsThePitch) {
    Aim(lfo.targets, "Rate");
    lfo.SetEnabled(true);
    lfo.settings.mode = RLFOMode::Pitch;
    // Turns the target's 0 to 1 back into hertz on a logarithmic scale from 20 to 20000, where 445
    // Hz stands at about 0.449.
    const auto play = [&](double hertz, int length = 96000) {
        Signal tone(length);
        for (size_t i = 0; i < tone.size(); i++)
            tone[i] = static_cast<float>(0.5 * std::sin(i * hertz / kRate * 2 * std::numbers::pi));
        PlayThrough(*plugin, {{0, tone}, {1, tone}}, length);
        return 20 * std::pow(1000, Get("Rate"));
    };
    EXPECT_NEAR(play(445), 445, 2);
    lfo.settings.parameters[Settings::PitchOctaves].value = 1;
    lfo.settings.autoTune = true;
    Set("LFO 1 - Pitch - Auto-tune depth", 1);
    // The nearest note to 445 Hz is the A at 440, and one octave up makes it 880.
    EXPECT_NEAR(play(445), 880, 2);
    Play(48000);
    EXPECT_NEAR(20 * std::pow(1000, Get("Rate")), 880, 2) << "silence has no pitch";

    // Each start of the song tunes the first note as gradually as any other.
    Set("LFO 1 - Pitch - Auto-tune speed", 0);
    Set("LFO 1 - Pitch - Min recognized frequency", 0.43);
    Set("LFO 1 - Pitch - Max recognized frequency", 0.46);
    play(445);
    plugin->InitProcessing();
    // Untuned the result would be 2 * 445 = 890, fully tuned 880. More than 885 means that less
    // than half the way is done, which fails if the tuning reached before InitProcessing lives on.
    EXPECT_GT(play(445, 9600), 885);
}

TEST_F(Modulator, GivesBackWhatItMoved) {
    // Without targets it moves nothing, whether it had any before or not.
    for (const char* id : {"Output gain", "Rate"}) {
        lfo.SetEnabled(true);
        Set(id, 0.75);
        lfo.SetEnabled(false);
        EXPECT_EQ(Get(id), 0.75);
        // Gives it a target and takes it away again, so that the second round starts from a list
        // that was emptied and not from one that never had an entry.
        Aim(lfo.targets, "Rate");
        lfo.SetDefaults();
    }

    Aim(lfo.targets, "Rate");
    Aim(lfo.targets, "Smoothness");
    lfo.targets.Get(1).enabled = false;
    Set("Rate", 0.25), Set("Smoothness", 0.5);
    lfo.SetEnabled(true);
    Play(1000);
    Set("Smoothness", 1);
    lfo.SetEnabled(false);
    EXPECT_EQ(Get("Rate"), 0.25);
    EXPECT_EQ(Get("Smoothness"), 1) << "its target is disabled";

    // Automation switches it off without that, unless it is told to.
    for (bool restores : {false, true}) {
        lfo.settings.restoreWhenDisabled = restores;
        Set("Rate", 0.25);
        lfo.SetEnabled(true);
        Play(1000);
        // This takes the path of automation, through the parameter, whereas SetEnabled stands for
        // the user.
        Set("LFO 1 - Enabled", 0);
        Play(32);
        EXPECT_EQ(Get("Rate") == 0.25, restores);
    }

    // After the user has switched it off, nothing comes back a second time, neither to a song nor to a block.
    lfo.SetEnabled(true);
    Play(1000);
    lfo.SetEnabled(false);
    Set("Rate", 0.75);
    // restoreWhenDisabled is still true from the last round. SetEnabled has already put Rate back
    // to 0.25, so neither saving nor playing may undo the 0.75 set since.
    Save(*plugin);
    Play(32);
    EXPECT_EQ(Get("Rate"), 0.75);
}

TEST_F(Modulator, HostsRecordItsOutput) {
    struct Host : RAudioPluginAdapter {
        void SendAutomation(int index, double value) override { values[index].push_back(value); }
        void GenerateMIDIEvent(int, const uint8_t*) override {}
        void ReportLatency() override {}
        std::map<int, std::vector<double>> values;
    } host;
    plugin->adapter = &host;
    Aim(lfo.targets, "Rate");
    lfo.SetEnabled(true);
    lfo.settings.automationWrite = true;
    plugin->modulation.multiParameters[1].targets.StartLearning(true);
    Play(320);
    const int automated = Find("LFO 1 - Automated value");
    // The 320 samples make ten blocks with one value each. The number of indices is checked first,
    // because operator[] below would add a missing entry itself. A single index means that the
    // moved Rate is not reported as well.
    EXPECT_EQ(host.values.size(), 1u);
    EXPECT_EQ(host.values[automated].size(), 10u);
    EXPECT_EQ(host.values[automated].back(), Get("Rate"));
    EXPECT_EQ(plugin->modulation.multiParameters[1].targets.GetCount(), 1) << "nobody moved a parameter";

    lfo.settings.automationWrite = false;
    lfo.settings.automationRead = true;
    Set("LFO 1 - Automated value", 0.75);
    Play(32);
    EXPECT_EQ(Get("Rate"), 0.75);
    // The host is a local object, so the plugin must let go of it before it is destroyed.
    plugin->adapter = nullptr;
}

}  // namespace
