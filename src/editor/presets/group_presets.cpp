#include "editor/presets/group_presets.h"

#include "editor/editor.h"
#include "editor/presets/preset_bar.h"
#include "effect/settings/settings_presets.h"
#include "plugin/parameters/parameter_base.h"

namespace {

/// Past the plug-in, which would take the first of them for a parameter that is to be learned.
void SendToHost(RAudioPlugin& plugin, std::span<const RPluginParameterInfo> records) {
    RAudioPluginAdapter* host = plugin.GetHost();
    for (const RPluginParameterInfo& record : records) {
        for (int i = 0; host && record.adapter && i < record.adapter->count; i++) {
            const int index = record.adapter->firstIndex + i;
            host->SendAutomation(index, plugin.GetParameter(index));
        }
    }
}

}  // namespace

void AddGroupPresets(RControl& panel, RPresetManagerPluginGroup& presets) {
    RPresetBar& bar =
        CreatePresetBar(panel, presets.manager, {.buttons = RPresetButtons::IconOnly, .random = true});
    presets.manager.onChange.Connect(
        &bar, [&presets](auto*, auto&) { SendToHost(REditor::Current().plugin, presets.GetRecords()); });
}
