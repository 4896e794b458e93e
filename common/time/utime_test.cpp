#include "common/time/utime.h"

#include <gtest/gtest.h>
#include <stdlib.h>
#include <time.h>

#include "common/time/lunar.h"

#include <unistd.h>

#include "platform/testing/test_aid.h"

namespace zn {
namespace {

// Sets the process's time zone for as long as this object lives.
struct Zone {
    explicit Zone(const char* name) { setenv("TZ", name, 1); }
    ~Zone() { unsetenv("TZ"); }
};

SYSTEMTIME stm(int year, int month, int day, int hour = 0, int minute = 0, int second = 0,
               int ms = 0) {
    return {uint16_t(year),   uint16_t(month), uint16_t(GetDayOfWeek(year, month, day)),
            uint16_t(day),    uint16_t(hour),  uint16_t(minute),
            uint16_t(second), uint16_t(ms)};
}

utime utc(int year, int month, int day, int hour = 0, int minute = 0, int second = 0, int ms = 0) {
    const SYSTEMTIME at = stm(year, month, day, hour, minute, second, ms);
    utime time;
    stmtoutime(&at, nullptr, &time, 0);
    return time;
}

TEST(Utime, CountsFromTheBeginningOfYearZero) {
    EXPECT_EQ(utc(1601, 1, 1), 50'522'745'600'000);
    EXPECT_EQ(utc(1970, 1, 1), kUnixEpoch);
    EXPECT_EQ(utc(2000, 2, 29) / kDay, 730'544);
    utime zero = 0;
    SYSTEMTIME out = stm(1, 1, 1);
    EXPECT_EQ(utimetostm(&zero, &out), 1);
    EXPECT_EQ(out, SYSTEMTIME{});
    EXPECT_EQ(utimetostm(nullptr, &out), 2);
}

TEST(Utime, EveryDayOfFourCenturiesIsSplitAsItWasMade) {
    utime expected = utc(1799, 12, 31, 23, 59, 59, 999);
    for (int year = 1800; year < 2201; ++year) {
        for (int month = 1; month <= 12; ++month) {
            for (int day = 1; day <= GetDayCount(year, month); ++day) {
                const SYSTEMTIME made = stm(year, month, day, 23, 59, 59, 999);
                expected += kDay;
                SYSTEMTIME out;
                utimetostm(&expected, &out);
                ASSERT_EQ(out, made) << year << "-" << month << "-" << day;
            }
        }
    }
    for (const utime far : {INT64_MIN, INT64_MAX}) {
        SYSTEMTIME out;
        EXPECT_EQ(utimetostm(&far, &out), far < 0);
    }
}

// Every hour of this year, in zones with different kinds of rules for daylight time.
TEST(Utime, LocalTimeIsThatOfTheSystemAllYear) {
    SYSTEMTIME today;
    GetCurDateTime(today);
    const utime start = utc(today.wYear, 1, 1);
    for (const char* name :
         {"UTC", "Europe/Berlin", "Europe/Dublin", "America/New_York", "America/Santiago",
          "America/Nuuk", "Asia/Jerusalem", "Africa/Cairo", "Australia/Lord_Howe", "Asia/Kolkata",
          "Asia/Seoul", "CET-1CEST,M3.5.0,M10.5.0/3", "<-03>3", "nowhere"}) {
        const Zone zone(name);
        tzset();
        for (utime time = start; time < start + 365 * kDay; time += kHour) {
            const time_t unix_time = (time - kUnixEpoch) / kSecond;
            tm libc;
            localtime_r(&unix_time, &libc);
            SYSTEMTIME local;
            utime_to_localstm(time, local);
            ASSERT_EQ(local, stm(libc.tm_year + 1900, libc.tm_mon + 1, libc.tm_mday, libc.tm_hour,
                                 libc.tm_min))
                << name;
            int64_t offset;
            gettimezoneoffset(&time, &offset);
            ASSERT_EQ(offset, -libc.tm_gmtoff * kSecond);
            utime back;
            SYSTEMTIME again;
            localstm_to_utime(local, back, 1);
            utime_to_localstm(back, again);
            ASSERT_EQ(again, local);
        }
    }
    const Zone moon("Africa/Casablanca");
    tzset();
    time_t now = ::time(nullptr);
    tm libc;
    localtime_r(&now, &libc);
    TIME_ZONE_INFORMATION zone;
    gettimezoneinformation(&zone);
    EXPECT_EQ(zone.Bias, -libc.tm_gmtoff / 60);
}

TEST(Utime, DaylightTimeChangesOnTheTrueWeekday) {
    const Zone zone("EST5EDT,M3.2.0,M11.1.0");
    TIME_ZONE_INFORMATION us;
    gettimezoneinformation(&us);
    const struct {
        SYSTEMTIME local;
        int daylight;
    } cases[] = {
        {stm(2010, 3, 10, 12), 0}, {stm(2007, 11, 2, 12), 1},    {stm(2010, 3, 14, 1, 59), 0},
        {stm(2010, 3, 14, 3), 1},  {stm(2010, 11, 7, 1, 59), 1}, {stm(2010, 11, 7, 2), 0},
        {stm(2021, 4, 1), 1},      {stm(2021, 12, 31, 23), 0},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(_utime_is_dst(&c.local, &us), c.daylight) << c.local.wYear << c.local.wMonth;
    }
    const SYSTEMTIME start = stm(2010, 3, 14), end = stm(2010, 11, 7);
    EXPECT_EQ(_utime_is_dst_start_day(&start, &us) + _utime_is_dst_end_day(&end, &us), 2);
    EXPECT_EQ(_utime_is_dst_start_day(&end, &us) + _utime_is_dst_end_day(&start, &us), 0);

    utime first, last;
    getdayzone(start, &us, &first, &last);
    EXPECT_EQ(last - first, 23 * kHour - 1);

    // A zone record that a peer has sent may hold any numbers.
    us.DaylightDate = {9, 13, 77, 99, 99, 99, 99, 9999};
    EXPECT_EQ(_utime_is_dst(&start, &us), 0);
}

TEST(Utime, ATimeThatTheClockSkipsLiesBehindTheChange) {
    const Zone zone("Europe/Berlin");
    const auto from_local = [](const SYSTEMTIME& local) {
        utime time;
        localstm_to_utime(local, time, 1);
        return time;
    };
    const utime change = utc(2026, 3, 29, 1);
    EXPECT_EQ(from_local(stm(2026, 3, 29, 1, 59)), change - kMinute);
    EXPECT_EQ(from_local(stm(2026, 3, 29, 2)), change);
    EXPECT_EQ(from_local(stm(2026, 3, 29, 2, 30)), change + 30 * kMinute);
    EXPECT_EQ(from_local(stm(2026, 3, 29, 3)), change);
    EXPECT_EQ(from_local(stm(2026, 10, 25, 2, 30)), utc(2026, 10, 25, 0, 30)) << "the first";
}

TEST(Utime, ADayEndsWhereTheNextOneBegins) {
    SYSTEMTIME today;
    GetCurDateTime(today);
    for (const char* name : {"Europe/Berlin", "Asia/Beirut", "America/Nuuk", "America/Havana",
                             "Africa/Cairo", "Atlantic/Azores", "America/Santiago", "UTC"}) {
        const Zone zone(name);
        TIME_ZONE_INFORMATION there;
        gettimezoneinformation(&there);
        utime last_end = 0;
        for (utime noon = utc(today.wYear, 1, 1, 12); noon < utc(today.wYear, 12, 31);
             noon += kDay) {
            SYSTEMTIME day, first, last;
            utimetostm(&noon, &day);
            utime start, end;
            getdayzone(day, &there, &start, &end);
            const utime expected = last_end ? last_end + 1 : start;
            ASSERT_EQ(start, expected) << name << day.wMonth << "/" << day.wDay;
            last_end = end;
            utime_to_localstm(start, first);
            utime_to_localstm(end, last);
            ASSERT_EQ(first.wDay, day.wDay) << name << day.wMonth;
            ASSERT_EQ(last.wDay, day.wDay) << name << day.wMonth;
        }
    }
}

TEST(Utime, StepsAndCountsDays) {
    const Zone zone("EST5EDT,M3.2.0,M11.1.0");
    const auto date = [](utime time) {
        ZnStringW text;
        utimetostmstr(&text, time, u"YYYYMMDD");
        return text;
    };
    EXPECT_EQ(date(get_next_day(stm(2007, 2, 27), 29)), u"20070328");
    EXPECT_EQ(date(get_previous_day(stm(2007, 1, 1), 1)), u"20061231");
    EXPECT_EQ(get_next_day(stm(2007, 1, 1), 30), 0);
    EXPECT_EQ(get_previous_day(utc(2007, 1, 1), -1), 0);
    EXPECT_EQ(get_days(utc(2007, 1, 31, 23), utc(2007, 2, 1, 1)), 2);
    EXPECT_EQ(get_local_days(stm(2007, 1, 31, 1), stm(2007, 1, 31, 23), 1), 1);
    EXPECT_EQ(GetDayOfWeek(2007, 10, 0), 1);
    EXPECT_EQ(GetDayCount(2000, 2) + GetDayCount(1900, 2) + GetDayCount(2000, 13), 57);
}

TEST(Utime, WritesTexts) {
    const utime time = utc(2007, 10, 1, 13, 5, 9, 42);
    const struct {
        utime time;
        const char16_t* pattern;
        const char16_t* text;
    } cases[] = {
        {time, u"hh:mm:ss.ms  tt", u"01:05:09.042 PM"},
        {time, u"HH:mm:ss.ms ", u"13:05:09.042"},
        {time, u"HH:mm:ss.ms", u"13:05:09.042"},
        {time, u"YYYY/MM/DD HHmmss MM", u"2007/10/01 130509 MM"},
        {time, nullptr, u"2007-10-01 / 13:05:09.042"},
        {utc(2007, 10, 1), u"hh tt HH", u"00 AM HH"},
    };
    ZnStringW text;
    for (const auto& c : cases) {
        utimetostmstr(&text, nullptr, c.time, c.pattern);
        EXPECT_EQ(text, c.text);
    }
    const Zone zone("UTC-9");
    EXPECT_EQ(std_utimetostmstr(&text, time, nullptr), 19);
    EXPECT_EQ(text, u"2007-10-01 22:05:09");
    EXPECT_EQ(dir_utimetostmstr(&text, time, time, nullptr), 22);
    EXPECT_EQ(text, u"2007.10.01 22.05.09 ~ 2007.10.01 22.05.09");
    EXPECT_EQ(utimetostmstr(&text, time, time, u"HH"), 5);
}

TEST(Lunar, ConvertsBothWays) {
    int y, m, d, weekday, extra;
    EXPECT_EQ(SolarToLunar(1841, 1, 22, y, m, d, weekday, extra), 0);
    const struct {
        int solar[3], lunar[4];
    } cases[] = {
        {{1841, 1, 23}, {1841, 1, 1, 0}},   {{2007, 2, 18}, {2007, 1, 1, 0}},
        {{2006, 8, 24}, {2006, 7, 1, 1}},   {{2024, 2, 10}, {2024, 1, 1, 0}},
        {{2043, 12, 31}, {2043, 12, 1, 0}},
    };
    for (const auto& [solar, lunar] : cases) {
        ASSERT_EQ(SolarToLunar(solar[0], solar[1], solar[2], y, m, d, weekday, extra), 1);
        EXPECT_EQ(std::vector({y, m, d, extra}), std::vector(lunar, lunar + 4));
        EXPECT_EQ(weekday, GetDayOfWeek(solar[0], solar[1], solar[2]));
        ASSERT_EQ(LunarToSolar(lunar[0], lunar[1], lunar[2], lunar[3], y, m, d, weekday), 1);
        EXPECT_EQ(std::vector({y, m, d}), std::vector(solar, solar + 3));
    }
    EXPECT_EQ(LunarToSolar(2007, 1, 31, 0, y, m, d, weekday), 0);
}

TEST(TimeZone, StaysWhileItsFileCannotBeRead) {
    const zntest::TempFolder folder;
    const std::string file = folder.path() + "/zone";
    ASSERT_EQ(symlink("/usr/share/zoneinfo/Asia/Tokyo", file.c_str()), 0);
    const Zone zone(file.c_str());
    for (int round = 0; round < 2; ++round, unlink(file.c_str())) {
        TIME_ZONE_INFORMATION found;
        gettimezoneinformation(&found);
        EXPECT_EQ(found.Bias, -540) << round;
    }
}

}  // namespace
}  // namespace zn
