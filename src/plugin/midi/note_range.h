#pragma once
#include "plugin/midi/midi_processor.h"
#include "xml/xml_context.h"

/// The notes that something listens to.
struct RNoteRange {
    bool Contains(const RMIDINoteEvent& event) const;
    void ReadWriteXML(const RXmlContext& xml);

    RAtomicValue<double> minVelocity = 0.0, maxVelocity = 1.0;
    RAtomicValue<int> minNote = 0, maxNote = 127;
    RAtomicValue<int> channel = 0;  // 1 to 16, 0 for any
};
