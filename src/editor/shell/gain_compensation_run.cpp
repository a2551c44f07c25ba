/*
 * Sets the output gain to what the gain compensation has found. If the compensation is on, its
 * present value is taken at once. If not, a measurement is started, a progress window waits while
 * it listens, and the value is applied before the measurement ends.
 */
#include "editor/shell/gain_compensation_run.h"

#include "core/translate.h"
#include "editor/editor.h"
#include "editor/presets/loudness_batch.h"
#include "editor/setting.h"

namespace {

constexpr int kSteps = 40, kMillisecondsOfAStep = 100;

void ApplyGainCompensation(RSundrelAudioEffectPlugin& plugin) {
    // False means there is nothing to announce.
    if (!plugin.AdjustOutputGain(plugin.GetCompensationGain())) return;
    // Once more as the user's edit, of which effect and host hear.
    const RSetting gain = *plugin.FindOutputGain();
    gain.Set(gain.Get());
}

void RunAutomaticGainCompensation(REditor& editor) {
    RSundrelAudioEffectPlugin& plugin = editor.plugin;
    if (plugin.IsMeasuringGain()) return;
    if (RSetting(plugin.gainCompensation).Get()) return ApplyGainCompensation(plugin);

    // Must outlive the call below, which reads the measured gain. Leaving the function ends it,
    // also by an exception from Listen.
    const RAudioPlugin::GainMeasurement measurement(plugin);
    RGainProgress(editor, 1, false).Listen();
    ApplyGainCompensation(plugin);
}

}  // namespace

RGainProgress::RGainProgress(RControl& owner, int times, bool showCancel)
    : window(&owner, RTranslate("Computing optimal output gain using AGC"),
             {.maximum = static_cast<double>(times * kSteps), .showCancel = showCancel}) {
    window.ShowNow();
}

void RGainProgress::Listen() {
    RWindowSystem& system = window.GetWindowSystem();
    const uint64_t start = system.Milliseconds();
    for (uint64_t step = 1; step <= kSteps; step++) {
        window.AddPosition(1);
        // Reckoned from the start and not from the step before, so delays don't add up: step 10 is
        // due after 1000 ms even if step 9 was late.
        system.WaitUntil([&] { return system.Milliseconds() - start >= step * kMillisecondsOfAStep; });
        window.ThrowProcessingCancelled();
    }
}

void OnSetAGC(REditor& editor) {
    if (RunLoudnessBatchIfAsked(editor, editor.plugin)) return;
    Guarded("RunAutomaticGainCompensation", [&] { RunAutomaticGainCompensation(editor); });
}
