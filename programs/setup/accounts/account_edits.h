// The changes that somebody has made to a recorder's users and groups, and how they are saved.
// Needs no window: the page and its popups change only this object.
//
//     edits.rename_group(u"Sales", u"Shop");  // its members follow
//     edits.save(1);
//
// Saving fetches both lists anew and puts the changes into them, because somebody may have chosen a
// new password meanwhile. When a group is renamed, the recorder has it under both names until its
// members have followed. So neither a crash nor a refusal in between costs a member his rights.
#pragma once

#include "programs/setup/accounts/edited_list.h"
#include "programs/setup/page/records.h"

namespace zn {

class AccountEdits {
 public:
    EditedList<ZNUSER> users;
    EditedList<ZNGROUP> groups;

    bool is_changed() const { return users.is_changed() || groups.is_changed(); }
    bool rename_group(const std::u16string& name, const std::u16string& to);
    void remove_group(const std::u16string& name);  // its members stay, without a group

    // Whether that user may change accounts: "admin" and the members of "Administrators". This goes
    // by the lists as they arrived, so that no edit makes an administrator.
    bool is_administrator(const std::u16string& user) const;

    // False, and the edits stay, when the recorder has not taken all. `last` as in SetupLine.
    bool save(int last);

 private:
    void move_members(const std::u16string& group, const std::u16string& to);

    bool sent_ = false;  // an earlier save has failed, and the recorder may have taken a part of it
};

// One of the two lists as a record of the page. The record of the users comes last, and saves both.
class AccountsRecord : public PageRecord {
 public:
    AccountsRecord(SetupPanel& page, int type, AccountEdits& edits)
        : PageRecord(page, type), edits_(edits) {}

    // Says that what is typed cannot be taken. That counts as a change, so that nobody leaves the
    // page without noticing.
    void set_refused(bool refused) { refused_ = refused; }

    bool take(const void* image, int size) override;
    bool is_changed() const override {
        return type() == kSetupUsers && (refused_ || edits_.is_changed());
    }
    bool save(int last) override { return edits_.save(last); }
    void keep() override {}

 private:
    AccountEdits& edits_;
    bool refused_ = false;
};

}  // namespace zn
