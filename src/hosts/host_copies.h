#pragma once
#include <atomic>
#include <vector>

#include "plugin/audio_plugin.h"

/// What the host takes each parameter for: the value that it set or was told of last. Behind a state hosts
/// send these again, all of them or those that differ from what the plug-in answers. Many are older than the
/// state, for a parameter that another one moves is no news to the host. So the state holds them, too, and
/// what only repeats them changes nothing.
class RHostCopies {
public:
    /// Called once, when all parameters are there.
    void Prepare(const RAudioPlugin& newPlugin);

    // Hosts may name parameters that there are none of; those are nothing to remember.

    /// The host was told of a value.
    void Tell(int index, double value) {
        if (Has(index)) known[index].copy = value;
    }
    /// Takes a value from the host. False for a repetition, which must not be applied.
    bool Take(int index, double value);
    /// While the host writes a file nothing counts as repeated, for its automation begins at once.
    std::atomic<bool> isOffline = false;

    /// Whether the host may still be repeating what it knew before a state.
    bool IsExpectingRepetitions() const { return secondsLeft > 0; }
    void CountSound(int frames) { secondsLeft = secondsLeft - frames / plugin->GetHostSampleRate(); }

    /// Only what differs from the parameters.
    void Store(RXmlItem& state) const;
    /// Called when the plug-in has loaded the state.
    void Load(const RXmlItem& state);

private:
    static constexpr double kSecondsOfRepetitions = 1;
    static constexpr double kNone = -1;
    struct Known {
        std::atomic<double> copy;
        std::atomic<double> loaded = kNone;  // until the host's first value behind a state
    };

    bool Has(int64_t index) const { return index >= 0 && index < std::ssize(known); }

    const RAudioPlugin* plugin = nullptr;
    std::vector<Known> known;
    std::atomic<double> secondsLeft = 0;  // of sound
};
