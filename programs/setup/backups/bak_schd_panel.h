// The page for backups that run by themselves: when, what of the recordings, and where to. The
// backup console on the recorder's PC makes them.
#pragma once

#include "config/records/system.h"
#include "programs/setup/backups/entries.h"
#include "programs/setup/page/setup_panel.h"
#include "services/packets/store_bodies.h"

namespace zn {

class BakSchdPanel : public SetupPanel {
 public:
    BakSchdPanel() : SetupPanel(PMS_SET_BACKUP) {}

    void OnAnswer(const Response& answer) override;
    const MessageMap* GetMessageMap() const override;

 private:
    // bak_schd_panel.cpp: the list, and the entry that is edited
    void prepare() override;
    void request() override;
    void show() override;
    void read() override;
    void enable(bool on) override;
    bool check() override;

    const BakEntry* selected() const;  // null while none is
    void refill();
    void enable_buttons();
    void show_entry(const BakEntry& entry);
    BakEntry read_entry() const;
    bool refuses(const BakEntry& entry, int index);
    void show_period();
    void show_days(int row, int day);
    void place_label(ControlId label, ControlId field);
    void show_sound();

    void OnSelected(NMHDR* change, Param*);
    void OnAdd();
    void OnChange();
    void OnDelete();
    void OnPeriod() { show_period(); }
    void OnMonth();

    // target.cpp: where it goes
    void fill_devices(uint32_t medium);
    void show_target(const BakEntry& entry);
    void read_target(BakEntry& entry) const;
    void show_root();
    void OnMedium();
    void OnDevice() { show_root(); }
    void OnBrowse();

    Edited<cfgSET_BACKSCHD> schedule_{*this};
    Shown<cfgSET_DTFORMAT> formats_{*this};
    PKB_DEV_INFO_RSP devices_;

    int selected_ = -1;
    bool refilling_ = false;
    BakEntry base_;   // what the controls began with, and what they have no room for
    BakEntry shown_;  // as they read back then: anything else was typed
};

}  // namespace zn
