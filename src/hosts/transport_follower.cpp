/*
 * Carries the host's song time into the plug-in's transport, keeping the old position, tempo,
 * signature and bar where the host tells none. Update builds on UpdatePosition and remembers where
 * the song last played, to notice jumps.
 */
#include "hosts/transport_follower.h"

#include <algorithm>
#include <cmath>

void RTransportFollower::UpdatePosition(RTransport& transport, const RHostTime& time) {
    if (time.quarterNotes) transport.songPosition = *time.quarterNotes;
    if (time.tempo) transport.tempo = *time.tempo;
    if (time.denominator > 0) {
        transport.numerator = time.numerator;
        transport.denominator = time.denominator;
    }
    if (time.barStart) {
        // Bars start on a beat; hosts are off by a little.
        const int beats = std::max(transport.denominator / 4, 1);
        // With denominator 8 there are 2 beats to a quarter: 3.98 gives floor(8.46) / 2 = 4.
        transport.barStart = std::floor(*time.barStart * beats + 0.5) / beats;
    }
}

void RTransportFollower::Update(RTransport& transport, const RHostTime& time) {
    UpdatePosition(transport, time);
    const bool cycle = time.cycleEnd - 1e-20 > time.cycleStart;
    transport.cycleStart = cycle ? time.cycleStart : -1;
    transport.cycleEnd = cycle ? time.cycleEnd : -1;
    // After a jump the position counts from the next block on.
    const bool wasPlaying = transport.playing;
    // A start at 10 after a stop at 4 is a jump: playing stays false for this block, and the next
    // one turns it on.
    transport.positionJumped = time.playing && std::abs(lastPosition - transport.songPosition) > 2;
    if (!transport.positionJumped) transport.playing = time.playing;
    transport.changed = transport.playing != wasPlaying;
    if (time.playing) lastPosition = transport.songPosition;
}
