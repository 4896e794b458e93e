#include "store/recdb/recording/retention.h"

#include <gtest/gtest.h>

#include "common/time/utime.h"

namespace zntest {
namespace {

using namespace zn;

TEST(Retention, CountsMonthsBackToTheSameDay) {
    const struct {
        uint16_t year, month, day;
        int months;
        int64_t days;
    } cases[] = {
        {2024, 3, 15, 1, 29},
        {2023, 1, 10, 2, 61},    // over the year's end
        {2024, 1, 31, 13, 396},  // to December 2022
        {2024, 3, 29, 1, 29},
        // February 2023 had no 29th, so the period runs from its last day to the last day of the
        // current month.
        {2023, 3, 29, 1, 31},
        {2023, 4, 30, 2, 61},
    };
    for (const auto& [year, month, day, months, days] : cases) {
        SYSTEMTIME noon{};
        noon.wYear = year;
        noon.wMonth = month;
        noon.wDay = day;
        noon.wHour = 12;
        utime now = 0;
        localstm_to_utime(noon, now, 1);
        EXPECT_EQ(retention_of_months(now, months), days * kDay)
            << year << "-" << month << "-" << day << ", " << months;
    }
}

}  // namespace
}  // namespace zntest
