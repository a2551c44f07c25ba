#pragma once
#include <cstdint>

#include "core/exception.h"
#include "platform/lock.h"

/// Time-out of a lock that is waited for without limit.
constexpr uint32_t kWaitForever = 0xFFFFFFFF;

/// Anything that a scope can hold. It is never deleted through this base, so that a lock may be a constant
/// of the library: there before the first constructor runs and still there in the last destructor.
class RSynchronizer {
public:
    /// Whether the lock is now held.
    virtual bool Lock(uint32_t timeout = kWaitForever) = 0;
    virtual void Unlock() = 0;

protected:
    ~RSynchronizer() = default;
};

/// Lock that its holder may take again. A time-out of 0 only tries, any other waits without limit.
class RLock final : public RSynchronizer {
public:
    bool Lock(uint32_t timeout = kWaitForever) override {
        if (timeout == 0) return lock.TryLock();
        lock.Lock();
        return true;
    }
    void Unlock() override { lock.Unlock(); }

private:
    platform::RecursiveLock lock;
};

/// Holds a lock for a scope; a null lock holds nothing.
class RLocker {
public:
    explicit RLocker(RSynchronizer* lock, uint32_t timeout = kWaitForever) : lock(lock) {
        if (lock && !lock->Lock(timeout)) throw RException("Could not acquire mutex.");
    }
    explicit RLocker(RSynchronizer& lock, uint32_t timeout = kWaitForever) : RLocker(&lock, timeout) {}
    ~RLocker() {
        if (lock) lock->Unlock();
    }
    RLocker(const RLocker&) = delete;
    RLocker& operator=(const RLocker&) = delete;

private:
    RSynchronizer* lock;
};
