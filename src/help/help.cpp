/*
 * Answers what controls ask of the help: a page, a manual or a picture of their window. One static
 * service does it, and Install makes it known. A page comes first in a modal window; only if the
 * user chooses the browser there does a manual get written and opened. Whatever writes files runs
 * through Work, so that a failure becomes a message.
 */
#include "help/help.h"

#include "core/file.h"
#include "core/product.h"
#include "core/translate.h"
#include "gui/controls/control.h"
#include "gui/controls/help_service.h"
#include "gui/dialogs/files/ready_dialogs.h"
#include "gui/dialogs/message_dialog.h"
#include "gui/raster/bitmap.h"
#include "gui/window/window_system.h"
#include "help/documentation_generator.h"
#include "help/help_page.h"
#include "help/help_window.h"
#include "help/picture_folder.h"
#include "module/module.h"

namespace {

// Numbers run from 00 to 99, so two digits are enough for each.
constexpr int kScreenshots = 100;

RString WithoutMaker(RString name) {
    name.ReplaceNoCase(RString(kProduct.maker) + " ", "");
    return name;
}

/// Makes the folder. Some controls bear names that came with a preset, which must not lead out of it.
RString PrepareManualPath(const RControl& control) {
    RString name = WithoutMaker(control.GetName());
    name.ReplaceChar(u'/', "_");
    // Without slashes these two names are the only ones left that mean a folder; ".." becomes
    // "__".
    if (name == "." || name == "..") name.ReplaceChar(u'.', "_");
    const RString folder =
        RPath::Combine(RPath::CombineWithDirectoryOf(GetModuleDataPath(), "Documentations"), name);
    RFile::CreatePath(folder);
    return RPath::Combine(folder, name + "_documentation.htm");
}

/// The first number that is free, or else the last one.
RString PrepareScreenshotPath() {
    const RString folder = RModule::GetDocumentationPath();
    RFile::CreatePath(folder);
    const RString start = RPath::Combine(folder, WithoutMaker(RModule::GetInstance().GetName()));
    // With 00 and 01 taken this gives 02. Once all are taken, 99 is given again and its picture
    // replaced.
    for (int number = 0;; number++) {
        const RString path = start + RString::FromInteger(number, 10, 2, u'0') + ".png";
        if (number == kScreenshots - 1 || !RFile::Exists(path)) return path;
    }
}

/// For work that takes a moment and may fail.
void Work(RControl& about, const std::function<void()>& work) {
    // The cursor's scope lies within the function that is run, so a throw ends it before the error
    // leaves.
    RMessageDialog::RunOrShowError(&about, [&] {
        const RCursorOverrideScope busy(static_cast<int>(RStdCursor::Wait));
        work();
    });
}

class Service final : public RHelpService {
public:
    void ShowControlHelp(RControl& about, Request request) override;
    void GenerateDocumentation(RControl& about) override;
    void SavePicture(RControl& about) override;

    // Called untested, so it must be set before the first request for a manual.
    bool (*isEditor)(const RControl& control) = nullptr;
};

constinit Service service;

void Service::ShowControlHelp(RControl& about, Request request) {
    const RHelpPage page(about);
    // The window below runs until the user closes it, and the control may be gone by then.
    const RWeakPtr<RControl> described = page.described;
    RControl& window = about.GetRoot();
    if (page.IsEmpty()) {
        // F1 on a control without help stays silent; only the button owes an answer.
        if (request == Request::Button)
            RHelpWindow::ShowMessage(RTranslate("Sorry, no help is defined for this control."), window);
        return;
    }
    // The order matters: `described` is tested after the window has closed.
    if (!RHelpWindow::Show(RContentDataPtr::CreateWithSTML(page.GetMarkup()), window) || !described) return;
    Work(*described, [&] {
        const RString file = PrepareManualPath(*described);
        RHelp::WriteManual(*described, file, isEditor(*described));
        RFile::OpenDocument(file);
    });
}

void Service::GenerateDocumentation(RControl& about) {
    // Asked outside Work, without the wait cursor; no file means that nothing is written.
    if (const auto file = AskManualFile(about))
        Work(about, [&] { RHelp::WriteManual(about, *file, isEditor(about)); });
}

void Service::SavePicture(RControl& about) {
    Work(about, [&] {
        RBitmap picture;
        about.GetRoot().RenderToBitmap(picture);
        SavePNGFile(picture, PrepareScreenshotPath());
    });
}

}  // namespace

void RHelp::Install(bool (*isEditor)(const RControl& control)) {
    service.isEditor = isEditor;
    RHelpService::Install(&service);
}
