// The month in which the user picks the day to look at. Days with recordings are marked.
#pragma once

#include "gui/engine/panels/panel.h"

namespace zn {

class CalnCtrl;
struct PKB_REC_DAY_RSP;

class CalnPanel : public Panel {
 public:
    CalnCtrl* GetCalnCtrl() const;

    // Gives the time the chosen date, and keeps its time of day; of 0 it makes midnight. 0 without
    // a calendar.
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

    utime today_ = 0;  // as it is marked
};

CalnPanel* GetCalnPanel();  // null when the frame has none

}  // namespace zn
