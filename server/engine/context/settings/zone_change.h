// Scheduled backups and holidays are kept as moments of UTC, though what counts is what a clock on
// the wall shows at them. So when the PC gets another time zone, they move.
#pragma once

#include <optional>

#include "common/types.h"
#include "config/records/schedules.h"

namespace zn {

struct ZoneChange {
    TIME_ZONE_INFORMATION from, to;
    // At which the clock shows in the new zone what it showed in the old one.
    utime moved(utime time) const;
    void move(cfgSET_BACKSCHD& backups) const;
    void move(cfgSET_HOLIDAY& holidays) const;
};

// From the zone that the recorder has noted, if the PC has another one now. Notes that one.
std::optional<ZoneChange> take_zone_change();

}  // namespace zn
