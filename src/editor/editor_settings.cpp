/*
 * Loads and saves the tablet mode through one stored switch, so both use the same key, and hands
 * the editor's present size to the plug-in as the default.
 */
#include "editor/editor_settings.h"

#include "editor/editor.h"
#include "plugin/plugin_settings.h"

namespace {
RStoredSwitch GetStoredTabletMode() {
    return {kPluginConfiguration, "TabletMode", tabletMode};
}
}  // namespace

void LoadTabletMode() {
    tabletMode = GetStoredTabletMode().Get();
}

void SaveTabletMode() {
    GetStoredTabletMode().Set(tabletMode);
}

void SetDefaultSizeToCurrent(const REditor& editor) {
    editor.plugin.SetDefaultSize({editor.GetWidth(), editor.GetHeight()});
}
