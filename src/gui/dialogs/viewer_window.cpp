/*
 * Fills a window with one viewer for the given content, and titles it with the translated word
 * "Information" when the title is empty.
 */
#include "gui/dialogs/viewer_window.h"

#include "core/translate.h"
#include "gui/controls/scroller.h"

RViewerWindow::RViewerWindow(RControl* parent, const RString& name, const RContentDataPtr& content,
                             const RString& title, bool inTaskbar)
    : RWindow(parent, name, title.IsEmpty() ? RTranslate("Information") : title, {}, inTaskbar) {
    AddClient<RViewer>("viewer", content, true).SetControlType(RControlType::NoBackground);
    AddOkCancel(false);
}
