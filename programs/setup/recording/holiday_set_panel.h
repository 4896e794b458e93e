// Asks for the holidays: days with hours of their own, perhaps over and over again. What was typed
// counts when another one is chosen, and by OK, also when no button was pressed.
#pragma once

#include "app/common/shared/panel_basics.h"
#include "config/records/schedules.h"

namespace zn {

class HolidaySetPanel : public OkCancelPanel {
 public:
    HolidaySetPanel(const cfgSET_HOLIDAY& holidays, const char16_t* date_format)
        : OkCancelPanel(u"IDP_HOLIDAY_SET"), holidays_(holidays), date_format_(date_format) {}

    const cfgSET_HOLIDAY& holidays() const { return holidays_; }  // after IDOK

    void OnInit(InitEvent* event) override;
    int OnCommand(CmdEvent* event) override;
    const MessageMap* GetMessageMap() const override;

 private:
    void refill();
    void show(const cfgSET_HOLIDAY_ITEM& holiday);
    void show_selected();
    bool take_over();  // false: the user was told why it cannot be so
    cfgSET_HOLIDAY_ITEM read() const;
    void enable_fields();

    void OnRow(NMHDR* change, Param*);
    void OnRowChosen();
    void OnAdd();
    void OnChange();
    void OnDelete();

    cfgSET_HOLIDAY holidays_;
    const std::u16string date_format_;
    cfgSET_HOLIDAY_ITEM shown_;  // as it read back then: anything else was typed
    int selected_ = -1;
    bool refilling_ = false;
};

}  // namespace zn
