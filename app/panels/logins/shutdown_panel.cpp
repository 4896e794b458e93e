#include "app/panels/logins/shutdown_panel.h"

namespace zn {

Refusal ShutdownPanel::check(const Login& login) {
    Bitmask256 rights;
    Refusal refusal = u"IDS_LOGIN_NO_ACCOUNTS";
    if (!is_of_this_pc(*session())) {
        refusal = check_at_recorder(*session(), login, rights);
    } else if (Account accounts; fetch_accounts(*session(), accounts)) {
        refusal = refusal_of(accounts.UserCheckPwd(login.id.c_str(), login.password.c_str()));
        accounts.GetUsrPermission(login.id.c_str(), rights);
    }
    return refusal || rights.GetBit(PMS_SVR_STOP) ? refusal : u"IDS_SHUTDOWN_NO_RIGHT";
}

}  // namespace zn
