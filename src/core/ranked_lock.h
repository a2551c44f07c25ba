#pragma once
#include "core/lock.h"

/// The order in which one thread may take the locks of a plug-in instance.
enum class RLockRank {
    State,              // excludes state changes while the state is read; the audio thread never takes it
    Plugin,             // set-up of processing; the audio thread only tries it
    Editor,             //
    Processing,         // a block, and whatever writes parameter values
    ModulationTargets,  // target lists of the modulators and multiparameters
    Equalizer,          // settings of one equalizer
};

/// Lock with a place in the order above. Debug builds stop at the first wait that could end in a deadlock.
class RRankedLock : public RSynchronizer {
public:
    explicit RRankedLock(RLockRank rank) : rank(rank) {}
    bool Lock(uint32_t timeout = kWaitForever) override;
    void Unlock() override;
    /// Whether this thread may wait for the lock. Always true in release builds.
    bool IsInOrder() const;
    /// Whether this thread holds any lock of any instance. Always false in release builds.
    static bool IsAnyHeld();

private:
    RLock lock;
    const RLockRank rank;
};

/// Holds a lock for a scope if it is free.
class RTryLocker {
public:
    explicit RTryLocker(RSynchronizer& lock) : lock(lock), held(lock.Lock(0)) {}
    ~RTryLocker() {
        if (held) lock.Unlock();
    }
    RTryLocker(const RTryLocker&) = delete;
    RTryLocker& operator=(const RTryLocker&) = delete;
    explicit operator bool() const { return held; }

private:
    RSynchronizer& lock;
    const bool held;
};
