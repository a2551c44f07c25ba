/*
 * Lays out the controls of a host synchronisation from its parameter records, which supply the
 * captions, the help texts and the values.
 */
#include "editor/shapes/host_sync_panel.h"

#include "editor/setting_rows.h"
#include "plugin/midi/host_sync.h"

void BuildHostSyncPanel(RAudioPluginHostSync& sync, RControl& panel) {
    // The callback holds the panel by reference, so the rows must not outlive it. The caption
    // switch goes through here too.
    const auto announced = [&panel](RPluginParameterInfo& record) {
        return RSetting(record).Afterwards([&panel] { panel.PostNotify(); });
    };
    const auto add = [&](const char* key, RPluginParameterInfo& record, RRowControl control) {
        AddRow(panel, {key, record.name, record.help, announced(record), {}, control});
    };
    panel.SetCaption(sync.groupRecord.name);
    panel.SetHelp(sync.groupRecord.help);
    AddCaptionSwitch(panel, announced(sync.groupRecord));
    add("synclength", sync.lengthRecord, RRowControl::Switcher);
    add("synctype", sync.typeRecord, RRowControl::Switcher);
    add("syncphase", sync.phaseRecord, RRowControl::Tracker);
}
