#pragma once
#include <mutex>

namespace platform {

/// Lock that the thread holding it may take again.
class RecursiveLock {
public:
    void Lock() { mutex.lock(); }
    bool TryLock() { return mutex.try_lock(); }
    void Unlock() { mutex.unlock(); }

private:
    std::recursive_mutex mutex;
};

}  // namespace platform
