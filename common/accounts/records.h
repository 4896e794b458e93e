// Users and groups as they lie in account files and travel between recorder and consoles.
//
// Texts end within their field, at most 255 characters long. Numbers are little-endian.
#pragma once

#include <cstddef>

#include "common/accounts/rights.h"
#include "common/types.h"

namespace zn {

enum PasswordUnit : uint8_t { kPasswordDays = 0, kPasswordWeeks = 1, kPasswordMonths = 2 };

struct ZNUSER {
    uint32_t size;    // of the record
    uint8_t enabled;  // 0: may not log in
    uint8_t unused1;
    char16_t name[256];
    char16_t password[256];
    char16_t phone[256];
    char16_t email[256];
    char16_t description[256];
    uint8_t unused2[2];
    int32_t built_in;  // cannot be deleted
    char16_t group[256];
    uint8_t unused3[4];
    tagBitmask256 rights;  // in addition to those of the group
    // The first and the last second in which the account may be used, counted from 1970 UTC. When
    // one of them is 0, it may be used at any time.
    int32_t usable_from, usable_until;
    uint16_t hours[7 * 24];      // for each hour of the local week, from Sunday: 0 forbids logins
    uint16_t password_validity;  // 0: the password does not expire
    PasswordUnit password_unit;
    uint8_t unused4[5];
    utime password_expiry;  // 0: none
    uint16_t warning_days;
    uint8_t unused5[22];
    // 1 until the user has logged in for the first time. Setup sets it to 1 again for a user who
    // must change his password.
    uint8_t first_login;
    uint8_t change_password;  // 1: must set a new password at the first login
    uint8_t unused6[254];
};
static_assert(sizeof(ZNUSER) == 3760);
static_assert(offsetof(ZNUSER, built_in) == 2568 && offsetof(ZNUSER, rights) == 3088 &&
              offsetof(ZNUSER, password_expiry) == 3472 && offsetof(ZNUSER, first_login) == 3504);

struct ZNGROUP {
    uint32_t size;  // of the record
    char16_t name[256];
    int32_t built_in;  // cannot be deleted
    tagBitmask256 rights;
    char16_t description[256];
    int32_t order;
    uint8_t unused[276];
};
static_assert(sizeof(ZNGROUP) == 1344 && offsetof(ZNGROUP, order) == 1064);

}  // namespace zn
