/*
 * Converts dates and times between calendar fields, running numbers and text. Both clock readings
 * go through FromCalendar, and the combined type hands its text and day arithmetic to its date and
 * time halves. Day numbers and seconds share one origin, the first day of year 1, so they can be
 * compared and subtracted directly.
 */
#include "core/date_time.h"

#include <algorithm>
#include <chrono>

#include "core/exception.h"
#include "core/string_scan.h"
#include "core/translate.h"
#include "platform/clock.h"

namespace {
using std::chrono::sys_days;
using std::chrono::year_month_day;

constexpr const char* kDateFormat = "{0:04}-{1:02}-{2:02}";
constexpr const char* kTimeFormat = "{0:02}:{1:02}:{2:02}";
constexpr const char* kFullTimeFormat = "{0:02}:{1:02}:{2:02}.{3}";
constexpr sys_days kFirstDay = std::chrono::year(1) / 1 / 1;

RDateTime FromCalendar(const platform::CalendarTime& now) {
    // The clock gives milliseconds and the field holds microseconds, so 250 becomes 250000.
    return {{static_cast<uint8_t>(now.hour), static_cast<uint8_t>(now.minute),
             static_cast<uint8_t>(now.second), static_cast<uint32_t>(now.millisecond) * 1000},
            {static_cast<int16_t>(now.year), static_cast<uint8_t>(now.month), static_cast<uint8_t>(now.day)}};
}
}  // namespace

int RDate::GetDayNumber() const {
    // Parsed text may hold any month, so it is forced into 1 to 12 before the calendar sees it.
    // The day is added as a plain offset instead: 2023-02-31 counts 30 days on from 1 February and
    // gives the number of 3 March.
    const unsigned limitedMonth = std::clamp<unsigned>(month, 1, 12);
    const sys_days first = std::chrono::year(year) / limitedMonth / 1;
    return static_cast<int>((first - kFirstDay).count()) + day - 1;
}

RDate RDate::FromDayNumber(int number) {
    // Inverse of GetDayNumber for real dates: 0 gives 0001-01-01 and 31 gives 0001-02-01.
    const year_month_day date = kFirstDay + std::chrono::days(number);
    return {static_cast<int16_t>(int(date.year())), static_cast<uint8_t>(unsigned(date.month())),
            static_cast<uint8_t>(unsigned(date.day()))};
}

RString RDate::ToString() const {
    return RStringFormat(kDateFormat) << year << month << day;
}

RDate RDate::Parse(const RString& text) {
    RDate date;
    RStringScan(kDateFormat, text) >> date.year >> date.month >> date.day;
    return date;
}

RString RTime::ToString(bool withMicroseconds) const {
    return RStringFormat(withMicroseconds ? kFullTimeFormat : kTimeFormat)
           << hour << minute << second << microseconds;
}

RTime RTime::Parse(const RString& text) {
    RTime time;
    RStringScan(kFullTimeFormat, text) >> time.hour >> time.minute >> time.second >> time.microseconds;
    return time;
}

RDateTime RDateTime::Now() {
    return FromCalendar(platform::GetLocalTime());
}

RDateTime RDateTime::NowUTC() {
    return FromCalendar(platform::GetUtcTime());
}

int64_t RDateTime::GetSeconds() const {
    // The 64-bit factor is needed because present-day results are above 60 billion. 0001-01-02
    // 00:01:05 gives 86400 + 65 = 86465.
    return date.GetDayNumber() * int64_t{86400} + (time.hour * 60 + time.minute) * 60 + time.second;
}

RString RDateTime::ToString() const {
    return date.ToString() + " " + time.ToString(false);
}

RDateTime RDateTime::Parse(const RString& text) {
    RString trimmed = text;
    // Trimming comes first, so that a leading blank is not taken for the one between date and
    // time.
    trimmed.Trim();
    const int blank = trimmed.Find(u' ');
    if (blank < 0) throw RException("Invalid datetime format.");
    return {RTime::Parse(trimmed.Mid(blank + 1)), RDate::Parse(trimmed.Mid(0, blank))};
}

RString FormatDuration(int64_t seconds) {
    // Each unit is cut down, not rounded: 90061 seconds are 1501 minutes, 25 hours and 1 day,
    // shown as 1 days, 1 hours.
    const int64_t minutes = seconds / 60, hours = minutes / 60, days = hours / 24;
    if (days >= 1) return RStringFormat(RTranslate("{0} days, {1} hours")) << days << hours % 24;
    if (hours >= 1) return RStringFormat(RTranslate("{0} hours, {1} min")) << hours << minutes % 60;
    return RStringFormat(RTranslate("{0} min, {1} sec")) << minutes << seconds % 60;
}
