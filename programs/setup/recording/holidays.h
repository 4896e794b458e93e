// The holidays: how each reads in a list, and the days of a calendar that they fall on.
#pragma once

#include "common/time/time_format.h"
#include "config/records/schedules.h"
#include "gui/controls/calendar/months.h"

namespace zn {

// Marks these holidays in the calendar, in place of the old ones.
void mark_holidays(Months& calendar, const cfgSET_HOLIDAY& holidays);

// "Every 2 weeks", "After 3 times"
std::u16string repeats_text(const cfgSET_HOLIDAY_ITEM& holiday);
std::u16string end_text(const cfgSET_HOLIDAY_ITEM& holiday, const TimeFormat& times);

}  // namespace zn
