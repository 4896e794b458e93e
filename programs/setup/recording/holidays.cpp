#include "programs/setup/recording/holidays.h"

#include "common/time/utime.h"
#include "config/rules.h"
#include "gui/engine/engine.h"
#include "platform/text/format.h"

namespace zn {
namespace {

constexpr const char16_t* kEvery[] = {u"IDS_HOLIDAY_ONCE", u"IDS_HOLIDAY_EVERY_DAY",
                                      u"IDS_HOLIDAY_EVERY_WEEK", u"IDS_HOLIDAY_EVERY_MONTH",
                                      u"IDS_HOLIDAY_EVERY_YEAR"};
constexpr const char16_t* kEveryFew[] = {u"IDS_HOLIDAY_ONCE", u"IDS_HOLIDAY_DAYS",
                                         u"IDS_HOLIDAY_WEEKS", u"IDS_HOLIDAY_MONTHS",
                                         u"IDS_HOLIDAY_YEARS"};

}  // namespace

void mark_holidays(Months& calendar, const cfgSET_HOLIDAY& holidays) {
    calendar.RemAllHolidays();
    for (int i = 0; i < calendar.GetMonthCount(); ++i) {
        int year = 0, month = 0;
        calendar.GetDate(i, &year, &month);
        for (int day = 1; day <= GetDayCount(year, month); ++day) {
            if (is_holiday(holidays, year, month, day)) calendar.SetHoliday(year, month, day);
        }
    }
}

std::u16string repeats_text(const cfgSET_HOLIDAY_ITEM& holiday) {
    const int type = std::min<int>(holiday.uRotateType, kEveryYears);
    if (type == kOnceOnly || holiday.uRotateInterval <= 1) return LoadStringW(kEvery[type]);
    return format(LoadStringW(u"IDS_HOLIDAY_EVERY_FEW"), holiday.uRotateInterval,
                  LoadStringW(kEveryFew[type]));
}

std::u16string end_text(const cfgSET_HOLIDAY_ITEM& holiday, const TimeFormat& times) {
    if (holiday.uRotateType == kOnceOnly) return u"";
    if (holiday.uRangeType == kEndsOnDate) return times.date_of(holiday.utEnd);
    if (holiday.uRangeType != kEndsAfterCount) return LoadStringW(u"IDS_HOLIDAY_NEVER");
    return format(LoadStringW(u"IDS_HOLIDAY_AFTER_TIMES"), holiday.uCount + 1);
}

}  // namespace zn
