#include "programs/setup/accounts/sys_usr_panel.h"

#include <algorithm>

#include "app/panels/shared/choices.h"
#include "app/panels/shared/panel_help.h"
#include "common/ciphers/shared_keys.h"
#include "common/text/copy_text.h"
#include "gui/controls/cameras/cam_sel_ctrl.h"
#include "gui/controls/fields/combo_box.h"
#include "gui/controls/fields/edit.h"
#include "gui/controls/lists/list_ctrl.h"
#include "programs/setup/accounts/account_fields.h"
#include "programs/setup/accounts/account_popups.h"
#include "programs/setup/accounts/rights_boxes.h"
#include "programs/setup/page/fields.h"

namespace zn {
namespace {

constexpr uint32_t kMsgTell = WM_USER + 2000;
constexpr char16_t kAdmin[] = u"admin", kAdministrators[] = u"Administrators";

constexpr char16_t kGroupList[] = u"IDC_GROUP_LIST", kUserList[] = u"IDC_USER_LIST",
                   kLogins[] = u"IDC_DEFAULT_LOGIN_COMBO", kName[] = u"IDC_ACCOUNT_NAME_EDIT",
                   kPassword[] = u"IDC_ACCOUNT_PWD_EDIT", kAgain[] = u"IDC_ACCOUNT_PWD_AGAIN_EDIT",
                   kGroup[] = u"IDC_ACCOUNT_GROUP_COMBO",
                   kExpires[] = u"IDC_ACCOUNT_PWD_USE_EXPICY",
                   kAmount[] = u"IDC_ACCOUNT_PW_EXP_EDIT", kUnit[] = u"IDC_ACCOUNT_PW_EXP_COMBO",
                   kWarning[] = u"IDC_ACCOUNT_ALARM_EXP_EDIT",
                   kNewPassword[] = u"IDC_ACCOUNT_USE_CHG_PWD",
                   kGroupText[] = u"IDC_ACCOUNT_GRP_DESC_EDIT";

constexpr struct {
    const char16_t* edit;
    AccountText ZNUSER::* text;
} kUserTexts[] = {{u"IDC_ACCOUNT_PHONE_EDIT", &ZNUSER::phone},
                  {u"IDC_ACCOUNT_EMAIL_EDIT", &ZNUSER::email},
                  {u"IDC_ACCOUNT_USR_DESC_EDIT", &ZNUSER::description}};

constexpr const char16_t* kOfUsers[] = {u"IDC_ACCOUNT_PWD_LABEL",
                                        kPassword,
                                        u"IDC_ACCOUNT_PWD_AGAIN_LABEL",
                                        kAgain,
                                        u"IDC_ACCOUNT_GROUP_LABEL",
                                        kGroup,
                                        u"IDC_ACCOUNT_PHONE_LABEL",
                                        u"IDC_ACCOUNT_PHONE_EDIT",
                                        u"IDC_ACCOUNT_EMAIL_LABEL",
                                        u"IDC_ACCOUNT_EMAIL_EDIT",
                                        u"IDC_ACCOUNT_USR_DESC_LABEL",
                                        u"IDC_ACCOUNT_USR_DESC_EDIT",
                                        kNewPassword,
                                        kExpires,
                                        u"IDC_ACCOUNT_PW_EXP_LABEL",
                                        kAmount,
                                        u"IDC_ACCOUNT_PW_EXP_SPIN",
                                        kUnit,
                                        u"IDC_ACCOUNT_ALARM_EXP_LABEL",
                                        kWarning,
                                        u"IDC_ACCOUNT_ALARM_EXP_SPIN"};
constexpr const char16_t* kOfGroups[] = {u"IDC_ACCOUNT_GRP_DESC_LABEL", kGroupText};
constexpr const char16_t* kOfExpiry[] = {kAmount, u"IDC_ACCOUNT_PW_EXP_SPIN", kUnit, kWarning,
                                         u"IDC_ACCOUNT_ALARM_EXP_SPIN"};

constexpr Choice kUnits[] = {{u"IDS_TYPE_DAYS", kPasswordDays},
                             {u"IDS_TYPE_WEEKS", kPasswordWeeks},
                             {u"IDS_TYPE_MONTHS", kPasswordMonths}};
// For each unit: how many make a year, and how many days it has.
constexpr int kMostUnits[] = {365, 52, 12}, kDaysOfUnit[] = {1, 7, 30};
constexpr int kMostWarningDays = 99;

// Sorts names as a person looks them up: "admin" before "Jonas".
std::vector<std::u16string> in_order(std::vector<std::u16string> names) {
    std::ranges::sort(names, [](const std::u16string& a, const std::u16string& b) {
        return ZnStringW(a.c_str()).compare_nocase(b.c_str()) < 0;
    });
    return names;
}

// Fills the list, unless it has exactly these names, in whatever order. So a renamed account keeps
// its row.
void fill_rows(const SkinEngine& panel, ControlId id, const std::vector<std::u16string>& names,
               const std::u16string& chosen) {
    auto* const list = panel.GetCtrl<ListCtrl>(id);
    if (!list) return;
    std::vector<std::u16string> rows;
    for (int i = 0; i < list->GetItemCount(); ++i) rows.push_back(list->GetItemText(i, 0));
    if (!std::ranges::is_permutation(rows, names)) {
        list->DeleteAllItems();
        for (const std::u16string& name : names) list->InsertItem(list->GetItemCount(), name);
    }
    constexpr uint32_t kChosen = LVIS_SELECTED | LVIS_FOCUSED;
    for (int i = 0; i < list->GetItemCount(); ++i) {
        const bool is_chosen = list->GetItemText(i, 0) == chosen;
        list->SetItemState(i, is_chosen ? kChosen : 0, kChosen);
        if (is_chosen) list->EnsureVisible(i);
    }
}

void rename_row(const SkinEngine& panel, ControlId id, const std::u16string& name,
                const std::u16string& to) {
    auto* const list = panel.GetCtrl<ListCtrl>(id);
    for (int i = 0; list && i < list->GetItemCount(); ++i) {
        if (list->GetItemText(i, 0) == name) list->SetItemText(i, 0, to);
    }
}

std::u16string row_text(const SkinEngine& panel, ControlId id, int row) {
    auto* const list = panel.GetCtrl<ListCtrl>(id);
    return list && row >= 0 ? list->GetItemText(row, 0) : u"";
}

// The row that the notification reports as newly chosen; -1 for any other notification.
int chosen_row(const NMHDR* change) {
    const auto& item = *reinterpret_cast<const NMLISTVIEW*>(change);
    return item.uChanged & LVIF_STATE && item.uNewState & LVIS_SELECTED ? item.iItem : -1;
}

bool asks(const char16_t* question) {
    return MsgBox(LoadStringW(question), LoadStringW(u"IDS_SET"), MB_YESNO | MB_ICONQUESTION) ==
           IDYES;
}

}  // namespace

const MessageMap* SysUsrPanel::GetMessageMap() const {
    using P = SysUsrPanel;
    static const MessageMap map{
        SetupPanel::GetMessageMap(),
        {on_notify(LVN_ITEMCHANGED, kGroupList, &P::OnGroup),
         on_notify(LVN_ITEMCHANGED, kUserList, &P::OnUser),
         on_notify(NM_CLICK, kGroupList, &P::OnGroupClick),
         on_notify(NM_CLICK, kUserList, &P::OnUserClick),
         on_command(u"IDC_GROUP_ADD", &P::OnAddGroup),
         on_command(u"IDC_GROUP_DEL", &P::OnDeleteGroup),
         on_command(u"IDC_USER_ADD", &P::OnAddUser), on_command(u"IDC_USER_DEL", &P::OnDeleteUser),
         on_command(kExpires, &P::OnExpires),
         on_control(CBN_SELCHANGE, kLogins, &P::OnDefaultLogin),
         on_control(CBN_SELCHANGE, kGroup, &P::OnGroupOfUser), on_message(kMsgTell, &P::OnTell)}};
    return &map;
}

std::u16string SysUsrPanel::logged_in() const {
    return current_ctx() ? current_ctx()->GetId() : u"";
}

void SysUsrPanel::prepare() {
    for (const char16_t* const id : {kGroupList, kUserList}) {
        if (auto* const list = GetCtrl<ListCtrl>(id))
            list->InsertColumn(0, LoadStringW(u"IDS_NAME"), LVCFMT_LEFT, 216);
    }
    fill_choices(*this, kUnit, kUnits);
    join_spin(*this, u"IDC_ACCOUNT_PW_EXP_SPIN", kAmount, 1, kMostUnits[kPasswordDays]);
    join_spin(*this, u"IDC_ACCOUNT_ALARM_EXP_SPIN", kWarning, 1, kMostWarningDays);
}

// ---- The lists

void SysUsrPanel::show() {
    const ZNUSER* const user = edits_.users.find(user_);
    if (!user) user_.clear();
    if (!edits_.groups.find(group_) || (user && group_ != user->group)) group_.clear();
    fill_lists();
    fill_logins();
    fit_cameras();
    show_account();
}

void SysUsrPanel::fill_lists() {
    std::vector<std::u16string> groups, users;
    for (const auto& [name, edit] : edits_.groups.all()) groups.push_back(name);
    for (const auto& [name, edit] : edits_.users.all()) {
        if (name != shared_keys().guest_login && (group_.empty() || group_ == edit.record.group))
            users.push_back(name);
    }
    fill_rows(*this, kGroupList, in_order(groups), group_);
    fill_rows(*this, kUserList, in_order(users), user_);
}

// The guest is not offered: the login panels refuse him.
void SysUsrPanel::fill_logins() {
    auto* const box = GetCtrl<ComboBox>(kLogins);
    if (!box) return;
    box->DeleteAllItems();
    box->SetCurSel(-1);
    for (const auto& [name, edit] : edits_.users.all()) {
        if (name == shared_keys().guest_login) continue;
        box->AddItem(name);
        if (login_->szDefLoginId == name) box->SetCurSel(box->GetItemCount() - 1);
    }
}

void SysUsrPanel::OnDefaultLogin() { login_->szDefLoginId = chosen_text(*this, kLogins); }

void SysUsrPanel::choose_account(const std::u16string& group, const std::u16string& user) {
    if (is_showing() || refilling_ || !is_loaded() || (group == group_ && user == user_)) return;
    const bool other_group = group != group_, other_user = user != user_;
    limit_warning();
    read();                                     // may rename the account that was chosen so far
    if (refusal_) return tell_later(refusal_);  // what was typed stays in sight
    if (other_group) group_ = group;
    if (other_user) user_ = user;
    show_again();
}

void SysUsrPanel::OnGroup(NMHDR* change, Param*) {
    if (const int row = chosen_row(change); row >= 0)
        choose_account(row_text(*this, kGroupList, row), u"");
}

void SysUsrPanel::OnUser(NMHDR* change, Param*) {
    if (const int row = chosen_row(change); row >= 0)
        choose_account(group_, row_text(*this, kUserList, row));
}

// While a user of the chosen group is shown, a click on that group shows the group again. A click
// below the rows chooses no group.
void SysUsrPanel::OnGroupClick(NMHDR* click, Param*) {
    const int row = reinterpret_cast<const NMLISTVIEW*>(click)->iItem;
    choose_account(row_text(*this, kGroupList, row), u"");
}

void SysUsrPanel::OnUserClick(NMHDR* click, Param*) {
    if (reinterpret_cast<const NMLISTVIEW*>(click)->iItem < 0) choose_account(group_, u"");
}

void SysUsrPanel::OnAddGroup() {
    if (!check()) return;
    const auto alive = life();
    AccountGrpPanel popup(edits_);
    if (popup.DoModal() != IDOK || !*alive || !is_loaded() || !edits_.groups.add(popup.group()))
        return;
    group_ = popup.group().name;
    user_.clear();
    show_again();
}

void SysUsrPanel::OnAddUser() {
    if (!check()) return;
    const auto alive = life();
    AccountUsrPanel popup(edits_);
    if (popup.DoModal() != IDOK || !*alive || !is_loaded() || !edits_.users.add(popup.user()))
        return;
    user_ = popup.user().name;
    show_again();
}

void SysUsrPanel::OnDeleteGroup() {
    if (!user_.empty() && !check()) return;  // what was typed for the user is refused
    const ZNGROUP* const group = edits_.groups.find(group_);
    if (!group) return;
    if (group->built_in) return tell(u"IDS_NOT_DEL_RESERVED_USER_MSG");
    const auto alive = life();
    if (!asks(u"IDS_DELETE_GROUP_MSG") || !*alive || !is_loaded()) return;
    edits_.remove_group(group_);
    show_again();
}

void SysUsrPanel::OnDeleteUser() {
    const ZNUSER* const user = edits_.users.find(user_);
    if (!user) return;
    if (user->built_in) return tell(u"IDS_NOT_DEL_RESERVED_USER_MSG");
    const auto alive = life();
    if (!asks(u"IDS_DELETE_USER_MSG") || !*alive || !is_loaded()) return;
    edits_.users.remove(user_);
    if (login_->szDefLoginId == user_) login_->szDefLoginId = kAdmin;
    show_again();
}

// ---- The account that is edited

const Bitmask256* SysUsrPanel::group_rights() const {
    const ZNUSER* const user = edits_.users.find(user_);
    const ZNGROUP* const group = user ? edits_.groups.find(user->group) : nullptr;
    return group ? &static_cast<const Bitmask256&>(group->rights) : nullptr;
}

// Makes the control as high as its rows, so that the cells are square.
void SysUsrPanel::fit_cameras() {
    constexpr int kColumns = 8, kRowHeight = 36;
    auto* const cells = GetCtrl<CamSelCtrl>(kRightCameras);
    const int count = setup_line().GetCamCount();
    RcRule rule;
    if (!cells || !GetResRszRule(kRightCameras, rule) ||
        (cells->GetCamCount() == count && cells->GetColCount() == kColumns)) {
        return;
    }
    cells->SetCamCount(count);
    cells->SetColCount(kColumns);
    rule.bottom.SetValue((count + kColumns - 1) / kColumns * kRowHeight);
    SetRszRule(kRightCameras, rule);
    RecalcLayout(1, 1);
}

void SysUsrPanel::show_account() {
    const ZNUSER* const user = edits_.users.find(user_);
    const ZNGROUP* const group = user ? nullptr : edits_.groups.find(group_);
    for (const char16_t* const id : kOfUsers) show_ctrl(*this, id, user);
    for (const char16_t* const id : kOfGroups) show_ctrl(*this, id, group);
    show_text(*this, kName, user ? user->name : group ? group->name : u"", 255);
    show_user(user ? *user : ZNUSER{});  // without a user, clears the last one's password
    if (group) show_account_text(*this, kGroupText, group->description);

    show_rights(*this, user ? user->rights : group ? group->rights : Bitmask256(), group_rights());
    enable_account();
}

void SysUsrPanel::show_user(const ZNUSER& user) {
    show_account_text(*this, kPassword, user.password);
    show_account_text(*this, kAgain, user.password);
    for (const auto& [edit, text] : kUserTexts) show_account_text(*this, edit, user.*text);
    fill_groups(*this, kGroup, edits_, user.group);
    check_button(*this, kNewPassword, user.first_login && user.change_password);
    check_button(*this, kExpires, user.password_validity);
    show_number(*this, kAmount, user.password_validity, 3);
    choose(*this, kUnit, user.password_unit);
    show_number(*this, kWarning, user.warning_days, 2);
}

void SysUsrPanel::read() {
    refusal_ = nullptr;
    if (edits_.is_administrator(logged_in())) {
        if (edits_.users.find(user_)) {
            read_user();
        } else if (edits_.groups.find(group_)) {
            read_group();
        }
    }
    users_.set_refused(refusal_);
}

void SysUsrPanel::read_group() {
    const std::u16string name = typed_name(*this, kName, group_);
    if (name.empty()) {
        refusal_ = u"IDS_NAME_EMPTY";
    } else if (name != group_) {
        if (edits_.rename_group(group_, name)) {
            rename_row(*this, kGroupList, std::exchange(group_, name), name);
        } else {
            refusal_ = u"IDS_NAME_EXIST";
        }
    }
    ZNGROUP& group = *edits_.groups.find(group_);
    read_account_text(*this, kGroupText, group.description);
    read_rights(*this, group.rights);
}

// An empty field keeps the old number. If it counted as 1, the password could expire tomorrow.
int64_t SysUsrPanel::typed_validity(const ZNUSER& user) const {
    const int64_t typed = read_number(*this, kAmount, 0);
    return std::max<int64_t>(1, typed ? typed : user.password_validity);
}

void SysUsrPanel::read_user() {
    const std::u16string name = typed_name(*this, kName, user_);
    if (name.empty()) {
        refusal_ = u"IDS_NAME_EMPTY";
    } else if (name != user_) {
        if (edits_.users.rename(user_, name)) {
            if (login_->szDefLoginId == user_) login_->szDefLoginId = name;
            rename_row(*this, kUserList, std::exchange(user_, name), name);
            fill_logins();
        } else {
            refusal_ = u"IDS_NAME_EXIST";
        }
    }
    ZNUSER& user = *edits_.users.find(user_);
    if (typed_text(*this, kPassword) == typed_text(*this, kAgain)) {
        read_account_text(*this, kPassword, user.password);
    } else {
        refusal_ = u"IDS_NEW_PWD_DIFFERS";
    }
    for (const auto& [edit, text] : kUserTexts) read_account_text(*this, edit, user.*text);
    read_rights(*this, user.rights);

    // The recorder looks at change_password only at a first login.
    const bool must_change = is_checked(*this, kNewPassword);
    if (must_change != (user.first_login && user.change_password)) {
        user.change_password = must_change;
        if (must_change) user.first_login = 1;
    }
    // When a password does not expire, its unit and its warning stay as they were.
    if (!is_checked(*this, kExpires)) {
        user.password_validity = 0;
        return;
    }
    user.password_validity = typed_validity(user);
    user.password_unit = static_cast<PasswordUnit>(chosen(*this, kUnit, user.password_unit));
    user.warning_days = read_number(*this, kWarning, 0);
}

bool SysUsrPanel::check() {
    limit_warning();
    if (told_later_) return OnTell(), false;
    read();
    if (refusal_) tell(refusal_);
    return !refusal_;
}

// Shows the account anew. Saving has fetched the lists, and others may have changed something in
// them.
void SysUsrPanel::on_saved(const PageRecord& record) {
    if (&record == &users_) show_again();
}

// Takes the names and passwords off the page when the console's user may not see them, for example
// after a logout.
void SysUsrPanel::enable(bool on) {
    if (!setup_line().IsUserPms(PMS_SET_USER)) {
        edits_ = AccountEdits();
        show_again();
    }
    SetupPanel::enable(on);
    if (on) enable_account();
}

void SysUsrPanel::enable_account() {
    const std::u16string me = logged_in();
    const bool may_edit = edits_.is_administrator(me);
    const ZNUSER* const user = edits_.users.find(user_);
    const ZNUSER* const myself = edits_.users.find(me);
    const bool on = may_edit && (user || !group_.empty()), is_admin = user && user_ == kAdmin;
    for (const char16_t* const id : kOfUsers) enable_ctrl(*this, id, on);
    for (const char16_t* const id : kOfGroups) enable_ctrl(*this, id, on);
    for (const char16_t* const id : {u"IDC_GROUP_ADD", u"IDC_USER_ADD", kLogins})
        enable_ctrl(*this, id, may_edit);
    enable_ctrl(*this, u"IDC_GROUP_DEL",
                may_edit && !group_.empty() && !(myself && group_ == myself->group));
    enable_ctrl(*this, u"IDC_USER_DEL", may_edit && user && !is_admin && user_ != me);
    // Nobody can rename himself, because his consoles are logged in under his name.
    enable_ctrl(*this, kName, on && (user ? !is_admin && user_ != me : group_ != kAdministrators));
    const bool expires = is_checked(*this, kExpires);
    enable_ctrl(*this, kExpires, on && (!is_admin || expires));
    for (const char16_t* const id : kOfExpiry) enable_ctrl(*this, id, on && expires);
    enable_rights(*this, on, group_rights(), is_admin);
}

void SysUsrPanel::OnGroupOfUser() {
    ZNUSER* const user = edits_.users.find(user_);
    if (!user || is_showing()) return;
    read_rights(*this, user->rights);
    std::ranges::fill(user->group, 0);
    put_text(user->group, chosen_text(*this, kGroup));
    show_rights(*this, user->rights, group_rights());
    enable_account();
}

void SysUsrPanel::OnExpires() {
    if (is_checked(*this, kExpires)) {
        for (const char16_t* const id : {kAmount, kWarning})
            show_number(*this, id, std::max<int64_t>(1, read_number(*this, id, 0)));
    }
    enable_account();
}

int SysUsrPanel::OnCommand(CmdEvent* event) {
    follow_right_click(*this, *event, group_rights());
    const bool is_expiry = std::ranges::any_of(
        kOfExpiry, [&](const char16_t* const id) { return event->id == Id(id); });
    if (is_expiry && !is_showing() &&
        (event->code == EN_CHANGE || event->code == EN_KILLFOCUS || event->code == CBN_SELCHANGE)) {
        const auto* const amount = GetCtrl<Edit>(kAmount);
        limit_expiry(amount && amount->IsFocus());
    }
    return SetupPanel::OnCommand(event);
}

void SysUsrPanel::limit_expiry(bool is_typing) {
    if (!is_checked(*this, kExpires)) return;
    const int unit = std::clamp(chosen(*this, kUnit, kPasswordDays), 0, 2);
    const int64_t amount = read_number(*this, kAmount, 0);
    if (amount > kMostUnits[unit]) {
        show_number(*this, kAmount, kMostUnits[unit]);
        tell_later(u"IDS_EXPIRY_MAX_1YEAR");
    }
    const ZNUSER* const user = edits_.users.find(user_);
    if (amount == 0 && user && !is_typing) show_number(*this, kAmount, typed_validity(*user));
}

// Not called while the user types. On the way from "90 days" to "3 months", the fields say "3 days"
// for a moment, and the warning would be cut to that.
void SysUsrPanel::limit_warning() {
    const ZNUSER* const user = edits_.users.find(user_);
    if (!user || !is_checked(*this, kExpires)) return;
    const int unit = std::clamp(chosen(*this, kUnit, kPasswordDays), 0, 2);
    const int64_t most =
        std::min<int64_t>(typed_validity(*user) * kDaysOfUnit[unit], kMostWarningDays);
    if (read_number(*this, kWarning, 0) > most) {
        show_number(*this, kWarning, most);
        tell_later(u"IDS_MAX_ALERT_EXPIRY");
    }
}

void SysUsrPanel::tell_later(const char16_t* text_id) {
    if (!told_later_) PostMessage(kMsgTell);
    told_later_ = text_id;
}

void SysUsrPanel::OnTell() {
    const char16_t* const text_id = std::exchange(told_later_, nullptr);
    if (!text_id) return;
    refilling_ = true;
    fill_lists();  // the lists may show a choice that was refused
    refilling_ = false;
    tell(text_id);
}

}  // namespace zn
