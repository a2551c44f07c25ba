#pragma once
#include <pthread.h>

#include <type_traits>

namespace platform {

/// Lock that the thread holding it may take again. While a thread of higher priority waits, the holder runs
/// with that priority, so that a busy system cannot keep a block waiting for a window that it has suspended.
class RecursiveLock {
public:
    /// A constant of the library is there before any code runs, and so hands on no priority. No block waits
    /// for one.
    constexpr RecursiveLock() {
        if (!std::is_constant_evaluated()) InheritPriority();
    }
    RecursiveLock(const RecursiveLock&) = delete;
    RecursiveLock& operator=(const RecursiveLock&) = delete;

    void Lock() { pthread_mutex_lock(&mutex); }
    bool TryLock() { return pthread_mutex_trylock(&mutex) == 0; }
    void Unlock() { pthread_mutex_unlock(&mutex); }

private:
    void InheritPriority();

    // It holds nothing that would have to be given back.
    pthread_mutex_t mutex = PTHREAD_RECURSIVE_MUTEX_INITIALIZER_NP;
};

}  // namespace platform
