// The PC's time zone, as the record that the suite keeps, sends and calculates with.
#pragma once

#include <optional>
#include <string>

#include "platform/types.h"

namespace platform {

// The zone that TZ or the system sets at this moment. Cheap: a recorder asks for every line it
// logs.
TIME_ZONE_INFORMATION time_zone();

// A zone by its name ("Europe/Berlin"), its file, or its rule ("CET-1CEST,M3.5.0,M10.5.0/3").
std::optional<TIME_ZONE_INFORMATION> find_time_zone(const std::string& name);

}  // namespace platform
