#pragma once
#include <functional>

#include "plugin/midi/note_range.h"
#include "plugin/parameters/parameter_info.h"

/// Lets the frequency of a filter follow the notes that are played.
class RFilterFollowMIDIProcessor : public RMIDIProcessorBase, public RNoteRange {
public:
    /// `offset` is in semitones. `moved` hears of every new frequency, on the thread that plays.
    RFilterFollowMIDIProcessor(RPluginParameterInfo& frequency, const RPluginParameterInfo& offset,
                               std::function<void()> moved)
        : frequency(frequency), offset(offset), moved(std::move(moved)) {}
    void ProcessNote(const RMIDINoteEvent& event) override;
    void ReadWriteXML(const RXmlContext& xml);

    RAtomicValue<bool> isOn = false;
    RAtomicValue<bool> noteOnOnlyFirst = false;  // of a chord

private:
    RPluginParameterInfo& frequency;
    const RPluginParameterInfo& offset;
    const std::function<void()> moved;
};
