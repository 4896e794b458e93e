#include "common/ids/version.h"

#include "common/text/value_text.h"

namespace zn {
namespace {

int sign_of(uint32_t a, uint32_t b) {
    return a == b ? 0 : static_cast<int32_t>(a - b) > 0 ? 1 : -1;
}

int set(ZNVER* version, const ZNVER& value) {
    *version = value;
    return 1;
}

}  // namespace

void ver_clear(ZNVER* version) { *version = {}; }

int ver_compare(const ZNVER* a, const ZNVER* b) {
    for (const auto part : {&ZNVER::major, &ZNVER::minor, &ZNVER::release}) {
        if (a->*part != b->*part) return sign_of(a->*part, b->*part);
    }
    if (a->build == b->build) return sign_of(a->date, b->date);
    if (!a->build || !b->build) return a->build ? -1 : 1;
    return sign_of(a->build, b->build);
}

int ver_is_equal(const ZNVER* a, const ZNVER* b) { return ver_compare(a, b) == 0; }
int ver_is_null(const ZNVER* version) { return *version == ZNVER{}; }

int ver_to_str(const ZNVER* version, char16_t* text) {
    const std::u16string made = platform::format(u"%u.%u.%u.%u.%u", version->major, version->minor,
                                                 version->release, version->build, version->date);
    text[made.copy(text, made.size())] = 0;
    return 1;
}

int ver_from_str(ZNVER* version, const char16_t* text) {
    uint32_t parts[5];
    Str2Uint(text, parts, 5, 0);
    return set(version, {parts[0], parts[1], parts[2], parts[3], parts[4]});
}

int ver_to_date(const ZNVER* version, ZNVERDATE& date) {
    date.year = static_cast<uint16_t>(version->date >> 16);
    date.month = version->date >> 8 & 0xFF;
    date.day = version->date & 0xFF;
    return 1;
}

int ver_from_date(ZNVER* version, ZNVERDATE date) {
    version->date = date.year << 16 | (date.month & 0xFF) << 8 | (date.day & 0xFF);
    return 1;
}

int ver_get_znp(ZNVER* version) { return set(version, {0, 0, 0, 201, 20061002}); }
int ver_get_zns(ZNVER* version) { return set(version, {0, 9, 0, 1, 20070912}); }
int ver_get_zncms(ZNVER* version) { return set(version, {1, 0, 0, 25, 20070626}); }
// The date has only seven digits, and must keep them: recorders and consoles in use compare with
// this very number.
int ver_get_kro_zns(ZNVER* version) { return set(version, {1, 0, 3, 0, 7093001}); }
int ver_get_kro_cms(ZNVER* version) { return ver_get_kro_zns(version); }
int ver_get_pim_zns(ZNVER* version) { return set(version, {1, 0, 1, 0, 20070320}); }
int ver_get_pim_cms(ZNVER* version) { return ver_get_pim_zns(version); }

}  // namespace zn
