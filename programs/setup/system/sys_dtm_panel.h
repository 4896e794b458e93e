// The page "Date and time". Its buttons set the clock and the time zone at once, if the PC's owner
// allows it. The rest is saved like all settings: the time server, the schedule by which it sets
// the clock, and how dates look.
#pragma once

#include "config/records/system.h"
#include "programs/setup/page/setup_panel.h"
#include "services/packets/status_bodies.h"

namespace zn {

class SysDtmPanel : public SetupPanel {
 public:
    SysDtmPanel() : SetupPanel(PMS_SET_DATETIME) {}
    void OnAnswer(const Response& answer) override;
    int OnCommand(CmdEvent* event) override;
    int OnTimer(TimerEvent* event) override;
    const MessageMap* GetMessageMap() const override;

 private:
    void prepare() override;
    void request() override;
    void show() override;
    void read() override;
    void enable(bool on) override;

    // ---- The clock
    void show_clock(const PKB_GET_DTZ_RSP& clock);
    void run_clock();
    void tick();
    void OnDate(NMHDR* notice, Param*);
    void OnTime(NMHDR*, Param*);
    utime typed_time(utime now) const;
    void OnSetClock();
    void OnSetZone();
    void OnShowServerTime();

    // ---- Servers and formats
    void OnAddServer();
    void OnDeleteServer();
    std::u16string typed_server() const;
    void fill_servers(const std::u16string& selected);
    std::vector<std::u16string> servers() const;
    void fill_formats();
    void OnDelimiter();
    void OnCycleTyped();
    void enable_schedule();

    Edited<cfgSET_TIMESVR> servers_{*this};
    Edited<cfgSET_TIMESYNCSCHD> schedule_{*this};
    Edited<cfgSET_DTFORMAT> formats_{*this};

    bool may_set_ = false;   // by the owner's options, when the page was opened
    bool is_known_ = false;  // the recorder has told its clock
    // Whether the field follows the clock: until the user changes it.
    bool date_runs_ = false, time_runs_ = false;
    utime behind_ = 0;  // how far the shown time is behind this PC's clock
    uint32_t zone_ = 0;
};

}  // namespace zn
