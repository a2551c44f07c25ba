/*
 * Steps through the stored presets behind a progress window and lets each play for a fixed time
 * while its gain is computed, provided that the right keys are held.
 */
#include "editor/presets/loudness_batch.h"

#include "core/translate.h"
#include "effect/effect_layer.h"
#include "gui/dialogs/message_dialog.h"
#include "gui/dialogs/progress_window.h"
#include "gui/window/window_system.h"
#include "platform/keys.h"

namespace {
constexpr uint64_t kListeningTime = 5000;  // milliseconds for each preset
}

bool RunLoudnessBatchIfAsked(RControl& parent, RAudioEffectPluginToAudioPluginAdapter& plugin) {
    // Comparing with the whole mask demands every key in it; a test for non-zero would start the
    // batch with just one held.
    if ((parent.GetMouseKeyState() & RModifier::Keys) != RModifier::Keys) return false;
    RWindowSystem& system = parent.GetWindowSystem();
    RMessageDialog::RunOrShowError(&parent, [&] {
        const double count = plugin.GetPresets().GetPresetNames().Count();
        RProgressWindow progress(&parent, RTranslate("Processing presets"), {.maximum = count});
        progress.ShowNow();
        plugin.ComputeAutoGainOfPresets([&](int preset, int) {
            progress.SetPosition(preset);  // so the one in work is finished before a cancel takes hold
            const uint64_t end = system.Milliseconds() + kListeningTime;
            return system.WaitUntil([&] { return system.Milliseconds() >= end; });
        });
    });
    // True even after an error was shown, since the click has been used up either way.
    return true;
}
