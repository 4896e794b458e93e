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

struct ZNVERDATE {
    uint16_t year, month, day;
};

void ver_clear(ZNVER* version);
// 1 when `a` is newer than `b`, -1 when it is older. Build 0 is the final one: newer than the
// others.
int ver_compare(const ZNVER* a, const ZNVER* b);
int ver_is_equal(const ZNVER* a, const ZNVER* b);
int ver_is_null(const ZNVER* version);
// "1.0.3.0.20070930": at most 55 characters with the terminator.
int ver_to_str(const ZNVER* version, char16_t* text);
int ver_from_str(ZNVER* version, const char16_t* text);
// These read and write `date` as packed bits, not as a decimal number.
int ver_to_date(const ZNVER* version, ZNVERDATE& date);
int ver_from_date(ZNVER* version, ZNVERDATE date);

// The versions of the products: servers (zns) and consoles (cms) by brand.
int ver_get_znp(ZNVER* version);
int ver_get_zns(ZNVER* version);
int ver_get_zncms(ZNVER* version);
int ver_get_kro_zns(ZNVER* version);
int ver_get_kro_cms(ZNVER* version);
int ver_get_pim_zns(ZNVER* version);
int ver_get_pim_cms(ZNVER* version);

}  // namespace zn
