#include "app/panels/logins/password_panel.h"

#include "config/records/system.h"
#include "config/setup_types.h"
#include "gui/controls/fields/combo_box.h"

namespace zn {
namespace {

constexpr char16_t kUser[] = u"IDC_LOGIN_ID", kPassword[] = u"IDC_LOGIN_PWD";

}  // namespace

// A recorder that restarts while the dialog is open comes back with another session.
ZnSession* PasswordPanel::session() const { return GetCtxMgr() ? current_session() : session_; }

void PasswordPanel::OnInit(InitEvent* event) {
    OkCancelPanel::OnInit(event);
    if (ZnSession* const line = session()) propose_users(*line);
}

void PasswordPanel::propose_users(ZnSession& session) {
    if (is_of_this_pc(session)) {
        Account accounts;
        if (!fetch_accounts(session, accounts)) return show_refusal(u"IDS_LOGIN_NO_ACCOUNTS");
        auto* const list = GetCtrl<ComboBox>(kUser);
        for (const auto& [name, user] : *accounts.GetAllUsersList()) {
            if (list && !is_guest(user->name)) list->AddItem(user->name);
        }
    }
    cfgSET_SYS_USER usual;
    uint32_t size = 0;
    session.LoadSyncSetup(kSetupSystemUser, size, &usual);
    SetChildWndText(kUser, usual.szDefLoginId == u"" ? u"admin" : usual.szDefLoginId.c_str());
}

// Puts the focus on the password, because mostly the proposed user is the right one.
bool PasswordPanel::OnInitDialog() {
    OkCancelPanel::OnInitDialog();
    if (CWnd* const password = GetWndItem(kPassword)) password->SetFocus();
    return false;
}

void PasswordPanel::OnOK() {
    Login login;
    GetChildWndText(kUser, login.id);
    GetChildWndText(kPassword, login.password);
    Refusal refusal = u"IDS_LOGIN_NO_ANSWER";
    if (login.id.empty()) {
        refusal = u"IDS_LOGIN_NO_USER";
    } else if (is_guest(login.id.c_str())) {
        refusal = refusal_of(Account::kNoSuchUser);
    } else if (session()) {
        refusal = check(login);
    }
    refusal ? show_refusal(refusal) : EndDialog(IDOK);
}

void PasswordPanel::show_refusal(Refusal refusal) {
    SetChildWndText(u"IDC_LOGIN_MSG", LoadStringW(refusal));
    SetChildWndText(kPassword, u"");
    if (CWnd* const password = GetWndItem(kPassword)) password->SetFocus();
}

}  // namespace zn
