#include "common/time/utime.h"

#include <time.h>

#include <algorithm>

#include "platform/time/time_zone.h"

namespace zn {
namespace {

constexpr int kNull = 2;  // what most conversions return for a null pointer
constexpr TIME_ZONE_INFORMATION kUtc = {};

bool is_leap(int64_t year) { return year % 400 == 0 || (year % 4 == 0 && year % 100 != 0); }

// The days of a year before `month`, which may be 13.
int days_before(int64_t year, int month) {
    static constexpr int kDays[] = {0, 31, 59, 90, 120, 151, 181, 212, 243, 273, 304, 334, 365};
    return kDays[std::clamp(month, 1, 13) - 1] + (month > 2 && is_leap(year));
}

// Days since 1 January of year 0, a leap year. For dates in year 0 itself the result is one too
// high: 1 January gives 1, because 0 is the result for an empty date (year, month and day are 0).
int64_t day_number(int64_t year, int month, int day) {
    const int64_t past = std::max<int64_t>(year - 1, 0);
    return 365 * year + past / 4 - past / 100 + past / 400 + days_before(year, month) + day;
}

int weekday_of(int64_t day_number) { return static_cast<int>((day_number % 7 + 13) % 7); }

// ---- Readings: what a clock on the wall shows, as a utime, whatever its time zone

// The latest time that can be converted, in the year 65492: a SYSTEMTIME holds no year above 65535.
// Later times, which may come from outside, are treated like this one.
constexpr utime kLatest = 65536 * INT64_C(365) * kDay;

utime reading_of(const SYSTEMTIME& stm) {
    return day_number(stm.wYear, stm.wMonth, stm.wDay) * kDay + stm.wHour * kHour +
           stm.wMinute * kMinute + stm.wSecond * kSecond + stm.wMilliseconds;
}

SYSTEMTIME split(utime reading) {
    if (reading <= 0) return {};
    reading = std::min(reading, kLatest);
    const int64_t days = reading / kDay;
    int64_t year = days * 400 / 146097 + 1;
    while (year > 0 && day_number(year, 1, 1) > days) --year;
    const int day_of_year = static_cast<int>(days - day_number(year, 1, 1) + 1);
    int month = 1;
    while (days_before(year, month + 1) < day_of_year) ++month;

    SYSTEMTIME stm;
    stm.wYear = static_cast<uint16_t>(year);
    stm.wMonth = static_cast<uint16_t>(month);
    stm.wDayOfWeek = static_cast<uint16_t>(weekday_of(days));
    stm.wDay = static_cast<uint16_t>(day_of_year - days_before(year, month));
    stm.wHour = static_cast<uint16_t>(reading % kDay / kHour);
    stm.wMinute = static_cast<uint16_t>(reading % kHour / kMinute);
    stm.wSecond = static_cast<uint16_t>(reading % kMinute / kSecond);
    stm.wMilliseconds = static_cast<uint16_t>(reading % kSecond);
    return stm;
}

// ---- Daylight time. A change is named by month, weekday and week, and by the hour that the clock
// shows before it is put forward or back.

utime change_in(int64_t year, const SYSTEMTIME& rule) {
    const int64_t first = day_number(year, rule.wMonth, 1);
    const int64_t next_month = day_number(year, rule.wMonth + 1, 1);
    int64_t day = first + (rule.wDayOfWeek % 7 - weekday_of(first) + 7) % 7 +
                  (std::clamp<int>(rule.wDay, 1, 5) - 1) * 7;
    while (day >= next_month) day -= 7;
    const utime time_of_day =
        rule.wHour * kHour + rule.wMinute * kMinute + rule.wSecond * kSecond + rule.wMilliseconds;
    // Zones give a change at midnight as the last millisecond of the day before.
    return day * kDay + (time_of_day == kDay - 1 ? kDay : time_of_day);
}

bool has_daylight(const TIME_ZONE_INFORMATION& zone) {
    const auto is_month = [](int month) { return month >= 1 && month <= 12; };
    return zone.DaylightBias && is_month(zone.DaylightDate.wMonth) &&
           is_month(zone.StandardDate.wMonth);
}

// Whether it is daylight time when a clock on standard time and one on daylight time show these
// readings.
bool is_daylight(const TIME_ZONE_INFORMATION& zone, utime standard_clock, utime daylight_clock) {
    if (!has_daylight(zone) || standard_clock <= 0) return false;
    const int64_t year = split(standard_clock).wYear;
    const utime start = change_in(year, zone.DaylightDate);
    const utime end = change_in(year, zone.StandardDate);
    const bool started = standard_clock >= start, ended = daylight_clock >= end;
    return start < end ? started && !ended : started || !ended;
}

struct Local {
    utime reading;
    bool daylight;
    int64_t offset;  // UTC minus the reading
};

Local local_of(utime time, const TIME_ZONE_INFORMATION& zone) {
    time = std::clamp(time, -kLatest, kLatest);
    const utime standard = time - zone.Bias * kMinute;
    const utime daylight = standard - zone.DaylightBias * kMinute;
    if (is_daylight(zone, standard, daylight)) return {daylight, true, time - daylight};
    return {standard, false, time - standard};
}

// When the clock shows a reading twice, the earlier one is meant, in daylight time. A reading that
// the clock skips counts as standard time: when the clock goes from 2:00 to 3:00, 2:30 means 3:30.
bool is_daylight(const TIME_ZONE_INFORMATION& zone, utime reading) {
    return is_daylight(zone, reading + zone.DaylightBias * kMinute, reading);
}

utime utc_of(utime reading, const TIME_ZONE_INFORMATION& zone, bool daylight) {
    return reading + zone.Bias * kMinute + (daylight ? zone.DaylightBias * kMinute : 0);
}

utime utc_of(utime reading, const TIME_ZONE_INFORMATION& zone) {
    return utc_of(reading, zone, is_daylight(zone, reading));
}

bool is_change_day(const SYSTEMTIME& local, const TIME_ZONE_INFORMATION& zone,
                   const SYSTEMTIME& rule) {
    return has_daylight(zone) && change_in(local.wYear, rule) / kDay == reading_of(local) / kDay;
}

}  // namespace

utime getcurutime() {
    timespec clock;
    clock_gettime(CLOCK_REALTIME, &clock);
    return kUnixEpoch + clock.tv_sec * kSecond + clock.tv_nsec / 1'000'000;
}

int getcurutime(utime* now) {
    if (!now) return 1;
    *now = getcurutime();
    return 0;
}

int GetCurDateTime(SYSTEMTIME& local) {
    local = utime_to_localstm(getcurutime());
    return local.wYear != 0;
}

// ---- Conversions

int utimetostm(const utime* time, SYSTEMTIME* utc) {
    if (!time || !utc) return kNull;
    *utc = split(*time);
    return *time <= 0;
}

int utimetostm(const utime* time, const TIME_ZONE_INFORMATION* zone, SYSTEMTIME* local) {
    int daylight;
    return utimetostm(time, zone, local, daylight) == kNull ? kNull : 0;
}

int utimetostm(const utime* time, const TIME_ZONE_INFORMATION* zone, SYSTEMTIME* local,
               int& daylight) {
    if (!time || !local) return kNull;
    const Local found = local_of(*time, zone ? *zone : kUtc);
    *local = split(found.reading);
    daylight = found.daylight;
    return found.reading <= 0;
}

int stmtoutime(const SYSTEMTIME* local, const TIME_ZONE_INFORMATION* zone, utime* time,
               int daylight) {
    if (!local || !time) return kNull;
    if (!zone) zone = &kUtc;
    const utime reading = reading_of(*local);
    *time = utc_of(reading, *zone, daylight && is_daylight(*zone, reading));
    return 0;
}

int localstm_to_utime(const SYSTEMTIME& local, utime& time, int daylight) {
    const TIME_ZONE_INFORMATION zone = platform::time_zone();
    return stmtoutime(&local, &zone, &time, daylight);
}

SYSTEMTIME utime_to_localstm(utime time) {
    return split(local_of(time, platform::time_zone()).reading);
}

int utime_to_localstm(utime time, SYSTEMTIME& local) {
    local = utime_to_localstm(time);
    return 0;
}

int utime_to_localstm(utime time, SYSTEMTIME& local, int& daylight) {
    const TIME_ZONE_INFORMATION zone = platform::time_zone();
    utimetostm(&time, &zone, &local, daylight);
    return 0;
}

int stm_to_localstm(const SYSTEMTIME& utc, SYSTEMTIME& local) {
    int daylight;
    return stm_to_localstm(utc, local, daylight);
}

int stm_to_localstm(const SYSTEMTIME& utc, SYSTEMTIME& local, int& daylight) {
    return utime_to_localstm(reading_of(utc), local, daylight);
}

utime utime_to_localutime(utime time) { return local_of(time, platform::time_zone()).reading; }

int utime_to_localutime(utime time, utime& local) {
    local = utime_to_localutime(time);
    return 0;
}

int utime_to_localutime(utime time, utime& local, int& daylight) {
    const Local found = local_of(time, platform::time_zone());
    local = found.reading;
    daylight = found.daylight;
    return 0;
}

int localutime_to_utime(utime local, utime& time) {
    int daylight;
    return localutime_to_utime(local, time, daylight);
}

int localutime_to_utime(utime local, utime& time, int& daylight) {
    const TIME_ZONE_INFORMATION zone = platform::time_zone();
    daylight = is_daylight(zone, local);
    time = utc_of(local, zone, daylight);
    return 0;
}

int gettimezoneoffset(const utime* time, int64_t* offset) {
    int daylight;
    gettimezoneoffset(time, offset, daylight);
    return 0;
}

int gettimezoneoffset(const utime* time, int64_t* offset, int& daylight) {
    if (!time || !offset) return 1;
    const Local found = local_of(*time, platform::time_zone());
    *offset = found.offset;
    daylight = found.daylight;
    return 0;
}

int gettimezoneinformation(TIME_ZONE_INFORMATION* zone) {
    if (!zone) return kNull;
    *zone = platform::time_zone();
    return 0;
}

int getdayzone(const SYSTEMTIME& local, const TIME_ZONE_INFORMATION* zone, utime* start,
               utime* end) {
    if (!start || !end) return kNull;
    const SYSTEMTIME day = {local.wYear, local.wMonth, local.wDayOfWeek, local.wDay, 0, 0, 0, 0};
    const utime midnight = reading_of(day);
    *start = utc_of(midnight, zone ? *zone : kUtc);
    // Goes by the next midnight, because a clock that goes back at midnight shows 23:59:59 twice.
    *end = utc_of(midnight + kDay, zone ? *zone : kUtc) - 1;
    return 0;
}

// ---- Questions about daylight time

int _utime_get_weekofmonth(int day, int day_of_week) { return (day - day_of_week) / 7 + 1; }

int _utime_is_last_weekofmonth(int year, int month, int day) {
    return GetDayCount(year, month) < day + 7;
}

int _utime_is_dst(const SYSTEMTIME* local, const TIME_ZONE_INFORMATION* zone) {
    return local && zone && is_daylight(*zone, reading_of(*local));
}

int _utime_is_dst(const utime* time) {
    const TIME_ZONE_INFORMATION zone = platform::time_zone();
    return _utime_is_dst(time, &zone);
}

int _utime_is_dst(const utime* time, const TIME_ZONE_INFORMATION* zone) {
    return !time || !*time || local_of(*time, zone ? *zone : kUtc).daylight;
}

int _utime_is_dst_start_day(const SYSTEMTIME* local, const TIME_ZONE_INFORMATION* zone) {
    return local && zone && is_change_day(*local, *zone, zone->DaylightDate);
}

int _utime_is_dst_start_day(const utime* time, const TIME_ZONE_INFORMATION* zone) {
    if (!time || !*time || !zone) return 0;
    const SYSTEMTIME local = split(local_of(*time, *zone).reading);
    return _utime_is_dst_start_day(&local, zone);
}

int _utime_is_dst_end_day(const SYSTEMTIME* local, const TIME_ZONE_INFORMATION* zone) {
    return local && zone && is_change_day(*local, *zone, zone->StandardDate);
}

int _utime_is_dst_end_day(const utime* time, const TIME_ZONE_INFORMATION* zone) {
    if (!time || !*time || !zone) return 0;
    const SYSTEMTIME local = split(local_of(*time, *zone).reading);
    return _utime_is_dst_end_day(&local, zone);
}

// ---- Days

int get_days(utime from, utime to) { return static_cast<int>(to / kDay - from / kDay + 1); }

int get_days(const SYSTEMTIME& from, const SYSTEMTIME& to, int) {
    return get_days(reading_of(from), reading_of(to));
}

// Counts the days of the local calendar, because a local day may lie on two days in UTC.
int get_local_days(const SYSTEMTIME& from, const SYSTEMTIME& to, int daylight) {
    return get_days(from, to, daylight);
}

static utime step(const SYSTEMTIME& local, int days, int direction) {
    if (days < 0 || days > 29) return 0;
    const TIME_ZONE_INFORMATION zone = platform::time_zone();
    return utc_of(reading_of(local) + direction * days * kDay, zone);
}

utime get_previous_day(SYSTEMTIME local, int days) { return step(local, days, -1); }
utime get_next_day(SYSTEMTIME local, int days) { return step(local, days, 1); }

utime get_previous_day(utime time, int days) { return step(utime_to_localstm(time), days, -1); }

utime get_next_day(utime time, int days) { return step(utime_to_localstm(time), days, 1); }

int GetDayOfWeek(int year, int month, int day) {
    return weekday_of(day_number(year, std::clamp(month, 1, 12), day < 1 || day > 31 ? 1 : day));
}

int GetDayCount(int year, int month) {
    if (year <= 0 || month < 1 || month > 12) return 0;
    return days_before(year, month + 1) - days_before(year, month);
}

}  // namespace zn
