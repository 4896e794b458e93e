// The address book of the recorder's mails: people, and groups of them.
//
//     MailGrpMngPanel panel(groups, users);
//     if (panel.DoModal() == IDOK) groups = panel.groups(), users = panel.users();
#pragma once

#include <optional>
#include <utility>
#include <vector>

#include "app/common/shared/panel_basics.h"
#include "config/records/network.h"

namespace zn {

class MailGrpMngPanel : public OkCancelPanel {
 public:
    MailGrpMngPanel(const cfgSET_EMAIL_GROUPLIST& groups, const cfgSET_EMAIL_USERLIST& users)
        : OkCancelPanel(u"IDP_MAIL_GRP"), groups_(groups), users_(users) {}

    const cfgSET_EMAIL_GROUPLIST& groups() const { return groups_; }
    const cfgSET_EMAIL_USERLIST& users() const { return users_; }
    // Old and new names in the order of the changes, as lists of receivers have them.
    const std::vector<std::pair<std::u16string, std::u16string>>& renamed() const {
        return renamed_;
    }

    void OnInit(InitEvent* event) override;
    int OnCommand(CmdEvent* event) override;
    const MessageMap* GetMessageMap() const override;

 private:
    void show_groups();
    void show_members();
    void show_users();
    template <class Item>
    bool refuses(const SetupList<Item>& items, const std::u16string& name, int but);
    std::optional<cfgSET_EMAIL_USER> typed_user(int but);

    // What was typed counts also when no button was pressed. False: the user was told why not.
    bool take_over_user();
    bool take_over_group();

    void OnGroup(NMHDR* change, Param*);
    void OnGroupAdd();
    void OnGroupChange();
    void OnGroupDelete();
    void OnMemberAdd();
    void OnMemberRemove();
    void OnUser(NMHDR* change, Param*);
    void OnUserChosen();
    void OnUserAdd();
    void OnUserChange();
    void OnUserDelete();

    cfgSET_EMAIL_GROUPLIST groups_;
    cfgSET_EMAIL_USERLIST users_;
    std::vector<std::pair<std::u16string, std::u16string>> renamed_;
    int group_ = -1, user_ = -1;  // selected
    bool showing_ = false;
};

}  // namespace zn
