// Asks which people and groups of the address book get a mail. Addresses that the user has typed on
// the page stay in the lists until he removes them.
//
//     MailRecvMngPanel panel(groups, users, to, copies);
//     if (panel.DoModal() == IDOK) to = panel.receivers(), copies = panel.copies();
#pragma once

#include "app/common/shared/panel_basics.h"
#include "config/records/network.h"
#include "programs/setup/events/mail_names.h"

namespace zn {

class MailRecvMngPanel : public OkCancelPanel {
 public:
    MailRecvMngPanel(const cfgSET_EMAIL_GROUPLIST& groups, const cfgSET_EMAIL_USERLIST& users,
                     const std::u16string& receivers, const std::u16string& copies);

    std::u16string receivers() const { return join_receivers(names_[0]); }
    std::u16string copies() const { return join_receivers(names_[1]); }

    void OnInit(InitEvent* event) override;
    int OnCommand(CmdEvent* event) override;

 private:
    void show(int list);
    void add(int list);
    void remove(int list);

    // The names, each with its address or its members.
    std::vector<std::pair<std::u16string, std::u16string>> book_;
    std::vector<std::u16string> names_[2];
};

}  // namespace zn
