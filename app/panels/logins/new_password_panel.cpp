#include "app/panels/logins/new_password_panel.h"

#include "services/identity/server_info.h"

namespace zn {

void NewPasswordPanel::OnOK() {
    std::u16string first, second;
    GetChildWndText(u"IDC_NEW_PWD", first);
    GetChildWndText(u"IDC_NEW_PWD_AGAIN", second);
    const char16_t* const fault = first != second                  ? u"IDS_NEW_PWD_DIFFERS"
                                  : first.empty()                  ? u"IDS_LOGIN_NEEDS_PASSWORD"
                                  : first == password_             ? u"IDS_NEW_PWD_IS_OLD"
                                  : first.size() >= kLoginTextSize ? u"IDS_NEW_PWD_TOO_LONG"
                                                                   : nullptr;
    if (!fault) {
        password_ = first;
        return EndDialog(IDOK);
    }
    SetChildWndText(u"IDC_LOGIN_MSG", LoadStringW(fault));
    SetChildWndText(u"IDC_NEW_PWD", u"");
    SetChildWndText(u"IDC_NEW_PWD_AGAIN", u"");
    if (CWnd* const field = GetWndItem(u"IDC_NEW_PWD")) field->SetFocus();
}

}  // namespace zn
