#pragma once
#include <thread>

#include "core/lock.h"

/// The message loops that the window system runs, one inside the other, all on one thread.
struct RMessageLoops {
    RLock lock;
    int count = 0;
    std::thread::id thread;
};

/// Counts a message loop for a scope, or only makes sure that no other thread runs one.
class RGUIThreadGuard {
public:
    explicit RGUIThreadGuard(RMessageLoops& loops, bool checkOnly = false)
        : loops(checkOnly ? nullptr : &loops) {
        RLocker guard(loops.lock);
        if (!checkOnly) {
            loops.count++;
            loops.thread = std::this_thread::get_id();
        } else if (loops.count > 0 && loops.thread != std::this_thread::get_id()) {
            throw RException("MessageLoopCounter not available.");
        }
    }
    ~RGUIThreadGuard() {
        if (!loops) return;
        RLocker guard(loops->lock);
        loops->count--;
    }
    RGUIThreadGuard(const RGUIThreadGuard&) = delete;
    RGUIThreadGuard& operator=(const RGUIThreadGuard&) = delete;

private:
    RMessageLoops* loops;
};
