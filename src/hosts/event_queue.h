#pragma once
#include <utility>
#include <vector>

#include "core/ranked_lock.h"

/// Events that the plug-in makes for its host on any thread, until the audio thread hands them over.
template <class Event>
class REventQueue {
public:
    static constexpr int kUsual = 1024;  // more than these in a block need new memory

    REventQueue() {
        waiting.reserve(kUsual);
        leaving.reserve(kUsual);
    }
    void Add(const Event& event) {
        const RLocker held(lock);
        waiting.push_back(event);
    }
    /// What has gathered, valid until the next call. The audio thread never waits for it: while another
    /// thread adds an event, all of them go with the next block.
    std::vector<Event>& Take() {
        leaving.clear();
        if (const RTryLocker held(lock); held) std::swap(waiting, leaving);
        return leaving;
    }

private:
    RLock lock;
    std::vector<Event> waiting, leaving;
};
