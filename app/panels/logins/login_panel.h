// IDP_LOGIN: asks who logs in, and checks his password. After IDOK, the console switches to this
// user with switch_and_share_login().
#pragma once

#include "app/panels/logins/password_panel.h"

namespace zn {

class LoginPanel : public PasswordPanel {
 public:
    LoginPanel() : PasswordPanel(u"IDP_LOGIN") {}

    const char16_t* GetUserId() const { return accepted_.id.c_str(); }
    // The password that the user typed or, if he changed it while he logged in, the new one.
    const char16_t* GetUserPwd() const { return accepted_.password.c_str(); }

 private:
    Refusal check(const Login& login) override;
    Refusal check_here(Login& login);
    Refusal check_there(const Login& login);
    bool wants_new_password(const Account& accounts, const ZNUSER& user);

    Login accepted_;
};

}  // namespace zn
