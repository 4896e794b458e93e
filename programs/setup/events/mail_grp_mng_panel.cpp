#include "programs/setup/events/mail_grp_mng_panel.h"

#include <algorithm>

#include "gui/controls/lists/list_ctrl.h"
#include "programs/setup/events/mail_names.h"
#include "programs/setup/page/entry_list.h"

namespace zn {
namespace {

constexpr char16_t kGroups[] = u"IDC_MAILGRP_GROUP_LIST", kMembers[] = u"IDC_MAILGRP_MEMBER_LIST",
                   kUsers[] = u"IDC_MAILGRP_USER_LIST", kGroupName[] = u"IDC_MAILGRP_GROUP_EDIT",
                   kUserName[] = u"IDC_MAILGRP_NAME_EDIT",
                   kUserAddress[] = u"IDC_MAILGRP_ADDR_EDIT";

std::u16string text_of(const SkinEngine& panel, ControlId id) {
    std::u16string text;
    panel.GetChildWndText(id, text);
    return text;
}

constexpr uint32_t kMsgUserChosen = WM_USER + 2001;

template <class Item>
int index_of(const SetupList<Item>& items, const Item& item) {
    const int index = static_cast<int>(std::ranges::find(items, item) - items.begin());
    return index < items.size() ? index : -1;
}

}  // namespace

const MessageMap* MailGrpMngPanel::GetMessageMap() const {
    using P = MailGrpMngPanel;
    static const MessageMap map{OkCancelPanel::GetMessageMap(),
                                {
                                    on_notify(LVN_ITEMCHANGED, kGroups, &P::OnGroup),
                                    on_command(u"IDC_MAILGRP_GROUP_ADD_BTN", &P::OnGroupAdd),
                                    on_command(u"IDC_MAILGRP_GROUP_EDT_BTN", &P::OnGroupChange),
                                    on_command(u"IDC_MAILGRP_GROUP_DEL_BTN", &P::OnGroupDelete),
                                    on_command(u"IDC_MAILGRP_MEMBER_ADD_BTN", &P::OnMemberAdd),
                                    on_command(u"IDC_MAILGRP_MEMBER_DEL_BTN", &P::OnMemberRemove),
                                    on_notify(LVN_ITEMCHANGED, kUsers, &P::OnUser),
                                    on_message(kMsgUserChosen, &P::OnUserChosen),
                                    on_command(u"IDC_MAILGRP_USER_ADD_BTN", &P::OnUserAdd),
                                    on_command(u"IDC_MAILGRP_USER_EDT_BTN", &P::OnUserChange),
                                    on_command(u"IDC_MAILGRP_USER_DEL_BTN", &P::OnUserDelete),
                                }};
    return &map;
}

void MailGrpMngPanel::OnInit(InitEvent* event) {
    OkCancelPanel::OnInit(event);
    add_columns(*this, kGroups, {{u"IDS_NO", 44}, {u"IDS_NAME", 240}});
    for (const char16_t* const list : {kMembers, kUsers})
        add_columns(*this, list, {{u"IDS_NAME", 110}, {u"IDS_ADDRESS", 180}});
    if (groups_.items.size()) group_ = 0;
    show_groups();
    show_users();
}

int MailGrpMngPanel::OnCommand(CmdEvent* event) {
    const bool is_ok = event->code == BN_CLICKED && event->id == Id(u"IDC_OK");
    if (is_ok && !(take_over_user() && take_over_group())) return 1;
    return OkCancelPanel::OnCommand(event);
}

bool MailGrpMngPanel::take_over_user() {
    const auto is_shown = [this] {
        const cfgSET_EMAIL_USER& shown = users_.items.get(user_);
        return shown.szName == text_of(*this, kUserName) &&
               shown.szAddr == text_of(*this, kUserAddress);
    };
    if (!is_shown()) user_ < 0 ? OnUserAdd() : OnUserChange();
    return is_shown();
}

bool MailGrpMngPanel::take_over_group() {
    const auto is_shown = [this] {
        return groups_.items.get(group_).szName == text_of(*this, kGroupName);
    };
    if (!is_shown()) group_ < 0 ? OnGroupAdd() : OnGroupChange();
    return is_shown();
}

void MailGrpMngPanel::show_groups() {
    std::vector<EntryRow> rows;
    for (const cfgSET_EMAIL_GROUP& group : groups_.items)
        rows.push_back({format(u"%d", rows.size() + 1), group.szName.c_str()});
    showing_ = true;
    fill_rows(*this, kGroups, rows, group_);
    showing_ = false;
    show_members();
}

void MailGrpMngPanel::show_members() {
    std::vector<EntryRow> rows;
    for (const cfgSET_EMAIL_USER& member : groups_.items.get(group_).members)
        rows.push_back({member.szName.c_str(), member.szAddr.c_str()});
    fill_rows(*this, kMembers, rows, -1);
    SetChildWndText(kGroupName, groups_.items.get(group_).szName.c_str());
    for (const char16_t* const button :
         {u"IDC_MAILGRP_GROUP_EDT_BTN", u"IDC_MAILGRP_GROUP_DEL_BTN", u"IDC_MAILGRP_MEMBER_ADD_BTN",
          u"IDC_MAILGRP_MEMBER_DEL_BTN"})
        enable_ctrl(*this, button, group_ >= 0);
}

void MailGrpMngPanel::show_users() {
    std::vector<EntryRow> rows;
    for (const cfgSET_EMAIL_USER& user : users_.items)
        rows.push_back({user.szName.c_str(), user.szAddr.c_str()});
    showing_ = true;
    fill_rows(*this, kUsers, rows, user_);
    showing_ = false;
    SetChildWndText(kUserName, users_.items.get(user_).szName.c_str());
    SetChildWndText(kUserAddress, users_.items.get(user_).szAddr.c_str());
    for (const char16_t* const button : {u"IDC_MAILGRP_USER_EDT_BTN", u"IDC_MAILGRP_USER_DEL_BTN"})
        enable_ctrl(*this, button, user_ >= 0);
}

template <class Item>
bool MailGrpMngPanel::refuses(const SetupList<Item>& items, const std::u16string& name, int but) {
    std::u16string why;
    for (int i = 0; i < items.size(); ++i) {
        if (i != but && ZnStringW(name).compare_nocase(items[i].szName.c_str()) == 0)
            why = LoadStringW(u"IDS_NAME_EXIST");
    }
    if (!is_receiver_name(name)) why = format(LoadStringW(u"IDS_MAIL_BAD_NAME"), name);
    if (name.empty()) why = LoadStringW(u"IDS_NAME_EMPTY");
    if (!why.empty()) MsgBox(why.c_str(), LoadStringW(u"IDS_SET"));
    return !why.empty();
}

// ---- Groups

void MailGrpMngPanel::OnGroup(NMHDR* change, Param*) {
    const auto row = showing_ ? std::nullopt : newly_selected(change, group_);
    if (row) group_ = *row, show_members();
}

void MailGrpMngPanel::OnGroupAdd() {
    cfgSET_EMAIL_GROUP group;
    group.szName = text_of(*this, kGroupName);
    if (refuses(groups_.items, group.szName.c_str(), -1)) return;
    for (const cfgSET_EMAIL_GROUP& other : groups_.items)
        group.uId = std::max<uint16_t>(group.uId, other.uId + 1);
    groups_.items.push_back(group);
    group_ = groups_.items.size() - 1;
    show_groups();
}

void MailGrpMngPanel::OnGroupChange() {
    const std::u16string name = text_of(*this, kGroupName);
    if (group_ < 0 || refuses(groups_.items, name, group_)) return;
    cfgSET_EMAIL_GROUP& group = groups_.items[group_];
    renamed_.emplace_back(format(u"[%s]", group.szName.c_str()), format(u"[%s]", name));
    group.szName = name;
    show_groups();
}

void MailGrpMngPanel::OnGroupDelete() {
    if (group_ < 0) return;
    groups_.items.erase(group_);
    group_ = std::min(group_, groups_.items.size() - 1);
    show_groups();
}

void MailGrpMngPanel::OnMemberAdd() {
    if (group_ < 0 || user_ < 0) return;
    auto& members = groups_.items[group_].members;
    if (index_of(members, users_.items[user_]) < 0) members.push_back(users_.items[user_]);
    show_members();
}

void MailGrpMngPanel::OnMemberRemove() {
    auto* const list = GetCtrl<ListCtrl>(kMembers);
    const int member = list ? list->GetNextItem(-1, LVNI_SELECTED) : -1;
    if (group_ < 0 || member < 0) return;
    groups_.items[group_].members.erase(member);
    show_members();
}

// ---- People. Groups have copies of their members, which follow.

void MailGrpMngPanel::OnUser(NMHDR* change, Param*) {
    // The list is still at it, and no box may open amid this.
    if (!showing_ && newly_selected(change, user_)) PostMessage(kMsgUserChosen);
}

void MailGrpMngPanel::OnUserChosen() {
    const auto* const list = GetCtrl<ListCtrl>(kUsers);
    const int row = list ? list->GetNextItem(-1, LVNI_SELECTED) : -1;
    if (row == user_ || !take_over_user()) return;
    user_ = row;
    show_users();
}

std::optional<cfgSET_EMAIL_USER> MailGrpMngPanel::typed_user(int but) {
    cfgSET_EMAIL_USER user;
    user.szName = text_of(*this, kUserName);
    user.szAddr = text_of(*this, kUserAddress);
    if (refuses(users_.items, user.szName.c_str(), but)) return std::nullopt;
    if (*user.szAddr) return user;
    MsgBox(LoadStringW(u"IDS_ADDR_EMPTY"), LoadStringW(u"IDS_SET"));
    return std::nullopt;
}

void MailGrpMngPanel::OnUserAdd() {
    const auto user = typed_user(-1);
    if (!user) return;
    users_.items.push_back(*user);
    user_ = users_.items.size() - 1;
    show_users();
}

void MailGrpMngPanel::OnUserChange() {
    const auto user = user_ < 0 ? std::nullopt : typed_user(user_);
    if (!user) return;
    for (cfgSET_EMAIL_GROUP& group : groups_.items)
        std::ranges::replace(group.members, users_.items[user_], *user);
    renamed_.emplace_back(users_.items[user_].szName.c_str(), user->szName.c_str());
    users_.items[user_] = *user;
    show_users();
    show_members();
}

void MailGrpMngPanel::OnUserDelete() {
    if (user_ < 0) return;
    for (cfgSET_EMAIL_GROUP& group : groups_.items) {
        const int member = index_of(group.members, users_.items[user_]);
        if (member >= 0) group.members.erase(member);
    }
    users_.items.erase(user_);
    user_ = std::min(user_, users_.items.size() - 1);
    show_users();
    show_members();
}

}  // namespace zn
