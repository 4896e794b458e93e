// The page for emergency monitors: the programs on other PCs that the recorder calls when something
// happens, and that then show its cameras.
#pragma once

#include "config/records/network.h"
#include "programs/setup/page/entry_page.h"

namespace zn {

class NetEmgMonPanel : public EntryPage<cfgSET_EMG_MONITOR> {
 public:
    NetEmgMonPanel();
    const MessageMap* GetMessageMap() const override;

 private:
    void prepare() override;
    void enable(bool on) override;
    EntryRow row_of(int number, const Item& monitor) const override;
    const SetupText* name_of(const Item& monitor) const override { return &monitor.szItemName; }
    void begin_entry(Item& monitor) const override;
    void show_entry(const Item& monitor) override;
    void read_entry(Item& monitor) const override;
    std::u16string refusal(const Item& monitor, int index) const override;
    void OnEvents();
};

}  // namespace zn
