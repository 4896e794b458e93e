// The month in which the user picks the day to look at. Days with recordings are marked.
#pragma once

#include "gui/engine/panels/panel.h"

namespace zn {

class CalnCtrl;
struct PKB_REC_DAY_RSP;

class CalnPanel : public Panel {
 public:
    CalnCtrl* GetCalnCtrl() const;

    // Gives `time` the chosen date, and keeps its time of day; 0 becomes that day's midnight.
    // Returns 0 without a calendar or a chosen day.
    int GetCurDate(utime& time) const;
    void SetCurDate(utime time);
    void SetRecDay(const PKB_REC_DAY_RSP& days);
    void RemAllRecDay();

    void OnInit(InitEvent* event) override;
    void onIdleUpdUI() override;
    const MessageMap* GetMessageMap() const override;

 private:
    void OnDayPicked(NMHDR* notice, Param*);
    void OnMonthStepped(NMHDR* notice, Param*);

    utime today_ = 0;  // the day that is marked as today
};

CalnPanel* GetCalnPanel();  // null when the frame has none

}  // namespace zn
