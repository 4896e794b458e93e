// The base of dialogs that ask for a user and his password. They end with IDOK only when the
// password was checked; a refusal shows its reason and leaves them open.
#pragma once

#include "app/panels/logins/login_check.h"
#include "app/panels/shared/panel_help.h"

namespace zn {

class PasswordPanel : public OkCancelPanel {
 public:
    // For a program without contexts: the others ask the current recorder. Call this before
    // DoModal.
    void SetSession(ZnSession* session) { session_ = session; }

    void OnInit(InitEvent* event) override;
    bool OnInitDialog() override;
    void OnOK() override;

 protected:
    using OkCancelPanel::OkCancelPanel;

    ZnSession* session() const;  // null while the recorder is not connected
    // Called while there is a session, and never for the guest.
    virtual Refusal check(const Login& login) = 0;

 private:
    void propose_users(ZnSession& session);
    void show_refusal(Refusal refusal);

    ZnSession* session_ = nullptr;
};

}  // namespace zn
