/*
 * Checks in debug builds that a thread takes its locks in rising rank, so that two threads cannot
 * end up waiting for each other; with NDEBUG just the plain lock is left.
 */
#include "plugin/ranked_lock.h"

#include <cassert>
#include <vector>

#ifdef NDEBUG
bool RRankedLock::IsInOrder() const {
    return true;
}
bool RRankedLock::Lock(uint32_t timeout) {
    return lock.Lock(timeout);
}
void RRankedLock::Unlock() {
    lock.Unlock();
}
#else
namespace {
thread_local std::vector<const RRankedLock*> held;
}

bool RRankedLock::IsInOrder() const {
    for (const RRankedLock* other : held)
        if (other == this) return true;
    // Holding rank 3, a thread may take rank 4 but not another lock of rank 3.
    for (const RRankedLock* other : held)
        if (other->rank >= rank) return false;
    return true;
}

bool RRankedLock::Lock(uint32_t timeout) {
    // A try cannot end in a deadlock.
    assert((timeout == 0 || IsInOrder()) && "locks taken out of order");
    if (!lock.Lock(timeout)) return false;
    held.push_back(this);
    return true;
}

void RRankedLock::Unlock() {
    // Locks may be released in another order than they were taken, so the entry need not be the
    // last.
    for (size_t i = held.size(); i-- > 0;)
        if (held[i] == this) {
            held.erase(held.begin() + i);
            break;
        }
    lock.Unlock();
}
#endif
