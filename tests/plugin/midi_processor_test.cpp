#include "plugin/midi_processor.h"

#include <gtest/gtest.h>

#include <sstream>

namespace {

/// Writes down what arrives.
class Recorder : public RMIDIProcessor {
public:
    void ProcessNote(const RMIDINoteEvent& event) override {
        log << (event.on ? "on " : "off ") << int(event.channel) << '/' << int(event.note) << " held "
            << event.heldOnNote << ',' << event.heldOnChannel << (event.sustain ? " pedal" : "") << '\n';
        last = event;
        RMIDIProcessor::ProcessNote(event);
    }
    void ProcessPitchBend(int, double, uint8_t, double bend) override { value = bend; }
    void ProcessAftertouch(int, double, uint8_t, uint8_t note, double pressure) override {
        value = note + pressure;
    }
    bool Send(int status, int first, int second = 0, int delta = 0) {
        const uint8_t bytes[3] = {uint8_t(status), uint8_t(first), uint8_t(second)};
        return ProcessMIDIEvent(delta, bytes);
    }
    std::string Take() {
        const std::string text = log.str();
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
    EXPECT_DOUBLE_EQ(midi.last.velocity, 126 / 127.0);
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
    EXPECT_EQ(midi.Take(), "off 0/60 held 1,1 pedal\noff 1/61 held 0,0\n");
    midi.Send(0xB0, 64, 0);
    EXPECT_EQ(midi.Take(), "off 0/60 held 0,0\n");

    midi.Send(0x90, 60, 100);
    midi.Send(0x90, 60, 100);
    midi.Take();
    midi.Send(0xB0, 123, 0);
    EXPECT_EQ(midi.Take(), "off 0/60 held 1,1\noff 0/60 held 0,0\n");
}

TEST(MIDIProcessor, PassesEventsToSubProcessorsThatWantThem) {
    Recorder root, everything, otherChannel, switchedOff;
    RAtomicValue<bool> enabled = false;
    otherChannel.channelMask = 1 << 5;
    switchedOff.enabled = &enabled;
    root.subProcessors = {&everything, &otherChannel, &switchedOff};
    root.Send(0x90, 60, 100);
    EXPECT_NE(everything.Take(), "");
    EXPECT_EQ(otherChannel.Take() + switchedOff.Take(), "");
}

}  // namespace
