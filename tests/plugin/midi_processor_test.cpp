/*
 * Sends raw three-byte messages to a processor that writes down the decoded events, then compares
 * the text or the last value. The first tests cover decoding, the count of held notes and the
 * sustain pedal. The later ones attach further processors to check which events are passed on and
 * which notes restart a reset processor.
 */
#include "plugin/midi/midi_processor.h"

#include <gtest/gtest.h>

#include <sstream>

#include "plugin/midi/midi_reset_processor.h"

namespace {

/// Writes down what arrives.
class Recorder : public RMIDIProcessor {
public:
    void ProcessNote(const RMIDINoteEvent& event) override {
        // The two counts describe the state after the event, so a first note reads 1,1 and its
        // final release 0,0.
        log << (event.on ? "on " : "off ") << int(event.channel) << '/' << int(event.note) << " held "
            << event.heldOnNote << ',' << event.heldOnChannel << (event.sustain ? " pedal" : "") << '\n';
        last = event;
        // The override replaces the base's handling, so that has to be called explicitly.
        RMIDIProcessor::ProcessNote(event);
    }
    void ProcessPitchBend(int, double, uint8_t, double bend) override { value = bend; }
    void ProcessAftertouch(int, double, uint8_t, uint8_t note, double pressure) override {
        // A note of 255 means the whole channel, so full channel pressure comes out as 255 + 1 =
        // 256.
        value = note + pressure;
    }
    bool Send(int status, int first, int second = 0, int delta = 0) {
        const uint8_t bytes[3] = {uint8_t(status), uint8_t(first), uint8_t(second)};
        return ProcessMIDIEvent(delta, bytes);
    }
    std::string Take() {
        const std::string text = log.str();
        // Emptying the log makes the next call return just what arrived since this one.
        log.str({});
        return text;
    }
    std::ostringstream log;
    RMIDINoteEvent last;
    double value = -99;
};

TEST(MIDIProcessor, DecodesMessages) {
    Recorder midi;
    midi.transport.tempo = 120;
    midi.transport.songPosition = 8;
    midi.sampleRate = 48000;
    EXPECT_TRUE(midi.Send(0x93, 60, 127, 24001));
    EXPECT_EQ(midi.last.channel, 3);
    // The scale starts at velocity 1, which gives 0, so 127 gives 126/127.
    EXPECT_DOUBLE_EQ(midi.last.velocity, 126 / 127.0);
    // The offset of 24001 is brought down to 24000. That is half a second at 48000 Hz or one beat
    // at tempo 120, hence the time 8 + 1 = 9.
    EXPECT_EQ(midi.last.delta, 24000);
    EXPECT_DOUBLE_EQ(midi.last.time, 9);
    EXPECT_TRUE(midi.Send(0x93, 60, 0));  // velocity 0 releases
    EXPECT_FALSE(midi.last.on);

    midi.Send(0xE0, 0x7F, 0x7F);
    EXPECT_DOUBLE_EQ(midi.value, 1);
    midi.Send(0xE0, 0, 0);
    EXPECT_DOUBLE_EQ(midi.value, -1);
    midi.Send(0xD0, 127);
    EXPECT_DOUBLE_EQ(midi.value, 256);  // whole channel, full pressure
    midi.Send(0xB0, 7, 127);
    midi.Send(0xB5, 10, 0);
    EXPECT_EQ(std::pair(midi.lastVolume, midi.lastPan), std::pair(1.0, -1.0));

    // Program change and clock are not handled, and 0x40 is no status byte at all.
    EXPECT_FALSE(midi.Send(0xC0, 5));
    EXPECT_FALSE(midi.Send(0xF8, 0));
    EXPECT_FALSE(midi.Send(0x40, 0));
}

TEST(MIDIProcessor, HoldsNotesUntilThePedalOfTheirChannelIsReleased) {
    Recorder midi;
    midi.Send(0x80, 60);  // never pressed
    midi.Send(0x90, 60, 100);
    midi.Send(0x91, 61, 100);
    EXPECT_EQ(midi.Take(), "on 0/60 held 1,1\non 1/61 held 1,1\n");

    midi.Send(0xB0, 64, 127);
    midi.Send(0x80, 60);
    midi.Send(0x80, 60);  // a second release finds nothing to release
    midi.Send(0x81, 61);  // another channel, no pedal there
    // With the pedal down the release is reported, yet the note still counts as held. Letting the
    // pedal go sends the final release.
    EXPECT_EQ(midi.Take(), "off 0/60 held 1,1 pedal\noff 1/61 held 0,0\n");
    midi.Send(0xB0, 64, 0);
    EXPECT_EQ(midi.Take(), "off 0/60 held 0,0\n");

    midi.Send(0x90, 60, 100);
    midi.Send(0x90, 60, 100);
    midi.Take();
    // Controller 123 releases all notes. The key was pressed twice, so two releases follow and the
    // count falls to 1, then 0.
    midi.Send(0xB0, 123, 0);
    EXPECT_EQ(midi.Take(), "off 0/60 held 1,1\noff 0/60 held 0,0\n");
}

TEST(MIDIProcessor, PassesEventsToSubProcessorsThatWantThem) {
    Recorder root, everything, otherChannel, switchedOff;
    RAtomicValue<bool> enabled = false;
    // One bit for each channel, counted from 0; the note below comes on channel 0 and is not let
    // through.
    otherChannel.channelMask = 1 << 5;
    switchedOff.enabled = &enabled;
    root.subProcessors = {&everything, &otherChannel, &switchedOff};
    root.Send(0x90, 60, 100);
    EXPECT_NE(everything.Take(), "");
    EXPECT_EQ(otherChannel.Take() + switchedOff.Take(), "");
}

class Restart : public RMIDIResetProcessor {
public:
    // A reset processor is off until told otherwise, and then the rows below would count nothing.
    Restart() { isOn = true; }
    void Reset() override { count++; }
    int count = 0;
};

TEST(MIDIReset, RestartsOnMatchingNotesOnly) {
    // Settings, and how often a chord of two notes that is played and released restarts.
    const struct {
        const char* what;
        std::function<void(Restart&)> set;
        int restarts;
    } kCases[] = {
        {"every note", [](auto&) {}, 2},
        {"off", [](auto& r) { r.isOn = false; }, 0},
        {"first note", [](auto& r) { r.noteOnOnlyFirst = true; }, 1},
        {"releases", [](auto& r) { r.noteOn = false, r.noteOff = true; }, 2},
        {"last release", [](auto& r) { r.noteOn = false, r.noteOff = r.noteOffOnlyLast = true; }, 1},
        {"both", [](auto& r) { r.noteOff = true; }, 4},
        {"this channel", [](auto& r) { r.channel = 10; }, 2},
        {"other channel", [](auto& r) { r.channel = 9; }, 0},
        {"upper note", [](auto& r) { r.minNote = 62; }, 1},
        {"loud notes", [](auto& r) { r.minVelocity = 99 / 127.0; }, 1},
        {"soft notes", [](auto& r) { r.maxVelocity = 49 / 127.0; }, 1},
    };
    for (const auto& row : kCases) {
        Recorder midi;
        Restart restart;
        row.set(restart);
        midi.subProcessors = {&restart};
        // Status 0x99 is channel 9 counted from 0, which the setting calls 10. Velocities 50 and
        // 100 decode to 49/127 and 99/127, exactly the limits in the last two rows, so both limits
        // include their own value.
        midi.Send(0x99, 60, 50);
        midi.Send(0x99, 64, 100);
        midi.Send(0x89, 60);
        midi.Send(0x89, 64);
        EXPECT_EQ(restart.count, row.restarts) << row.what;
    }
}

TEST(MIDIReset, StoresWhatDiffersFromTheStandard) {
    RXmlItem item;
    Restart restart;
    restart.isOn = false;
    restart.ReadWriteXML(RXmlContext::Store(item));
    EXPECT_TRUE(item.GetAttributes().IsEmpty());
    restart.isOn = restart.noteOff = true;
    restart.maxNote = 100;
    restart.phase = 0.75;
    restart.ReadWriteXML(RXmlContext::Store(item));

    Restart loaded;
    loaded.ReadWriteXML(RXmlContext::Load(item));
    EXPECT_TRUE(loaded.isOn && loaded.noteOff);
    EXPECT_EQ(loaded.maxNote, 100);
    EXPECT_EQ(loaded.phase, 0.75);
    // A negative phase is not kept as it is: -0.5 loads as 0.5.
    item.SetAttribute("Phase", -0.5);
    loaded.ReadWriteXML(RXmlContext::Load(item));
    EXPECT_EQ(loaded.phase, 0.5);
}

}  // namespace
