#include "core/event.h"

#include <algorithm>
#include <atomic>

#include "core/permanent.h"

namespace {
constinit RLock ownLock;
constinit std::atomic<RSynchronizer*> globalLock = &ownLock;

struct Posted {
    REventBase* event;
    std::function<void()> deliver;
};
constinit RPermanent<std::vector<Posted>> queue;
constinit std::vector<Posted>& pending = queue.object;
}  // namespace

RSynchronizer& RGlobalLock::Get() {
    return *globalLock.load(std::memory_order_acquire);
}

void RGlobalLock::Set(RSynchronizer& lock) {
    globalLock.store(&lock, std::memory_order_release);
}

void REventProcessor::ProcessQueue() {
    for (;;) {
        std::function<void()> deliver;
        {
            RLocker lock(RGlobalLock::Get());
            if (pending.empty()) return pending.shrink_to_fit();
            deliver = std::move(pending.front().deliver);
            pending.erase(pending.begin());
        }
        deliver();
    }
}

void REventBase::Enqueue(std::function<void()> deliver) {
    RLocker lock(RGlobalLock::Get());
    pending.push_back({this, std::move(deliver)});
}

void REventBase::CancelPosted() {
    RLocker lock(RGlobalLock::Get());
    std::erase_if(pending, [&](const Posted& posted) { return posted.event == this; });
    if (pending.empty()) pending.shrink_to_fit();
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
