/*
 * Reads the steady clock for milliseconds and the system's real-time clock for calendar dates,
 * which Now splits up with the conversion function it is given.
 */
#include "platform/clock.h"

#include <time.h>

#include <chrono>

namespace platform {

namespace {
CalendarTime Now(tm* (*convert)(const time_t*, tm*)) {
    timespec now;
    clock_gettime(CLOCK_REALTIME, &now);
    tm parts;
    convert(&now.tv_sec, &parts);
    // tm counts years from 1900 and months from 0; milliseconds are cut, not rounded.
    return {parts.tm_year + 1900,
            parts.tm_mon + 1,
            parts.tm_mday,
            parts.tm_hour,
            parts.tm_min,
            parts.tm_sec,
            static_cast<int>(now.tv_nsec / 1000000)};
}
}  // namespace

uint64_t Milliseconds() {
    using namespace std::chrono;
    return duration_cast<milliseconds>(steady_clock::now().time_since_epoch()).count();
}

CalendarTime GetLocalTime() {
    return Now(localtime_r);
}

CalendarTime GetUtcTime() {
    return Now(gmtime_r);
}

}  // namespace platform
