// Days of the calendar: sets of them, and the two sets that calendars and date pickers mark.
#pragma once

#include <set>

#include "common/types.h"
#include "gui/controls/chart/model.h"

namespace zn {

enum CalnWeek : int { kSunday, kMonday, kTuesday, kWednesday, kThursday, kFriday, kSaturday };
constexpr int kDaysOfWeek = 7;

struct CalnDay {
    // Sets are ordered by these fields in this order. So the first day of a set is the one with the
    // lowest day of the month.
    int day = 0, month = 0, year = 0;
    auto operator<=>(const CalnDay&) const = default;

    static CalnDay of(utime time);  // in local time
    static CalnDay today();
    utime midnight() const;
    // The first day of the month that comes `months` months later.
    CalnDay months_later(int months) const;
    // Any of them may be null.
    void read(int* year, int* month, int* day) const;
};
using DaySet = std::set<CalnDay>;

// The days that a calendar marks: holidays, and highlighted ones such as days with recordings. The
// setters return 0 for a day that is marked already.
class MarkedDays : public Model {
 public:
    int SetHighlightDay(int year, int month, int day) {
        return add(highlighted_, {day, month, year});
    }
    int SetHoliday(int year, int month, int day) { return add(holidays_, {day, month, year}); }
    void SetHoliday(int year, int month, const int* days, int count);

    int IsHighlightDay(int year, int month, int day) const {
        return highlighted_.contains({day, month, year});
    }
    int IsHoliday(int year, int month, int day) const {
        return holidays_.contains({day, month, year});
    }
    int GetHighlightDayCount() const { return count_of(highlighted_); }
    int GetHolidayCount() const { return count_of(holidays_); }
    int GetHighlightDay(int n, int* year, int* month, int* day) const {
        return read(highlighted_, n, year, month, day);
    }
    int GetHoliday(int n, int* year, int* month, int* day) const {
        return read(holidays_, n, year, month, day);
    }

    // These also remove the entry that stands for the day's whole month (with day 0), and the one
    // for its whole year (with month and day 0).
    int RemHighlightDay(int year, int month, int day) {
        return remove(highlighted_, {day, month, year});
    }
    int RemHoliday(int year, int month, int day) { return remove(holidays_, {day, month, year}); }
    void RemAllHighlightDays() { highlighted_.clear(), on_change(); }
    void RemAllHolidays() { holidays_.clear(), on_change(); }

    void take_marks_of(const MarkedDays& other);

 protected:
    static int read(const DaySet& days, int n, int* year, int* month, int* day);

 private:
    int add(DaySet& days, CalnDay day);
    int remove(DaySet& days, CalnDay day);

    DaySet highlighted_, holidays_;
};

}  // namespace zn
