/*
 * Puts the modulators under extreme load and checks two promises: output and parameters stay in
 * range, and processing makes no numeric allocations. The first case draws settings, targets,
 * notes and sound at random, with modulators free to move each other and themselves. The second
 * builds a fixed chain of modulation, starts counting and then changes modes, notes and block
 * sizes while it plays.
 */
#include "core/random.h"
#include "modulation_fixture.h"
#include "numeric_allocations.h"

namespace {

using ModulationRobustness = ModulationTest;

/// Everything moves anything, itself included, while extreme sound and notes come in.
TEST_F(ModulationRobustness, NothingIsTooMuch) {
    constexpr double kRates[] = {8000, 44100, 48000, 768000};
    // Stretches the draw to -0.3 to 1.3 before limiting it, so nearly a fifth of the values land
    // exactly on 0 and as many on 1.
    const auto draw = [] { return std::clamp(RRandom::NextUnit() * 1.6 - 0.3, 0.0, 1.0); };
    // A fixed seed makes a failing round come back in the next run.
    RRandom::Seed(3);
    for (int round = 0; round < 40; round++) {
        plugin->SetHostSampleRate(kRates[round % 4]);
        // Gives 32, 64, 128, 256 or 512 samples.
        plugin->maxLFOBlockSize = 32 << RRandom::NextBelow(5);
        for (int i = 0; i < plugin->GetParameterCount(); i++)
            if (plugin->GetParameterName(i) != "Preset trigger - next")
                plugin->SetParameter(i, draw(), false);
        for (RLFO& modulator : plugin->modulation.modulators) {
            modulator.targets.Clear();
            for (int i = 0; i < 5; i++) {
                RTargetParameter target;
                target.AssignParameter(*plugin, RRandom::NextBelow(plugin->GetParameterCount()));
                target.rangeMode = static_cast<RRangeMode>(RRandom::NextBelow(5));
                modulator.targets.InsertTarget(i, target);
            }
            RModulatorSettings& settings = modulator.settings;
            // The bounds of these draws have to fit the enumerations, as the cast itself checks
            // nothing.
            settings.mode = static_cast<RLFOMode>(RRandom::NextBelow(5));
            settings.followerMode = static_cast<RLFOFollowerMode>(RRandom::NextBelow(4));
            settings.envelopeMode = static_cast<RLFOEnvelopeMode>(RRandom::NextBelow(2));
            settings.phaseSyncGroup = RRandom::NextBelow(5);
            for (auto* setting :
                 {&settings.followerProject, &settings.envelopeProject, &settings.randomProject,
                  &settings.autoTune, &settings.hiSpeed, &settings.automationWrite})
                *setting = RRandom::NextBit();
            modulator.hostSync.enabled = RRandom::NextBit();
            modulator.SetEnabled(true);
        }
        for (RMultiParameter& multiParameter : plugin->modulation.multiParameters) {
            // The multiparameter of that name is aimed at itself here, which closes a loop.
            Aim(multiParameter.targets, "MultiParameter 2");
            Aim(multiParameter.targets, "LFO 1 - Enabled");
            multiParameter.mode = static_cast<RMultiParameterMode>(RRandom::NextBelow(4));
        }
        plugin->InitProcessing();
        plugin->transport.playing = RRandom::NextBit();

        Signal signal = Noise(1200, round);
        // Every third round gets minus infinity at two places, the others a huge but finite value.
        for (int place : {100, 700}) signal[place] = round % 3 ? 1e30f : -INFINITY;
        // The second pass shows whether the bad samples of the first stay behind in some filter or
        // follower. A note may be released without having been pressed.
        for (int block = 0; block < 2; block++) {
            PlayNote(RRandom::NextBelow(128), RRandom::NextBit());
            for (const Signal& output :
                 PlayThrough(*plugin, {{0, signal}, {1, signal}, {8, signal}}, 1200, {499, 1}))
                for (float sample : output) ASSERT_TRUE(std::isfinite(sample)) << "round " << round;
        }
        for (int i = 0; i < plugin->GetParameterCount(); i++) {
            const double value = plugin->GetParameter(i);
            // NaN fails this too, since it compares false with both limits.
            ASSERT_TRUE(value >= 0 && value <= 1) << plugin->GetParameterID(i).ToUTF8() << " " << value;
        }
    }
}

TEST_F(ModulationRobustness, ABlockAllocatesNothing) {
    // The modulator's index picks its entry, so there must be one for each modulator. The third
    // entry moves the knob, which in turn moves the rate, so a chain is covered as well.
    const char* const moved[] = {"LFO 2 - Shape - Smoothness", "LFO 3 - Envelope - Attack",
                                 "MultiParameter 1", "LFO 4 - Follower - RMS length"};
    Aim(knob.targets, "Rate");
    for (RLFO& modulator : plugin->modulation.modulators) {
        Aim(modulator.targets, moved[modulator.index]);
        modulator.SetEnabled(true);
    }
    plugin->InitProcessing();
    // The player, the targets and the preparation all come before the watch, which should count
    // nothing but what blocks do.
    NoisePlayer noise(2048);
    const NumericAllocationWatch watch;
    for (int i = 0; i < 50; i++) {
        // The modes shift by one with each block, so in 50 blocks each modulator runs through all
        // five ten times. Notes and block sizes alternate alongside.
        for (RLFO& modulator : plugin->modulation.modulators)
            modulator.settings.mode = static_cast<RLFOMode>((i + modulator.index) % 5);
        PlayNote(60, i % 2);
        noise.Play(*plugin, i % 2 ? 64 : 2048);
    }
    EXPECT_EQ(watch.Count(), 0);
}

}  // namespace
