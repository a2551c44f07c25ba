/*
 * Brings open windows up to date after a style has changed, and finds the folder of styles. The
 * current editor's windows are treated directly; the same work is posted for the others, and each
 * run touches only windows of the editor it runs in.
 */
#include "gui/style/style.h"

#include "core/file.h"
#include "gui/controls/control.h"
#include "gui/window/window_system.h"

namespace {
void RefreshWindow(RControl& window) {
    const RWeakPtr<RControl> alive = &window;
    // What has grown with the style shrinks with it; but no dialog, where a slider may be following the
    // mouse.
    const bool tight = window.IsLaidOut() && !window.RunsAsWindow() && window.size == window.minimalSize;
    // `tight` has to be known by now, as the reset changes the minimal size it compares with.
    window.RefreshStyleRecursive();
    window.ResetMinimalSize();
    if (alive && tight) window.Resize(window.minimalSize);
}

void RefreshWindowsOfCurrentEditor(const RStyle& style) {
    for (const RWeakPtr<RControl>& window : RControl::GetAllWindows())
        if (window && &window->GetWindowSystem() == RWindowSystem::CurrentOrNull() &&
            &window->GetStyle() == &style)
            RefreshWindow(*window);
}
}  // namespace

void RStyle::RefreshWindows() {
    // Replacing the token expires the one that earlier posts watch, so only the latest refresh
    // runs. The token also goes with the style, so a late post does not touch a style that is
    // gone.
    latestRefresh = std::make_shared<char>();
    const RWindowSystem* const own = RWindowSystem::CurrentOrNull();
    RWindowSystem::PostToAll([this, own, wanted = std::weak_ptr(latestRefresh)] {
        if (!wanted.expired() && RWindowSystem::CurrentOrNull() != own) RefreshWindowsOfCurrentEditor(*this);
    });
    RefreshWindowsOfCurrentEditor(*this);
}

RString RStyle::GetStylesFolder() const {
    if (!stylesFolder.IsEmpty()) return stylesFolder;
    return RPath::Combine(RFile::GetSystemPath(RFile::SystemPath::data), "RStyles");
}
