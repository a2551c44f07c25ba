#pragma once
#include <cstdint>
#include <functional>

class RWindowSystem;

/// Calls a function again and again on an editor's stack, until it is stopped or destroyed; the function may
/// do both. Beats that were missed are not made up for.
class RTimer {
public:
    RTimer() = default;
    RTimer(const RTimer&) = delete;
    RTimer& operator=(const RTimer&) = delete;
    ~RTimer() { Stop(); }

    /// Starts anew, in the current window system. Without one, or with a period below 1, it only stops.
    void Start(int milliseconds, std::function<void()> beat);
    void Stop();
    bool IsRunning() const { return system != nullptr; }

private:
    friend class RWindowSystem;
    RWindowSystem* system = nullptr;
    std::function<void()> beat;
    int period = 0;
    uint64_t due = 0;
};
