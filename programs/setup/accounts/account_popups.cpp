#include "programs/setup/accounts/account_popups.h"

#include <algorithm>

#include "common/text/copy_text.h"
#include "programs/setup/accounts/account_fields.h"

namespace zn {
namespace {

// Adds the account to the popup's own copy of the list. Returns null, or the id of the text that
// tells why the account can't be added.
template <class Record>
const char16_t* add_refusal(EditedList<Record>& list, const Record& record) {
    if (!*record.name) return u"IDS_NAME_EMPTY";
    return list.add(record) ? nullptr : u"IDS_NAME_EXIST";
}

}  // namespace

void AccountGrpPanel::OnOK() {
    group_ = {};
    group_.size = sizeof group_;
    put_text(group_.name, typed_name(*this, u"IDC_GRP_NAME_EDIT", u""));
    read_account_text(*this, u"IDC_GRP_DESC_EDIT", group_.description);
    if (const char16_t* const why = add_refusal(edits_.groups, group_)) return tell(why);
    OkCancelPanel::OnOK();
}

void AccountUsrPanel::OnInit(InitEvent* event) {
    OkCancelPanel::OnInit(event);
    fill_groups(*this, u"IDC_USR_GROUP_COMBO", edits_, u"");
}

void AccountUsrPanel::OnOK() {
    user_ = {};
    user_.size = sizeof user_;
    user_.enabled = user_.first_login = 1;
    std::ranges::fill(user_.hours, 1);
    put_text(user_.name, typed_name(*this, u"IDC_USR_NAME_EDIT", u""));
    read_account_text(*this, u"IDC_USR_PWD_EDIT", user_.password);
    read_account_text(*this, u"IDC_USR_PHONE_EDIT", user_.phone);
    read_account_text(*this, u"IDC_USR_EMAIL_EDIT", user_.email);
    read_account_text(*this, u"IDC_USR_DESC_EDIT", user_.description);
    put_text(user_.group, chosen_text(*this, u"IDC_USR_GROUP_COMBO"));
    if (typed_text(*this, u"IDC_USR_PWD_AGAIN_EDIT") != user_.password)
        return tell(u"IDS_NEW_PWD_DIFFERS");
    if (const char16_t* const why = add_refusal(edits_.users, user_)) return tell(why);
    OkCancelPanel::OnOK();
}

}  // namespace zn
