#include "common/ids/guid.h"

#include <sys/random.h>

#include <cstring>

#include "platform/text/format.h"
#include "platform/text/scan.h"

namespace zn {

void guid_clear(ZNGUID* id) { *id = {}; }

int guid_gen(ZNGUID* id) {
    if (getrandom(id, sizeof *id, 0) != sizeof *id) return 0;
    id->Data3 = 0x4000 | (id->Data3 & 0x0FFF);  // the standard form of a random id
    id->Data4[0] = 0x80 | (id->Data4[0] & 0x3F);
    return 1;
}

int guid_compare(const ZNGUID* a, const ZNGUID* b) {
    if (a->Data1 != b->Data1) return static_cast<int32_t>(a->Data1 - b->Data1) > 0 ? 1 : -1;
    if (a->Data2 != b->Data2) return a->Data2 > b->Data2 ? 1 : -1;
    if (a->Data3 != b->Data3) return a->Data3 > b->Data3 ? 1 : -1;
    const int order = memcmp(a->Data4, b->Data4, sizeof a->Data4);
    return (order > 0) - (order < 0);
}

int guid_is_equal(const ZNGUID* a, const ZNGUID* b) { return *a == *b; }

int guid_is_null(const ZNGUID* id) { return *id == ZNGUID{}; }

int guid_to_str(const ZNGUID* id, char16_t* text, int braces) {
    const uint8_t* d = id->Data4;
    const std::u16string made = platform::format(
        braces ? u"{%08X-%04X-%04X-%02X%02X-%02X%02X%02X%02X%02X%02X}"
               : u"%08X-%04X-%04X-%02X%02X-%02X%02X%02X%02X%02X%02X",
        id->Data1, id->Data2, id->Data3, d[0], d[1], d[2], d[3], d[4], d[5], d[6], d[7]);
    text[made.copy(text, made.size())] = 0;
    return 1;
}

int guid_from_str(ZNGUID* id, const char16_t* text, int braces) {
    ZNGUID read = {};
    uint8_t* d = read.Data4;
    if (braces && *text) ++text;
    platform::scan(text, u"%8X-%4X-%4X-%2X%2X-%2X%2X%2X%2X%2X%2X", &read.Data1, &read.Data2,
                   &read.Data3, &d[0], &d[1], &d[2], &d[3], &d[4], &d[5], &d[6], &d[7]);
    *id = read;
    return 1;
}

}  // namespace zn
