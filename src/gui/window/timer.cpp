/*
 * Enters a timer in the current window system's list with its first due time; `system` stays set
 * while it is listed.
 */
#include "gui/window/timer.h"

#include "gui/window/window_system.h"

void RTimer::Start(int milliseconds, std::function<void()> newBeat) {
    Stop();
    if (milliseconds < 1 || !(system = RWindowSystem::CurrentOrNull())) return;
    beat = std::move(newBeat);
    period = milliseconds;
    due = system->Milliseconds() + period;
    system->timers.push_back(this);
}

void RTimer::Stop() {
    if (system) std::erase(std::exchange(system, nullptr)->timers, this);
}
