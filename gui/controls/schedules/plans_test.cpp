#include <gtest/gtest.h>

#include "gui/controls/hours/hour_grid.h"
#include "gui/controls/schedules/hour_plan.h"
#include "platform/text/format.h"

namespace zn {
namespace {

SYSTEMTIME at(int hour) { return time_of_day(hour * 3600); }

struct OneRow : DayPlan {
    OneRow() { reset_rows(1); }
    std::string spans() const {
        std::string text;
        for (int i = 0; const tagCrSchdData* span = GetRec(0, i); ++i)
            text += platform::format("%c%d-%d ", static_cast<char>(span->type), span->start.wHour,
                                     span->end.wHour);
        return text;
    }
};

TEST(DayPlan, NewSpanPushesAsideOrJoinsWhatIsThere) {
    const struct {
        char type;  // a blank removes
        int start, end;
        const char* spans;
    } cases[] = {
        {'B', 3, 5, "B8-12 A2-3 A5-8 B3-5 "},
        {'B', 5, 2, "A5-8 B8-12 B2-5 "},
        {'A', 3, 5, "A2-8 B8-12 "},
        {'A', 8, 10, "B10-12 A2-10 "},
        {'A', 0, 2, "A2-8 B8-12 A0-2 "},
        {'A', 0, 4, "B8-12 A0-8 "},
        {'C', 6, 9, "A2-6 B9-12 C6-9 "},
        {'C', 1, 13, "C1-13 "},
        {'C', 2, 8, "B8-12 C2-8 "},
        {' ', 10, 9, "A2-8 B8-9 B10-12 "},
        {' ', 2, 9, "B9-12 "},
    };
    for (const auto& [type, start, end, spans] : cases) {
        OneRow plan;
        plan.AddRec(0, at(2), at(8), 'A');
        plan.AddRec(0, at(8), at(12), 'B');
        type == ' ' ? plan.RemRec(0, at(start), at(end)) : plan.AddRec(0, at(start), at(end), type);
        EXPECT_EQ(plan.spans(), spans) << type << start << "-" << end;
    }
}

TEST(HourGrid, DayOfAClockChangeLacksTheSecondHourOrHasItTwice) {
    EXPECT_EQ((std::array{clock_hour(1, 23), clock_hour(2, 23), clock_hour(22, 23)}),
              (std::array{1, 3, 23}));
    EXPECT_EQ((std::array{clock_hour(2, 25), clock_hour(3, 25), clock_hour(24, 25)}),
              (std::array{2, 2, 23}));
}

struct TwoCameras : HourPlan {
    TwoCameras() { resize(2); }
};

TEST(HourPlan, GivesRunsByTypeAndEndsTheDayASecondEarly) {
    TwoCameras plan;
    plan.AddRec(0, at(23), at(24), 1);
    plan.AddRec(0, at(22), at(23), 1);
    plan.AddRec(0, at(22), at(23), 0);
    EXPECT_FALSE(plan.AddRec(0, at(1), at(2), HourPlan::kMostTypes));
    ASSERT_EQ(plan.GetRecCount(0), 2);
    EXPECT_EQ(plan.GetRec(0, 0)->end, at(23));
    EXPECT_EQ(plan.GetRec(0, 1)->start, at(22));
    EXPECT_EQ(second_of_day(plan.GetRec(0, 1)->end), 24 * 3600 - 1);
}

TEST(HourPlan, SelectionIsFilledClearedRestoredAndOutlivesARefill) {
    TwoCameras plan;
    plan.AddRec(0, at(0), at(6), 0);
    plan.SetSelRecState(0, HourPlan::kClear);
    EXPECT_EQ(plan.GetSelRecState(0), HourPlan::kInNone) << "without a selection";
    plan.select({4, 0, 8, 2});
    for (const auto& [change, state] : {std::pair{HourPlan::kFill, HourPlan::kInAll},
                                        {HourPlan::kClear, HourPlan::kInNone},
                                        {HourPlan::kRestore, HourPlan::kInSome}}) {
        plan.SetSelRecState(0, change);
        EXPECT_EQ(plan.GetSelRecState(0), state);
    }
    EXPECT_EQ(plan.GetRec(0, 0)->end, at(6));
    EXPECT_EQ(plan.GetRecCount(1), 0);

    plan.RemAllRec();
    plan.AddRec(1, at(7), at(9), 0);
    plan.SetSelRecState(0, HourPlan::kFill);
    plan.SetSelRecState(0, HourPlan::kRestore);
    EXPECT_EQ(plan.GetRecCount(0), 0);
    EXPECT_EQ(plan.GetRec(1, 0)->start, at(7));
}

}  // namespace
}  // namespace zn
