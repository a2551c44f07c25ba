/*
 * Keeps windows, pointer and clipboard as plain data, so that each request changes a member which
 * the caller can read back. Methods that look up a window use `at`, which throws for an unknown
 * number.
 */
#include "gui/window/bitmap_display.h"

std::optional<platform::DisplayEvent> RBitmapDisplay::NextEvent() {
    if (events.empty()) return {};
    platform::DisplayEvent event = std::move(events.front());
    events.pop_front();
    return event;
}

platform::WindowId RBitmapDisplay::OpenWindow(const platform::WindowSetup& setup) {
    // Numbers start at 1 and are not used again after closing, so 0 is free to mean no window.
    windows[++lastId] = {setup};
    return lastId;
}

void RBitmapDisplay::CloseWindow(WindowId window) {
    windows.erase(window);
    if (focus == window) focus = 0;
}

void RBitmapDisplay::Place(WindowId window, const platform::Placement& placement) {
    windows.at(window).setup.placement = placement;
}

platform::Point RBitmapDisplay::GetScreenOrigin(WindowId window) {
    const platform::WindowSetup& setup = windows.at(window).setup;
    if (setup.role == platform::WindowSetup::Embedded) return hostOrigin;
    // A child adds its place to that of its parent, up the whole chain: at (10, 20) in a parent at
    // (300, 200) it stands at (310, 220).
    const Point base = setup.role == platform::WindowSetup::Child ? GetScreenOrigin(setup.parent) : Point{};
    return {base.x + setup.placement.box.x, base.y + setup.placement.box.y};
}

bool RBitmapDisplay::WarpPointer(Point screen) {
    if (allowsWarps) pointer.screen = screen;
    return allowsWarps;
}

bool RBitmapDisplay::WriteClipboard(const std::string& format, std::string bytes) {
    clipboardFormat = format;
    clipboard = std::move(bytes);
    return true;
}

bool RBitmapDisplay::PollClipboard(std::optional<std::string>& answer) {
    // When the formats differ, `answer` stays as the caller passed it.
    if (requestedFormat == clipboardFormat) answer = clipboard;
    return true;
}
