#include "app/panels/logins/login_panel.h"

#include "app/panels/logins/new_password_panel.h"

namespace zn {

Refusal LoginPanel::check(const Login& typed) {
    Login login = typed;
    const Refusal refusal = is_of_this_pc(*session()) ? check_here(login) : check_there(login);
    if (!refusal) accepted_ = login;
    return refusal;
}

Refusal LoginPanel::check_here(Login& login) {
    Account accounts;
    if (!fetch_accounts(*session(), accounts)) return u"IDS_LOGIN_NO_ACCOUNTS";
    const auto verdict = accounts.UserCheckPwd(login.id.c_str(), login.password.c_str());
    const bool must_change =
        verdict == Account::kPasswordExpired || verdict == Account::kChangePassword;
    if (verdict != Account::kAccepted && !must_change) return refusal_of(verdict);

    const ZNUSER& user = *accounts.GetUser(login.id.c_str());
    std::optional<std::u16string> new_password;
    if (must_change || wants_new_password(accounts, user)) {
        NewPasswordPanel panel(login.password);
        if (panel.DoModalOver(this) == IDOK) new_password = panel.password();
    }
    if (must_change && !new_password) return refusal_of(verdict);
    if (!session()) return u"IDS_LOGIN_NO_ANSWER";
    if (!new_password && !user.first_login) return nullptr;

    if (!save_login(*session(), login.id, new_password) && new_password)
        return u"IDS_LOGIN_NOT_SAVED";
    login.password = new_password.value_or(login.password);
    return nullptr;
}

bool LoginPanel::wants_new_password(const Account& accounts, const ZNUSER& user) {
    int days = 0;
    if (!accounts.GetValidPwdDay(user.name, days) || days > user.warning_days) return false;
    return MsgBox(format(LoadStringW(u"IDS_LOGIN_EXPIRES"), days).c_str(), nullptr,
                  MB_YESNO | MB_ICONQUESTION) == IDYES;
}

Refusal LoginPanel::check_there(const Login& login) {
    Bitmask256 rights;
    if (const Refusal refusal = check_at_recorder(*session(), login, rights)) return refusal;
    // Later, the console switches this session to the user. The recorder allows that only after he
    // has logged in on the same connection, and check_at_recorder() used another one.
    ZNGUID passport{};
    if (!session()->LoginSync(login.id.c_str(), login.password.c_str(), 1, passport))
        return u"IDS_LOGIN_NO_ANSWER";
    return nullptr;
}

}  // namespace zn
