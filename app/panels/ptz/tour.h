// The tour of a PTZ camera: its presets in order, and how long the camera stays at each.
#pragma once

#include <cstdint>
#include <vector>

#include "config/records/ptz.h"

namespace zn {

struct TourStop {
    uint32_t preset, stay_ms;
    bool operator==(const TourStop&) const = default;
};

// One round of the camera's tour `number`; its first tour is number 1. Empty when the camera has no
// such tour.
std::vector<TourStop> tour_round(const cfgSET_PRESET_TOUR& tours, int camera, int number);

}  // namespace zn
