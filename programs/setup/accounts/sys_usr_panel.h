// The page for users and groups: who may log in, and what each may do. Only "admin" and members of
// "Administrators" change anything, and nobody can lock "admin" out.
#pragma once

#include "config/records/system.h"
#include "programs/setup/accounts/account_edits.h"
#include "programs/setup/page/setup_panel.h"

namespace zn {

class SysUsrPanel : public SetupPanel {
 public:
    SysUsrPanel() : SetupPanel(PMS_SET_USER) {}

    const MessageMap* GetMessageMap() const override;
    int OnCommand(CmdEvent* event) override;
    // Does nothing. No account depends on which cameras are in use, and showing the page anew would
    // drop a password that is typed only once so far.
    void OnCameraUse() override {}

 protected:
    virtual std::u16string logged_in() const;  // the user of this console

 private:
    void prepare() override;
    void show() override;
    void read() override;
    void enable(bool on) override;
    bool check() override;
    void on_saved(const PageRecord& record) override;
    void on_dropped() override { edits_ = AccountEdits(); }

    // The lists. Choosing a group shows only its members. The account that was chosen last in
    // either list is edited.
    void fill_lists();
    void fill_logins();
    void choose_account(const std::u16string& group, const std::u16string& user);
    void OnGroup(NMHDR* change, Param*);
    void OnUser(NMHDR* change, Param*);
    void OnGroupClick(NMHDR* click, Param*);
    void OnUserClick(NMHDR* click, Param*);
    void OnDefaultLogin();
    void OnAddGroup();
    void OnAddUser();
    void OnDeleteGroup();
    void OnDeleteUser();

    // The account that is edited: the chosen user, otherwise the chosen group, if any.
    const Bitmask256* group_rights() const;
    void fit_cameras();
    void show_account();
    void show_user(const ZNUSER& user);
    int64_t typed_validity(const ZNUSER& user) const;
    void read_user();
    void read_group();
    void enable_account();
    void limit_expiry(bool is_typing);
    void limit_warning();
    void OnGroupOfUser();
    void OnExpires();

    // Shows the text once the running message is done, because a box must not open amid a click or
    // a key.
    void tell_later(const char16_t* text_id);
    void OnTell();

    AccountEdits edits_;
    Edited<cfgSET_SYS_USER> login_{*this};
    AccountsRecord groups_{*this, kSetupGroups, edits_}, users_{*this, kSetupUsers, edits_};

    std::u16string group_, user_;  // chosen in the lists, or empty
    bool refilling_ = false;
    const char16_t* refusal_ = nullptr;  // why what is typed cannot be taken
    const char16_t* told_later_ = nullptr;
};

}  // namespace zn
