#include "programs/setup/events/mail_grp_mng_panel.h"

#include <algorithm>

#include "config/rules.h"
#include "programs/setup/events/mail_names.h"

namespace zn {
namespace {

constexpr char16_t kMembers[] = u"IDC_MAILGRP_MEMBER_LIST",
                   kGroupName[] = u"IDC_MAILGRP_GROUP_EDIT", kUserName[] = u"IDC_MAILGRP_NAME_EDIT",
                   kUserAddress[] = u"IDC_MAILGRP_ADDR_EDIT";

std::u16string text_of(const SkinEngine& panel, ControlId id) {
    std::u16string text;
    panel.GetChildWndText(id, text);
    return text;
}

std::u16string name_refusal(const SetupText& name) {
    return is_receiver_name(name.c_str()) ? u"" : format(u"IDS_MAIL_BAD_NAME, %s", name);
}

}  // namespace

MailGrpMngPanel::MailGrpMngPanel(const cfgSET_EMAIL_GROUPLIST& groups,
                                 const cfgSET_EMAIL_USERLIST& users)
    : OkCancelPanel(u"IDP_MAIL_GRP"),
      groups_(groups),
      users_(users),
      group_list_(*this, *this, groups_.items,
                  {u"IDC_MAILGRP_GROUP_LIST",
                   u"IDC_MAILGRP_GROUP_ADD_BTN",
                   u"IDC_MAILGRP_GROUP_EDT_BTN",
                   u"IDC_MAILGRP_GROUP_DEL_BTN",
                   {{u"IDS_NO", 44}, {u"IDS_NAME", 240}}},
                  0),
      user_list_(*this, *this, users_.items,
                 {u"IDC_MAILGRP_USER_LIST",
                  u"IDC_MAILGRP_USER_ADD_BTN",
                  u"IDC_MAILGRP_USER_EDT_BTN",
                  u"IDC_MAILGRP_USER_DEL_BTN",
                  {{u"IDS_NAME", 110}, {u"IDS_ADDRESS", 180}}},
                 -1) {}

void MailGrpMngPanel::OnInit(InitEvent* event) {
    OkCancelPanel::OnInit(event);
    add_columns(*this, kMembers, {{u"IDS_NAME", 110}, {u"IDS_ADDRESS", 180}});
    group_list_.prepare();
    group_list_.show();
    user_list_.prepare();
    user_list_.show();
}

int MailGrpMngPanel::OnCommand(CmdEvent* event) {
    if (group_list_.OnCommand(*event) || user_list_.OnCommand(*event)) return 1;
    if (event->code == BN_CLICKED) {
        if (event->id == Id(u"IDC_MAILGRP_MEMBER_ADD_BTN")) return OnMemberAdd(), 1;
        if (event->id == Id(u"IDC_MAILGRP_MEMBER_DEL_BTN")) return OnMemberRemove(), 1;
    }
    return OkCancelPanel::OnCommand(event);
}

void MailGrpMngPanel::OnOK() {
    if (user_list_.take_over() && group_list_.take_over()) OkCancelPanel::OnOK();
}

int MailGrpMngPanel::OnNotify(NotifyEvent* event) {
    group_list_.OnNotify(*event);
    user_list_.OnNotify(*event);
    return OkCancelPanel::OnNotify(event);
}

// ---- Groups

EntryRow MailGrpMngPanel::row_of(int number, const Group& group) const {
    return {format(u"%d", number), group.szName.c_str()};
}

void MailGrpMngPanel::begin_entry(Group& group) const {
    for (const Group& other : groups_.items)
        group.uId = std::max<uint16_t>(group.uId, other.uId + 1);
}

void MailGrpMngPanel::show_entry(const Group& group) {
    SetChildWndText(kGroupName, group.szName.c_str());
    members_ = group.members;
    show_members();
}

void MailGrpMngPanel::read_entry(Group& group) const {
    group.szName = text_of(*this, kGroupName);
    group.members = members_;
}

std::u16string MailGrpMngPanel::refusal(const Group& group, int) const {
    return name_refusal(group.szName);
}

void MailGrpMngPanel::on_changed(const Group& before, const Group* now) {
    if (now) renamed_.emplace_back(format(u"[%s]", before.szName), format(u"[%s]", now->szName));
}

void MailGrpMngPanel::show_members() {
    std::vector<EntryRow> rows;
    for (const User& member : members_)
        rows.push_back({member.szName.c_str(), member.szAddr.c_str()});
    fill_rows(*this, kMembers, rows, -1);
}

// Changes the members of the chosen group at once. When the name field has another name than that
// group, changes only the members that are shown, because the user may be about to add a new group.
void MailGrpMngPanel::set_members(const Members& members) {
    const int chosen = group_list_.selected();
    if (chosen >= 0 && groups_.items[chosen].szName == text_of(*this, kGroupName))
        return group_list_.change_selected([&](Group& group) { group.members = members; });
    members_ = members;
    show_members();
}

void MailGrpMngPanel::OnMemberAdd() {
    if (!user_list_.take_over() || user_list_.selected() < 0) return;
    const User& user = users_.items[user_list_.selected()];
    if (std::ranges::count(members_, user)) return;
    Members members = members_;
    members.push_back(user);
    set_members(members);
}

void MailGrpMngPanel::OnMemberRemove() {
    const int member = selected_row(*this, kMembers);
    if (member < 0) return;
    Members members = members_;
    members.erase(member);
    set_members(members);
}

// ---- People. Each group holds copies of its members. When a person changes, on_changed updates
// the copies.

EntryRow MailGrpMngPanel::row_of(int, const User& user) const {
    return {user.szName.c_str(), user.szAddr.c_str()};
}

void MailGrpMngPanel::show_entry(const User& user) {
    SetChildWndText(kUserName, user.szName.c_str());
    SetChildWndText(kUserAddress, user.szAddr.c_str());
}

void MailGrpMngPanel::read_entry(User& user) const {
    user.szName = text_of(*this, kUserName);
    user.szAddr = text_of(*this, kUserAddress);
}

std::u16string MailGrpMngPanel::refusal(const User& user, int) const {
    if (!*user.szAddr) return u"IDS_ADDR_EMPTY";
    const std::vector<std::u16string> addresses = split_receivers(user.szAddr.c_str());
    if (addresses.empty() || !std::ranges::all_of(addresses, is_mail_address))
        return format(u"IDS_MAIL_BAD_ADDRESS, %s", user.szAddr);
    return name_refusal(user.szName);
}

void MailGrpMngPanel::on_changed(const User& before, const User* now) {
    group_list_.change_all([&](Group& group) {
        const auto member = std::ranges::find(group.members, before);
        if (member == group.members.end()) return;
        if (now) {
            *member = *now;
        } else {
            group.members.erase(static_cast<int>(member - group.members.begin()));
        }
    });
    if (now) renamed_.emplace_back(before.szName.c_str(), now->szName.c_str());
}

}  // namespace zn
