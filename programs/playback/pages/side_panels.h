// The tabs below the calendar, and the page of the first one, which names the recorder that is
// shown and its recorded period.
#pragma once

#include "common/time/time_format.h"
#include "gui/engine/panels/tab_panel.h"

namespace zn {

class AppCtx;
struct PKB_REC_PERIOD_RSP;

class PlbOpTabPanel : public TabPanel {
 public:
    void OnInit(InitEvent* event) override;
    int OnCommand(CmdEvent* event) override;
};

class PlbInfoPanel : public Panel {
 public:
    void show_recorder(const AppCtx* context);  // null for none
    void SetRecPeriod(const PKB_REC_PERIOD_RSP& period, const TimeFormat& times);

    void OnInit(InitEvent* event) override;
};

PlbInfoPanel* GetInfoPanel();  // null when the frame has none

// The local days from the first to the last, both counted; 0 when a time is missing.
int recorded_day_count(const PKB_REC_PERIOD_RSP& period);

}  // namespace zn
