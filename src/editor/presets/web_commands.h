#pragma once
#include <atomic>
#include <functional>
#include <stop_token>

class RControl;
class RPresetManager;
class RPresetTarget;

/// What the work and the editor that waits for it tell each other.
struct RServiceWait {
    std::atomic<int> stepsDone = 0;
    std::stop_token stop;  // requested when the editor closes
};
/// Has a thread do the work while editor and host go on, and throws what it threw. An editor that closes
/// meanwhile still waits for the work, which has to watch `stop`. `onProgress` follows `stepsDone`.
void WaitForService(const std::function<void(RServiceWait& wait)>& work,
                    const std::function<void(int stepsDone)>& onProgress = {});

// Commands that talk to the maker's web service. Each waits, and tells the user how it went; anything may
// have gone afterwards. The host's windows stay alive while the service is busy.

/// "Exchange now!", whether or not the automatic exchange is on.
void ExchangePresetsNow(RControl& parent, const RPresetManager& manager);
/// The automatic exchange: only when it is switched on and due, and without a word on how it went.
void ExchangePresetsIfDue(RControl& parent, const RPresetManager& manager);
/// Shows the form, and sends the plug-in's present settings with what was entered.
void AskAndSubmitPreset(RControl& parent, RPresetTarget& plugin);
/// Shows the note form, and sends the note.
void AskAndSendNote(RControl& parent);
