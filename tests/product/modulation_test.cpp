/*
 * Measures from outside what the oscillator, the follower and notes do to the filters. A steady
 * tone is played through the plug-in, its gain in each short window is turned back into the
 * control signal, and that is compared with a formula. The oscillator runs on from one call of
 * Listen to the next, so the time already played counts in what a test expects. The last tests
 * send notes and read the frequency of a filter as text instead.
 */
#include "effect/plugin_shell.h"
#include "plugin/effects/modulation_plugin_base.h"
#include "product_fixture.h"

namespace {

/// Everything that moves the filters, read from a shelf that raises a tone by the control signal: from -24 dB
/// at 0 to 24 dB at 1.
class Modulation : public ProductTest {
protected:
    static constexpr double kTone = 1000, kAmplitude = 0.5;
    // Over a whole period the mean power of a sine is half its squared amplitude, whatever its
    // phase. This length has to change along with the tone or the sample rate.
    static constexpr int kWindow = 48;  // one period of the tone

    void SetUp() override {
        // The shelf begins at 20 Hz, far below the tone of 1000 Hz, so the tone gets the full gain
        // of the shelf.
        Start({{"Filter 1 - Type", "High shelf"},
               {"Filter 1 - Frequency", "20"},
               {"Filter 1 - Resonance", "28%"},
               {"Filter 1 - Gain range", "50%"},
               {"Filter 1 - Quality", "Ultra"}});
    }

    /// The control signal of both channels, one value for each window.
    std::array<std::vector<double>, 2> Listen(double seconds, double sideChain = 0) {
        const int length = static_cast<int>(seconds * kRate);
        const Signal tone = Sine(kTone, kAmplitude, length), side = Sine(kTone, sideChain, length);
        const auto output = PlayThrough(*plugin, {{0, tone}, {1, tone}, {8, side}, {9, side}}, length, {300});
        std::array<std::vector<double>, 2> controls;
        for (int c = 0; c < 2; c++)
            for (int start = 0; start + kWindow <= length; start += kWindow) {
                double power = 0;
                for (int i = 0; i < kWindow; i++) power += output[c][start + i] * output[c][start + i];
                const double gain = std::sqrt(power / kWindow * 2) / kAmplitude;
                // Turns the gain back into the control signal: a factor of 1 is 0 dB and gives
                // 0.5, 24 dB gives 24 / 48 + 0.5 = 1, and -24 dB gives 0.
                controls[c].push_back(20 * std::log10(gain) / 48 + 0.5);
            }
        return controls;
    }
    // A window stands for its middle: window 0 lies at 24 samples, which is 0.5 ms.
    static double TimeOf(size_t window) { return (window + 0.5) * kWindow / kRate; }
};

/// A sine from 0 to 1.
double Swing(double turns) {
    // Begins at 0.5 on the way up and reaches 1 after a quarter of a turn.
    return (std::sin(2 * std::numbers::pi * turns) + 1) / 2;
}

TEST_F(Modulation, TheOscillatorFollowsItsSettings) {
    const struct {
        const char* name;
        Settings settings;
        double (*expected)(double time, int channel);
    } cases[] = {
        {"as delivered", {}, [](double t, int) { return Swing(4 * t); }},
        {"rate", {{"LFO - Rate", "10"}}, [](double t, int) { return Swing(10 * t); }},
        {"inverted", {{"LFO - Invert", "On"}}, [](double t, int) { return 1 - Swing(4 * t); }},
        {"apart",
         {{"LFO - Phase difference", "90"}},
         [](double t, int c) { return Swing(4 * t + c * 0.25); }},
        {"apart backwards",
         {{"LFO - Phase difference", "-90"}},
         [](double t, int c) { return Swing(4 * t - c * 0.25); }},
        {"trimmed",
         {{"Filter 1 - Trim", "50%"}},
         [](double t, int) { return std::max(Swing(4 * t) * 2 - 1, 0.0); }},
        {"turned range", {{"Filter 1 - Gain range", "-50%"}}, [](double t, int) { return 1 - Swing(4 * t); }},
        {"triangle",
         {{"Shape - Shape", "Triangle"}},
         [](double t, int) {
             // The arcsine of a sine runs in straight lines between -pi/2 and pi/2, which becomes
             // 0 to 1 here.
             return std::asin(std::sin(2 * std::numbers::pi * 4 * t)) / std::numbers::pi + 0.5;
         }},
    };
    for (const auto& test : cases) {
        // A new plug-in begins its oscillator at the start of a turn and has none of the settings
        // of the case before. It also needs the shelf again, which SetUp made for the first one
        // only.
        Renew();
        SetUp();
        Start(test.settings);
        const auto controls = Listen(0.5);
        for (int c = 0; c < 2; c++)
            for (size_t i = 2; i < controls[c].size(); i++)
                ASSERT_NEAR(controls[c][i], test.expected(TimeOf(i), c), 0.02)
                    << test.name << " at " << TimeOf(i) << " s in channel " << c;
    }
}

TEST_F(Modulation, AnotherShapeTakesOverSlowly) {
    // At 4 Hz, 0.255 s is just over one turn, so the sine is at about 0.56. Taking over the saw at
    // once would make the signal leap to 1.
    const double last = Listen(0.255)[0].back();  // on the way up; the saw is at its top
    Set("Shape - Shape", "Saw");
    EXPECT_NEAR(Listen(0.02)[0][1], last, 0.05);
    // 0.255 + 0.02 + 0.975 is 1.25 s, exactly five turns, so the next measurement begins with a
    // new turn and its formula can count from 0.
    Listen(0.975);
    const auto control = Listen(0.25)[0];
    for (size_t i = control.size() / 2; i < control.size() - 2; i++)
        ASSERT_NEAR(control[i], 1 - 2 * TimeOf(i), 0.02) << i;
}

TEST_F(Modulation, AShapeThatWasLoadedIsThereFromTheStart) {
    Start({{"Shape - Shape", "Saw"}});
    const auto control = Listen(0.2)[0];
    // Ten windows are 10 ms, too short to hide a slow change from another shape. The 0.2 s end
    // before the first turn does, so the formula needs no wrap.
    for (size_t i = 10; i < control.size(); i++) ASSERT_NEAR(control[i], 1 - 2 * TimeOf(i), 0.02) << i;
}

TEST_F(Modulation, TheOscillatorKeepsStepWithTheSong) {
    Start({{"Synchronization - Synchronization", "On"}, {"Synchronization - Length", "1 / 8"}});
    // At 90 beats a minute the song moves on by 1.5 quarter notes a second, which is the factor in
    // the formula below.
    plugin->transport.tempo = 90;
    plugin->transport.songPosition = 7.3;
    plugin->transport.playing = true;
    const auto expect = [](const std::vector<double>& control, double start, const char* name) {
        // Two turns in a quarter note, which begins a quarter of a turn late.
        for (size_t i = 2; i < control.size(); i++)
            ASSERT_NEAR(control[i], Swing((start + TimeOf(i) * 1.5) * 2 + 0.25), 0.02) << name << i;
    };
    expect(Listen(0.5)[0], 7.3, "first bar ");
    plugin->transport.songPosition = 20;  // the user goes elsewhere
    expect(Listen(0.5)[0], 20, "jump ");

    auto& effect = static_cast<RSundrelAudioEffectPlugin&>(*plugin).GetEffect();
    static_cast<RModulationPluginBaseSyncSimple&>(effect).SetRateFromSync();
    // Two turns in a quarter note at 1.5 quarter notes a second make 3 Hz.
    EXPECT_EQ(TextOf("LFO - Rate"), "3.00 Hz");
}

TEST_F(Modulation, TheFollowerMeasuresWhatItIsGiven) {
    // At full depth the oscillator has no part in the signal. Its phase difference is set, and the
    // second channel is the one measured, to show that the follower isn't shifted by it.
    Start({{"Follower - Follower", "On"},
           {"Follower - Depth", "100%"},
           {"Follower - RMS length", "50"},
           {"LFO - Phase difference", "90"}});
    const double level = kAmplitude / std::sqrt(2);
    const auto measure = [&](double sideChain = 0) { return Listen(0.5, sideChain)[1].back(); };
    EXPECT_NEAR(measure(), level, 0.01);
    Play(Signal(100, 1e15f));  // another plug-in has burst
    // This result is dropped: it gives the follower half a second to forget the burst, after which
    // the level has to be right again.
    measure();
    EXPECT_NEAR(measure(), level, 0.01);
    Set("Follower - Max level", "-6");
    // At -6 dB a level of about 0.5 counts as full, so 0.354 reads as 0.354 / 0.501 = 0.705.
    EXPECT_NEAR(measure(), level / std::pow(10, -0.3), 0.01);
    Set("Follower - Max level", "silence");
    EXPECT_NEAR(measure(), 1, 0.01);
    Set("Follower - Max level", "0");
    Set("Follower - Side-chain", "On");
    EXPECT_NEAR(measure(0.2), 0.2 / std::sqrt(2), 0.01);
    // The level would be 5 / sqrt(2) = 3.5, but the control signal ends at 1.
    EXPECT_NEAR(measure(5), 1, 0.01);
    Set("Follower - Side-chain", "Off");

    // The equalizer's fourth band lies at the tone.
    RXmlItem state = Save();
    state.SetAttribute("FollowerEqEnabled", "1");
    Load(state);
    EXPECT_NEAR(measure(), level, 0.01);
    Set("Follower Eq - Equalizer band 4 - Gain 4", "-12");
    EXPECT_NEAR(measure(), level / std::pow(10, 0.6), 0.01);
    // Silently back to 0 dB, as a morph between snapshots moves it.
    plugin->SetParameter(IndexOf("Follower Eq - Equalizer band 4 - Gain 4"), 0.5, true);
    // The silent change has to take effect with this call, or the band would go on cutting by 12
    // dB.
    plugin->ParametersChanged();
    EXPECT_NEAR(measure(), level, 0.01);
}

TEST_F(Modulation, TheFollowerBlendsWithTheOscillator) {
    Start({{"Follower - Follower", "On"}, {"Follower - RMS length", "50"}, {"Follower - Depth", "25%"}});
    const auto control = Listen(0.5)[0];
    // The first 200 ms are left out, since the follower has to fill its 50 ms average first.
    for (size_t i = 200; i < control.size(); i++)
        ASSERT_NEAR(control[i], 0.75 * Swing(4 * TimeOf(i)) + 0.25 * kAmplitude / std::sqrt(2), 0.02);
}

TEST_F(Modulation, NotesRestartTheOscillator) {
    RXmlItem state = Save();
    state.GetOrAddSubItem("MIDIReset").SetAttribute("Enabled", "1");
    state.GetOrAddSubItem("MIDIReset").SetAttribute("Phase", "0.5");
    Load(state);
    // Moves the oscillator to 0.4 of a turn, so going on from there differs from the restart at
    // 0.5.
    Listen(0.1);
    const uint8_t note[] = {0x90, 60, 100};
    plugin->ProcessMIDIEvent(0, note);
    const auto control = Listen(0.2)[0];
    for (size_t i = 2; i < control.size(); i++)
        ASSERT_NEAR(control[i], Swing(4 * TimeOf(i) + 0.5), 0.02) << i;
}

TEST_F(Modulation, FiltersFollowNotes) {
    const struct {
        const char* setting;
        const char* value;
        int channel, note, velocity;
        const char* frequency;
    } cases[] = {
        {"Enabled", "1", 0, 69, 100, "440 Hz"},      {"Enabled", "0", 0, 69, 100, "800 Hz"},
        {"Enabled", "1", 0, 0, 100, "20.0 Hz"},  // below the range
        {"Channel", "2", 0, 69, 100, "800 Hz"},      {"Channel", "2", 1, 69, 100, "440 Hz"},
        {"MinNote", "70", 0, 69, 100, "800 Hz"},     {"MaxNote", "69", 0, 69, 100, "440 Hz"},
        {"MinVelocity", "0.5", 0, 69, 50, "800 Hz"}, {"MaxVelocity", "0.5", 0, 69, 100, "800 Hz"},
    };
    for (const auto& test : cases) {
        RXmlItem state = Save();
        RXmlItem& follow = state.GetOrAddSubItem("MIDIFollow2");
        // The saved state still has the attributes of the case before, which would mix with this
        // one.
        follow.SetAttributes({});
        follow.SetAttribute("Enabled", "1");
        // May overwrite the "Enabled" set just above, as the case that switches following off
        // does.
        follow.SetAttribute(test.setting, test.value);
        Load(state);
        // Comes after loading, which would bring back the saved frequency. Where 800 Hz is
        // expected, the note was not followed.
        Set("Filter 2 - Frequency", "800");
        const auto send = [&](int status, int velocity) {
            // Channels count from 0 in the message and from 1 in the setting, so "2" fits channel
            // 1 here. Velocities are compared as a part of 127: 50 is 0.39 and lies below a
            // minimum of 0.5.
            const uint8_t message[] = {static_cast<uint8_t>(status + test.channel),
                                       static_cast<uint8_t>(test.note), static_cast<uint8_t>(velocity)};
            plugin->ProcessMIDIEvent(0, message);
        };
        send(0x90, test.velocity);
        // Letting go of the note must not move the filter back.
        send(0x80, 0);
        EXPECT_EQ(TextOf("Filter 2 - Frequency"), test.frequency) << test.setting << " " << test.value;
        EXPECT_EQ(TextOf("Filter 1 - Frequency"), "20.0 Hz");
    }
}

TEST_F(Modulation, AChordMovesAFilterOnce) {
    RXmlItem state = Save();
    state.GetOrAddSubItem("MIDIFollow1").SetAttribute("Enabled", "1");
    state.GetOrAddSubItem("MIDIFollow1").SetAttribute("NoteOnOnlyFirst", "1");
    Load(state);
    Set("Filter 1 - Follow MIDI offset", "12");
    // No key is released in between, so just the first note counts: 69 is 440 Hz, and an offset of
    // 12 semitones doubles it to 880 Hz. Following the last note would give about 1319 Hz.
    for (uint8_t note : {69, 74, 76}) {
        const uint8_t message[] = {0x90, note, 100};
        plugin->ProcessMIDIEvent(0, message);
    }
    EXPECT_EQ(TextOf("Filter 1 - Frequency"), "880 Hz");
}

}  // namespace
