// The accounts of a PC: who may log in, and what each may do. Not thread-safe.
#pragma once

#include "common/accounts/stores.h"

namespace zn {

// Whether "admin" can log in at any time and set up accounts, even without the rights of his group.
// Once a recorder has such an "admin", it refuses a list of users without one. Once it has the
// group "Administrators", it refuses a list of groups without that group. So the owner always gets
// in.
bool can_admin_get_in(const User::Map& users);
bool has_administrators(const Group::Map& groups);

class Account {
 public:
    enum CheckPwd {
        kAccepted = 0,
        kNoSuchUser = 1,
        kWrongPassword = 2,
        kDisabled = 3,
        kOutsidePeriod = 4,
        kOutsideHours = 5,
        kPasswordExpired = 6,  // already in the last 24 hours before it expires
        kChangePassword = 7,   // the user must set a new password at the first login
    };

    // LoadUser, SaveUser and those for groups return what the stores return: see record_store.h.
    int Load(const char16_t* folder);
    int LoadUser(const char16_t* folder);
    int LoadUser(const uint8_t* image, int length) { return users_.LoadFromMem(image, length); }
    int SaveUser(const char16_t* folder);
    int SaveUser(uint8_t*& image, int& length) { return users_.SaveToMem(image, length); }
    int LoadGroup(const char16_t* folder);
    int LoadGroup(const uint8_t* image, int length) { return groups_.LoadFromMem(image, length); }
    int SaveGroup(const char16_t* folder);
    int SaveGroup(uint8_t*& image, int& length) { return groups_.SaveToMem(image, length); }
    // Whether the last Load had to take the last good copy of a file. The recorder logs that.
    int IsRestored() const { return users_.IsRestored() || groups_.IsRestored(); }

    // These work on maps of the caller, who owns the records in them. He frees images with
    // delete[].
    static int LoadUserListFromMem(User::Map* users, const uint8_t* image, int length) {
        return User::LoadFromMem(users, image, length);
    }
    static int SaveUserListToMem(uint8_t*& image, int& length, const User::Map* users) {
        return User::SaveToMem(image, length, users);
    }
    static int LoadGroupListFromMem(Group::Map* groups, const uint8_t* image, int length) {
        return Group::LoadFromMem(groups, image, length);
    }
    static int SaveGroupListToMem(uint8_t*& image, int& length, const Group::Map* groups) {
        return Group::SaveToMem(image, length, groups);
    }

    // Records stay valid until they are changed, deleted or loaded anew.
    ZNUSER* GetUser(const char16_t* name) const { return users_.GetUsr(name); }
    int IsExistUser(const char16_t* name) const { return users_.IsExistUsr(name); }
    unsigned GetUserCnt() const { return users_.GetUsrCnt(); }
    const User::Map* GetAllUsersList() const { return users_.GetUsrMap(); }
    int UpdateUser(const char16_t* name, ZNUSER* user) { return users_.UpdateUsr(name, user); }

    unsigned GetGroupCnt() const { return groups_.GetGrpCnt(); }
    const Group::Map* GetAllGroupList() const { return groups_.GetGrpMap(); }

    CheckPwd UserCheckPwd(const char16_t* name, const char16_t* password) const;
    // Whether a login that was accepted before is still valid. A password that has expired since,
    // or must be changed, counts only at the next login.
    bool StillGetsIn(const char16_t* name, const char16_t* password) const;
    int GetValidPwdDay(const char16_t* name, int& days) const {
        return users_.GetValidPwdDay(name, days);
    }
    // The rights of the user and of his group together. Returns 2, and no rights, when there is no
    // such user.
    int GetUsrPermission(const char16_t* name, Bitmask256& rights) const;
    // Whether the user is an administrator: "admin" is, and with `by_group` every member of
    // "Administrators".
    int IsAdmin(const char16_t* name, int by_group) const;

    int MakeDefaultUser() { return users_.MakeDefaultUser(); }
    int MakeDefaultGroup() { return groups_.MakeDefaultGroup(); }
    int MakeDefaultLoginUser() { return users_.MakeDefaultLoginUser(); }

    // ---- Only for programs outside the suite
    int SetPath(const char16_t* folder);  // of both files
    int AddUser(ZNUSER* user) { return users_.AddUsr(user); }
    int DelUser(const char16_t* name) { return users_.DelUsr(name); }
    ZNGROUP* GetGroup(const char16_t* name) const { return groups_.GetGrp(name); }
    int IsExistGroup(const char16_t* name) const { return groups_.IsExistGrp(name); }
    int AddGroup(ZNGROUP* group) { return groups_.AddGrp(group); }
    int UpdateGroup(const char16_t* name, ZNGROUP* group) { return groups_.UpdateGrp(name, group); }
    int DelGroup(const char16_t* name) { return groups_.DelGrp(name); }
    int GetGrpPermission(const char16_t* name, Bitmask256& rights) const {
        return groups_.GetGrpPermission(name, rights);
    }
    int MakeDefault();

 private:
    User users_;
    Group groups_;
};

}  // namespace zn
