#pragma once
#include <condition_variable>
#include <mutex>
#include <thread>
#include <vector>

#include "core/exception.h"

enum class RSyncMode { Shared, Exclusive };

/// The lock of a window tree: many threads may look at it together, one may change it.
///
/// Whoever holds it may take it again in any mode. A thread that only looks may also ask to change: it gets
/// the lock once every other thread that looks is itself waiting to change. What it has seen before may then
/// be outdated.
class RERWLock {
public:
    /// False when the lock was not free within `timeout` milliseconds; below 0 waits without limit.
    bool Acquire(RSyncMode mode, int timeout = -1);
    void Release(RSyncMode mode);

private:
    /// A thread that holds the lock or waits to change.
    struct Holder {
        std::thread::id thread;
        int shared = 0, exclusive = 0;
        bool waitsToChange = false;
    };
    Holder& Own();
    void ForgetIdle();
    bool IsFree(RSyncMode mode) const;

    std::mutex mutex;
    std::condition_variable changed;
    std::vector<Holder> holders;  // few, so that a search costs nothing
};

/// Holds a window tree's lock for a scope; a null lock holds nothing.
class RSyncLocker {
public:
    RSyncLocker(RERWLock* lock, RSyncMode mode, int timeout = -1) : lock(lock), mode(mode) {
        if (lock && !lock->Acquire(mode, timeout))
            throw RException("Could not acquire emulated synchronization object.");
    }
    ~RSyncLocker() {
        if (lock) lock->Release(mode);
    }
    RSyncLocker(const RSyncLocker&) = delete;
    RSyncLocker& operator=(const RSyncLocker&) = delete;

private:
    RERWLock* lock;
    RSyncMode mode;
};
