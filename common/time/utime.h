// Times of recordings, logs and schedules: conversions, daylight time, days and texts.
//
// Conversions return 0 on success and 2 for a null pointer, unless a function says otherwise. A
// null zone is UTC. A function without a zone takes the system's at the moment of the call; only
// utimetostm(time, utc) and get_days(from, to) use UTC.
#pragma once

#include "common/text/zn_string.h"
#include "common/types.h"

namespace zn {

constexpr utime kSecond = 1000;
constexpr utime kMinute = 60 * kSecond;
constexpr utime kHour = 60 * kMinute;
constexpr utime kDay = 24 * kHour;
constexpr utime kUnixEpoch = 62'167'219'200'000;  // 1970-01-01 00:00 UTC

using tagsystemtime = SYSTEMTIME;
using tagtime_zone_information = TIME_ZONE_INFORMATION;

int getcurutime(utime* now);  // 0 on success, 1 for a null pointer
utime getcurutime();
int GetCurDateTime(SYSTEMTIME& local);  // 1 on success

int utimetostm(const utime* time, SYSTEMTIME* utc);  // 1 and zeros for a time of 0 or less
int utimetostm(const utime* time, const TIME_ZONE_INFORMATION* zone, SYSTEMTIME* local);
int utimetostm(const utime* time, const TIME_ZONE_INFORMATION* zone, SYSTEMTIME* local,
               int& daylight);  // 1 and zeros when the local time is 0 or less
int stmtoutime(const SYSTEMTIME* local, const TIME_ZONE_INFORMATION* zone, utime* time,
               int daylight);
int localstm_to_utime(const SYSTEMTIME& local, utime& time, int daylight);
SYSTEMTIME utime_to_localstm(utime time);
int utime_to_localstm(utime time, SYSTEMTIME& local);
int utime_to_localstm(utime time, SYSTEMTIME& local, int& daylight);
utime utime_to_localutime(utime time);
int utime_to_localutime(utime time, utime& local);
int utime_to_localutime(utime time, utime& local, int& daylight);
int localutime_to_utime(utime local, utime& time);
int localutime_to_utime(utime local, utime& time, int& daylight);
int gettimezoneinformation(TIME_ZONE_INFORMATION* zone);
// The first and the last millisecond of a local day, in UTC.
int getdayzone(const SYSTEMTIME& local, const TIME_ZONE_INFORMATION* zone, utime* start,
               utime* end);

int _utime_is_dst(const SYSTEMTIME* local, const TIME_ZONE_INFORMATION* zone);
int _utime_is_dst(const utime* time);
int _utime_is_dst(const utime* time, const TIME_ZONE_INFORMATION* zone);

int get_days(utime from, utime to);  // both days counted
int GetDayOfWeek(int year, int month, int day);
int GetDayCount(int year, int month);

// Write times as texts, in local time. Patterns know YYYY MM DD hh HH mm ss ms tt. The functions
// for one time return 1 when there is a pattern, and the length of the text when the pattern is
// null. Those for two times write a text like "08:00 ~ 09:30", and return the length of its second
// part, " ~ 09:30". The result for a null text differs from function to function.
int utimetostmstr(ZnStringW* text, utime time, const char16_t* pattern, int = 0);
int utimetostmstr(ZnStringW* text, const TIME_ZONE_INFORMATION* zone, utime time,
                  const char16_t* pattern, int = 0);
int utimetostmstr(ZnStringW* text, utime from, utime to, const char16_t* pattern, int = 0);
int utimetostmstr(ZnStringW* text, const TIME_ZONE_INFORMATION* zone, utime from, utime to,
                  const char16_t* pattern, int = 0);
int std_utimetostmstr(ZnStringW* text, utime time, const char16_t* pattern, int = 0);
int std_utimetostmstr(ZnStringW* text, utime from, utime to, const char16_t* pattern, int = 0);
int dir_utimetostmstr(ZnStringW* text, utime time, const char16_t* pattern, int = 0);
int dir_utimetostmstr(ZnStringW* text, utime from, utime to, const char16_t* pattern, int = 0);

// ---- Only for programs outside the suite
int stm_to_localstm(const SYSTEMTIME& utc, SYSTEMTIME& local);
int stm_to_localstm(const SYSTEMTIME& utc, SYSTEMTIME& local, int& daylight);

// `offset` gets the milliseconds to subtract from UTC for local time. For a null pointer, the first
// function returns 0 and the second 1.
int gettimezoneoffset(const utime* time, int64_t* offset);
int gettimezoneoffset(const utime* time, int64_t* offset, int& daylight);

int _utime_get_weekofmonth(int day, int day_of_week);
int _utime_is_last_weekofmonth(int year, int month, int day);
int _utime_is_dst_start_day(const SYSTEMTIME* local, const TIME_ZONE_INFORMATION* zone);
int _utime_is_dst_start_day(const utime* time, const TIME_ZONE_INFORMATION* zone);
int _utime_is_dst_end_day(const SYSTEMTIME* local, const TIME_ZONE_INFORMATION* zone);
int _utime_is_dst_end_day(const utime* time, const TIME_ZONE_INFORMATION* zone);

int get_days(const SYSTEMTIME& from, const SYSTEMTIME& to, int daylight);
int get_local_days(const SYSTEMTIME& from, const SYSTEMTIME& to, int daylight);
utime get_previous_day(SYSTEMTIME local, int days);  // `days` from 0 to 29; otherwise returns 0
utime get_previous_day(utime time, int days);
utime get_next_day(SYSTEMTIME local, int days);
utime get_next_day(utime time, int days);

}  // namespace zn
