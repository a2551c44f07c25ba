/*
 * Checks the window in which MIDI controllers, notes and a preset trigger are assigned. Messages
 * go in through ProcessMIDIEvent as from a host, and Idle lets the window take up what arrived.
 * The results are read both from the window's texts and from the plug-in's assignments, which have
 * to agree with each other.
 */
#include "multiparameter_fixture.h"
#include "presets/preset_manager.h"

namespace {

class MIDISettingsWindow : public MultiParameterFixture {
public:
    RControl& Open() {
        Click(CaptionButton(Editor(), "settings"));
        Choose(1);
        return Top();
    }
    // The low four bits of the status are the channel counted from 0, so 0xB2 is a controller on
    // the channel shown as 3.
    void Send(uint8_t status, uint8_t number, uint8_t value) {
        const uint8_t message[] = {status, number, value, 0};
        plugin.ProcessMIDIEvent(0, message);
    }
    void Toggle(const char* panel, const char* key) { Click(CaptionButton(Find(panel), key)); }
    RListBox& List() { return Find<RListBox>("Controllers/Controllers"); }

    static constexpr int kAttach = 2;  // in the pencil's menu
    RMIDIAssignments& midi = plugin.assignments;
};

TEST_F(MIDISettingsWindow, AttachingLetsTheNextControllerMoveTheMultiParameter) {
    Open();
    // Must not be learned: the row still shows controller 1 after attaching.
    Send(0xB0, 7, 0);  // from before
    ChooseFromPencil(2, kAttach);
    Idle();
    EXPECT_EQ(CountShownWindows(), 2);
    EXPECT_EQ(TextIn(Top(), "Controllers/Parameter"), "MultiParameter 3");
    EXPECT_EQ(TextIn(Top(), "Controllers/Controller"), "1 - Modulation wheel");

    // Even with the queue overrun, the message that comes last has to be the one that is learned.
    for (int i = 0; i < 1000; i++) Send(0xB0, 3, 0);  // more than the queue holds
    Send(0xB2, 74, 0);
    Idle();
    EXPECT_EQ(TextIn(Top(), "Controllers/Channel"), "3");
    EXPECT_EQ(TextIn(Top(), "Controllers/Controller"), "74 - Brightness");

    Click("okbutton");
    EXPECT_EQ(CountShownWindows(), 1);
    Send(0xB2, 74, 127);
    // A pitch bend after the window was confirmed: learning is over, so controller 74 stays
    // assigned.
    Send(0xE0, 0, 0);
    Idle();
    EXPECT_EQ(Get("MultiParameter 3"), 1);
    EXPECT_EQ(midi.controllers[0].controller, 74);
}

TEST_F(MIDISettingsWindow, AttachingSaysWhenNoControllerIsFree) {
    midi.controllersEnabled = true;
    for (RController& controller : midi.controllers) controller.enabled.value = true;
    ChooseFromPencil(0, kAttach);
    EXPECT_EQ(TextIn(Top(), "Info"), "Sorry, all controllers are already in use.");
}

TEST_F(MIDISettingsWindow, EverythingThatLearnsTakesTheMessagesOfItsKind) {
    Open();
    EXPECT_FALSE(List().IsEnabled());
    for (const char* panel : {"Controllers", "Notes", "PresetSwitchTrigger"}) Toggle(panel, "Enable");
    // Both rows learn at once, and row 3 between them does not, so it keeps controller 1
    // throughout.
    for (int row : {2, 7}) {
        ClickRow(List(), row);
        Toggle("Controllers/MIDI", "Learn");
    }
    Toggle("Notes/MIDI", "Learn");
    Toggle("PresetSwitchTrigger", "Learn");

    // Controllers keep their number, while channel pressure, pitch bend and notes count as 128,
    // 129 and 131. The note assignment ignores the first three messages and stays at 48 until the
    // note 60 arrives.
    const struct {
        uint8_t status;
        int controller, note;
    } messages[] = {{0xB4, 60, 48}, {0xD4, 128, 48}, {0xE4, 129, 48}, {0x94, 131, 60}};
    for (const auto& [status, controller, note] : messages) {
        Send(status, 60, 64);
        Idle();
        for (int row : {2, 3, 7}) EXPECT_EQ(midi.controllers[row].controller, row == 3 ? 1 : controller);
        EXPECT_EQ(midi.presetController.controller, controller);
        EXPECT_EQ(midi.noteControllers[0].note, note);
    }
    // The low half of each status is 4, which is channel 5.
    EXPECT_EQ(midi.presetController.channel, 5);
    EXPECT_EQ(midi.noteControllers[0].channel, 5);
}

TEST_F(MIDISettingsWindow, EditsGoToTheSelectedRowAndSurviveAState) {
    midi.controllersEnabled = true;
    Open();
    Click(List(), CenterOf(List().GetCheckBoxRect(5)));
    ClickRow(List(), 5);
    Click("Controllers/Parameter");
    Pick(kFrequency);
    Enter(Find("Controllers/Value"), "440");
    Click("Controllers/Invert");
    for (const char* name : {"Enabled", "Value", "Invert"})
        EXPECT_EQ(
            host.ValuesOf(IndexOf((std::string("MIDI controllers - Controller 6 ") + name).c_str())).size(),
            1u)
            << name;

    Click("Controllers/Parameter");
    // Leaving the parameter list by Escape must keep the frequency chosen before.
    PressKey(RKey::Escape);
    const RXmlItem state = SaveState();
    Automate("MIDI controllers - Controller 6 Value", 0);
    EXPECT_NE(TextIn(Top(), "Controllers/Value"), "440 Hz");
    LoadState(state);
    EXPECT_EQ(TextIn(Top(), "Controllers/Value"), "440 Hz");
    // With Invert on, the top position 127 lands on the row's value, 440 Hz.
    Send(0xB0, 1, 127);
    EXPECT_EQ(TextOf(kFrequency), "440 Hz");
}

TEST_F(MIDISettingsWindow, APresetReplacesTheRows) {
    RController& row = midi.controllers[0];
    row.parameter.Assign(plugin, kFrequency);
    row.enabled.value = true;
    row.controller = 74;
    // Stores the rows as they are now; the changes after it are what loading the preset has to
    // undo.
    RPresetManager("BrivokelControllers", midi).AddPreset("Keyboard");
    row.parameter.Assign(plugin, kMix);
    row.controller = 3;
    Click(CaptionButton(Open(), "presetnext"));
    Idle();
    EXPECT_EQ(TextIn(Top(), "Controllers/Parameter"), kFrequency);
    EXPECT_EQ(TextIn(Top(), "Controllers/Controller"), "74 - Brightness");

    Click(CaptionButton(Top(), "presetbutton"));
    EXPECT_EQ(CountShownWindows(), 3);
    // Closing the editor has to take the two windows above it along.
    CloseEditor();
    EXPECT_EQ(CountShownWindows(), 0);
}

}  // namespace
