/*
 * Opens the maker's pages and the mail program, and checks for a newer version. Addresses come
 * from the loaded maker service. Slow work runs inside WaitForService, and its result is handed
 * back through a local variable. Failures to open a page or a mail program are shown to the user,
 * whereas a failed update check ends quietly.
 */
#include "editor/shell/maker_links.h"

#include "core/file.h"
#include "core/string_format.h"
#include "core/translate.h"
#include "editor/editor.h"
#include "editor/presets/web_commands.h"
#include "effect/update_check.h"
#include "gui/dialogs/message_dialog.h"

namespace {

/// The desktop takes up to a second to say whether it has a program.
bool StartAside(const std::function<bool()>& start) {
    // Stays false unless the work reports success.
    bool started = false;
    WaitForService([&](auto&) { started = start(); });
    return started;
}

void OpenPage(REditor& editor, const RString& page) {
    RMessageDialog::RunOrShowError(&editor, [&] {
        // Loading and building the address happen inside RunOrShowError, so their exceptions reach
        // the user in the same way as the one thrown below.
        RString address = RMakerService::Load().GetAddress(page);
        // An address without a scheme gets plain http; one that names its scheme is left as it is.
        if (address.FindNoCase("://") < 0) address = "http://" + address;
        if (!StartAside([&] { return RFile::ExecuteWWW(address); }))
            throw RException(RStringFormat(RTranslate("Could not open \"{0}\" in your web browser."))
                             << address);
    });
}

}  // namespace

void OpenProductPage(REditor& editor) {
    OpenPage(editor, "/plugins/product.php?id=" + editor.plugin.name);
}

void OpenTutorialsPage(REditor& editor) {
    OpenPage(editor, "/audiotutorials/");
}

void SendMail(REditor& editor) {
    const RString address = RMakerService::Load().supportAddress;
    if (address.IsEmpty())
        RMessageDialog::ShowError(RTranslate("There is no support address."), &editor);
    else if (!StartAside([&] { return RFile::ExecuteMail(address, editor.plugin.name); }))
        RMessageDialog::ShowInformation(
            RTranslate("Could not open your mail client. There is probably none configured in your system."),
            &editor);
}

void RunUpdateCheck(REditor& editor) {
    // A trial run whose result is dropped: a missing address is reported here, before the silent
    // part begins.
    if (!RMessageDialog::RunOrShowError(&editor, [] { RMakerService::Load().GetAddress({}); })) return;

    std::optional<RString> version;
    const bool answered = Guarded("RunUpdateCheck", false, [&] {
        WaitForService([&](auto& wait) {
            // The stop signal goes along so that waiting can be broken off.
            version = CheckForUpdate(RMakerService::Load(wait.stop), editor.plugin.name);
        });
        return true;
    });
    // Tells a failed check from an answer without a newer version, as version is empty in both
    // cases.
    if (!answered) return;
    if (!version)
        return RMessageDialog::ShowInformation(RTranslate("No new updates have been found."), &editor);

    const RString question =
        RStringFormat(RTranslate(
            "There is a newer version {0} available. Would you like to proceed to the download page?"))
        << *version;
    if (RMessageDialog::AskQuestion(question, &editor)) OpenPage(editor, GetDownloadPage(editor.plugin.name));
}
