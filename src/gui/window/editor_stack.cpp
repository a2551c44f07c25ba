#include "gui/window/editor_stack.h"

#include <atomic>
#include <thread>

#include "gui/window/window_system.h"

namespace {

/// Held while any editor's code runs, and only on the host's side, so that no wait keeps it.
constinit RLock door;
constinit thread_local const REditorStack* currentStack = nullptr;
/// For threads that must not touch a variable of their own: the first use may allocate.
std::atomic<std::thread::id> threadInside;

/// Code that keeps asking after it was cancelled would never let the host go.
constexpr int kMostWaitsRefused = 100;

}  // namespace

REditorStack::REditorStack(RWindowSystem& system, std::function<bool()> step, std::function<void()> emptied)
    : system(system), step(std::move(step)), emptied(std::move(emptied)) {}

// Code that waits may go on in another thread, so no caller may keep the address of the thread's variable.
[[gnu::noipa]] bool REditorStack::IsCurrent() const {
    return currentStack == this;
}

[[gnu::noipa]] bool REditorStack::IsAnyCurrent() {
    return threadInside.load() == std::this_thread::get_id();
}

/// `prepare` runs behind the door and says whether to go in.
void REditorStack::Enter(const std::function<bool()>& prepare) {
    const std::shared_ptr<REditorStack> keep = shared_from_this();
    for (std::shared_ptr<HostCall> call;;) {
        {
            RLocker lock(door);
            if (call) {
                call->done = true;
                hostCallsUnderWay--;
            }
            if (ended || (!call && !prepare()) || running) return;

            RWindowSystem::Scope scope(&system);
            const REditorStack* outer = std::exchange(currentStack, this);
            const std::thread::id outerThread = threadInside.exchange(std::this_thread::get_id());
            running = true;
            fiber.Resume();
            running = false;
            threadInside = outerThread;
            currentStack = outer;

            call = std::exchange(hostCall, nullptr);
            if (!call) {
                if (hostCallsUnderWay == 0) ticking = false;
                return;
            }
            hostCallsUnderWay++;
        }
        call->answer = Guarded("REditorStack::Enter", false, call->call);
    }
}

void REditorStack::Run(std::function<void()> work) {
    if (IsCurrent()) return Guarded("REditorStack::Run", work);
    Enter([&] {
        jobs.push_back(std::move(work));
        return true;
    });
}

void REditorStack::Tick(const std::function<void()>& begin) {
    Enter([&] {
        if (running || hostCallsUnderWay > 0) return false;
        begin();
        return ticking = true;
    });
}

void REditorStack::CancelWaits() {
    if (IsCurrent())
        cancelling = true;
    else
        Enter([&] { return cancelling = true; });
}

void REditorStack::End() {
    CancelWaits();
    Enter([&] { return ended = true; });
}

void REditorStack::Serve() {
    while (!ended) {
        if (!cancelling) {
            Advance(Meanwhile::HandleEvents);
            continue;
        }
        Guarded("REditorStack::Serve", emptied);
        cancelling = ticking = false;
        waitsRefused = 0;
    }
}

/// Does one thing, or else lets the host go on.
void REditorStack::Advance(Meanwhile meanwhile) {
    if (!jobs.empty()) {
        const std::function<void()> job = std::move(jobs.front());
        jobs.pop_front();
        return Guarded("REditorStack::Advance", job);
    }
    const bool mayStep = ticking && meanwhile == Meanwhile::HandleEvents && hostCallsUnderWay == 0;
    if (!mayStep || (!Guarded("REditorStack::Advance", false, step) && !cancelling)) fiber.Suspend();
}

bool REditorStack::Wait(const std::function<bool()>& done, Meanwhile meanwhile) {
    if (!IsCurrent()) return done();
    if (cancelling && ++waitsRefused > kMostWaitsRefused) throw RException("The editor is closing.");
    while (!cancelling) {
        if (done()) return true;
        Advance(meanwhile);
    }
    return false;
}

bool REditorStack::AskHost(std::function<bool()> call) {
    if (!IsCurrent()) return call();
    if (cancelling) return false;
    const auto asked = hostCall = std::make_shared<HostCall>(std::move(call));
    fiber.Suspend();
    return Wait([&] { return asked->done; }, Meanwhile::HoldEvents) && asked->answer;
}
