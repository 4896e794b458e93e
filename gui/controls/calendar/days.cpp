#include "gui/controls/calendar/days.h"

#include "common/time/utime.h"

namespace zn {

CalnDay CalnDay::of(utime time) {
    const SYSTEMTIME local = utime_to_localstm(time);
    return {local.wDay, local.wMonth, local.wYear};
}

CalnDay CalnDay::today() { return of(getcurutime()); }

utime CalnDay::midnight() const {
    SYSTEMTIME local{};
    local.wYear = year, local.wMonth = month, local.wDay = day;
    local.wDayOfWeek = GetDayOfWeek(year, month, day);
    utime time = 0;
    localstm_to_utime(local, time, 1);
    return time;
}

CalnDay CalnDay::months_later(int months) const {
    const int number = year * 12 + month - 1 + months;
    return {1, number % 12 + 1, number / 12};
}

void CalnDay::read(int* its_year, int* its_month, int* its_day) const {
    if (its_year) *its_year = year;
    if (its_month) *its_month = month;
    if (its_day) *its_day = day;
}

void MarkedDays::SetHoliday(int year, int month, const int* days, int count) {
    for (int i = 0; days && i < count; ++i) SetHoliday(year, month, days[i]);
}

void MarkedDays::take_marks_of(const MarkedDays& other) {
    highlighted_ = other.highlighted_;
    holidays_ = other.holidays_;
    on_change();
}

int MarkedDays::read(const DaySet& days, int n, int* year, int* month, int* day) {
    if (n < 0 || n >= count_of(days)) return 0;
    std::next(days.begin(), n)->read(year, month, day);
    return 1;
}

int MarkedDays::add(DaySet& days, CalnDay day) {
    return days.insert(day).second && (on_change(), true);
}

int MarkedDays::remove(DaySet& days, CalnDay day) {
    if (day.month != 0) days.erase(day);
    days.erase({0, day.month, day.year});
    days.erase({0, 0, day.year});
    return on_change(), 1;
}

}  // namespace zn
