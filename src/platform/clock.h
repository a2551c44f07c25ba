#pragma once
#include <cstdint>

namespace platform {

/// Milliseconds of a clock that never goes back.
uint64_t Milliseconds();

struct CalendarTime {
    int year, month, day;  ///< from 1
    int hour, minute, second, millisecond;
};
CalendarTime GetLocalTime();
CalendarTime GetUtcTime();

}  // namespace platform
