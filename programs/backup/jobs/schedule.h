// When scheduled backups run, and which recordings each run copies. All times follow the local
// calendar: a backup for 02:00 stays at 02:00 when the clocks change.
//
// In a month without the 31st, a backup for that day runs on the month's last day: 31 January, 28
// February, 31 March.
//
// Which run is due is calculated anew each time, from the rule, the entry's past and the clock. A
// stored time could be wrong by then, because the clock may have jumped, the PC may have been off,
// and the time zone may have changed.
#pragma once

#include <map>

#include "config/records/schedules.h"

namespace zn {

// A moment that comes once in each period. Which fields count depends on the period.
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

// Which runs of an entry have had their turn. The key is the start of a run, the value the time at
// which its turn was noted. The next run is the first one after the latest turn that counts;
// NextRun says which turns do.
//
// A run is put here as soon as it becomes a job, so that no second job is made of it. At first, the
// value is the run's start. When the run was copied, has failed or had nothing to copy, the value
// becomes the time of that. The value 0 means that somebody has left the run out, perhaps before
// its time.
//
// A new entry begins with a turn for the present moment, so that it gets no runs from before.
using BakTurns = std::map<utime, utime>;

BakRule rule_of(const cfgSET_BACKSCHD_ITEM& entry);

// The first start that is not before `now`; 0 when `now` is no valid time.
utime NextStartTime(utime now, const BakRule& rule);
// The latest range that is over when the backup starts.
BakRange ScheduleRange(utime start, const BakRule& rule);

// The first run after the last turn that counts; it may be long overdue. Without such a turn, this
// is the first run from now on.
//
// A turn doesn't count if the clock must have been wrong when it was noted.
BakRun NextRun(const BakRule& rule, const BakTurns& turns, utime now);

}  // namespace zn
