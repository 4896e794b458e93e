// IDP_SHUTDOWN: asks for a user and his password, and ends with IDOK if he may stop the recorder's
// PC. This does not log him in.
#pragma once

#include "app/panels/logins/password_panel.h"

namespace zn {

class ShutdownPanel : public PasswordPanel {
 public:
    ShutdownPanel() : PasswordPanel(u"IDP_SHUTDOWN") {}

 private:
    Refusal check(const Login& login) override;
};

}  // namespace zn
