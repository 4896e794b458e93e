// The months that a calendar shows, where their days lie, and which of these are selected.
#pragma once

#include <optional>
#include <vector>

#include "gui/controls/calendar/days.h"

namespace zn {

// One month in its cell: a title, and a grid of 7 × 7 whose first row names the weekdays.
struct CalnMonth {
    CalnDay first;
    RECT cell, title, grid;

    int day_count() const;
    int weekday_of(int day) const;
    RECT grid_cell(int column, int row) const;
    RECT rect_of(int day) const;
    std::optional<CalnDay> day_at(POINT point) const;
    // For a point on the name of a weekday, all days in its column. None for any other point.
    std::vector<CalnDay> weekdays_at(POINT point) const;
};

class Months : public MarkedDays {
 public:
    Months() : first_(CalnDay::today().months_later(0)) {}

    // With `per_row` below 1, each row gets as many months as it takes to fit all of them into
    // `rows` rows.
    void SetMonthCount(int count, int rows, int per_row);
    int GetMonthCount(int* rows = nullptr, int* per_row = nullptr) const;

    // ---- The first month that is shown. Getters answer 0 when none is shown; pointers may be
    // null.
    void SetDate(int year, int month);
    void SetDate(utime time);
    void SetYear(int year) { SetDate(year, GetMonth()); }
    void SetMonth(int month) { SetDate(GetYear(), month); }
    void SetPrevYear() { step(-12); }
    void SetNextYear() { step(12); }
    void SetPrevMonth() { step(-1); }
    void SetNextMonth() { step(1); }
    int GetDate(int index, int* year, int* month) const;
    int GetDate(int* year, int* month) const { return GetDate(0, year, month); }
    int GetDate(utime& first_midnight) const;
    int GetYear() const { return count_ ? first_.year : 0; }
    int GetMonth() const { return count_ ? first_.month : 0; }

    // ---- The selection. Without `alone`, the days selected before stay selected, if the
    // calendar allows several.
    void SetSelDay(int year, int month, int day, int alone = 1);
    void SetSelDay(utime time, int alone = 1);
    void SetSelToday();
    void SetToday();  // shows its month too
    static void GetToday(utime& now);
    // Of the selected days, GetSelDay, GetSelYear and GetSelMonth read the one with the lowest day
    // of the month (see CalnDay). They return 0 when no day is selected.
    int GetSelDay(int* year, int* month, int* day) const {
        return read(selected_, 0, year, month, day);
    }
    int GetSelYear() const { return first_selected().year; }
    int GetSelMonth() const { return first_selected().month; }
    int GetSelDay() const { return first_selected().day; }
    const DaySet& GetSelDays() const { return selected_; }
    void RemSelDay(int year, int month, int day) {
        selected_.erase({day, month, year}), on_change();
    }
    void RemAllSelDay() { selected_.clear(), on_change(); }

    struct Bands {
        RECT margin;
        int title, foot;
        bool shared_outlines;  // neighbours overlap by a pixel
    };
    std::vector<CalnMonth> months_in(SIZE size, const Bands& bands) const;

 protected:
    virtual bool allows_several() const { return true; }
    CalnDay first_selected() const { return selected_.empty() ? CalnDay{} : *selected_.begin(); }

 private:
    void step(int months) { first_ = first_.months_later(months), on_change(); }

    CalnDay first_;
    int count_ = 1, rows_ = 1, per_row_ = 1;
    DaySet selected_;
};

}  // namespace zn
