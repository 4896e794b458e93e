// The page for the recording schedule: what is recorded of each camera in which hours, on three
// kinds of day, and the calendar that says which kind a day is.
#pragma once

#include "config/records/events.h"
#include "config/records/schedules.h"
#include "config/records/system.h"
#include "programs/setup/page/setup_panel.h"

namespace zn {

class RecPanel : public SetupPanel {
 public:
    RecPanel() : SetupPanel(PMS_SET_RECSCHD) {}

    int OnCommand(CmdEvent* event) override;
    const MessageMap* GetMessageMap() const override;

 private:
    void prepare() override;
    void show() override;
    void read() override;
    void enable(bool on) override;

    void show_hours();
    void show_types();
    void show_motion_times();
    void tick(int type);

    void OnKindOfDay();
    void OnDay(NMHDR* picked, Param*);
    void OnMonths(NMHDR*, Param*);
    void OnSelected(NMHDR*, Param*);
    void OnCopy();
    void OnHolidays();
    void OnMotionTimes();

    Edited<cfgSET_RECSCHD> hours_{*this};
    Edited<cfgSET_HOLIDAY> holidays_{*this};
    Shown<cfgSET_DTFORMAT> formats_{*this};
    Shown<cfgSET_MOTION> motion_{*this};
    std::vector<int> rows_;  // the cameras that are shown
    int kind_ = -1;          // the kind of day that is shown; -1 before the first
};

}  // namespace zn
