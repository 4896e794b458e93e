// IDP_SHUTDOWN ends with IDOK for a user who may stop the recorder's PC. It changes no login.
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
