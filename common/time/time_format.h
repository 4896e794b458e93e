// How people read times: in local time, and in the patterns that the owner has chosen.
#pragma once

#include <string>

#include "common/types.h"

namespace zn {

// An empty pattern is the usual one: "2026/12/31" and "06:52:53".
struct TimeFormat {
    std::u16string date{}, time{};

    std::u16string date_of(utime moment) const;
    std::u16string clock_of(utime moment) const;
    std::u16string moment_of(utime moment) const;  // date and clock
    // Two clocks to the millisecond: "10:00:00.007 ~ 10:01:01.250"
    std::u16string span_of(utime from, utime to) const;
};

// Patterns know YYYY MM DD hh HH mm ss ms tt. An empty one gives "2026-12-31 / 06:52:53.123".
std::u16string time_as(utime time, const std::u16string& pattern);
std::u16string with_milliseconds(std::u16string pattern);  // put in after the seconds

}  // namespace zn
