/*
 * Keeps the process-wide list of posted events and the links between events and their targets, all
 * guarded by one replaceable lock. Posting appends an entry with a queue id; a thread takes out
 * entries that match its current queue, or that belong to no particular one, and runs them after
 * releasing the lock. Processors, events and targets remove their own traces when they end.
 */
#include "core/event.h"

#include <algorithm>
#include <atomic>

#include "core/permanent.h"

namespace {
constinit RLock ownLock;
constinit std::atomic<RSynchronizer*> globalLock = &ownLock;

struct Posted {
    REventBase* event;
    uint64_t queue;
    std::function<void()> deliver;
};
constinit RPermanent<std::vector<Posted>> queue;
constinit std::vector<Posted>& pending = queue.object;

constinit std::atomic<uint64_t> lastQueueId = REventProcessor::kAnyQueue;
constinit thread_local uint64_t currentQueue = REventProcessor::kAnyQueue;
}  // namespace

RSynchronizer& RGlobalLock::Get() {
    return *globalLock.load(std::memory_order_acquire);
}

// Methods here call one another while holding the lock, so a replacement must let the same thread
// enter again.
void RGlobalLock::Set(RSynchronizer& lock) {
    globalLock.store(&lock, std::memory_order_release);
}

// Counting up before use makes the first id 1, so no processor gets kAnyQueue, which is 0.
REventProcessor::REventProcessor() : id(++lastQueueId) {}

REventProcessor::~REventProcessor() {
    RLocker lock(RGlobalLock::Get());
    std::erase_if(pending, [&](const Posted& posted) { return posted.queue == id; });
    if (pending.empty()) pending.shrink_to_fit();
}

// Scopes nest: each keeps the id it replaced and puts it back at its end.
REventProcessor::Scope::Scope(const REventProcessor* queue)
    : earlier(std::exchange(currentQueue, queue ? queue->id : kAnyQueue)) {}

REventProcessor::Scope::~Scope() {
    currentQueue = earlier;
}

// A handler that waits may go on in another thread, so no caller may keep the address of the thread's
// variable.
[[gnu::noipa]] uint64_t REventProcessor::GetCurrentId() {
    return currentQueue;
}

bool REventProcessor::ProcessOne() {
    std::function<void()> deliver;
    {
        RLocker lock(RGlobalLock::Get());
        const auto oldest = std::ranges::find_if(pending, [id = GetCurrentId()](const Posted& posted) {
            return posted.queue == id || posted.queue == kAnyQueue;
        });
        if (oldest == pending.end()) return false;
        // The entry leaves the list before its handler runs, so a handler that throws or processes
        // events itself does not meet it again.
        deliver = std::move(oldest->deliver);
        pending.erase(oldest);
        if (pending.empty()) pending.shrink_to_fit();
    }
    deliver();
    return true;
}

void REventProcessor::ProcessQueue() {
    while (ProcessOne()) {
    }
}

void REventBase::Enqueue(uint64_t queue, std::function<void()> deliver) {
    RLocker lock(RGlobalLock::Get());
    pending.push_back({this, queue, std::move(deliver)});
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

void REventTarget::DisconnectAll() {
    // DisconnectTarget takes the event out of this list through Forget, which is what makes the
    // loop end.
    RLocker lock(RGlobalLock::Get());
    while (!events.empty()) events.back()->DisconnectTarget(this);
}
