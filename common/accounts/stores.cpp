#include "common/accounts/stores.h"

#include <algorithm>
#include <cstring>

#include "common/ciphers/shared_keys.h"
#include "common/text/copy_text.h"
#include "common/time/utime.h"

namespace zn {
namespace {

std::unique_ptr<ZNUSER> default_user(std::u16string_view name, const Bitmask256& rights) {
    auto user = std::make_unique<ZNUSER>();
    user->size = sizeof(ZNUSER);
    user->enabled = 1;
    user->built_in = 1;
    user->rights = rights;
    put_text(user->name, name);
    std::fill(std::begin(user->hours), std::end(user->hours), 1);
    return user;
}

void add_cameras(Bitmask256& rights) {
    for (int16_t camera = PMS_CAM1; camera <= PMS_CAM32; ++camera) rights.SetBit(camera, 1);
}

std::unique_ptr<ZNUSER> guest_user() {
    Bitmask256 rights;
    rights.SetBit(PMS_WATCH_LOGIN, 1);
    add_cameras(rights);
    return default_user(shared_keys().guest_login, rights);
}

struct DefaultGroup {
    const char16_t* name;
    bool built_in;
    // Whether the group has all rights but those in `rights`, or only those.
    bool all_but;
    int16_t rights[11];  // ends with a 0
    bool cameras;
};

constexpr DefaultGroup kDefaultGroups[] = {
    {u"Administrators", true, true, {}, true},
    {u"Power Users",
     false,
     true,
     {PMS_SVR_STOP, PMS_SVR_DBALLOC, PMS_WATCH_COVERT, PMS_PLB_COVERT, PMS_SET_CAM, PMS_SET_CAMSCHD,
      PMS_SET_RECSCHD, PMS_SET_NETWORK, PMS_SET_USER, PMS_SET_DATETIME},
     true},
    {u"Standard Users",
     false,
     false,
     {PMS_WATCH_PLB, PMS_WATCH_LOGIN, PMS_PLB_LOGIN, PMS_SET_LOGIN},
     true},
    {u"Restricted Users", false, false, {PMS_WATCH_LOGIN, PMS_PLB_LOGIN}, false},
};

}  // namespace

utime PasswordExpiry(utime now, uint16_t count, PasswordUnit unit) {
    SYSTEMTIME date;
    if (unit == kPasswordDays) now += count * kDay;
    if (unit == kPasswordWeeks) now += count * 7 * kDay;
    utimetostm(&now, &date);
    if (unit == kPasswordMonths) {
        const int months = date.wMonth - 1 + count;
        date.wYear += months / 12;
        date.wMonth = months % 12 + 1;  // a day that the month lacks becomes one of the next month
    }
    date.wHour = 23;
    date.wMinute = date.wSecond = 59;
    utime expiry;
    stmtoutime(&date, nullptr, &expiry, 0);
    return expiry;
}

int User::UpdateUsr(const char16_t* name, ZNUSER* user) {
    if (!IsExistUsr(name)) return 0;
    UpdatePwdValidTime(user);
    return update(name, user);
}

int User::GetUsrPermission(const char16_t* name, Bitmask256& rights) const {
    const ZNUSER* user = find(name);
    rights = user ? Bitmask256(user->rights) : Bitmask256();
    return user ? 1 : 2;
}

int User::GetValidPwdDay(const char16_t* name, int& days) const {
    const ZNUSER* user = find(name);
    if (!user || !user->password_expiry) return 0;
    const utime now = getcurutime();
    // A console sent the expiry, so it may be any number.
    constexpr utime kFarthest = INT32_MAX * kDay;
    days = static_cast<int>(
        (std::clamp<utime>(user->password_expiry, now - kFarthest, now + kFarthest) - now) / kDay);
    return 1;
}

void User::UpdatePwdValidTime(ZNUSER* user) const {
    if (!user) return;
    const utime now = getcurutime();
    user->password_expiry = user->password_validity
                                ? PasswordExpiry(now, user->password_validity, user->password_unit)
                                : 0;
}

int User::MakeDefaultUser() {
    std::vector<std::unique_ptr<ZNUSER>> users;
    users.push_back(default_user(u"admin", Bitmask256(1)));
    users.push_back(guest_user());
    return add_defaults(std::move(users));
}

int User::MakeDefaultLoginUser() {
    const std::u16string& name = shared_keys().guest_login;
    // Removes guests that another "keys" file had named: now they would be ordinary users without a
    // password. Apart from "admin", only guests are built in.
    std::vector<std::u16string> former;
    for (const auto& [other, user] : records()) {
        const bool is_guest = user->built_in && !*user->password && other != u"admin";
        if (is_guest && other != name) former.push_back(other);
    }
    for (const std::u16string& other : former) {
        find(other.c_str())->built_in = 0;
        remove(other.c_str());
    }
    if (IsExistUsr(name.c_str())) return former.empty() || Save() == 1;
    std::vector<std::unique_ptr<ZNUSER>> guest;
    guest.push_back(guest_user());
    return add_defaults(std::move(guest));
}

int User::EncryptUser(const uint8_t* record, uint8_t* stored) {
    ZNUSER user;
    memcpy(&user, record, sizeof user);
    return encipher(user, stored) ? 1 : 6;
}

int User::DecryptUser(const uint8_t* stored, uint8_t* record) {
    ZNUSER user;
    if (!decipher(stored, user)) return 5;
    memcpy(record, &user, sizeof user);
    return 1;
}

int Group::GetGrpPermission(const char16_t* name, Bitmask256& rights) const {
    const ZNGROUP* group = find(name);
    rights = group ? Bitmask256(group->rights) : Bitmask256();
    return group != nullptr;
}

int Group::MakeDefaultGroup() {
    std::vector<std::unique_ptr<ZNGROUP>> groups;
    for (const DefaultGroup& row : kDefaultGroups) {
        auto group = std::make_unique<ZNGROUP>();
        Bitmask256 rights(row.all_but);
        if (row.cameras) add_cameras(rights);
        for (int i = 0; row.rights[i]; ++i) rights.SetBit(row.rights[i], !row.all_but);
        group->size = sizeof(ZNGROUP);
        group->built_in = row.built_in;
        group->rights = rights;
        group->order = static_cast<int32_t>(groups.size());
        put_text(group->name, row.name);
        groups.push_back(std::move(group));
    }
    return add_defaults(std::move(groups));
}

}  // namespace zn
