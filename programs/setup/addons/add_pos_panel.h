// The page for tills: their serial lines, and over which cameras their receipts are shown.
#pragma once

#include "config/records/devices.h"
#include "programs/setup/page/entry_list.h"
#include "services/packets/status_bodies.h"

namespace zn {

class AddPosPanel : public EntryPage<cfgSET_POS_SETTING_LIST> {
 public:
    AddPosPanel();
    const MessageMap* GetMessageMap() const override;

 private:
    void prepare() override;
    void request() override;
    void show() override;
    void read() override;
    void enable(bool on) override;
    bool may_add() const override { return !ports_.ports.empty(); }
    EntryRow row_of(int number, const Item& till) const override;
    const SetupText& name_of(const Item& till) const override { return till.szPosModel; }
    Item new_entry() const override;
    void show_entry(const Item& till) override;
    void read_entry(Item& till) const override;
    const char16_t* refusal(const Item& till, int index, const Item* before) const override;

    void fill_drives();
    void OnCamera();
    void OnShown();

    Shown<cfgSET_POS_FORMAT_LIST> formats_{*this};
    PKB_GET_COMPORT_RSP ports_;
};

}  // namespace zn
