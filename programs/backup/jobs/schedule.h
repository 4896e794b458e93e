// When scheduled backups run, and which recordings each run copies. All by the local calendar: a
// backup for 02:00 stays at 02:00 when the clocks change.
//
// A day that a month lacks is its last one, each time anew: 31 January, 28 February, 31 March.
//
// What is due is never remembered, but follows each time from the rule, from what is known of the
// entry's past, and from the clock: that may have leapt, the PC may have been off, and its time
// zone may be another one.
#pragma once

#include <map>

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

struct BakRun {
    utime start = 0;
    BakRange range;

    bool operator==(const BakRun&) const = default;
};

// Up to each of these starts, all runs of an entry have had their turn: a copy of its range was
// made, or has failed, or there was nothing to copy, or the run still waits, or the entry is new.
// With it goes when that was noted, and of a run that waits the start itself. 0: somebody has left
// the run out, perhaps before its time.
using BakTurns = std::map<utime, utime>;

BakRule rule_of(const cfgSET_BACKSCHD_ITEM& entry);

// The first start that is not before `now`; 0 when that is no time.
utime NextStartTime(utime now, const BakRule& rule);
// The latest range that is over when the backup starts.
BakRange ScheduleRange(utime start, const BakRule& rule);

// The first run after its turns, which may long be due. Turns that a clock ahead has noted, later
// than now or before their range was over, don't count; without any, it is the first from now on.
BakRun NextRun(const BakRule& rule, const BakTurns& turns, utime now);

}  // namespace zn
