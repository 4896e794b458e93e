// IDP_NEW_PWD: asks twice for a password that is not the old one.
#pragma once

#include "app/panels/shared/panel_help.h"

namespace zn {

class NewPasswordPanel : public OkCancelPanel {
 public:
    explicit NewPasswordPanel(std::u16string old_password)
        : OkCancelPanel(u"IDP_NEW_PWD"), password_(std::move(old_password)) {}

    const std::u16string& password() const { return password_; }  // the new one after IDOK

    void OnOK() override;

 private:
    std::u16string password_;
};

}  // namespace zn
