// Scheduled backups and holidays are kept in UTC, but mean what a clock on the wall shows. So they
// are moved when the PC gets another time zone.
#pragma once

#include <optional>

#include "common/types.h"
#include "config/records/schedules.h"

namespace zn {

struct ZoneChange {
    TIME_ZONE_INFORMATION from, to;
    // The moment at which clocks in the new zone show what they show at `time` in the old one.
    utime moved(utime time) const;
    void move(cfgSET_BACKSCHD& backups) const;
    void move(cfgSET_HOLIDAY& holidays) const;
};

// Notes the PC's time zone. If another zone was noted before, returns the change from that zone to
// the new one. Returns nothing when the new zone can't be noted: otherwise the next call would
// return the same change again, and the schedules would be moved twice.
std::optional<ZoneChange> take_zone_change();

}  // namespace zn
