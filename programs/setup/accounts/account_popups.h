// The popups for a new group and a new user. A popup only holds what was typed, and the page takes
// it after IDOK. The popup looks for taken names in its own copy of the page's edits, because the
// page may be removed while the popup is open.
#pragma once

#include "app/common/shared/panel_basics.h"
#include "programs/setup/accounts/account_edits.h"

namespace zn {

class AccountGrpPanel : public OkCancelPanel {
 public:
    explicit AccountGrpPanel(const AccountEdits& edits)
        : OkCancelPanel(u"IDP_ACCOUNT_GRP"), edits_(edits) {}

    const ZNGROUP& group() const { return group_; }
    void OnOK() override;

 private:
    AccountEdits edits_;
    ZNGROUP group_{};
};

class AccountUsrPanel : public OkCancelPanel {
 public:
    explicit AccountUsrPanel(const AccountEdits& edits)
        : OkCancelPanel(u"IDP_ACCOUNT_USR"), edits_(edits) {}

    const ZNUSER& user() const { return user_; }
    void OnInit(InitEvent* event) override;
    void OnOK() override;

 private:
    AccountEdits edits_;
    ZNUSER user_{};
};

}  // namespace zn
