/*
 * Passes notes on to the sub-processors, then calls `Reset` if the note fits the switches, the
 * chord position and the ranges of key, velocity and channel. The same settings are read and
 * written as XML here.
 */
#include "plugin/midi_reset_processor.h"

#include <cmath>

void RMIDIResetProcessor::ProcessNote(const RMIDINoteEvent& event) {
    RMIDIProcessorBase::ProcessNote(event);
    if (isOn && Accepts(event)) Reset();
}

bool RMIDIResetProcessor::Accepts(const RMIDINoteEvent& event) const {
    // `heldOnChannel` already counts this event: 1 means the first note of a chord, 0 the last
    // release.
    const bool isWanted = event.on ? noteOn && (!noteOnOnlyFirst || event.heldOnChannel <= 1)
                                   : noteOff && (!noteOffOnlyLast || event.heldOnChannel <= 0);
    constexpr double kSlack = 1e-20;
    return isWanted && event.note >= minNote && event.note <= maxNote &&
           (channel < 1 || channel == event.channel + 1) && event.velocity >= minVelocity - kSlack &&
           event.velocity <= maxVelocity + kSlack;
}

void RMIDIResetProcessor::ReadWriteXML(const RXmlContext& xml) {
    const auto value = [&](const char* key, auto& setting, auto... limits) {
        // XML works on the plain value inside `Edit`, not on the atomic setting itself.
        setting.Edit([&](auto& plain) { xml.Sparse(key, plain, limits...); });
    };
    value("Enabled", isOn, false);
    value("NoteOn", noteOn, true);
    value("NoteOnOnlyFirst", noteOnOnlyFirst, false);
    value("NoteOff", noteOff, false);
    value("NoteOffOnlyLast", noteOffOnlyLast, false);
    value("MinVelocity", minVelocity, 0.0);
    value("MaxVelocity", maxVelocity, 1.0);
    value("Channel", channel, 0);
    value("MinNote", minNote, 0);
    value("MaxNote", maxNote, 127);
    value("Phase", phase, 0.0);
    // Wraps the phase into 0 to below 1, so 1 becomes 0 and -0.25 becomes 0.75.
    phase = phase - std::floor(phase);
}
