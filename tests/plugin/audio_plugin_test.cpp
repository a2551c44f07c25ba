/*
 * Drives a plugin the way a host would and checks what comes back: automation, notes, latency,
 * tail, song position, state and presets. The test host turns the plugin's calls into text, so one
 * string comparison covers their values, number and order. Elsewhere the tests set public fields
 * such as the transport directly and then query the plugin.
 */
#include <gtest/gtest.h>

#include <fstream>
#include <sstream>

#include "temp_folder.h"
#include "test_plugin.h"

namespace {

/// A host that writes down what it hears.
class TestHost : public RAudioPluginAdapter {
public:
    void SendAutomation(int index, double value) override { log << index << '=' << value << ' '; }
    void GenerateMIDIEvent(int delta, const uint8_t* message) override {
        log << '@' << delta;
        // Without the conversion to int the stream would print the bytes as characters.
        for (int i = 0; i < 4; i++) log << ' ' << int(message[i]);
    }
    void ReportLatency() override { log << "latency "; }
    // Empties the log as well, so each expectation sees just the calls since the previous one.
    std::string Take() {
        const std::string text = log.str();
        log.str({});
        return text;
    }

private:
    std::ostringstream log;
};

TEST(AudioPlugin, TalksBackToItsHost) {
    TestHost host;
    TestPlugin plugin;
    plugin.adapter = &host;
    plugin.delay = 64;
    plugin.UpdateLatency();
    // The delay has not changed since the first call, so the host must not hear of it twice.
    plugin.UpdateLatency();
    EXPECT_EQ(host.Take(), "latency ");
    plugin.SendNote(7, 3, 60, 1, true);
    // 147 is 144 + 3, a note-on with 3 in its channel bits, and 127 is the full velocity.
    EXPECT_EQ(host.Take(), "@7 147 60 127 1");
    plugin.gain.value = 0.5;
    plugin.ResendAllAutomation();
    EXPECT_EQ(host.Take(), "0=0.5 1=0 ");
}

TEST(AudioPlugin, ReportsItsTail) {
    // Tail of the effect, upsampling, tail for the host.
    for (const auto& [effect, factor, tail] :
         {std::tuple{-1, 1, -1}, {-1, 2, 16383}, {1000, 4, 16634}, {1000, 1, 1000}}) {
        struct : RAudioPlugin {
            // Within the struct, tail is the member; below it, the bare name is the expected value
            // from the list.
            int GetEffectTail() override { return tail; }
            int tail = 0;
        } plugin;
        plugin.tail = effect;
        plugin.SetUpsamplingFactor(factor);
        EXPECT_EQ(plugin.GetTail(), tail);
    }
}

TEST(AudioPlugin, KnowsTheSongOnlyWhileItPlays) {
    TestPlugin plugin;
    plugin.transport.tempo = 90;
    plugin.transport.songPosition = 12;
    EXPECT_EQ(plugin.GetTimeInfo().tempo, 90);
    // While the transport stands still, -1 stands for an unknown position, though the tempo is
    // still given.
    EXPECT_EQ(plugin.GetTimeInfo().songPosition, -1);
    EXPECT_EQ(plugin.GetTimeInfo().denominator, -1);
    plugin.transport.playing = true;
    EXPECT_EQ(plugin.GetTimeInfo().songPosition, 12);

    // Within a block it moves on with every sub-block.
    plugin.maxSubBlockSize = 100;
    plugin.InitProcessing();
    PlayThrough(plugin, {}, 250, {250});
    EXPECT_EQ(plugin.blocks, (std::vector{100, 100, 50}));
    // At 90 beats per minute 1.5 beats pass in a second, so 250 samples move the position by about
    // 0.0085.
    EXPECT_NEAR(plugin.GetTimeInfo().songPosition, 12 + 250 / 44100.0 * 1.5, 1e-9);
}

TEST(AudioPlugin, KeepsItsParametersInTheState) {
    TestPlugin plugin;
    plugin.SetParameter(0, plugin.ParseParameterValueName(0, "25%"), false);
    plugin.SetParameter(1, 1, false);
    RXmlItem state("settings");
    plugin.Store(RXmlContext::Store(state));

    TestPlugin loaded;
    // Store works in both directions; the context decides whether it writes or reads.
    loaded.Store(RXmlContext::Load(state));
    EXPECT_EQ(loaded.GetParameterValueName(0).ToUTF8(), "25.0%");
    EXPECT_EQ(loaded.GetParameterValueName(1).ToUTF8(), "On");
    // Only formats the given value: 0.4 shows as Off although the parameter itself is on.
    EXPECT_EQ(loaded.GetParameterValueNameFrom01(1, 0.4).ToUTF8(), "Off");
    EXPECT_EQ(loaded.GetNameWithoutBlanks().ToUTF8(), "Testeffect");
}

TEST(AudioPlugin, ListsThePresetsOutsideOfFolders) {
    const TempFolder folder;
    TestPlugin plugin;
    const auto load = [&](const char* name) { plugin.LoadPresetFile(RString::FromUTF8(folder / name)); };
    // Tag names match in any case, and the preset inside Directory does not count, which leaves
    // two.
    std::ofstream(folder / "good") << R"(<x><Preset/><Directory><preset/></Directory><PRESET name="b"/></x>)";
    std::ofstream(folder / "damaged") << "<x><preset";
    load("good");
    // A missing file is no error and adds nothing, whereas a damaged one throws.
    load("missing");
    EXPECT_THROW(load("damaged"), RException);
    ASSERT_EQ(plugin.GetPresetList().Count(), 2);
    EXPECT_EQ(plugin.GetPresetList()[1]->GetAttribute("name"), "b");

    plugin.SetPresetsFilePath(RString::FromUTF8(folder / "damaged"));
    // The damaged file neither throws here nor costs the presets already loaded.
    EXPECT_EQ(plugin.GetPresetList().Count(), 2);
    plugin.SetPresetsFilePath(RString::FromUTF8(folder / "late"));
    std::ofstream(folder / "late") << "<x><preset/></x>";
    // The count falls from 2 to 1, so the new file replaces the list instead of extending it.
    EXPECT_EQ(plugin.GetPresetList().Count(), 1) << "read when it is wanted";
}

}  // namespace
