// The address book of the recorder's mails: people, and groups of them.
//
//     MailGrpMngPanel panel(groups, users);
//     if (panel.DoModal() == IDOK) groups = panel.groups(), users = panel.users();
#pragma once

#include <utility>
#include <vector>

#include "config/records/network.h"
#include "programs/setup/page/entry_list.h"

namespace zn {

class MailGrpMngPanel : public OkCancelPanel,
                        private EntryForm<cfgSET_EMAIL_GROUP>,
                        private EntryForm<cfgSET_EMAIL_USER> {
 public:
    MailGrpMngPanel(const cfgSET_EMAIL_GROUPLIST& groups, const cfgSET_EMAIL_USERLIST& users);

    const cfgSET_EMAIL_GROUPLIST& groups() const { return groups_; }
    const cfgSET_EMAIL_USERLIST& users() const { return users_; }
    // The old and new names of changed entries, in the order of the changes, written as in lists of
    // receivers. Both are equal when only an address or the members changed.
    const std::vector<std::pair<std::u16string, std::u16string>>& renamed() const {
        return renamed_;
    }

    void OnInit(InitEvent* event) override;
    int OnCommand(CmdEvent* event) override;
    int OnNotify(NotifyEvent* event) override;
    void OnOK() override;

 private:
    using Group = cfgSET_EMAIL_GROUP;
    EntryRow row_of(int number, const Group& group) const override;
    const SetupText* name_of(const Group& group) const override { return &group.szName; }
    void begin_entry(Group& group) const override;
    void show_entry(const Group& group) override;
    void read_entry(Group& group) const override;
    std::u16string refusal(const Group& group, int) const override;
    void on_changed(const Group& before, const Group* now) override;

    using User = cfgSET_EMAIL_USER;
    EntryRow row_of(int number, const User& user) const override;
    const SetupText* name_of(const User& user) const override { return &user.szName; }
    void show_entry(const User& user) override;
    void read_entry(User& user) const override;
    std::u16string refusal(const User& user, int) const override;
    void on_changed(const User& before, const User* now) override;

    using Members = decltype(Group::members);
    void show_members();
    void set_members(const Members& members);
    void OnMemberAdd();
    void OnMemberRemove();

    cfgSET_EMAIL_GROUPLIST groups_;
    cfgSET_EMAIL_USERLIST users_;
    std::vector<std::pair<std::u16string, std::u16string>> renamed_;
    Members members_;  // of the group that is shown
    EntryList<Group> group_list_;
    EntryList<User> user_list_;
};

}  // namespace zn
