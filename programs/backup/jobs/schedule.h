// When scheduled backups run, and which recordings each run copies. All by the local calendar: a
// backup for 02:00 stays at 02:00 when the clocks change.
//
// A day that a month lacks is its last one, each time anew: 31 January, 28 February, 31 March.
#pragma once

#include "config/records/schedules.h"

namespace zn {

enum BakPeriod : uint8_t { kBakDaily, kBakWeekly, kBakMonthly, kBakYearly };

// A moment that comes once in each period, which says what of it counts.
struct BakMoment {
    uint16_t month = 1, day = 1;  // 1 for the first
    uint16_t weekday = 0;         // 0 for Sunday
    utime clock = 0;              // since midnight, as a wall clock shows it

    bool operator==(const BakMoment&) const = default;
};

struct BakRule {
    BakPeriod period = kBakDaily;
    BakMoment start;                   // of the backup
    BakMoment range_start, range_end;  // of what it copies

    bool operator==(const BakRule&) const = default;
};

struct BakRange {
    utime start = 0, end = 0;

    bool operator==(const BakRange&) const = default;
};

BakRule rule_of(const cfgSET_BACKSCHD_ITEM& entry);

// The first start that is not before `now`; 0 when that is no time.
utime NextStartTime(utime now, const BakRule& rule);
// The latest range that is over when the backup starts.
BakRange ScheduleRange(utime start, const BakRule& rule);

}  // namespace zn
