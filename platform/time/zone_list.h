// The time zones that a user can choose from.
#pragma once

#include <string>
#include <vector>

#include "platform/types.h"

namespace platform {

struct ListedZone {
    uint32_t index;          // its place in the list, from 1
    std::string name;        // "Europe/Berlin"
    std::u16string display;  // "(UTC+01:00) Europe/Berlin"
    // Its StandardName is the name above: many zones share an abbreviation such as "CET".
    TIME_ZONE_INFORMATION zone;
};

// From west to east, then by name. Read once, so indexes hold as long as the program runs.
const std::vector<ListedZone>& time_zones();

// time_zone(), with the StandardName by which it is found in the list. A zone that the list lacks
// keeps its own.
TIME_ZONE_INFORMATION listed_time_zone();

}  // namespace platform
