#pragma once
#include <atomic>
#include <functional>
#include <memory>

/// Work that an audio thread needs but must not do itself, such as loading settings: it only asks.
///
/// One thread does the work of all tasks in the process. Requests that come before the work begins count as
/// one.
class RBackgroundTask {
public:
    explicit RBackgroundTask(std::function<void()> work);
    ~RBackgroundTask() { Stop(); }
    RBackgroundTask(const RBackgroundTask&) = delete;
    RBackgroundTask& operator=(const RBackgroundTask&) = delete;

    /// Never waits.
    void Request();
    /// Ends the thread when the library unloads, although a host forgot an instance: its code goes away.
    static void EndThread();
    /// Ends the task, after its work if that is under way. An object whose virtual functions the work calls
    /// must do this in its last destructor.
    void Stop();

private:
    class Worker;
    const std::function<void()> work;
    std::atomic<bool> requested = false;
    std::shared_ptr<Worker> worker;
};
