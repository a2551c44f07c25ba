#pragma once
#include <condition_variable>

#include "core/lock.h"

// Unlike `RLock`, these give up when their time-out, in milliseconds, is over.

/// Its holder may take it again.
class RMutex final : public RSynchronizer {
public:
    bool Lock(uint32_t timeout = kWaitForever) override {
        if (timeout != kWaitForever)
            return mutex.try_lock_until(Clock::now() + std::chrono::milliseconds(timeout));
        mutex.lock();
        return true;
    }
    void Unlock() override { mutex.unlock(); }

private:
#ifdef __SANITIZE_THREAD__
    using Clock = std::chrono::system_clock;  // GCC 12's sanitizer misses a lock taken by the steady one
#else
    using Clock = std::chrono::steady_clock;
#endif
    std::recursive_timed_mutex mutex;
};

/// Locking takes one of its counts; any thread may give one.
class RSemaphore final : public RSynchronizer {
public:
    explicit RSemaphore(int count = 0) : count(count) {}

    bool Lock(uint32_t timeout = kWaitForever) override {
        std::unique_lock lock(mutex);
        const auto isFree = [this] { return count > 0; };
        if (timeout == kWaitForever)
            given.wait(lock, isFree);
        else if (!given.wait_for(lock, std::chrono::milliseconds(timeout), isFree))
            return false;
        count--;
        return true;
    }
    void Unlock() override {
        const std::lock_guard lock(mutex);
        count++;
        given.notify_one();
    }

private:
    std::mutex mutex;
    std::condition_variable given;
    int count;
};
