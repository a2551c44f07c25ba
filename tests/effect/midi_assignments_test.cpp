/*
 * Sends raw MIDI messages into the plug-in and reads the parameters that controllers and notes are
 * assigned to. The fixture switches both kinds of assignment on and centres the pitch bend, and
 * the cases then fill in records and compare the parameters after each message. The last case
 * instead gives an assignment object its own callback and records the preset steps it asks for.
 */
#include "modulation_fixture.h"

namespace {

class MIDIAssignments : public ModulationTest {
protected:
    // Pitch bend arrives with its low seven bits first, so 0 and 64 make 64 * 128 = 8192, the
    // middle of the range. Notes then start out unbent.
    MIDIAssignments() {
        assignments.controllersEnabled = assignments.noteControllersEnabled = true;
        const uint8_t centre[] = {0xE0, 0, 64};
        plugin->ProcessMIDIEvent(0, centre);
    }
    void Send(int status, int first, int second) {
        const uint8_t message[] = {uint8_t(status), uint8_t(first), uint8_t(second)};
        plugin->ProcessMIDIEvent(0, message);
    }
    // Returns the record itself, so that a test can go on changing its mode and range.
    RNoteController& AssignNotes(int place, const char* id, RNoteControllerMode mode) {
        RNoteController& record = assignments.noteControllers[place];
        record.parameter.Assign(*plugin, id);
        record.mode = mode;
        record.enabled.value = true;
        return record;
    }

    // The base class has already built the plug-in when this reference is bound.
    RMIDIAssignments& assignments = plugin->assignments;
};

// A wanted channel of 0 listens to all channels, while 1 to 16 name one: channel 6 hears status
// 0xB5 but not 0xB6. Velocity also follows the release of a note, down to 0, where NoteOnVelocity
// ignores it.
TEST_F(MIDIAssignments, ControllersMoveParameters) {
    RController& record = assignments.controllers[assignments.AttachController("Rate")];
    const struct {
        int channel, controller;    // wanted
        int status, first, second;  // sent
        double expected;            // -1: nothing moves
    } cases[] = {
        {0, 1, 0xB5, 1, 127, 1},
        {0, 1, 0xB5, 2, 127, -1},
        {6, 74, 0xB5, 74, 0, 0},
        {6, 74, 0xB6, 74, 0, -1},
        {0, RController::Aftertouch, 0xD0, 127, 0, 1},
        {0, RController::Aftertouch, 0xA0, 60, 127, 1},
        {0, RController::PitchBend, 0xE0, 0, 0, 0},
        {0, RController::PitchBend, 0xE0, 127, 127, 1},
        {0, RController::Velocity, 0x90, 60, 127, 126 / 127.0},
        {0, RController::Velocity, 0x80, 60, 0, 0},
        {0, RController::NoteOnVelocity, 0x90, 60, 127, 126 / 127.0},
        {0, RController::NoteOnVelocity, 0x80, 60, 0, -1},
    };
    for (const auto& c : cases) {
        record.channel = c.channel;
        record.controller = c.controller;
        // Starting from the middle tells a parameter that was not touched from one sent to either
        // end.
        Set("Rate", 0.5);
        Send(c.status, c.first, c.second);
        EXPECT_NEAR(Get("Rate"), c.expected < 0 ? 0.5 : c.expected, 1e-9) << c.status << " " << c.first;
    }

    // A range, and two assignments of one parameter, of which the later one counts.
    record.channel = 0, record.controller = 7;
    Set("MIDI controllers - Controller 1 Value", 0.25);
    // Inverted, a controller at 0 leads to the upper end of the range, which is 1, and not to
    // 0.25.
    Set("MIDI controllers - Controller 1 Invert", 1);
    Send(0xB0, 7, 0);
    EXPECT_NEAR(Get("Rate"), 1, 1e-9);
    // The second record covers the whole range without inversion, so the same message now gives 0.
    assignments.Propose(1, "Rate", 7);
    assignments.controllers[1].enabled.value = true;
    Send(0xB0, 7, 0);
    EXPECT_NEAR(Get("Rate"), 0, 1e-9);
    // With the main switch off, a message that would have given 1 must leave the parameter at 0.
    assignments.controllersEnabled = false;
    Send(0xB0, 7, 127);
    EXPECT_NEAR(Get("Rate"), 0, 1e-9);
}

// While controllers are off as a whole, an enabled record is a leftover, and attaching clears it.
// Later calls take the next free place, but a parameter that has one already gets it back,
// whatever the case of its name. With all places taken, a new parameter throws.
TEST_F(MIDIAssignments, AttachingFindsAFreePlace) {
    assignments.controllersEnabled = false;
    assignments.controllers[5].enabled.value = true;
    EXPECT_EQ(assignments.AttachController("Rate"), 0);
    EXPECT_FALSE(assignments.controllers[5].enabled.IsOn()) << "it did not count before";
    EXPECT_EQ(assignments.AttachController("Smoothness"), 1);
    EXPECT_EQ(assignments.AttachController("rate"), 0);
    for (RController& record : assignments.controllers) record.enabled.value = true;
    EXPECT_THROW(assignments.AttachController("Output gain"), RException);
}

TEST_F(MIDIAssignments, NotesMoveParameters) {
    AssignNotes(0, "Rate", RNoteControllerMode::Linear);
    AssignNotes(1, "Smoothness", RNoteControllerMode::Logarithmic);
    // The linear record spreads 20 to 20000 Hz evenly and the logarithmic one over three decades.
    // For 440 Hz that is 420 / 19980 = 0.021 and log10(22) / 3 = 0.447.
    const auto expect = [&](double hertz) {
        EXPECT_NEAR(Get("Rate"), std::clamp((hertz - 20) / 19980, 0.0, 1.0), 1e-6);
        EXPECT_NEAR(Get("Smoothness"), std::clamp(std::log10(hertz / 20) / 3, 0.0, 1.0), 1e-6);
    };
    // Note 57 counts as 440 Hz here, an octave above the usual numbering, and a full bend is one
    // semitone.
    PlayNote(57, true);
    expect(440);
    Send(0xE0, 127, 127);
    expect(440 * std::exp2(1 / 12.0));
    Send(0xE0, 0, 64);

    // A pedal holds the note on, so the bend still counts; two releases must not confuse that.
    Send(0xB0, 64, 127);
    PlayNote(57, false);
    Send(0xE0, 0, 0);
    expect(440 * std::exp2(-1 / 12.0));
    // Lifting the pedal ends the note, so the bend upwards that follows must change nothing.
    Send(0xB0, 64, 0);
    Send(0xE0, 127, 127);
    expect(440 * std::exp2(-1 / 12.0));
    Send(0xE0, 0, 64);
    PlayNote(69, true);
    Send(0xE0, 127, 127);
    expect(880 * std::exp2(1 / 12.0));
    Send(0xE0, 0, 64);
    // This note lies 70 semitones above 440 Hz, at about 25088 Hz. That is beyond the range, so
    // both parameters must stop at 1.
    PlayNote(127, true);
    expect(1e9);
}

TEST_F(MIDIAssignments, NotesAreSwitches) {
    RNoteController& record = AssignNotes(0, "Rate", RNoteControllerMode::OnOff);
    record.value.value = 0.25, record.maxValue.value = 0.75;
    using enum RNoteControllerMode;
    const struct {
        RNoteControllerMode mode;
        int note;
        double on, off;  // 0: nothing moves
    } cases[] = {{OnOff, 48, 0.75, 0.25},           {OnOff, 60, 0, 0},
                 {OnOffAllOctaves, 60, 0.75, 0.25}, {OnOffAllOctaves, 61, 0, 0},
                 {Switch, 48, 0.75, 0.75},          {Switch, 36, 0, 0},
                 {SwitchAllOctaves, 36, 0.75, 0.75}};
    // OnOff modes go to the maximum on a press and to the value on a release. Switch modes act on
    // the press alone. The parameter is put to 0 first, so a switch always turns to its maximum
    // here.
    for (const auto& c : cases) {
        record.mode = c.mode;
        Set("Rate", 0);
        PlayNote(c.note, true);
        EXPECT_EQ(Get("Rate"), c.on) << int(c.mode) << " " << c.note;
        PlayNote(c.note, false);
        EXPECT_EQ(Get("Rate"), c.off) << int(c.mode) << " " << c.note;
    }
    // The last case left the switch at 0.75, so one more press must turn it to the other value.
    PlayNote(36, true);
    EXPECT_EQ(Get("Rate"), 0.25) << "switched back";
}

TEST_F(MIDIAssignments, AControllerStepsThroughPresets) {
    std::vector<int> steps;
    RMIDIAssignments own(*plugin, [&](int step) { steps.push_back(step); });
    own.presetController.enabled = true;
    own.presetController.controller = 1;
    // Nine values give four steps, alternately back and forward, so values in between do not
    // repeat a step.
    for (double value : {0.4, 0.6, 0.0, 0.3, 0.5, 1.0, 0.7, 0.0, 1.0}) own.ProcessController(3, 1, value);
    EXPECT_EQ(steps, (std::vector{-1, 1, -1, 1}));
    own.presetController.channel = 1;
    // The wanted channel is now 1, so this message on another channel must not add a step back.
    // The notes below carry channel 0, which counts as the wanted one.
    own.ProcessController(3, 1, 0);
    own.presetController.controller = RController::Velocity;
    own.ProcessNote({.channel = 0, .on = true});
    own.ProcessNote({.channel = 0, .on = false});
    own.presetController.controller = RController::NoteOnVelocity;
    own.ProcessNote({.channel = 0, .on = false});
    EXPECT_EQ(steps, (std::vector{-1, 1, -1, 1, 1, 1}));
}

}  // namespace
