#include "core/ranked_lock.h"

#include <algorithm>
#include <cassert>
#include <iterator>

#ifdef NDEBUG
bool RRankedLock::IsInOrder() const {
    return true;
}
bool RRankedLock::IsAnyHeld() {
    return false;
}
bool RRankedLock::Lock(uint32_t timeout) {
    return lock.Lock(timeout);
}
void RRankedLock::Unlock() {
    lock.Unlock();
}
#else
namespace {
/// The locks of this thread, without a destructor: hosts may close their plug-ins after those of the thread.
thread_local struct {
    const RRankedLock* locks[64];
    size_t count;
    auto begin() const { return locks; }
    auto end() const { return locks + count; }
} held;
}  // namespace

bool RRankedLock::IsAnyHeld() {
    return held.count > 0;
}

bool RRankedLock::IsInOrder() const {
    for (const RRankedLock* other : held)
        if (other == this) return true;
    for (const RRankedLock* other : held)
        if (other->rank >= rank) return false;
    return true;
}

bool RRankedLock::Lock(uint32_t timeout) {
    // A try cannot end in a deadlock.
    assert((timeout == 0 || IsInOrder()) && "locks taken out of order");
    if (!lock.Lock(timeout)) return false;
    assert(held.count < std::size(held.locks));
    held.locks[held.count++] = this;
    return true;
}

void RRankedLock::Unlock() {
    for (size_t i = held.count; i-- > 0;)
        if (held.locks[i] == this) {
            std::copy(held.locks + i + 1, held.locks + held.count--, held.locks + i);
            break;
        }
    lock.Unlock();
}
#endif
