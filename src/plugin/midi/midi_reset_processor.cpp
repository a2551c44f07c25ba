/*
 * Calls `Reset` for notes that match the settings, after the sub-processors have had the event,
 * and loads and saves those settings.
 */
#include "plugin/midi/midi_reset_processor.h"

#include <cmath>

void RMIDIResetProcessor::ProcessNote(const RMIDINoteEvent& event) {
    RMIDIProcessorBase::ProcessNote(event);
    if (isOn && Accepts(event)) Reset();
}

// The counts include this event, so the first note of a chord arrives with 1 and the last release
// with 0.
bool RMIDIResetProcessor::Accepts(const RMIDINoteEvent& event) const {
    const bool isWanted = event.on ? noteOn && (!noteOnOnlyFirst || event.heldOnChannel <= 1)
                                   : noteOff && (!noteOffOnlyLast || event.heldOnChannel <= 0);
    return isWanted && Contains(event);
}

void RMIDIResetProcessor::ReadWriteXML(const RXmlContext& xml) {
    xml.Sparse("Enabled", isOn, false);
    xml.Sparse("NoteOn", noteOn, true);
    xml.Sparse("NoteOnOnlyFirst", noteOnOnlyFirst, false);
    xml.Sparse("NoteOff", noteOff, false);
    xml.Sparse("NoteOffOnlyLast", noteOffOnlyLast, false);
    RNoteRange::ReadWriteXML(xml);
    phase.Edit([&](double& turns) {
        xml.Sparse("Phase", turns, 0);
        // Keeps the fraction only: 1.25 becomes 0.25 and -0.25 becomes 0.75.
        if (!xml.IsSaving()) turns -= std::floor(turns);
    });
}
