// The page for mails: to whom the recorder writes, and what for.
#pragma once

#include <span>

#include "config/records/network.h"
#include "programs/setup/page/entry_page.h"

namespace zn {

class NetNtfPanel : public EntryPage<cfgSET_EMAIL> {
 public:
    NetNtfPanel();
    const MessageMap* GetMessageMap() const override;

 private:
    void enable(bool on) override;
    EntryRow row_of(int number, const Item& mail) const override;
    const SetupText* name_of(const Item& mail) const override { return &mail.szListName; }
    void begin_entry(Item& mail) const override;
    void show_entry(const Item& mail) override;
    void read_entry(Item& mail) const override;
    std::u16string refusal(const Item& mail, int index) const override;

    std::u16string why_nobody(std::span<const Item> mails) const;
    void OnEvents();
    void OnReceivers();
    void OnAddressBook();

    Edited<cfgSET_EMAIL_GROUPLIST> groups_{*this};
    Edited<cfgSET_EMAIL_USERLIST> users_{*this};
};

}  // namespace zn
