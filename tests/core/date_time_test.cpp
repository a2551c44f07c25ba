/*
 * Checks dates, times and durations by known values and by converting there and back, with day 0
 * being the first day of year 1.
 */
#include "core/date_time.h"

#include <gtest/gtest.h>

#include "core/exception.h"

TEST(Date, CountsDaysBothWays) {
    EXPECT_EQ((RDate{1, 1, 1}.GetDayNumber()), 0);
    EXPECT_EQ((RDate{1980, 1, 1}.GetDayNumber()), 722814);
    EXPECT_EQ((RDate{2000, 3, 1}.GetDayNumber() - RDate{2000, 2, 28}.GetDayNumber()), 2);
    EXPECT_EQ((RDate{1900, 3, 1}.GetDayNumber() - RDate{1900, 2, 28}.GetDayNumber()), 1);
    // A month above 12 counts as December.
    EXPECT_EQ((RDate{2010, 13, 1}.GetDayNumber()), (RDate{2010, 12, 1}.GetDayNumber()));
    // In leap years this is day 366, which a plain division by 365 would move into the next year.
    for (int16_t year : {4, 2000, 2012})
        EXPECT_EQ(RDate::FromDayNumber(RDate{year, 12, 31}.GetDayNumber()), (RDate{year, 12, 31}));
    EXPECT_EQ((RDateTime{{0, 0, 1}, {1, 1, 2}}.GetSeconds()), 86401);
}

TEST(DateTime, ReadsWhatItWrites) {
    const RDateTime moment = {{9, 5, 3, 5000}, {2010, 5, 7}};
    EXPECT_EQ(moment.ToString(), "2010-05-07 09:05:03");
    EXPECT_EQ(moment.time.ToString(true), "09:05:03.5000");
    EXPECT_EQ(RTime::Parse("09:05:03.5000"), moment.time);
    EXPECT_EQ(RDateTime::Parse(" 2010-05-07 09:05:03\r\n"), (RDateTime{{9, 5, 3}, {2010, 5, 7}}));
    // A missing day becomes 1 and missing minutes and seconds become 0, but a date followed by no
    // hour is refused.
    EXPECT_EQ(RDateTime::Parse("2010-05 09"), (RDateTime{{9}, {2010, 5, 1}}));
    EXPECT_THROW(RDateTime::Parse("2010-05-07 "), RException);
    EXPECT_GT(RDateTime::Now().GetSeconds(), moment.GetSeconds());
}

TEST(Duration, ShowsItsTwoLargestUnits) {
    EXPECT_EQ(FormatDuration(59), "0 min, 59 sec");
    EXPECT_EQ(FormatDuration(3600), "1 hours, 0 min");
    // The remaining 61 seconds are dropped, not rounded.
    EXPECT_EQ(FormatDuration(86400 + 3600 + 61), "1 days, 1 hours");
}
