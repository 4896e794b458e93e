// Asks for the holidays: days with a recording schedule of their own, which may repeat.
#pragma once

#include "common/time/time_format.h"
#include "config/records/schedules.h"
#include "programs/setup/page/entry_list.h"

namespace zn {

class HolidaySetPanel : public OkCancelPanel, private EntryForm<cfgSET_HOLIDAY_ITEM> {
 public:
    HolidaySetPanel(const cfgSET_HOLIDAY& holidays, const char16_t* date_format);

    const cfgSET_HOLIDAY& holidays() const { return holidays_; }  // after IDOK

    void OnInit(InitEvent* event) override;
    int OnCommand(CmdEvent* event) override;
    int OnNotify(NotifyEvent* event) override;
    void OnOK() override;

 private:
    using Holiday = cfgSET_HOLIDAY_ITEM;
    EntryRow row_of(int number, const Holiday& holiday) const override;
    const SetupText* name_of(const Holiday&) const override { return nullptr; }
    void begin_entry(Holiday& holiday) const override;
    void show_entry(const Holiday& holiday) override;
    void read_entry(Holiday& holiday) const override;
    std::u16string refusal(const Holiday& holiday, int) const override;

    void enable_fields();

    cfgSET_HOLIDAY holidays_;
    const TimeFormat times_;
    EntryList<Holiday> list_;
};

}  // namespace zn
