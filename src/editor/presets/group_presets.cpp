/*
 * Builds an icon-only preset bar with a Random button and, whenever the manager reports a change,
 * sends the host the parameters of every record in the group.
 */
#include "editor/presets/group_presets.h"

#include "editor/host_updates.h"
#include "editor/presets/preset_bar.h"
#include "effect/settings/settings_presets.h"

void AddGroupPresets(RControl& panel, RPresetManagerPluginGroup& presets) {
    RPresetBar& bar =
        CreatePresetBar(panel, presets.manager, {.buttons = RPresetButtons::IconOnly, .random = true});
    presets.manager.onChange.Connect(&bar, [&presets](auto*, auto&) {
        for (const RPluginParameterInfo& record : presets.GetRecords()) SendOwnParameters(record);
    });
}
