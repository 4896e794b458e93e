#include "app/panels/logins/login_check.h"

#include <algorithm>
#include <memory>

#include "client/session/session.h"
#include "platform/text/format.h"
#include "services/identity/messages.h"

namespace zn {
namespace {

constexpr int64_t kConnectMs = 8000;

bool fetch_users(ZnSession& session, Account& accounts) {
    PKB_GET_ACCOUNT_RSP users;
    return session.GetSyncAccount(kAccountUsers, &users) &&
           accounts.LoadUser(users.image.data(), users.image.size()) == 1;
}

// Sets the password by UpdateUser, which also works out when it expires.
bool set_password(Account& accounts, const ZNUSER& user, const std::u16string& password) {
    if (password.size() >= std::size(user.password)) return false;
    auto changed = std::make_unique<ZNUSER>(user);
    std::ranges::fill(changed->password, 0);
    std::ranges::copy(password, changed->password);
    const std::u16string name = user.name;
    return accounts.UpdateUser(name.c_str(), changed.get()) && changed.release();
}

}  // namespace

bool is_of_this_pc(const ZnSession& session) { return session.GetIpv4() == kLocalAddress; }

bool fetch_accounts(ZnSession& session, Account& accounts) {
    PKB_GET_ACCOUNT_RSP groups;
    return fetch_users(session, accounts) && session.GetSyncAccount(kAccountGroups, &groups) &&
           accounts.LoadGroup(groups.image.data(), groups.image.size()) == 1;
}

Refusal refusal_of(Account::CheckPwd check) {
    switch (check) {
        case Account::kAccepted:
            return nullptr;
        case Account::kDisabled:
            return u"IDS_LOGIN_DISABLED";
        case Account::kOutsidePeriod:
            return u"IDS_LOGIN_OUTSIDE_PERIOD";
        case Account::kOutsideHours:
            return u"IDS_LOGIN_OUTSIDE_HOURS";
        case Account::kPasswordExpired:
        case Account::kChangePassword:
            return u"IDS_LOGIN_NEEDS_PASSWORD";
        default:
            return u"IDS_LOGIN_WRONG";
    }
}

// Fetches the users again, because the whole list is written back, and others may have changed it
// meanwhile.
bool save_login(ZnSession& session, const std::u16string& user,
                const std::optional<std::u16string>& new_password) {
    Account accounts;
    ZNUSER* const record =
        fetch_users(session, accounts) ? accounts.GetUser(user.c_str()) : nullptr;
    if (!record) return false;
    record->first_login = 0;
    if (new_password && !set_password(accounts, *record, *new_password)) return false;

    uint8_t* image = nullptr;
    int length = 0;
    if (accounts.SaveUser(image, length) != 1) return false;
    const std::unique_ptr<uint8_t[]> owned(image);
    return session.SetSyncAccount(new_password ? kAccountUsers | kAccountAnnounce : kAccountUsers,
                                  length, image);
}

Refusal check_at_recorder(const ZnSession& session, const Login& login, Bitmask256& rights) {
    const uint32_t ip = session.GetIpv4();
    const std::u16string address = platform::format(u"%u.%u.%u.%u:%u", ip >> 24, ip >> 16 & 0xFF,
                                                    ip >> 8 & 0xFF, ip & 0xFF, session.GetPort());
    ZnSession second;
    second.SetType(kSessionRecorder);
    if (!second.Connect(address.c_str(), kConnectMs)) return refusal_of_result(kResultFailed);
    ZNGUID passport{};
    if (!second.LoginSync(login.id.c_str(), login.password.c_str(), 1, passport))
        return refusal_of_result(second.GetLastRspCode());
    second.GetPms(rights);
    return nullptr;
}

}  // namespace zn
