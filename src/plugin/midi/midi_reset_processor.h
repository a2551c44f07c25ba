#pragma once
#include "plugin/midi/note_range.h"

/// Restarts something when a note is played that matches the settings.
class RMIDIResetProcessor : public RMIDIProcessorBase, public RNoteRange {
public:
    void ProcessNote(const RMIDINoteEvent& event) override;
    /// The restart; the owner starts at `phase`.
    virtual void Reset() = 0;

    void ReadWriteXML(const RXmlContext& xml);

    RAtomicValue<bool> isOn = false;
    RAtomicValue<bool> noteOn = true, noteOnOnlyFirst = false;  // of a chord
    RAtomicValue<bool> noteOff = false, noteOffOnlyLast = false;
    RAtomicValue<double> phase = 0.0;  // in turns, below 1

private:
    bool Accepts(const RMIDINoteEvent& event) const;
};
