/*
 * Runs the viewer window for help and reads the user's choice from its modal result. Both public
 * functions go through Run and differ in whether the browser button is there. That button closes
 * the window with `kViewInBrowser`, the value that Show compares with.
 */
#include "help/help_window.h"

#include "core/translate.h"
#include "gui/controls/button.h"
#include "gui/dialogs/viewer_window.h"
#include "gui/layout/layout.h"
#include "gui/window/window_system.h"

namespace {

constexpr int kLeastWidth = 400;
constexpr int kViewInBrowser = kModalYes;

constexpr const char* kBrowserHelp =
    "<name>View in web browser button</name> generates the documentation as HTML and opens it in your web"
    " browser. This has a few advantages. First you can control the layout, font sizes etc., the same way"
    " you are used to in your browser. Second, you can browse it offline, thus without having the "
    "software open, on your mobile for instance.";

// Relies on the viewer's last layout being its row of buttons with OK in front, so it can run only
// when the window has been constructed.
void AddBrowserButton(RViewerWindow& window) {
    RLayout& row = *window.GetLastLayout();
    RControl& ok = *row.GetControls().front();
    auto& button = row.Add<RButton>("Generate", RTranslate("View in web browser"));
    button.modalValue = kViewInBrowser;
    button.SetHelp(RTranslate(kBrowserHelp));
    row.Insert(ok);  // which moves it to the end
}

int Run(const RContentDataPtr& content, RControl& parent, const RString& title, bool offersBrowser) {
    // Declared before the window, so it ends after the window is destroyed.
    const RCursorOverrideScope ownCursors;
    RViewerWindow window(&parent, "help", content, title, true);
    window.minimalClientSize.x = kLeastWidth;
    window.flags.autoSaveState = false;
    // This and the settings above must come before ShowModal, which returns only when the window
    // is closed.
    if (offersBrowser) AddBrowserButton(window);
    return window.ShowModal();
}

}  // namespace

bool RHelpWindow::Show(const RContentDataPtr& content, RControl& parent, const RString& title) {
    return Run(content, parent, title, true) == kViewInBrowser;
}

void RHelpWindow::ShowMessage(const RContentDataPtr& content, RControl& parent, const RString& title) {
    // The result is dropped, since there was no browser button to choose.
    Run(content, parent, title, false);
}
