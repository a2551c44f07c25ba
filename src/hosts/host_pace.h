#pragma once
#include <algorithm>

#include "platform/clock.h"

/// Finds out that a host writes a file, for some never tell: their blocks come faster than anybody could
/// listen.
class RHostPace {
public:
    /// Called in front of each block. `now` is in milliseconds.
    bool IsFasterThanSound(double secondsOfBlock, uint64_t now = platform::Milliseconds()) {
        // A sound card's clock may run a little faster than this one, and a session for days.
        constexpr double kTolerance = 1.1;
        secondsAhead = std::max(0.0, secondsAhead - kTolerance * (now - lastBlock) / 1000);
        lastBlock = now;
        const bool isFaster = secondsAhead > kLongestBuffer;
        secondsAhead += secondsOfBlock;
        return isFaster;
    }

private:
    static constexpr double kLongestBuffer = 0.5;  // of a host that plays
    double secondsAhead = 0;
    uint64_t lastBlock = 0;
};
