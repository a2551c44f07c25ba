#include "editor/presets/web_commands.h"

#include <future>

#include "core/string_format.h"
#include "core/translate.h"
#include "editor/presets/note_windows.h"
#include "gui/dialogs/message_dialog.h"
#include "gui/dialogs/progress_window.h"
#include "gui/window/window_system.h"
#include "plugin/plugin_settings.h"
#include "presets/preset_exchange.h"

namespace {

struct Stopper : std::stop_source {
    ~Stopper() { request_stop(); }
};

}  // namespace

void WaitForService(const std::function<void(RServiceWait& wait)>& work,
                    const std::function<void(int stepsDone)>& onProgress) {
    RServiceWait wait;
    std::future<void> result;
    Stopper stopper;  // goes before the result, which waits for the thread
    wait.stop = stopper.get_token();
    result = std::async(std::launch::async, [&] { work(wait); });
    const auto isDone = [&] { return result.wait_for(std::chrono::seconds(0)) == std::future_status::ready; };
    int shown = 0;
    while (RWindowSystem::Current().WaitUntil([&] { return isDone() || wait.stepsDone != shown; }) &&
           !isDone())
        onProgress(shown = wait.stepsDone);
    stopper.request_stop();
    result.get();
}

namespace {

int Exchange(RControl& parent, const RPresetManager& manager) {
    RProgressWindow progress(&parent,
                             RTranslate("Searching for internet connection for online preset exchange"),
                             {.maximum = kExchangeSteps, .showCancel = false});
    progress.ShowNow();
    int added = 0;
    WaitForService(
        [&](RServiceWait& wait) {
            added = PerformOnlinePresetExchange(manager, RMakerService::Load(wait.stop),
                                                [&](int steps) { wait.stepsDone = steps; });
        },
        [&](int stepsDone) {
            progress.SetInfo(RTranslate("Performing online preset exchange"));
            progress.SetPosition(stepsDone);
        });
    return added;
}

/// Shows the failure, or else the text that `work` answers. True when it has worked.
bool Report(const RWeakPtr<RControl>& parent, const std::function<RString()>& work) {
    RString success;
    const bool worked = parent && RMessageDialog::RunOrShowError(parent, [&] { success = work(); });
    if (worked && parent) RMessageDialog::ShowInformation(success, parent);
    return worked;
}

/// After a failure the form comes back, so that what was typed is not lost.
void AskAndSend(RControl& form, const RWeakPtr<RControl>& owner, const std::function<RString()>& send) {
    while (owner && form.ShowModal() == kModalOk)
        if (Report(owner, send)) return;
}

}  // namespace

void ExchangePresetsNow(RControl& parent, const RPresetManager& manager) {
    Report(&parent, [&]() -> RString {
        if (const int added = Exchange(parent, manager))
            return RStringFormat(RTranslate("{0} presets have been added.")) << added;
        return RTranslate(
            "There are no new presets available. Note that presets are managed by our "
            "administrators and this is done usually once a week.");
    });
}

void ExchangePresetsIfDue(RControl& parent, const RPresetManager& manager) {
    Guarded("ExchangePresetsIfDue", [&] {
        if (!kOnlinePresetExchange.Get()) return;
        if (!RMakerService::Load().host.IsEmpty() && IsPresetExchangeDue(manager.GetLibrary().Read()))
            Exchange(parent, manager);
    });
}

void AskAndSubmitPreset(RControl& parent, RPresetTarget& plugin) {
    RNoteWindowWithAttachement form(&parent, "SendPreset");
    AskAndSend(form, &parent, [&] {
        const RPresetAuthor author = form.GetAuthor();
        WaitForService([&](auto& wait) { SubmitPreset(RMakerService::Load(wait.stop), plugin, author); });
        return RTranslate("Your preset has successfully been submitted.");
    });
}

void AskAndSendNote(RControl& parent) {
    RNoteWindow form(
        &parent, "note",
        RTranslate("You can use this form to contact Sundrel directly. You can present your notes, "
                   "opinions, ideas, bugs or just anything you want our people to know. This way we "
                   "would like to improve our software as much as possible!"));
    AskAndSend(form, &parent, [&] {
        const RString note = form.GetNote(), email = form.GetEmail();
        WaitForService([&](auto& wait) { SendNote(RMakerService::Load(wait.stop), note, email); });
        return RTranslate("Your note has successfully been posted.");
    });
}
