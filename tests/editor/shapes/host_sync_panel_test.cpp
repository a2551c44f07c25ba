/*
 * Works the controls of the host sync panel by mouse and checks that edits reach the sync object
 * and that each accepted one is announced.
 */
#include "editor/shapes/host_sync_panel.h"

#include "../editor_fixture.h"
#include "gui/controls/panel.h"
#include "plugin/midi/host_sync.h"

using HostSyncPanelTest = EditorFixture;

TEST_F(HostSyncPanelTest, EditsChangeTheRateAndAreAnnounced) {
    RAudioPluginHostSync sync;
    RWindow window(&Editor(), "Sync", "Sync");
    RPanel& panel = window.AddClient<RPanel>("Sync");
    BuildHostSyncPanel(sync, panel);
    int notices = 0;
    panel.OnNotify.Connect(&panel, [&](auto*, auto&) { notices++; });
    Run([&] { window.ShowModeless(); });

    Click("synclength/Up");
    EXPECT_EQ(sync.GetRate(), 4) << "disabled while the switch is off";
    Click(CaptionButton(panel, "enabled"));
    Click("synclength/Up");
    Click("synctype/Up");
    Wheel(Find("syncphase"), 1);
    EXPECT_TRUE(sync.enabled);
    EXPECT_EQ(sync.GetRate(), 8 * 1.5);
    EXPECT_GT(sync.GetPhaseOffset(), 0.25);
    // The switch, the two steps and the wheel turn count once each; the first click, made while
    // disabled, adds nothing.
    EXPECT_EQ(notices, 4);
}
