// The date and time of the timeline's cursor, where they can be typed.
#pragma once

#include "gui/engine/panels/panel.h"

namespace zn {

struct PKB_REC_DAY_RSP;

class TimePanel : public Panel {
 public:
    void SetDateFormat(const char16_t* pattern);
    void SetCurDate(utime time);
    void SetCurTime(utime time);
    void SetRecDay(const PKB_REC_DAY_RSP& days);
    void RemAllRecDay();

    void onIdleUpdUI() override;
    const MessageMap* GetMessageMap() const override;

 private:
    void OnDateChanged(NMHDR* notice, Param*);
    void OnMonthStepped(NMHDR* notice, Param*);
    void OnTimeChanged(NMHDR* notice, Param*);
    void go(bool back = false);

    bool typed_ = false;  // a time has been typed, but its pictures have not been asked for yet
};

TimePanel* GetTimePanel();  // null when the frame has none

}  // namespace zn
