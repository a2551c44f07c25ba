#pragma once
#include <algorithm>
#include <atomic>

#include "platform/clock.h"
#include "plugin/audio_plugin.h"

/// Finds out that a host writes a file, for some never tell: their blocks come faster than anybody could
/// listen.
class RHostPace {
public:
    /// Called when the host starts the plug-in, which some do in front of a file.
    void Restart() { lastBlock = 0; }
    /// Called in front of each block. When the host writes a file, snapshots and presets that are on their
    /// way arrive first; says whether it does.
    bool WaitForRequests(RAudioPlugin& plugin, int frames, bool isOffline) {
        const bool isFast = IsFasterThanSound(frames / plugin.GetHostSampleRate());
        if (!isFast && !isOffline) return false;
        plugin.FinishRequests();
        lastBlock = platform::Milliseconds();  // the wait does not make the host slower
        return true;
    }
    /// One step of the above. `now` is in milliseconds.
    bool IsFasterThanSound(double secondsOfBlock, uint64_t now = platform::Milliseconds()) {
        const double passed = (now - lastBlock.exchange(now)) / 1000.0;
        // A sound card's clock may run a little faster than this one, and a session for days.
        constexpr double kTolerance = 1.1;
        // What begins behind a pause may be a file, and nobody hears yet if its first block takes longer.
        secondsAhead =
            passed > kLongestBuffer ? kLongestBuffer : std::max(0.0, secondsAhead - kTolerance * passed);
        const bool isFaster = secondsAhead >= kLongestBuffer;
        // Behind a file of any length the host may play again, which shows within two seconds.
        secondsAhead = std::min(secondsAhead, kLongestBuffer + 0.1) + secondsOfBlock;
        return isFaster;
    }

private:
    static constexpr double kLongestBuffer = 0.5;  // of a host that plays
    double secondsAhead = 0;
    std::atomic<uint64_t> lastBlock = 0;
};
