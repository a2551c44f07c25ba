/*
 * Keeps one window alive while it is open and parks closed ones in `retired` until the window
 * system settles with no handler waiting, because a running handler may still use its window.
 */
#include "editor/owned_window.h"

#include "gui/window/window_system.h"

ROwnedWindowBase::~ROwnedWindowBase() {
    DisconnectAll();
}

void ROwnedWindowBase::Hold(std::unique_ptr<RControl> newWindow) {
    window = std::move(newWindow);
    window->flags.saveSubControlState = false;
    window->OnClose.Connect(this, &ROwnedWindowBase::OnClose);
    if (!std::exchange(isConnected, true))
        window->GetWindowSystem().OnSettled.Connect(this, &ROwnedWindowBase::OnSettled);
}

void ROwnedWindowBase::Close() {
    if (!window) return;
    // Emptying `window` first makes OnClose find no match for the sender, so the window is not
    // retired twice.
    Retire();
    retired.back()->CloseWindow();
}

void ROwnedWindowBase::OnClose(const ROnNotifyParams& params) {
    if (params.sender == window.get()) Retire();
}

void ROwnedWindowBase::Retire() {
    retired.push_back(std::move(window));
}

void ROwnedWindowBase::OnSettled(const ROnNotifyParams&) {
    if (!retired.empty() && !RWindowSystem::Current().IsHandlerWaiting()) std::exchange(retired, {}).clear();
}
