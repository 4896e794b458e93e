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

    // The user's own rights, without those of the group. 2 when there is no such user.
    int GetUsrPermission(const char16_t* name, Bitmask256& rights) const;
    // Whole days until the password expires: 0 on the last one, then negative. 0 when it does not.
    int GetValidPwdDay(const char16_t* name, int& days) const;
    void UpdatePwdValidTime(ZNUSER* user) const;

    // "admin" without a password, and the guest login. 0 when there are accounts that could not be
    // read: they are not replaced.
    int MakeDefaultUser();
    int MakeDefaultLoginUser();  // only the guest login, in place of that of other keys

    // One record and its enciphered form, which is 16 bytes longer. 1, or 6 and 5 on failure.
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

    int MakeDefaultGroup();  // as MakeDefaultUser
};

// The end of the day, in UTC, that lies so many days, weeks or months after `now`.
utime PasswordExpiry(utime now, uint16_t count, PasswordUnit unit);

}  // namespace zn
