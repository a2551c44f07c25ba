#pragma once
#include "host/hosted_plugin.h"
#include "platform/display.h"

/// A window on the desktop that a plug-in can show its editor in.
class HostWindow {
public:
    /// Throws when there is no display.
    HostWindow();

    void Show(const std::string& title, REditorSize size);
    void Resize(REditorSize size);
    /// Handles what has happened; false once the user has closed the window.
    bool StaysOpen();

    const std::unique_ptr<platform::Display> display = platform::OpenDisplay();
    platform::WindowId id = 0;

private:
    platform::Placement Place(platform::Point corner, REditorSize size) const;
};

/// Shows the editor until the user closes its window. Throws when it does not open.
void ShowEditor(HostedPlugin& plugin, HostWindow& window);
