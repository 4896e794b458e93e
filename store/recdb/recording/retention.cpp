#include "store/recdb/recording/retention.h"

#include "common/time/utime.h"

namespace zn {

static utime midnight(int year, int month, int day) {
    SYSTEMTIME date{};
    date.wYear = static_cast<uint16_t>(year);
    date.wMonth = static_cast<uint16_t>(month);
    date.wDay = static_cast<uint16_t>(day);
    utime time = 0;
    stmtoutime(&date, nullptr, &time, 0);
    return time;
}

int64_t retention_of_months(utime now, int months) {
    SYSTEMTIME today;
    utime_to_localstm(now, today);
    const int month_number = today.wYear * 12 + today.wMonth - 1 - months;  // since year 0
    const int year = month_number / 12, month = month_number % 12 + 1;
    if (today.wDay <= GetDayCount(year, month)) {
        return midnight(today.wYear, today.wMonth, today.wDay) - midnight(year, month, today.wDay);
    }
    // The earlier month has no such day. Counts from its last day to the last day of this month.
    return midnight(today.wYear, today.wMonth, GetDayCount(today.wYear, today.wMonth)) -
           midnight(year, month, GetDayCount(year, month));
}

}  // namespace zn
