/*
 * Turns a note-on into a filter frequency, kept as a base-10 logarithm of hertz, and reports the
 * move.
 */
#include "product/filter_follow_midi.h"

#include <cmath>

void RFilterFollowMIDIProcessor::ProcessNote(const RMIDINoteEvent& event) {
    RMIDIProcessorBase::ProcessNote(event);
    if (!isOn || !event.on || (noteOnOnlyFirst && event.heldOnChannel > 1) || !Contains(event)) return;
    // Note 69 without offset gives log10(440), about 2.643; 12 semitones more add 0.301.
    frequency.value = std::log10(440 * std::exp2((event.note + offset.value - 69) / 12));
    frequency.ClampDefault();
    moved();
}

void RFilterFollowMIDIProcessor::ReadWriteXML(const RXmlContext& xml) {
    xml.Sparse("Enabled", isOn, false);
    xml.Sparse("NoteOnOnlyFirst", noteOnOnlyFirst, false);
    RNoteRange::ReadWriteXML(xml);
}
