// The two account stores of a PC, "user.dat" and "group.dat". Most callers want Account
// (account.h).
#pragma once

#include "common/accounts/record_store.h"

namespace zn {

class User : public RecordStore<ZNUSER> {
 public:
    int AddUsr(ZNUSER* user) { return add(user); }
    // Also computes when the password expires.
    int UpdateUsr(const char16_t* name, ZNUSER* user);
    int DelUsr(const char16_t* name) { return remove(name); }
    ZNUSER* GetUsr(const char16_t* name) const { return find(name); }
    int IsExistUsr(const char16_t* name) const { return find(name) != nullptr; }
    int GetUsrCnt() const { return static_cast<int>(records().size()); }
    const Map* GetUsrMap() const { return &records(); }

    // Gives the user's own rights, without those of the group. Returns 2 when there is no such
    // user.
    int GetUsrPermission(const char16_t* name, Bitmask256& rights) const;
    // Sets `days` to the whole days until the password expires. When it has expired, they are the
    // whole days since then, as a negative number. Returns 0 when the password doesn't expire or
    // there is no such user.
    int GetValidPwdDay(const char16_t* name, int& days) const;
    void UpdatePwdValidTime(ZNUSER* user) const;

    // Adds "admin" without a password, and the guest login. Returns 0 when the store has one of
    // them already, or when a file has accounts that could not be read: they are not replaced.
    int MakeDefaultUser();
    // Adds only the guest login, whose name the file "keys" gives. Removes the one with the name
    // that an earlier "keys" file gave.
    int MakeDefaultLoginUser();

    // One record and its enciphered form, which is 16 bytes longer. Return 1, or on failure 6
    // (EncryptUser) and 5 (DecryptUser).
    static int EncryptUser(const uint8_t* record, uint8_t* stored);
    static int DecryptUser(const uint8_t* stored, uint8_t* record);
};

class Group : public RecordStore<ZNGROUP> {
 public:
    int AddGrp(ZNGROUP* group) { return add(group); }
    int UpdateGrp(const char16_t* name, ZNGROUP* group) { return update(name, group); }
    int DelGrp(const char16_t* name) { return remove(name); }
    ZNGROUP* GetGrp(const char16_t* name) const { return find(name); }
    int IsExistGrp(const char16_t* name) const { return find(name) != nullptr; }
    int FindGrp(const char16_t* name) const { return IsExistGrp(name); }
    int GetGrpCnt() const { return static_cast<int>(records().size()); }
    const Map* GetGrpMap() const { return &records(); }
    int GetGrpPermission(const char16_t* name, Bitmask256& rights) const;

    int MakeDefaultGroup();  // returns 0 as MakeDefaultUser does
};

// The end of the UTC day that lies `count` days, weeks or months after `now`.
utime PasswordExpiry(utime now, uint16_t count, PasswordUnit unit);

}  // namespace zn
