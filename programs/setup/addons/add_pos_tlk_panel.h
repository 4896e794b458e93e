// The page for receipt formats: the words by which the recorder reads what a till prints.
#pragma once

#include "config/records/devices.h"
#include "programs/setup/page/entry_page.h"

namespace zn {

class AddPosTlkPanel : public EntryPage<cfgSET_POS_FORMAT_LIST> {
 public:
    AddPosTlkPanel();
    const MessageMap* GetMessageMap() const override;

 private:
    void prepare() override;
    EntryRow row_of(int number, const Item& receipt) const override;
    const SetupText* name_of(const Item& receipt) const override {
        return &receipt.szPosFormatModel;
    }
    std::u16string keeps_name() const override { return u"IDS_CANNOT_POSTLK_DEVICE"; }
    void begin_entry(Item& receipt) const override;
    void show_entry(const Item& receipt) override;
    void read_entry(Item& receipt) const override;
    std::u16string refusal(const Item& receipt, int index) const override;
    bool may_delete(int index) override;

    void fill_dates(const std::u16string& delimiter);
    void OnDelimiter();

    Shown<cfgSET_POS_SETTING_LIST> tills_{*this};
};

}  // namespace zn
