#include "core/event.h"

#include <algorithm>
#include <atomic>

namespace {
constinit RLock ownLock;
constinit std::atomic<RSynchronizer*> globalLock = &ownLock;
}  // namespace

RSynchronizer& RGlobalLock::Get() {
    return *globalLock.load(std::memory_order_acquire);
}

void RGlobalLock::Set(RSynchronizer& lock) {
    globalLock.store(&lock, std::memory_order_release);
}

// The first object that is made and the last one that goes: events of other static objects still reach it.
[[gnu::init_priority(101)]] std::vector<REventProcessor::Posted> REventProcessor::pending;

void REventProcessor::ProcessQueue() {
    for (;;) {
        std::function<void()> deliver;
        {
            RLocker lock(RGlobalLock::Get());
            if (pending.empty()) return;
            deliver = std::move(pending.front().deliver);
            pending.erase(pending.begin());
        }
        deliver();
    }
}

void REventBase::Enqueue(std::function<void()> deliver) {
    RLocker lock(RGlobalLock::Get());
    REventProcessor::pending.push_back({this, std::move(deliver)});
}

void REventBase::CancelPosted() {
    RLocker lock(RGlobalLock::Get());
    std::erase_if(REventProcessor::pending, [&](const auto& posted) { return posted.event == this; });
}

void REventBase::Remember(REventTarget* target) {
    RLocker lock(RGlobalLock::Get());
    if (std::find(target->events.begin(), target->events.end(), this) == target->events.end())
        target->events.push_back(this);
}

void REventBase::Forget(REventTarget* target) {
    RLocker lock(RGlobalLock::Get());
    std::erase(target->events, this);
}

REventTarget::~REventTarget() {
    RLocker lock(RGlobalLock::Get());
    while (!events.empty()) events.back()->DisconnectTarget(this);
}
