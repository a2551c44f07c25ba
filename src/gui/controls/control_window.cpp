/*
 * Joins a control to its native window. The constructor and destructor keep a shared list of the
 * controls that have one, and the remaining methods turn requests of the window system into calls
 * on the control, or read its current state to answer them. The control's stored size and the
 * native size may differ while it is collapsed.
 */
#include "gui/controls/control_window.h"

#include "core/permanent.h"
#include "gui/controls/renderer.h"
#include "gui/window/window_system.h"

namespace {
constinit RPermanent<std::vector<RControl*>> allWindows;
}

RControlWindow::RControlWindow(RControl& control, const RString& title, bool inTaskbar)
    : control(control),
      native(RWindowSystem::Current(), *this, title, inTaskbar, control.position, control.size) {
    allWindows.object.push_back(&control);
}

RControlWindow::~RControlWindow() {
    std::erase(allWindows.object, &control);
    if (allWindows.object.empty()) allWindows.object.shrink_to_fit();
}

// Weak pointers let a caller close windows while going through the result; an entry whose control
// is gone turns null.
std::vector<RWeakPtr<RControl>> RControl::GetAllWindows() {
    return {allWindows.object.begin(), allWindows.object.end()};
}

RControl* RControlWindow::ControlOf(RWindowClient* client) {
    const auto* window = dynamic_cast<RControlWindow*>(client);
    return window ? &window->control : nullptr;
}

RWindowTraits RControlWindow::GetWindowTraits() {
    const RControlFlags& flags = control.flags;
    RWindowTraits traits{
        .popup = flags.closesOnFocusLoss || control.controlType == RControlType::Menu,
        .mouseWhileInactive = flags.takesMouseWhileInactive,
        .acceptsFiles = flags.acceptsDroppedFiles,
        .needsKeyboard = control.focusedControl && control.focusedControl->WantsKeyboard(),
        .resizableX = flags.resizableX,
        .resizableY = flags.resizableY,
        .minimalSize = control.collapsed ? RPoint{} : control.minimalSize,
        .maximalSize = control.maximalSize,
        .owner = control.owner ? control.owner->GetNativeWindow() : nullptr,
    };
    return traits;
}

void RControlWindow::PaintWindow(RBitmap& picture, bool isNew) {
    if (isNew) control.dirtyRect = control.GetOwnRect();
    if (control.laidOut) RRenderer::PaintWindow(control, picture);
}

void RControlWindow::OnMouseLeave() {
    if (!native.HasCapture()) control.OnMouseLeave();
}

void RControlWindow::OnNativeResized(RPoint size) {
    // A collapsed window reports its reduced size, which must not replace the full size needed for
    // expanding again.
    if (!control.collapsed) control.SetSize(size);
}

bool RControlWindow::DropFiles(const std::vector<RString>& paths) {
    if (IsBlocked()) return false;
    RArray<RString> files;
    for (const RString& path : paths) files.Append(path);
    // The search climbs from the innermost control under the cursor. The first one that accepts
    // files decides, even if it answers false.
    for (RControl* taker = &control.FindDeepestChildAt(native.GetCursorPos()); taker; taker = taker->parent)
        if (taker->flags.acceptsDroppedFiles) return taker->OnDropFiles(files);
    return false;
}
