#include "common/accounts/account.h"

#include <algorithm>
#include <array>

#include "common/time/utime.h"

namespace zn {
namespace {

constexpr char16_t kUserFile[] = u"user.dat", kGroupFile[] = u"group.dat";

bool in_period(const ZNUSER& user, utime now) {
    const int64_t seconds = (now - kUnixEpoch) / kSecond;
    return !user.usable_from || !user.usable_until ||
           (user.usable_from <= seconds && seconds <= user.usable_until);
}

bool in_hours(const ZNUSER& user, utime now) {
    const SYSTEMTIME local = utime_to_localstm(now);
    return user.hours[local.wDayOfWeek * 24 + local.wHour];
}

}  // namespace

bool can_admin_get_in(const User::Map& users) {
    const auto found = users.find(u"admin");
    if (found == users.end()) return false;
    const ZNUSER& admin = *found->second;
    const Bitmask256 rights(admin.rights);
    return admin.enabled && (!admin.usable_from || !admin.usable_until) &&
           std::ranges::all_of(admin.hours, [](uint16_t open) { return open != 0; }) &&
           !admin.password_validity && !admin.password_expiry &&
           std::ranges::all_of(
               std::array{PMS_WATCH_LOGIN, PMS_PLB_LOGIN, PMS_SET_USER, PMS_SET_LOGIN},
               [&](int16_t right) { return rights.GetBit(right); });
}

bool has_administrators(const Group::Map& groups) { return groups.contains(u"Administrators"); }

int Account::SetPath(const char16_t* folder) {
    return users_.SetPath(folder, kUserFile) && groups_.SetPath(folder, kGroupFile);
}

int Account::Load(const char16_t* folder) {
    const int users = LoadUser(folder);
    const int groups = LoadGroup(folder);
    return users == 1 && groups == 1;
}

int Account::LoadUser(const char16_t* folder) {
    users_.SetPath(folder, kUserFile);
    return users_.Load();
}

int Account::SaveUser(const char16_t* folder) {
    users_.SetPath(folder, kUserFile);
    return users_.Save();
}

int Account::LoadGroup(const char16_t* folder) {
    groups_.SetPath(folder, kGroupFile);
    return groups_.Load();
}

int Account::SaveGroup(const char16_t* folder) {
    groups_.SetPath(folder, kGroupFile);
    return groups_.Save();
}

Account::CheckPwd Account::UserCheckPwd(const char16_t* name, const char16_t* password) const {
    const ZNUSER* user = GetUser(name);
    if (!user) return kNoSuchUser;
    if (std::u16string_view(password) != user->password) return kWrongPassword;
    if (!user->enabled) return kDisabled;
    const utime now = getcurutime();
    if (!in_period(*user, now)) return kOutsidePeriod;
    if (!in_hours(*user, now)) return kOutsideHours;
    if (user->first_login && user->change_password) return kChangePassword;
    int days;
    if (GetValidPwdDay(name, days) && days <= 0) return kPasswordExpired;
    return kAccepted;
}

bool Account::StillGetsIn(const char16_t* name, const char16_t* password) const {
    switch (UserCheckPwd(name, password)) {
        case kAccepted:
        case kChangePassword:
        case kPasswordExpired:
            return true;
        default:
            return false;
    }
}

int Account::GetUsrPermission(const char16_t* name, Bitmask256& rights) const {
    const int result = users_.GetUsrPermission(name, rights);
    if (result != 1) return result;
    Bitmask256 of_group;
    groups_.GetGrpPermission(GetUser(name)->group, of_group);
    rights = rights | of_group;
    return 1;
}

int Account::IsAdmin(const char16_t* name, int by_group) const {
    const ZNUSER* user = GetUser(name);
    if (!user) return 0;
    return std::u16string_view(user->name) == u"admin" ||
           (by_group && std::u16string_view(user->group) == u"Administrators");
}

int Account::MakeDefault() {
    const int users = MakeDefaultUser();
    const int groups = MakeDefaultGroup();
    return users && groups;
}

}  // namespace zn
