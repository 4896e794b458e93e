#include "programs/backup/jobs/schedule.h"

#include <algorithm>
#include <chrono>
#include <tuple>

#include "common/time/utime.h"

namespace zn {
namespace {

using std::chrono::days, std::chrono::months, std::chrono::years, std::chrono::sys_days;

// What a wall clock shows, counted like a utime.
utime reading_of(utime time) {
    utime reading = 0;
    utime_to_localutime(time, reading);
    return reading;
}

// Settings store a time of day with a date that means nothing and may even lie before day 0.
utime clock_of(utime stored) { return (reading_of(stored) % kDay + kDay) % kDay; }

sys_days date_of(utime time) { return sys_days(days((reading_of(time) - kUnixEpoch) / kDay)); }

sys_days day_in(std::chrono::year_month month, unsigned day) {
    const unsigned last = unsigned((month / std::chrono::last).day());
    return month / std::chrono::day(std::clamp(day, 1u, last));
}

// What a wall clock shows at `moment` in the period that has `date` in it, or in the one that comes
// `steps` periods later. Negative steps lead to earlier periods.
utime find_reading(BakPeriod period, const BakMoment& moment, sys_days date, int steps) {
    const std::chrono::year_month_day near(date);
    switch (period) {
        case kBakDaily:
            date += days(steps);
            break;
        case kBakWeekly:
            date += days(7 * steps + moment.weekday % 7) -
                    days(std::chrono::weekday(date).c_encoding());
            break;
        case kBakMonthly:
            date = day_in(near.year() / near.month() + months(steps), moment.day);
            break;
        case kBakYearly:
            date = day_in((near.year() + years(steps)) /
                              std::chrono::month(std::clamp<unsigned>(moment.month, 1, 12)),
                          moment.day);
    }
    return kUnixEpoch + date.time_since_epoch().count() * kDay + moment.clock;
}

// In the night that lacks an hour, each time in that hour means the moment at which the clock leaps
// over it.
utime time_of(utime reading) {
    utime time = 0;
    localutime_to_utime(reading, time);
    const utime leap = reading_of(time) - reading;
    return leap > 0 ? time - reading % leap : time;
}

// In the night in which an hour comes twice, a wall clock may show the time of `end` twice. Returns
// the second of these moments if there is one and the backup doesn't start before it, otherwise
// `end`.
utime later_of_two(utime end, utime start) {
    TIME_ZONE_INFORMATION zone;
    gettimezoneinformation(&zone);
    const utime later = end - zone.DaylightBias * kMinute;
    return reading_of(later) == reading_of(end) && later <= start ? later : end;
}

// Whether a turn counts. It doesn't if the clock must have been wrong when it was noted.
bool counts(utime start, utime noted, const BakRule& rule, utime now) {
    // 0: the run was left out. That is possible within a day before it at the earliest.
    if (!noted) return start < now + kDay;
    // All other turns are noted after the run's range has ended.
    return noted <= now && ScheduleRange(start, rule).end <= noted;
}

// Whether `one` comes later in the period than `other`, by the days that they name: day 31 is later
// than day 30, also in a month of 30 days.
bool is_later(BakPeriod period, const BakMoment& one, const BakMoment& other) {
    const auto place = [period](const BakMoment& moment) {
        return std::tuple(period == kBakYearly ? moment.month : 0,
                          period >= kBakMonthly ? moment.day : 0,
                          period == kBakWeekly ? moment.weekday : 0, moment.clock);
    };
    return place(one) > place(other);
}

}  // namespace

BakRule rule_of(const cfgSET_BACKSCHD_ITEM& entry) {
    const auto whole_seconds = [](utime clock) { return clock / kSecond * kSecond; };
    return {static_cast<BakPeriod>(entry.uTimeType),
            {entry.uStartMonth, entry.uStartDay, entry.uStartTimeDOW, clock_of(entry.utStartTime)},
            {entry.uRangeStartMonth, entry.uRangeStartDay, entry.uRangeStartDOW,
             whole_seconds(clock_of(entry.utRangeStart))},
            {entry.uRangeEndMonth, entry.uRangeEndDay, entry.uRangeEndDOW,
             whole_seconds(clock_of(entry.utRangeEnd))}};
}

utime NextStartTime(utime now, const BakRule& rule) {
    if (now <= 0) return 0;
    for (int steps = 0;; ++steps) {
        const utime start = time_of(find_reading(rule.period, rule.start, date_of(now), steps));
        if (start >= now) return start;
    }
}

BakRange ScheduleRange(utime start, const BakRule& rule) {
    const auto find = [&](const BakMoment& moment, int steps) {
        return find_reading(rule.period, moment, date_of(start), steps);
    };
    // Compares wall-clock times, not moments. In the night in which the clock leaps from 2:00 to
    // 3:00, 2:10 and 2:30 are the same moment. But a range that ends at 2:10 is still over before a
    // backup at 2:30.
    const utime planned = find(rule.start, 0);
    const utime due = time_of(planned) == start ? planned : reading_of(start);
    // A backup on day 30 of a range that ends on day 31 copies the month before, in April, too.
    // Otherwise no backup would copy March.
    int steps = due == planned ? -is_later(rule.period, rule.range_end, rule.start) : 0;
    utime to = find(rule.range_end, steps);
    // In a month that lacks the backup's day, the range may end after the start. For example, a
    // backup on day 31 at 8:00 copies all up to the end of day 30. In April, it starts on day 30 at
    // 8:00. Then the range is cut off at the start.
    const bool is_cut =
        to >= due && due == planned && is_later(rule.period, rule.start, rule.range_end);
    if (is_cut) to = due;
    // Looks for the latest range that has ended when the backup starts. A daily range, or one that
    // was cut off, may end at that very moment. Any other must have ended before it.
    while (to > due || (to == due && !is_cut && rule.period != kBakDaily))
        to = find(rule.range_end, --steps);

    steps -= is_later(rule.period, rule.range_start, rule.range_end);
    utime from = find(rule.range_start, steps);
    // A range from a moment of the week to the same one is a whole week. In a month that lacks one
    // of the rule's days, the range's start may come after its end: then the range starts one
    // period earlier.
    while (from > to || (from == to && rule.period == kBakWeekly))
        from = find(rule.range_start, --steps);
    return {time_of(from), later_of_two(time_of(to), start)};
}

BakRun NextRun(const BakRule& rule, const BakTurns& turns, utime now) {
    // Searches backwards from the latest turn, because there is one for each past night, and a
    // timer calls this often.
    const auto last = std::find_if(turns.rbegin(), turns.rend(), [&](const auto& turn) {
        return counts(turn.first, turn.second, rule, now);
    });
    const utime start = NextStartTime(last == turns.rend() ? now : last->first + 1, rule);
    return {start, ScheduleRange(start, rule)};
}

}  // namespace zn
