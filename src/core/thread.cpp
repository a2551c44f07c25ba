#include "core/thread.h"

#include <chrono>
#include <system_error>

#include "core/translate.h"
#include "platform/thread.h"

bool RThread::ApplyPriority() const {
    constexpr int kNiceness[] = {19, 10, 5, 0, -5, -10, -20};
    return platform::SetThreadPriority(systemId, kNiceness[static_cast<int>(priority)]);
}

void RThread::SetPriority(Priority wanted) {
    const std::lock_guard guard(mutex);
    priority = wanted;
    if (systemId != 0 && !ApplyPriority()) throw RException(RTranslate("Could not set thread priority."));
}

void RThread::Start() {
    RLocker startGuard(startLock);
    {
        const std::lock_guard guard(mutex);
        if (running) return;
    }
    WaitForEnd();  // of an earlier run
    const std::lock_guard guard(mutex);
    stopRequested = woken = false;
    try {
        thread = std::thread([this] { Main(); });
    } catch (const std::system_error&) {
        throw RException(RTranslate("Could not create system thread."));
    }
    running = true;
}

void RThread::Main() {
    Guarded("RThread::Main", [this] {
        {
            const std::lock_guard guard(mutex);
            systemId = platform::GetThreadId();
            if (priority != Priority::Normal) ApplyPriority();
            if (stopRequested) return;
        }
        try {
            const int value = Run();
            const std::lock_guard guard(mutex);
            result = value;
        } catch (const RException&) {
        }
        OnFinished();
        onFinished.Post({this});
    });
    const std::lock_guard guard(mutex);
    systemId = 0;
    running = false;
    changed.notify_all();
}

void RThread::RequestStop() {
    const std::lock_guard guard(mutex);
    stopRequested = true;
    changed.notify_all();
}

void RThread::Wake() {
    const std::lock_guard guard(mutex);
    woken = true;
    changed.notify_all();
}

bool RThread::WaitForEnd(uint32_t timeout) {
    RLocker startGuard(startLock);
    if (!thread.joinable()) return true;
    {
        std::unique_lock guard(mutex);
        const auto ended = [this] { return !running; };
        if (timeout == kWaitForever)
            changed.wait(guard, ended);
        else if (!changed.wait_for(guard, std::chrono::milliseconds(timeout), ended))
            return false;
    }
    thread.join();
    const std::lock_guard guard(mutex);
    result = -2;
    stopRequested = false;
    return true;
}

int RThread::GetResult() const {
    const std::lock_guard guard(mutex);
    return result;
}

bool RThread::Rest(uint32_t milliseconds) {
    std::unique_lock guard(mutex);
    changed.wait_for(guard, std::chrono::milliseconds(milliseconds),
                     [this] { return stopRequested || woken; });
    woken = false;
    return !stopRequested;
}

void RThread::Sleep(uint32_t milliseconds) {
    std::this_thread::sleep_for(std::chrono::milliseconds(milliseconds));
}
