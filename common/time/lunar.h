// The lunisolar calendar of East Asia, years 1841 to 2043. Only programs outside the suite use it.
#pragma once

namespace zn {

// Results are 1, or 0 for a date outside the calendar. `intercalary` is 1 in an extra month, which
// follows the month of the same number.
int SolarToLunar(int year, int month, int day, int& lunar_year, int& lunar_month, int& lunar_day,
                 int& day_of_week, int& intercalary);
int LunarToSolar(int lunar_year, int lunar_month, int lunar_day, int intercalary, int& year,
                 int& month, int& day, int& day_of_week);

}  // namespace zn
