#include "core/rw_lock.h"

#include <algorithm>
#include <chrono>

RERWLock::Holder& RERWLock::Own() {
    const auto self = std::this_thread::get_id();
    const auto found = std::find_if(holders.begin(), holders.end(),
                                    [&](const Holder& holder) { return holder.thread == self; });
    return found != holders.end() ? *found : holders.emplace_back(Holder{self});
}

void RERWLock::ForgetIdle() {
    std::erase_if(holders, [](const Holder& holder) {
        return holder.shared == 0 && holder.exclusive == 0 && !holder.waitsToChange;
    });
}

bool RERWLock::IsFree(RSyncMode mode) const {
    const auto self = std::this_thread::get_id();
    for (const Holder& holder : holders)
        if (holder.thread == self &&
            (holder.exclusive > 0 || (mode == RSyncMode::Shared && holder.shared > 0)))
            return true;
    return std::all_of(holders.begin(), holders.end(), [&](const Holder& holder) {
        if (holder.thread == self) return true;
        // Those who wait to change keep new readers out, or they would never get their turn.
        return holder.exclusive == 0 && holder.waitsToChange == (mode == RSyncMode::Exclusive);
    });
}

bool RERWLock::Acquire(RSyncMode mode, int timeout) {
    std::unique_lock guard(mutex);
    if (!IsFree(mode)) {
        const auto isFree = [&] { return IsFree(mode); };
        if (mode == RSyncMode::Exclusive) Own().waitsToChange = true;
        const bool acquired = timeout < 0
                                  ? (changed.wait(guard, isFree), true)
                                  : changed.wait_for(guard, std::chrono::milliseconds(timeout), isFree);
        Own().waitsToChange = false;
        if (!acquired) {
            ForgetIdle();
            changed.notify_all();  // readers that this thread kept out
            return false;
        }
    }
    Holder& own = Own();
    (mode == RSyncMode::Shared ? own.shared : own.exclusive)++;
    return true;
}

void RERWLock::Release(RSyncMode mode) {
    const std::lock_guard guard(mutex);
    Holder& own = Own();
    (mode == RSyncMode::Shared ? own.shared : own.exclusive)--;
    ForgetIdle();
    changed.notify_all();
}
