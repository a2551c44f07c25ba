/*
 * Plays blocks while parameters, targets, presets and whole states change, and checks that the
 * audio side neither allocates memory nor falls silent. The first two tests count allocations and
 * lost parameter changes directly. The other two pass small functions to CountGaps, which works
 * them against the playing. Its result has to be 0 for ordinary work; where loading or switching
 * is among the functions the result is ignored, and the run has to get through without a crash or
 * a deadlock.
 */
#include <thread>

#include "allocations.h"
#include "core/random.h"
#include "count_gaps.h"
#include "plugin/parameters/parameter_base.h"
#include "shell_fixture.h"

namespace {

using Realtime = ShellTest;

TEST_F(Realtime, ABlockAllocatesNothing) {
    const auto plugin = Create();
    plugin->InitProcessing();
    NoisePlayer noise(4096);
    // Starts after the plug-in is prepared and the noise exists, so that memory taken for these is
    // not counted.
    const AllocationWatch watch;
    // The size 4096 is beyond the 500 samples the effect accepts at once, and 1 is the smallest
    // block. Divided by 4096 they give a new parameter value in each round, from 1/4096 up to 1.
    for (int size : {64, 4096, 1, 500}) {
        for (int i = 0; i < plugin->GetParameterCount(); i++) plugin->SetParameter(i, size / 4096.0, false);
        // A note on and a program change, as both reach the plug-in on the audio thread.
        const uint8_t note[] = {0x90, 60, 100}, program[] = {0xC0, 3, 0};
        plugin->ProcessMIDIEvent(0, note);
        plugin->ProcessMIDIEvent(0, program);
        noise.Play(*plugin, size);
    }
    EXPECT_EQ(watch.Count(), 0);
}

TEST_F(Realtime, SavingTakesNoChangeBack) {
    const auto plugin = Create();
    std::atomic<bool> done = false;
    std::thread saver([&] {
        while (!done) Save(*plugin);
    });
    int lost = 0;
    for (int i = 0; i < 20000; i++)
        for (int parameter : {0, 2}) {
            plugin->SetParameter(parameter, i % 2, false);
            plugin->GetParameterValueName(parameter);  // takes a moment
            // The values 0 and 1 are exact, so any difference means that the saving thread wrote
            // an older value back.
            lost += plugin->GetParameter(parameter) != i % 2;
        }
    // Has to come before join, which would otherwise wait for a loop that does not end.
    done = true;
    saver.join();
    EXPECT_EQ(lost, 0);
}

TEST_F(Realtime, OnlyLoadingIsSilent) {
    const auto plugin = Create();
    plugin->InitProcessing();
    const auto save = [&] { EXPECT_TRUE(Save(*plugin).HasAttribute("parameterGain")); };
    const auto automate = [&] {
        plugin->SetParameter(RRandom::NextBelow(2), RRandom::NextUnit(), false);
        // Gives the other threads a turn, so that the calls interleave.
        std::this_thread::yield();
    };
    const auto look = [&] {
        for (int i = 0; i < plugin->GetParameterCount(); i++) plugin->GetParameterValueName(i);
        plugin->GetLatency();
    };
    EXPECT_EQ(CountGaps(*plugin, 3000, {save, automate, look}), 0);

    RXmlItem states[] = {Save(*plugin), Save(*plugin)};
    // With differing upsampling factors a load often has to rebuild the processing and not just
    // set values.
    states[1].SetAttribute("upsampling", 2);
    const auto load = [&] { Load(*plugin, states[RRandom::NextBelow(2)]); };
    const auto switchSnapshot = [&] {
        plugin->SelectSnapshot(RRandom::NextBelow(8));
        plugin->StepPreset(1);
        std::this_thread::yield();
    };
    // The count is dropped here, since a load may be silent for a while.
    CountGaps(*plugin, 3000, {save, automate, look, load, switchSnapshot});
}

/// Modulators and multiparameters move parameters while others save, learn, switch banks and draw lots.
TEST_F(Realtime, ModulationGoesOnWhileItIsChanged) {
    const auto plugin = Create();
    plugin->InitProcessing();
    // Binds the four modulators by reference; another number of them would not compile.
    auto& [lfo, follower, envelope, random] = plugin->modulation.modulators;
    RMultiParameter& knob = plugin->modulation.multiParameters[0];
    for (RLFO& modulator : plugin->modulation.modulators) {
        modulator.targets.StartLearning(true);
        // Two different values make an interval of 0.2 to 0.8. The modulators share parameters 0
        // and 1 in turn, so two of them compete for each.
        for (double value : {0.2, 0.8}) plugin->SendAutomation(modulator.index % 2, value);
        modulator.targets.StopLearning();
        // The index serves as the mode, so four different modes run at once.
        modulator.settings.mode = static_cast<RLFOMode>(modulator.index);
        modulator.SetEnabled(true);
    }
    plugin->assignments.AttachController("Rate");
    for (RMultiParameter& multiParameter : plugin->modulation.multiParameters)
        multiParameter.name = RString::FromInteger(multiParameter.index);
    knob.valueMode = RMultiParameterValueMode::ByFirstParameter;

    const auto save = [&] { EXPECT_TRUE(Save(*plugin).FindSubItem("LFOs")->FindSubItem("LFO0")); };
    const auto savePresets = [&] {
        RXmlItem item;
        follower.StorePreset(item);
        plugin->modulation.StorePreset(item);
        plugin->assignments.StorePreset(item);
        plugin->GetParameterValueName(knob.value.adapter->firstIndex);
        knob.SortBanks(1, true);
        std::this_thread::yield();
    };
    const auto learn = [&] {
        // Starting with true replaces the targets while the modulator may be moving them, and
        // toggling it afterwards lets it start and stop in the middle of this.
        lfo.targets.StartLearning(true);
        for (int i = 0; i < 20; i++) plugin->SendAutomation(RRandom::NextBelow(2), RRandom::NextUnit());
        lfo.targets.StopLearning();
        lfo.SetEnabled(!lfo.IsEnabled());
        std::this_thread::yield();
    };
    const auto arrange = [&] {
        // Starting with false keeps the existing targets, so the list is extended while it is in
        // use.
        knob.targets.StartLearning(false);
        plugin->SendAutomation(1, RRandom::NextUnit());
        knob.targets.StopLearning();
        knob.mode = static_cast<RMultiParameterMode>(RRandom::NextBelow(4));
        knob.SaveBank(RRandom::NextBelow(4));
        knob.ReverseBanks();
        plugin->modulation.MoveMultiParameter(0, 0);
        std::this_thread::yield();
    };
    const auto play = [&] {
        const uint8_t notes[][3] = {{0x90, 60, 90}, {0xB0, 1, 70}, {0x80, 60, 0}};
        // Just the second byte of each message is handed on, so the controllers are 60, 1 and 60
        // again, with a fixed value.
        for (const auto& message : notes) plugin->assignments.ProcessController(0, message[1], 0.5);
        std::this_thread::yield();
    };
    EXPECT_EQ(CountGaps(*plugin, 3000, {save, savePresets, learn, arrange, play}), 0);

    for (RLFO* modulator : {&follower, &envelope}) modulator->presets.AddPreset("Any");
    const auto randomize = [&] {
        plugin->modulation.RandomizeAll();
        random.presets.LoadPresetAt(0);
        std::this_thread::yield();
    };
    // Taken once before the threads start, so that each load brings back the same state.
    const RXmlItem state = Save(*plugin);
    const auto load = [&] { Load(*plugin, state); };
    CountGaps(*plugin, 2000, {save, savePresets, learn, arrange, randomize, load});
}

}  // namespace
