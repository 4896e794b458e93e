// Versions of programs, plug-ins and configuration data.
#pragma once

#include <cstdint>

namespace zn {

struct ZNVER {
    uint32_t major, minor, release, build;
    uint32_t date;  // the decimal number yyyymmdd
    bool operator==(const ZNVER&) const = default;
};
static_assert(sizeof(ZNVER) == 20);

}  // namespace zn
