/*
 * Tests a note against ranges of key, velocity and channel, with both ends included, and stores
 * these limits.
 */
#include "plugin/midi/note_range.h"

bool RNoteRange::Contains(const RMIDINoteEvent& event) const {
    constexpr double kSlack = 1e-20;
    // The setting counts channels from 1, events count from 0: setting 1 matches event channel 0.
    return event.note >= minNote && event.note <= maxNote && (channel < 1 || channel == event.channel + 1) &&
           event.velocity >= minVelocity - kSlack && event.velocity <= maxVelocity + kSlack;
}

void RNoteRange::ReadWriteXML(const RXmlContext& xml) {
    xml.Sparse("MinVelocity", minVelocity, 0);
    xml.Sparse("MaxVelocity", maxVelocity, 1);
    xml.Sparse("Channel", channel, 0);
    xml.Sparse("MinNote", minNote, 0);
    xml.Sparse("MaxNote", maxNote, 127);
}
