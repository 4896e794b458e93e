// The page for backups that run by themselves: when, what of the recordings, and where to. The
// backup console on the recorder's PC makes them.
#pragma once

#include "config/records/system.h"
#include "programs/setup/backups/entries.h"
#include "programs/setup/page/entry_page.h"
#include "services/packets/store_bodies.h"

namespace zn {

class BakSchdPanel : public EntryPage<cfgSET_BACKSCHD> {
 public:
    BakSchdPanel();

    void OnAnswer(const Response& answer) override;
    const MessageMap* GetMessageMap() const override;

 private:
    void prepare() override;
    void request() override;
    void enable(bool on) override;
    EntryRow row_of(int number, const Item& entry) const override;
    const SetupText* name_of(const Item& entry) const override { return &entry.szBackListName; }
    void begin_entry(Item& entry) const override;
    void show_entry(const Item& entry) override;
    void read_entry(Item& entry) const override;
    std::u16string refusal(const Item& entry, int index) const override;

    void show_period();
    int shown_days(int row) const;
    void show_days(int row);
    void place_label(ControlId label, ControlId field);
    void show_sound();

    void OnPeriod() { show_period(); }
    void OnMonth();
    void OnDay();

    // Where the backup goes (target.cpp).
    void fill_devices(uint32_t medium);
    const PKB_DEV_INFO_RSP::Device* chosen_device() const;  // null for none
    void show_target(const BakEntry& entry);
    void read_target(BakEntry& entry) const;
    void show_root();
    void OnMedium();
    void OnDevice();
    void OnBrowse();

    int chosen_days_[3] = {1, 1, 1};  // for each row, even while its month lacks that day
    Shown<cfgSET_DTFORMAT> formats_{*this};
    PKB_DEV_INFO_RSP devices_;
    int32_t medium_ = 0;  // for which `offered_` was filled
    std::vector<PKB_DEV_INFO_RSP::Device> offered_;
};

}  // namespace zn
