#include "gui/controls/calendar/months.h"

#include <algorithm>

#include "common/time/utime.h"
#include "platform/geometry.h"

namespace zn {

using platform::contains;

int CalnMonth::day_count() const { return GetDayCount(first.year, first.month); }

int CalnMonth::weekday_of(int day) const {
    return (GetDayOfWeek(first.year, first.month, 1) + day - 1) % kDaysOfWeek;
}

RECT CalnMonth::grid_cell(int column, int row) const {
    const auto x = [&](int i) { return grid.left + platform::width_of(grid) * i / kDaysOfWeek; };
    const auto y = [&](int i) { return grid.top + platform::height_of(grid) * i / kDaysOfWeek; };
    return {x(column), y(row), x(column + 1), y(row + 1)};
}

RECT CalnMonth::rect_of(int day) const {
    RECT rect = grid_cell(weekday_of(day), 1 + (weekday_of(1) + day - 1) / kDaysOfWeek);
    if (weekday_of(day) == kSaturday) --rect.right;  // leaves room for the outline
    return rect;
}

std::optional<CalnDay> CalnMonth::day_at(POINT point) const {
    for (int day = 1; day <= day_count(); ++day) {
        if (contains(rect_of(day), point)) return CalnDay{day, first.month, first.year};
    }
    return {};
}

std::vector<CalnDay> CalnMonth::weekdays_at(POINT point) const {
    std::vector<CalnDay> days;
    for (int day = 1; day <= day_count(); ++day) {
        if (contains(grid_cell(weekday_of(day), 0), point))
            days.push_back({day, first.month, first.year});
    }
    return days;
}

void Months::SetMonthCount(int count, int rows, int per_row) {
    count_ = std::max(count, 0);
    rows_ = std::max(rows, 1);
    per_row_ = per_row >= 1 ? per_row : std::max((count_ + rows_ - 1) / rows_, 1);
    on_change();
}

int Months::GetMonthCount(int* rows, int* per_row) const {
    if (rows) *rows = rows_;
    if (per_row) *per_row = per_row_;
    return count_;
}

void Months::SetDate(int year, int month) {
    first_ = {1, month, year};
    step(0);
}

void Months::SetDate(utime time) {
    const CalnDay day = CalnDay::of(time);
    SetDate(day.year, day.month);
}

int Months::GetDate(int index, int* year, int* month) const {
    if (index < 0 || index >= count_) return 0;
    first_.months_later(index).read(year, month, nullptr);
    return 1;
}

int Months::GetDate(utime& first_midnight) const {
    return count_ && (first_midnight = first_.midnight(), true);
}

void Months::SetSelDay(int year, int month, int day, int alone) {
    if (alone || !allows_several()) selected_.clear();
    selected_.insert({day, month, year});
    on_change();
}

void Months::SetSelDay(utime time, int alone) {
    const CalnDay day = CalnDay::of(time);
    SetSelDay(day.year, day.month, day.day, alone);
}

void Months::GetToday(utime& now) { getcurutime(&now); }

void Months::SetSelToday() {
    selected_ = {CalnDay::today()};
    on_change();
}

void Months::SetToday() {
    SetSelToday();
    SetDate(GetSelYear(), GetSelMonth());
}

std::vector<CalnMonth> Months::months_in(SIZE size, const Bands& bands) const {
    std::vector<CalnMonth> months;
    for (int i = 0; i < std::min(count_, rows_ * per_row_); ++i) {
        const int column = i % per_row_, row = i / per_row_;
        const RECT cell{
            size.cx * column / per_row_, size.cy * row / rows_,
            size.cx * (column + 1) / per_row_ + (bands.shared_outlines && column + 1 < per_row_),
            size.cy * (row + 1) / rows_ + (bands.shared_outlines && row + 1 < rows_)};
        const int left = cell.left + bands.margin.left, top = cell.top + bands.margin.top,
                  right = cell.right - bands.margin.right,
                  bottom = cell.bottom - bands.margin.bottom;
        months.push_back({first_.months_later(i),
                          cell,
                          {left, top, right, top + bands.title},
                          {left, top + bands.title, right, bottom - bands.foot}});
    }
    return months;
}

}  // namespace zn
