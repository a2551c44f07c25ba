#pragma once
#include <functional>

#include "platform/library.h"

namespace platform {

/// A timer of the program that has loaded us, on GLib's main loop. Nothing is loaded for it, and nothing
/// happens in a program without GLib.
class MainLoopTimer {
public:
    MainLoopTimer() = default;
    MainLoopTimer(const MainLoopTimer&) = delete;
    ~MainLoopTimer() { Stop(); }

    /// The function is called on this thread only: not at all when the loop runs on another one.
    void Start(int milliseconds, std::function<void()> beat);
    /// Also while the function runs.
    void Stop();

private:
    Library glib;
    void* source = nullptr;
};

}  // namespace platform
