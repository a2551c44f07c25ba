#pragma once
#include <condition_variable>
#include <mutex>
#include <thread>

#include "core/event.h"

/// A thread of the plug-in. Its work, `Run`, rests with `Rest` and returns soon after that answers false.
///
/// A subclass calls `Stop` in its destructor, before the members go that `Run` uses.
class RThread : public RObject {
public:
    enum class Priority { Idle, Lowest, Low, Normal, High, Highest, Critical };

    RThread() = default;
    RThread(const RThread&) = delete;
    RThread& operator=(const RThread&) = delete;
    ~RThread() override { Stop(); }

    /// Holds from the start on, or at once for a running thread.
    void SetPriority(Priority priority);
    /// Does nothing while the thread runs.
    void Start();
    void RequestStop();
    /// False when the thread still runs after `timeout` milliseconds; it can be waited for again.
    bool WaitForEnd(uint32_t timeout = kWaitForever);
    void Stop() {
        RequestStop();
        WaitForEnd();
    }
    /// Ends the thread's rest early.
    void Wake();
    /// What `Run` returned, -2 before that, when it threw, and after the end was waited for.
    int GetResult() const;

    static void Sleep(uint32_t milliseconds);

    /// Posted when the work is done.
    REvent<ROnNotifyParams> onFinished;

protected:
    virtual int Run() { return 0; }
    /// Called on the thread after `Run`.
    virtual void OnFinished() {}
    /// Waits for a period or until woken; false when the thread shall end.
    bool Rest(uint32_t milliseconds);

private:
    void Main();
    bool ApplyPriority() const;

    RLock startLock;  // one start or wait at a time
    std::thread thread;

    mutable std::mutex mutex;  // for everything below
    std::condition_variable changed;
    Priority priority = Priority::Normal;
    int systemId = 0;  // while the thread runs
    int result = -2;
    bool running = false, stopRequested = false, woken = false;
};
