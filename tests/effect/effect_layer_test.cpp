/*
 * Builds a plug-in around the small test effect and checks what the layer between the two does.
 * The cases go from creation and teardown through channel names and audio to presets stepped by
 * automation. Audio goes in through PlayThrough after InitProcessing, and the effect's own
 * records, such as its longest block, show how the plug-in cut up and passed on what it got.
 * Preset loads finish at a later time, so the last case polls a parameter where the others look at
 * once.
 */
#include "effect/effect_layer.h"

#include "core/thread.h"
#include "effect/channel_names.h"
#include "play_through.h"
#include "plugin/plugin_settings.h"
#include "shell_fixture.h"

namespace {

using EffectLayer = ShellTest;

TEST_F(EffectLayer, CreatesAPluginAroundAnEffect) {
    // A dispatcher that answers 0 to everything stands for an effect that declines. Create has to
    // return null for it, as it does for no dispatcher at all.
    const auto refuse = [](void*, int64_t, RDispatchArguments*) -> int64_t { return 0; };
    EXPECT_EQ(RSundrelAudioEffectPlugin::Create(nullptr), nullptr);
    EXPECT_EQ(RSundrelAudioEffectPlugin::Create(refuse), nullptr);

    std::unique_ptr<RAudioPlugin> plugin = Create();
    ASSERT_NE(plugin, nullptr);
    // The effect's own parameters come first, unless their order key says otherwise.
    const std::vector<const char*> first{"Output gain", "Rate", "Side-chain", "LFO 1 - Enabled"};
    for (size_t i = 0; i < first.size(); i++) EXPECT_EQ(plugin->GetParameterID(i).ToUTF8(), first[i]);
    EXPECT_EQ(plugin->GetParameterID(plugin->GetParameterCount() - 1), "Smoothness");
    // The plug-in owns its effect, so destroying it must bring the count of living effects back to
    // zero.
    plugin.reset();
    EXPECT_EQ(SmallEffect::alive, 0);
}

TEST_F(EffectLayer, NamesTheChannels) {
    const struct {
        bool surround;
        int buses;
        const char *inputs, *outputs;
    } cases[] = {
        {false, 1, "In L,In R", "Out L,Out R"},
        {false, 2, "In L,In R,Sidechain L,Sidechain R", "Out L,Out R"},
        {false, 3, "In L,In R,Sidechain L 1,Sidechain R 1,Sidechain L 2,Sidechain R 2", "Out L,Out R"},
        {true, 2,
         "In 0,In 1,In 2,In 3,In 4,In 5,In 6,In 7,Sidechain 0,Sidechain 1,Sidechain 2,Sidechain 3,"
         "Sidechain 4,Sidechain 5,Sidechain 6,Sidechain 7",
         "Out 0,Out 1,Out 2,Out 3,Out 4,Out 5,Out 6,Out 7"},
    };
    // Joining with commas makes a missing, extra or misplaced name show up in a single comparison.
    const auto join = [](const RArray<RString>& names) {
        std::string list;
        for (const RString& name : names) list += (list.empty() ? "" : ",") + name.ToUTF8();
        return list;
    };
    for (const auto& c : cases) {
        kSurround.Set(c.surround);
        RAudioPlugin plugin;
        ChannelNames::Build(plugin, c.buses);
        EXPECT_EQ(join(plugin.inputChannelNames), c.inputs);
        EXPECT_EQ(join(plugin.outputChannelNames), c.outputs);
        EXPECT_EQ(plugin.GetInputBusCount(), c.buses);
    }
}

TEST_F(EffectLayer, FeedsTheEffect) {
    const auto plugin = Create();
    SmallEffect& effect = EffectOf(*plugin);
    plugin->InitProcessing();
    const Signal ones(1200, 1), zeros(1200);
    // Channels 0 and 1 are silent and 8 and 9 carry ones, so a level at the output can only come
    // from the side-chain, which is off at first.
    const std::map<int, Signal> inputs{{0, zeros}, {1, zeros}, {8, ones}, {9, ones}};
    EXPECT_NEAR(PlayThrough(*plugin, inputs, 1200)[0].back(), 0, 1e-6);
    EXPECT_EQ(effect.longestBlock, 500);
    EXPECT_EQ(effect.lastTime.songPosition, -1) << "the song stands still";

    // Its side-chain is on from the next block, and a moving parameter makes blocks short.
    effect.depth = 0;
    // The run after this lets the switch take effect and its output is dropped. The longest block
    // is then cleared, so that only the run with the moving gain is measured.
    plugin->SetParameter(2, 1, false);
    PlayThrough(*plugin, inputs, 1200);
    effect.longestBlock = 0;
    plugin->SetParameter(0, 0.75, false);
    const Signal rising = PlayThrough(*plugin, inputs, 1200, {1200})[0];
    // The 1200 samples are handed over as one block, yet the effect must get at most 32 at a time
    // while the gain glides.
    EXPECT_EQ(effect.longestBlock, 32);
    EXPECT_LT(rising[100], rising[600]);
    // Position 0.75 is 12 dB, a factor of about 3.98 on an input of 1.
    EXPECT_NEAR(rising.back(), std::pow(10, 12 / 20.0), 0.1);

    // Only a measured gain counts.
    for (const auto& [factor, gain] : {std::pair{0.0, 12.0}, {NAN, 12.0}, {0.5, 5.98}, {1e9, 24.0}}) {
        // Each factor works on the gain the one before left: 0 and NaN are refused and keep 12 dB,
        // 0.5 takes off 6.02 dB to give 5.98, and 1e9 ends at the limit of 24 dB.
        EXPECT_EQ(plugin->AdjustOutputGain(factor), factor > 0);
        EXPECT_NEAR(effect.description.parameters[0].value, gain, 0.01);
    }
}

TEST_F(EffectLayer, StepsThroughPresetsByAutomation) {
    const auto plugin = Create();
    plugin->InitProcessing();
    // The presets differ only in the gain they were stored with. It stays at 0.75 afterwards
    // although the first preset is made current, so the first expected step to 0.5 proves a load.
    for (double position : {0.25, 0.5, 0.75}) {
        plugin->SetParameter(0, position, false);
        plugin->GetPresets().AddPreset("any");
    }
    plugin->GetPresets().currentPreset.Set({0});

    const int previous = plugin->FindParameterByNameExact("Preset trigger - previous");
    const int next = plugin->FindParameterByNameExact("Preset trigger - next");
    const struct {
        int trigger;
        double position, gain;
    } steps[] = {
        {next, 0.6, 0.75},   {next, 0.67, 0.5},     {next, 1, 0.5},      {next, 0, 0.5},
        {next, 1, 0.75},     {previous, 0.5, 0.75}, {previous, 1, 0.5},  {previous, 0, 0.5},
        {previous, 1, 0.25}, {previous, 0, 0.25},   {previous, 1, 0.75},
    };
    // A trigger fires once when it rises past a point between 0.6 and 0.67, and must fall again
    // before the next step. Going back from the first preset wraps around to the last.
    for (const auto& step : steps) {
        {
            const RLocker loaded(plugin->stateLock);  // a block during a load would hear nothing
            plugin->SetParameter(step.trigger, step.position, false);
            PlayThrough(*plugin, {}, 64);
        }
        // The lock is released before this wait. Steps that change nothing pass at once, so a
        // wrong load that comes late only shows in a following step.
        for (int i = 0; i < 5000 && plugin->GetParameter(0) != step.gain; i++) RThread::Sleep(1);
        EXPECT_EQ(plugin->GetParameter(0), step.gain) << step.trigger << " " << step.position;
    }
}

}  // namespace
