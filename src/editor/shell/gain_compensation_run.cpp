#include "editor/shell/gain_compensation_run.h"

#include "core/translate.h"
#include "editor/editor.h"
#include "editor/presets/loudness_batch.h"
#include "editor/setting.h"
#include "gui/dialogs/progress_window.h"
#include "gui/window/window_system.h"

namespace {

constexpr int kSteps = 40, kMillisecondsOfAStep = 100;

void ApplyGainCompensation(RSundrelAudioEffectPlugin& plugin) {
    if (!plugin.AdjustOutputGain(plugin.GetCompensationGain())) return;
    // Once more as the user's edit, of which effect and host hear.
    const RSetting gain = *plugin.FindOutputGain();
    gain.Set(gain.Get());
}

void RunAutomaticGainCompensation(REditor& editor) {
    RSundrelAudioEffectPlugin& plugin = editor.plugin;
    if (plugin.IsMeasuringGain()) return;
    if (RSetting(plugin.gainCompensation).Get()) return ApplyGainCompensation(plugin);

    RWindowSystem& system = editor.GetWindowSystem();
    const RAudioPlugin::GainMeasurement measurement(plugin);
    const RCursorOverrideScope busy(static_cast<int>(RStdCursor::Wait));
    RProgressWindow progress(&editor, RTranslate("Computing optimal output gain using AGC"),
                             {.maximum = kSteps, .showCancel = false});
    progress.ShowNow();
    const uint64_t start = system.Milliseconds();
    for (uint64_t step = 1; step <= kSteps; step++) {
        progress.SetPosition(step);
        if (!system.WaitUntil([&] { return system.Milliseconds() - start >= step * kMillisecondsOfAStep; }))
            return;
    }
    ApplyGainCompensation(plugin);
}

}  // namespace

void OnSetAGC(REditor& editor) {
    if (RunLoudnessBatchIfAsked(editor, editor.plugin)) return;
    Guarded("RunAutomaticGainCompensation", [&] { RunAutomaticGainCompensation(editor); });
}
