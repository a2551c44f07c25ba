/*
 * Decodes the host's short MIDI messages, counts the held notes and hands events down a tree of
 * receivers. Bytes enter at the root through `ProcessMIDIEvent`, structured notes through
 * `ProcessNotePerform`; both end in the operations of the base class, which pass them to the
 * sub-processors. Notes, pedal and silence share the root's counts: `heldNotes` is the sum of
 * `held` over a channel, and `pendingOff` never exceeds `held`. `transport` and `sampleRate` have
 * to be current before a message is decoded, as its time is derived from them.
 */
#include "plugin/midi/midi_processor.h"

#include <algorithm>

#include "core/exception.h"

namespace {
constexpr uint8_t kVolumeController = 7, kPanController = 10;
constexpr uint8_t kAllNotesOffController = 123, kMonoModeController = 126;

double From7Bits(uint8_t value) {
    return (value & 0x7F) / 127.0;
}
}  // namespace

// Reaches the sub-processors that are switched on and have the channel's bit in their mask. The `&
// 31` keeps the shift below the 32 bits of the mask; a wider one would be undefined.
template <class Call>
void RMIDIProcessorBase::PassOn(uint8_t channel, Call&& call) {
    for (RMIDIProcessorBase* processor : subProcessors)
        if ((!processor->enabled || *processor->enabled) && processor->channelMask >> (channel & 31) & 1)
            call(*processor);
}

void RMIDIProcessorBase::ProcessNote(const RMIDINoteEvent& event) {
    PassOn(event.channel, [&](auto& processor) { processor.ProcessNote(event); });
}

void RMIDIProcessorBase::ProcessAllNotesOff(int delta, double time) {
    // Silence is for everybody, also for those who are switched off at the moment.
    for (RMIDIProcessorBase* processor : subProcessors) processor->ProcessAllNotesOff(delta, time);
}

// The silence is a virtual call, so at the root it releases the notes of every channel, not just
// of this one.
void RMIDIProcessorBase::ProcessMonoMode(int delta, double time, uint8_t channel) {
    PassOn(channel, [&](auto& processor) { processor.ProcessMonoMode(delta, time, channel); });
    ProcessAllNotesOff(delta, time);
}

void RMIDIProcessorBase::ProcessAftertouch(int delta, double time, uint8_t channel, uint8_t note,
                                           double pressure) {
    PassOn(channel,
           [&](auto& processor) { processor.ProcessAftertouch(delta, time, channel, note, pressure); });
}

void RMIDIProcessorBase::ProcessProgramChange(int delta, double time, uint8_t channel, uint8_t program) {
    PassOn(channel, [&](auto& processor) { processor.ProcessProgramChange(delta, time, channel, program); });
}

void RMIDIProcessorBase::ProcessVolume(int delta, double time, uint8_t channel, double volume) {
    lastVolume = volume;
    PassOn(channel, [&](auto& processor) { processor.ProcessVolume(delta, time, channel, volume); });
}

void RMIDIProcessorBase::ProcessPan(int delta, double time, uint8_t channel, double pan) {
    lastPan = pan;
    PassOn(channel, [&](auto& processor) { processor.ProcessPan(delta, time, channel, pan); });
}

void RMIDIProcessorBase::ProcessPitchBend(int delta, double time, uint8_t channel, double bend) {
    lastBend = bend;
    PassOn(channel, [&](auto& processor) { processor.ProcessPitchBend(delta, time, channel, bend); });
}

bool RMIDIProcessorBase::ProcessMIDIController(int delta, double time, uint8_t channel, uint8_t controller,
                                               double value) {
    bool handled = false;
    PassOn(channel, [&](auto& processor) {
        // `|=` does not short-circuit, so later sub-processors get the controller even after one
        // has handled it.
        handled |= processor.ProcessMIDIController(delta, time, channel, controller, value);
    });
    return handled;
}

bool RMIDIProcessor::ProcessMIDIEvent(int delta, const uint8_t* bytes) {
    return Guarded("RMIDIProcessor::ProcessMIDIEvent", false, [&] { return DecodeMIDIEvent(delta, bytes); });
}

bool RMIDIProcessor::DecodeMIDIEvent(int delta, const uint8_t* bytes) {
    if (delta > 0) delta--;
    const uint8_t channel = bytes[0] & 0x0F;
    const uint8_t data = bytes[1] & 0x7F;
    // Samples to quarter notes: at 44100 Hz and tempo 120, a delta of 22050 is half a second and
    // so adds 1 to the song position.
    const double time = delta * transport.tempo / (sampleRate * 60.0) + transport.songPosition;

    switch (bytes[0] & 0xF0) {
        case 0x80:
        case 0x90: {
            const int velocity = bytes[2] & 0x7F;
            RMIDINoteEvent event;
            event.delta = delta;
            event.time = time;
            event.channel = channel;
            event.note = data;
            event.velocity = std::max(velocity - 1, 0) / 127.0;
            // By MIDI convention a note-on with velocity 0 is a release. The test needs the raw
            // byte, for velocity 1 also becomes 0 in the event.
            event.on = (bytes[0] & 0xF0) == 0x90 && velocity > 0;
            ProcessNotePerform(event);
            return true;
        }
        case 0xA0:
            ProcessAftertouch(delta, time, channel, data, From7Bits(bytes[2]));
            return true;
        case 0xB0:
            return ProcessMIDIController(delta, time, channel, data, From7Bits(bytes[2]));
        case 0xC0:
            ProcessProgramChange(delta, time, channel, data);
            return false;
        case 0xD0:
            // Channel pressure has a single data byte, so it stands where other messages have the
            // note.
            ProcessAftertouch(delta, time, channel, kWholeChannel, From7Bits(data));
            return true;
        case 0xE0: {
            // The low 7 bits come first. 0 gives -1 and 16383 gives 1; the middle, 8192, gives
            // about 0.00006 rather than exactly 0.
            const int bend = (bytes[2] & 0x7F) * 128 + data;
            ProcessPitchBend(delta, time, channel, bend * (2.0 / 16383.0) - 1.0);
            return true;
        }
        default:
            return false;  // system messages and stray data bytes
    }
}

// A release under the pedal only raises `pendingOff`; the note stays in `held` and the event goes
// out with `sustain` set. Say a note is pressed once with the pedal down: `held` is 1. Its release
// makes `pendingOff` 1 and reports `heldOnNote` 1. A second release finds 1 <= 1 and is dropped.
// When the pedal comes up, `ReleaseNote` reports 0.
void RMIDIProcessor::ProcessNotePerform(RMIDINoteEvent event) {
    if (event.channel >= kChannels || event.note >= kNotes) return;
    Guarded("RMIDIProcessor::ProcessNotePerform", [&] {
        Channel& channel = channels[event.channel];
        int& held = channel.held[event.note];
        int& pendingOff = channel.pendingOff[event.note];
        if (event.on) {
            held++;
            channel.heldNotes++;
        } else if (held <= pendingOff) {
            return;  // nobody holds this note
        } else if (channel.sustain) {
            pendingOff++;
        } else {
            held--;
            channel.heldNotes--;
        }
        event.heldOnNote = held;
        event.heldOnChannel = channel.heldNotes;
        event.sustain = channel.sustain;
        ProcessNote(event);
    });
}

bool RMIDIProcessor::IsAnyNoteHeld() const {
    return std::any_of(channels.begin(), channels.end(), [](const Channel& c) { return c.heldNotes > 0; });
}

// Sends a release with velocity 0 and without `sustain`. It checks nothing: callers ensure that
// channel and note are in range and that the note is held.
void RMIDIProcessor::ReleaseNote(int delta, double time, uint8_t channel, uint8_t note) {
    RMIDINoteEvent event;
    event.delta = delta;
    event.time = time;
    event.channel = channel;
    event.note = note;
    event.heldOnNote = --channels[channel].held[note];
    event.heldOnChannel = --channels[channel].heldNotes;
    ProcessNote(event);
}

void RMIDIProcessor::MoveSustainPedal(int delta, double time, uint8_t channel, bool down) {
    if (channel >= kChannels) return;
    channels[channel].sustain = down;
    for (int note = 0; note < kNotes && !down; note++)
        for (int& pendingOff = channels[channel].pendingOff[note]; pendingOff > 0;) {
            // Lowered before the release, so that receivers called from there never meet more
            // pending releases than held notes.
            pendingOff--;
            ReleaseNote(delta, time, channel, static_cast<uint8_t>(note));
        }
}

bool RMIDIProcessor::ProcessMIDIController(int delta, double time, uint8_t channel, uint8_t controller,
                                           double value) {
    return Guarded("RMIDIProcessor::ProcessMIDIController", false, [&] {
        // Sub-processors get the raw controller first, then the operation decoded from it below.
        RMIDIProcessorBase::ProcessMIDIController(delta, time, channel, controller, value);
        switch (controller) {
            case kVolumeController:
                ProcessVolume(delta, time, channel, value);
                return true;
            case kPanController:
                ProcessPan(delta, time, channel, value * 2 - 1);
                return true;
            case kSustainController:
                // Controller values from 64 on press the pedal: 64 / 127 is about 0.504, 63 / 127
                // about 0.496.
                MoveSustainPedal(delta, time, channel, value >= 0.5);
                return true;
            case kAllNotesOffController:
                ProcessAllNotesOff(delta, time);
                return true;
            case kMonoModeController:
                ProcessMonoMode(delta, time, channel);
                return true;
            default:
                return false;
        }
    });
}

void RMIDIProcessor::ProcessAllNotesOff(int delta, double time) {
    Guarded("RMIDIProcessor::ProcessAllNotesOff", [&] {
        RMIDIProcessorBase::ProcessAllNotesOff(delta, time);
        for (int channel = 0; channel < kChannels; channel++)
            for (int note = 0; note < kNotes; note++) {
                // Pending releases are dropped, since the loop below releases every count anyway.
                // A note pressed twice gets two releases, with `heldOnNote` 1 and then 0.
                channels[channel].pendingOff[note] = 0;
                while (channels[channel].held[note] > 0)
                    ReleaseNote(delta, time, static_cast<uint8_t>(channel), static_cast<uint8_t>(note));
            }
    });
}

void RMIDIProcessor::SendNote(int delta, uint8_t channel, uint8_t note, double velocity, bool on) {
    const uint8_t message[4] = {static_cast<uint8_t>((on ? 0x90 : 0x80) | (channel & 0x0F)), note,
                                static_cast<uint8_t>(std::clamp(velocity, 0.0, 1.0) * 127.0), 1};
    SendMIDIEvent(delta, message);
}

void RMIDIProcessor::SendMIDIEvent(int, const uint8_t*) {}
