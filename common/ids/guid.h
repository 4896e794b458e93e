// The 16-byte identifier of channels, streams, plug-ins, drives and login passports.
#pragma once

#include "common/types.h"

namespace zn {

struct ZNGUID {
    uint32_t Data1;
    uint16_t Data2, Data3;
    uint8_t Data4[8];
    bool operator==(const ZNGUID&) const = default;
};
static_assert(sizeof(ZNGUID) == 16);

void guid_clear(ZNGUID* id);
int guid_gen(ZNGUID* id);  // a new unique one; 0 on failure
// Returns 0 when they are equal, otherwise 1 or -1 by the first difference.
int guid_compare(const ZNGUID* a, const ZNGUID* b);
int guid_is_equal(const ZNGUID* a, const ZNGUID* b);
int guid_is_null(const ZNGUID* id);
// 36 characters and the terminator, or 38 with braces.
int guid_to_str(const ZNGUID* id, char16_t* text, int braces);
int guid_from_str(ZNGUID* id, const char16_t* text, int braces);

}  // namespace zn
