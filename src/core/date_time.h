#pragma once
#include <cstdint>

#include "core/string.h"

struct RDate {
    int16_t year = 1980;
    uint8_t month = 1, day = 1;

    friend bool operator==(const RDate&, const RDate&) = default;

    /// Days since the first day of year 1.
    int GetDayNumber() const;
    static RDate FromDayNumber(int number);
    RString ToString() const;
    /// What cannot be read stays as in a new date.
    static RDate Parse(const RString& text);
};

struct RTime {
    uint8_t hour = 0, minute = 0, second = 0;
    uint32_t microseconds = 0;

    friend bool operator==(const RTime&, const RTime&) = default;

    RString ToString(bool withMicroseconds) const;
    static RTime Parse(const RString& text);
};

struct RDateTime {
    RTime time;
    RDate date;

    friend bool operator==(const RDateTime&, const RDateTime&) = default;

    static RDateTime Now();
    static RDateTime NowUTC();
    /// Whole seconds since the beginning of year 1.
    int64_t GetSeconds() const;
    /// "2010-05-07 09:05:03"
    RString ToString() const;
    static RDateTime Parse(const RString& text);
};

/// The two largest units of a duration: "1 hours, 5 min".
RString FormatDuration(int64_t seconds);
