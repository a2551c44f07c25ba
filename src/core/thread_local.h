#pragma once
#include <atomic>
#include <cstdint>
#include <map>
#include <mutex>

/// A word for each thread, 0 until the thread sets it. Unlike a `thread_local` it may be a member.
class RThreadLocal {
public:
    uintptr_t Get() const {
        const std::lock_guard lock(mutex);
        const auto found = words.find(ThisThread());
        return found == words.end() ? 0 : found->second;
    }
    void Set(uintptr_t word) {
        const std::lock_guard lock(mutex);
        words[ThisThread()] = word;
    }

private:
    /// The system gives the id of an ended thread to the next one, which would inherit its word.
    static uint64_t ThisThread() {
        static std::atomic<uint64_t> threads = 0;
        thread_local const uint64_t number = ++threads;
        return number;
    }

    mutable std::mutex mutex;
    std::map<uint64_t, uintptr_t> words;
};
