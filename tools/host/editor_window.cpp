/*
 * Puts a plug-in's editor into a desktop window and keeps both going until the user closes it.
 * ShowEditor opens the window first, since the editor needs its id, then handles window events and
 * the editor's idle work by turns on one thread.
 */
#include "host/editor_window.h"

#include <thread>

#include "core/exception.h"

HostWindow::HostWindow() {
    if (!display) throw RException("There is no display to show the editor on.");
}

platform::Placement HostWindow::Place(platform::Point corner, REditorSize size) const {
    // The editor has its own handle.
    const platform::Point fixed{size.width, size.height};
    return {{corner.x, corner.y, fixed.x, fixed.y}, fixed, fixed};
}

void HostWindow::Show(const std::string& title, REditorSize size) {
    const platform::Box screen = display->GetWorkArea({});
    // Centres the window: an 800 pixel editor on a 1920 pixel screen starts at 560. One larger
    // than the screen starts at its edge instead of outside.
    const platform::Point corner{screen.x + std::max(screen.width - size.width, 0) / 2,
                                 screen.y + std::max(screen.height - size.height, 0) / 2};
    id = display->OpenWindow(
        {.placement = Place(corner, size), .title = title, .inTaskbar = true, .framed = true});
    StaysOpen();
}

void HostWindow::Resize(REditorSize size) {
    // Keeps the corner where the user has moved the window.
    display->Place(id, Place(display->GetScreenOrigin(id), size));
}

bool HostWindow::StaysOpen() {
    while (const auto event = display->NextEvent())
        if (event->kind == platform::DisplayEvent::CloseAsked) return false;
    return !display->IsLost();
}

void ShowEditor(HostedPlugin& plugin, HostWindow& window) {
    const std::optional<REditorSize> size = plugin.GetEditorSize();
    if (size) window.Show(plugin.name, *size);
    // Set before the editor opens, so that a size asked for during opening is already answered.
    plugin.onEditorSize = [&](REditorSize newSize) {
        window.Resize(newSize);
        return true;
    };
    if (!size || !plugin.OpenEditor(window.id)) throw RException("The editor does not open.");
    while (window.StaysOpen()) {
        plugin.IdleEditor();
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
    }
    plugin.CloseEditor();
}
