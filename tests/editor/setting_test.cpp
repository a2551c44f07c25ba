/*
 * Follows a setting from its control to the plug-in and the host, and back. Show() builds a window
 * whose rows are bound to live settings: a host parameter, a switch with a callback and a choice,
 * in a panel that has a switch of its own. The tests move these controls or change the settings
 * from outside, then compare what is shown, what is stored and which calls the recording host
 * received.
 */
#include "editor/owned_window.h"
#include "editor/setting_rows.h"
#include "editor_fixture.h"
#include "gui/controls/check_box.h"
#include "gui/controls/knob.h"
#include "gui/controls/switcher.h"
#include "gui/controls/tracker.h"
#include "gui/controls/value_button.h"
#include "values/identifiers.h"

namespace {

using Call = RecordingHost::Call;
constexpr const char* kFrequency = "LFO 1 - Frequency";

/// A window with one row of every sort.
class SettingTest : public EditorFixture {
protected:
    // Each call makes a new window from the settings as they are. The reference it returns ends
    // with that window.
    RWindow& Show() {
        Run([&] {
            RPanel& panel = AddPanel(window.Create(&Editor(), "Rows", "Rows", RPoint{400, 200}),
                                     {"Panel", "Panel"}, settings.followerProject);
            AddRows(panel,
                    {
                        {"Frequency", "Frequency", "", settings.parameters[RModulatorSettings::Frequency]},
                        {"Fast", "Fast", "", RSetting(settings.hiSpeed).Then([this] { updates++; })},
                        {"Mode", "Mode", "", plugin.channelMode, AsChoice(kChannelModes)},
                    });
            window->Show();
        });
        return *window.Get();
    }

    // Refers to the settings of the running plug-in, so writing here changes them without any
    // control.
    RModulatorSettings& settings = plugin.modulation.modulators[0].settings;
    // Initialized for its side effect: it switches the panel on before a test can call Show(). It
    // must stay below settings, since members are initialized in the order of their declaration.
    const bool switchedOn = settings.followerProject = true;
    int updates = 0;
    // Declared last and so destroyed first, before updates, which the callback of the row "Fast"
    // still refers to.
    ROwnedWindow<RWindow> window;
};

TEST_F(SettingTest, ADragIsOneGestureAndIsHeardAtOnce) {
    auto& tracker = Find<RTracker>(Show(), "Frequency");
    Press(tracker, {20, 5});
    MoveBy({30, 0});
    EXPECT_EQ(host.Count(Call::Begin), 1);
    EXPECT_EQ(host.Count(Call::End), 0);
    Release();

    const int index = IndexOf(kFrequency);
    // Begin and End enclose two calls, although the button was pressed, moved and released.
    ASSERT_EQ(host.calls.size(), 4u);
    EXPECT_EQ(host.calls.front().kind, Call::Begin);
    EXPECT_EQ(host.calls.back().kind, Call::End);
    EXPECT_EQ(host.ValuesOf(index).back(), plugin.GetParameter(index));
    EXPECT_NEAR(plugin.GetParameter(index), tracker.GetShownRange().high, 1e-12);
}

TEST_F(SettingTest, ShowsWhatTheHostDoesAndDoesNotSendItBack) {
    const RXmlItem before = SaveState();
    auto& tracker = Find<RTracker>(Show(), "Frequency");
    const double shown = tracker.GetShownRange().high;
    Automate(kFrequency, 0.75);
    EXPECT_NEAR(tracker.GetShownRange().high, 0.75, 1e-9);
    EXPECT_EQ(tracker.GetContent().GetText().ToUTF8(), TextOf(kFrequency));
    // The state was saved before the automation, so the tracker has to return to its first
    // position.
    LoadState(before);
    EXPECT_NEAR(tracker.GetShownRange().high, shown, 1e-9);
    // Neither the automation nor the load may come back to the host as an edit, which would
    // overwrite what it has just set.
    EXPECT_TRUE(host.calls.empty());
}

TEST_F(SettingTest, EditsReachThoseWhoLearn) {
    RParameterToEditContainer& targets = plugin.modulation.multiParameters[0].targets;
    targets.StartLearning(true);
    Drag(Find(Show(), "Frequency"), {20, 5}, {60, 5});
    targets.StopLearning();
    EXPECT_EQ(targets.GetFirst().parameterIndex, IndexOf(kFrequency));
}

TEST_F(SettingTest, SwitchesWriteAndTheCaptionSwitchDisablesItsPanel) {
    Show();
    Click("Fast");
    EXPECT_TRUE(settings.hiSpeed);
    EXPECT_EQ(updates, 1);
    Click(CaptionButton(Find("Panel"), "enabled"));
    EXPECT_FALSE(settings.followerProject);
    EXPECT_FALSE(Find("Fast").IsEnabled());

    // The window's state file holds both switches as they were, and must not bring them back.
    window.Close();
    // Changed only after the window is closed, so the reopened one has to take the values from the
    // settings.
    settings.hiSpeed = false;
    settings.followerProject = true;
    Show();
    EXPECT_TRUE(settings.followerProject && !settings.hiSpeed && Find("Fast").IsEnabled());
}

TEST_F(SettingTest, RowsTakeTheKindOfControlOfTheEditorMode) {
    SetMode(RValueControlKind::Knob);
    // The type given to Find() is the check here; the control itself is not used.
    Find<RKnob>(Show(), "Frequency");
    SetMode(RValueControlKind::Button);
    // The change of mode closes the window, so it has to be shown again to get rows of the new
    // kind.
    EXPECT_FALSE(window);
    Find<RValueButton>(Show(), "Frequency");
    Find<RSwitcher>("Mode");
    Find<RCheckBox>("Fast");
}

TEST_F(SettingTest, AnOwnedWindowOutlivesItsWaitingHandler) {
    // Closing the editor comes last, because Show() needs it as the owner.
    for (const bool withTheEditor : {false, true}) {
        const RWeakPtr<RControl> shown = &Show();
        bool wasAlive = false;
        Run([&] {
            // The handler waits here inside ShowModal() while the code below closes the window.
            // The line after it runs only when the question has ended, and notes whether the
            // window still existed then.
            RWindow(shown, "", "Question").ShowModal();
            wasAlive = shown != nullptr;
        });
        withTheEditor ? CloseEditor() : Run([&] { window.Close(); });
        EXPECT_FALSE(window);
        EXPECT_TRUE(wasAlive);
        EXPECT_EQ(shown.Get(), nullptr);
    }
}

}  // namespace
