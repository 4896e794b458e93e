#include "gui/controls/calendar/months.h"

#include <gtest/gtest.h>

namespace zn {
namespace {

constexpr Months::Bands kBare{{}, 0, 0, false};

TEST(Months, FirstSelectedDayIsThatWithTheLowestDayOfMonth) {
    Months months;
    months.SetSelDay(2007, 5, 3);
    months.SetSelDay(2006, 12, 1, 0);
    EXPECT_EQ(months.GetSelYear(), 2006);
    months.SetSelDay(2007, 5, 3);
    EXPECT_EQ(months.GetSelDays().size(), 1u);
}

TEST(Months, RunOverTheYearsEndAndShareTheRows) {
    Months months;
    months.SetMonthCount(5, 2, 0);
    months.SetDate(2008, 1);
    months.SetPrevMonth();
    const std::vector<CalnMonth> shown = months.months_in({210, 140}, kBare);
    ASSERT_EQ(shown.size(), 5u);
    EXPECT_EQ(shown[3].cell, (RECT{0, 70, 70, 140}));
    EXPECT_EQ(shown[2].day_count(), 29);
    // December 2007 begins on a Saturday and needs all six rows.
    EXPECT_EQ(shown[0].day_at({65, 15}), (CalnDay{1, 12, 2007}));
    EXPECT_EQ(shown[0].day_at({15, 65}), (CalnDay{31, 12, 2007}));
    EXPECT_FALSE(shown[0].day_at({5, 15}));

    months.SetMonthCount(1, 0, 0);
    EXPECT_EQ(months.months_in({70, 70}, kBare).size(), 1u);
}

TEST(MarkedDays, RemovingADayTakesItsMonthAndYearEntriesAlong) {
    MarkedDays days;
    for (const CalnDay day :
         {CalnDay{0, 0, 2007}, {0, 5, 2007}, {1, 5, 2007}, {2, 5, 2007}, {1, 6, 2007}})
        EXPECT_TRUE(days.SetHoliday(day.year, day.month, day.day));
    EXPECT_FALSE(days.SetHoliday(2007, 5, 2));
    days.RemHoliday(2007, 5, 1);
    EXPECT_EQ(days.GetHolidayCount(), 2);
    EXPECT_TRUE(days.IsHoliday(2007, 5, 2) && days.IsHoliday(2007, 6, 1));
}

}  // namespace
}  // namespace zn
