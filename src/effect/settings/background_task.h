#pragma once
#include <atomic>
#include <cstdint>
#include <functional>
#include <memory>

/// Work that an audio thread needs but must not do itself, such as loading settings: it only asks.
///
/// One thread does the work of all tasks in the process, in the order of their requests. Those for one task
/// that come before its work begins count as the last of them.
class RBackgroundTask {
public:
    explicit RBackgroundTask(std::function<void()> work);
    ~RBackgroundTask() { Stop(); }
    RBackgroundTask(const RBackgroundTask&) = delete;
    RBackgroundTask& operator=(const RBackgroundTask&) = delete;

    /// Never waits.
    void Request();
    /// Waits until nothing is requested any more. It gives up after a second, and at once from then on until
    /// the work is done: that may be waiting for the host, and the host for the thread that calls this.
    void Finish();
    /// Ends the thread when the library unloads, although a host forgot an instance: its code goes away.
    static void EndThread();
    /// Ends the task, after its work if that is under way. An object whose virtual functions the work calls
    /// must do this in its last destructor.
    void Stop();

private:
    class Worker;
    const std::function<void()> work;
    std::atomic<uint64_t> request = 0;  // its number among all requests; 0 for none
    bool isHeldUp = false;              // guarded by the worker
    std::shared_ptr<Worker> worker;
};
