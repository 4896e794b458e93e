#include "common/time/lunar.h"

#include "common/time/utime.h"

namespace zn {
namespace {

constexpr int kFirstYear = 1841, kLastYear = 2043;

// One digit for each month, and a blank between years. 1 means 29 days, 2 means 30. The digits 3 to
// 6 mean that an intercalary month follows: 29 and 29 days, 29 and 30, 30 and 29, 30 and 30.
constexpr char kMonths[] =
    "124112121221 221211212121 222121412121 221212121212 121221212121 "  // 1841
    "212152122121 211212122212 121121212221 212321212122 212112112212 "  // 1846
    "221211232122 212211212112 212212121212 121212521212 112122122121 "  // 1851
    "211212122212 121152121222 121121122122 212112112122 216112112122 "  // 1856
    "122121212112 212122152112 122121221212 112121221221 211241221221 "  // 1861
    "211211221222 121121121222 122321121221 222112112121 222121211521 "  // 1866
    "221221212112 121221212212 112124212212 112121212221 211211212221 "  // 1871
    "221151212212 221121121212 221212112121 224212112121 212212212112 "  // 1876
    "121212522121 121212122122 112112122212 211232122122 211211212122 "  // 1881
    "212121121212 221521121212 212212112121 212212121215 212122121212 "  // 1886
    "121212122122 112115221222 112112121222 121211212122 212151212122 "  // 1891
    "122121121212 122121212121 215221212121 212121221212 121121252212 "  // 1896
    "121121212221 212112121222 121232112212 221211211221 221221121212 "  // 1901
    "122412121212 121212212121 211221212212 151212122212 121121212221 "  // 1906
    "212115122122 212112112212 221211211212 221251212112 212212121212 "  // 1911
    "121212212121 232122122121 211212122212 121121522122 121121122122 "  // 1916
    "212112112122 212232112122 122121212112 212122121211 212521221212 "  // 1921
    "112121221221 211212122122 151211221222 121121121222 122115121221 "  // 1926
    "222112112121 222121211212 122161212112 121221221212 112121221221 "  // 1931
    "214121212221 211211212221 221121412212 221121121212 221212112121 "  // 1936
    "221224112121 212212212112 121212212212 112412122122 112112122212 "  // 1941
    "211211212212 251211212122 212121121212 221212321212 212212112121 "  // 1946
    "212212121212 121242121212 121122122122 112112122122 214112121222 "  // 1951
    "121211212122 212121152122 122121121212 122121212121 212125212121 "  // 1956
    "212121221212 121121221221 212321212221 212112121222 121211211222 "  // 1961
    "125211211221 221221121212 122121521212 121212212121 211221212212 "  // 1966
    "121152122212 121121212221 212112112221 221512112212 221211211212 "  // 1971
    "221212152112 212212121211 221212212121 211216122121 211212122122 "  // 1976
    "121121122122 212321122122 212112112122 212211211522 122121211212 "  // 1981
    "122122121211 212215221212 112121221221 211212122122 121151221222 "  // 1986
    "121121121222 122112112122 125212112121 222121211212 122122152112 "  // 1991
    "121221212212 112121221221 211232212221 211211212221 221121121221 "  // 1996
    "222321121212 221212112121 221221211212 152212121212 121212212211 "  // 2001
    "212121522122 112112122212 211211212212 221151212122 212121121212 "  // 2006
    "212212112121 216212112121 212212121212 121212125212 121121222121 "  // 2011
    "212112122122 211232121222 121211212122 212121121212 212521121212 "  // 2016
    "122121212121 212122121212 152121221212 121121221221 212115212221 "  // 2021
    "212112121222 121211211222 122151211221 221221121122 121221212121 "  // 2026
    "215212212121 211212212212 121121212252 121121212221 212112112212 "  // 2031
    "221214112212 221211211212 221212121121 221252121211 212212212121 "  // 2036
    "211212212212 151212122122 121121122122 ";                           // 2041
static_assert(sizeof kMonths == (kLastYear - kFirstYear + 1) * 13 + 1);

struct Month {
    int days;
    int intercalary_days;  // 0 when none follows
};

Month month_of(int year, int month) {
    static constexpr Month kCodes[] = {{29, 0}, {30, 0}, {29, 29}, {29, 30}, {30, 29}, {30, 30}};
    return kCodes[kMonths[(year - kFirstYear) * 13 + month - 1] - '1'];
}

utime start_of(int year, int month, int day) {
    SYSTEMTIME date = {};
    date.wYear = static_cast<uint16_t>(year);
    date.wMonth = static_cast<uint16_t>(month);
    date.wDay = static_cast<uint16_t>(day);
    utime time;
    stmtoutime(&date, nullptr, &time, 0);
    return time;
}

// The day before the first of the calendar.
utime beginning() { return start_of(1841, 1, 22); }

}  // namespace

int SolarToLunar(int year, int month, int day, int& lunar_year, int& lunar_month, int& lunar_day,
                 int& day_of_week, int& intercalary) {
    if (year < kFirstYear || year > kLastYear || day < 1 || day > GetDayCount(year, month)) {
        return 0;
    }
    int rest = static_cast<int>((start_of(year, month, day) - beginning()) / kDay);
    if (rest < 1) return 0;

    int y = kFirstYear, m = 1;
    for (;; m == 12 ? ++y, m = 1 : ++m) {
        const Month found = month_of(y, m);
        const int days = found.days + found.intercalary_days;
        if (rest <= days) {
            intercalary = rest > found.days;
            if (intercalary) rest -= found.days;
            break;
        }
        rest -= days;
    }
    lunar_year = y;
    lunar_month = m;
    lunar_day = rest;
    day_of_week = GetDayOfWeek(year, month, day);
    return 1;
}

int LunarToSolar(int lunar_year, int lunar_month, int lunar_day, int intercalary, int& year,
                 int& month, int& day, int& day_of_week) {
    if (lunar_year < kFirstYear || lunar_year > kLastYear || lunar_month < 1 || lunar_month > 12) {
        return 0;
    }
    const Month wanted = month_of(lunar_year, lunar_month);
    const bool extra = intercalary && wanted.intercalary_days;
    if (lunar_day < 1 || lunar_day > (extra ? wanted.intercalary_days : wanted.days)) return 0;

    int days = lunar_day + (extra ? wanted.days : 0);
    for (int y = kFirstYear, m = 1; y != lunar_year || m != lunar_month;
         m == 12 ? ++y, m = 1 : ++m) {
        const Month past = month_of(y, m);
        days += past.days + past.intercalary_days;
    }
    const utime time = beginning() + days * kDay;
    SYSTEMTIME date;
    utimetostm(&time, &date);
    year = date.wYear;
    month = date.wMonth;
    day = date.wDay;
    day_of_week = date.wDayOfWeek;
    return 1;
}

}  // namespace zn
