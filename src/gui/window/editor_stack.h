#pragma once
#include <deque>
#include <functional>
#include <memory>

#include "platform/fiber.h"

class RWindowSystem;

/// The stack on which one editor's code runs, and the ways onto it and off it. Whoever enters from the host's
/// side shares its ownership, as the host may destroy the editor inside a call that comes from it.
class REditorStack : public std::enable_shared_from_this<REditorStack> {
public:
    /// `step` handles one event and says whether there was one. `emptied` is called when all waits have ended
    /// after `CancelWaits`.
    REditorStack(RWindowSystem& system, std::function<bool()> step, std::function<void()> emptied);

    void Run(std::function<void()> work);
    /// Runs `begin`, then steps while there is something to do.
    void Tick(const std::function<void()>& begin);
    /// From the host's side it returns when the stack is empty; on the stack at once.
    void CancelWaits();
    /// The system is going: the stack is never entered again.
    void End();

    enum class Meanwhile { HandleEvents, HoldEvents };
    bool Wait(const std::function<bool()>& done, Meanwhile meanwhile);
    bool AskHost(std::function<bool()> call);
    bool IsCancelling() const { return cancelling; }
    bool IsCurrent() const;
    static bool IsAnyCurrent();

private:
    struct HostCall {
        std::function<bool()> call;
        bool done = false, answer = false;
    };

    void Enter(const std::function<bool()>& prepare);
    void Serve();
    void Advance(Meanwhile meanwhile);

    RWindowSystem& system;
    std::function<bool()> step;
    std::function<void()> emptied;
    platform::Fiber fiber{[this] { Serve(); }};
    std::deque<std::function<void()>> jobs;
    std::shared_ptr<HostCall> hostCall;
    int hostCallsUnderWay = 0;
    int waitsRefused = 0;
    bool running = false, ticking = false, cancelling = false, ended = false;
};
