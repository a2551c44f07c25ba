#pragma once
#include <optional>

#include "plugin/midi/midi_processor.h"

/// What a host tells about its song in one block; it leaves out what it does not know.
struct RHostTime {
    std::optional<double> quarterNotes, tempo, barStart;
    int numerator = 0, denominator = 0;  // 0 when the host does not know
    double cycleStart = 0, cycleEnd = 0;
    bool playing = false;
};

/// Turns what either host interface tells into the transport that the plug-in works with.
class RTransportFollower {
public:
    /// Position, tempo and signature, which events need as well.
    static void UpdatePosition(RTransport& transport, const RHostTime& time);
    /// Everything, once for a block.
    void Update(RTransport& transport, const RHostTime& time);

private:
    double lastPosition = 0;  // of the last block that played
};
