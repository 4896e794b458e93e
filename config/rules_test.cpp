#include "config/rules.h"

#include <gmock/gmock.h>

#include "common/time/utime.h"

namespace zn {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

uint64_t local_time(int year, int month, int day, int hour) {
    const SYSTEMTIME local = {static_cast<uint16_t>(year),
                              static_cast<uint16_t>(month),
                              0,
                              static_cast<uint16_t>(day),
                              static_cast<uint16_t>(hour),
                              0,
                              0,
                              0};
    utime time = 0;
    localstm_to_utime(local, time, 1);
    return time;
}

std::vector<int> holidays_of(const cfgSET_HOLIDAY_ITEM& item, int year, int month) {
    std::vector<int> days;
    for (int day = 1; day <= GetDayCount(year, month); ++day) {
        if (is_holiday({.items = {{.utStart = 1}, item}}, year, month, day)) days.push_back(day);
    }
    return days;
}

TEST(SetupRules, Holidays) {
    const uint64_t start = local_time(2007, 3, 1, 9);
    EXPECT_THAT(holidays_of({.utStart = start}, 2007, 3), ElementsAre(1));

    cfgSET_HOLIDAY_ITEM series = {.utStart = start, .uRotateInterval = 2, .uRotateType = 1};
    EXPECT_THAT(holidays_of(series, 2007, 2), IsEmpty());
    series.uRangeType = 1;
    series.uCount = 2;  // repetitions after the first day
    EXPECT_THAT(holidays_of(series, 2007, 3), ElementsAre(1, 3, 5));
    series.uRangeType = 2;
    series.utEnd = local_time(2007, 3, 5, 9);
    EXPECT_THAT(holidays_of(series, 2007, 3), ElementsAre(1, 3, 5));
    --series.utEnd;  // the time of day counts
    EXPECT_THAT(holidays_of(series, 2007, 3), ElementsAre(1, 3));

    series = {.utStart = start, .uRotateInterval = 2, .uRotateType = 2};
    EXPECT_THAT(holidays_of(series, 2007, 3), ElementsAre(1, 15, 29));
    series.uRotateType = 3;
    EXPECT_THAT(holidays_of(series, 2007, 4), IsEmpty());
    EXPECT_THAT(holidays_of(series, 2008, 1), ElementsAre(1));
    series.uRotateInterval = 0;  // counts as 1
    EXPECT_THAT(holidays_of(series, 2007, 4), ElementsAre(1));
    series.uRotateType = 9;
    EXPECT_THAT(holidays_of(series, 2007, 3), IsEmpty());

    const cfgSET_HOLIDAY_ITEM leap_day = {
        .utStart = local_time(2004, 2, 29, 0), .uRotateInterval = 1, .uRotateType = 4};
    EXPECT_THAT(holidays_of(leap_day, 2008, 2), ElementsAre(29));
    EXPECT_THAT(holidays_of(leap_day, 2007, 2), IsEmpty());
    EXPECT_THAT(holidays_of(leap_day, 2007, 3), IsEmpty());
    EXPECT_FALSE(is_holiday({}, 2007, 3, 1));
}

TEST(SetupRules, Schedules) {
    EXPECT_EQ(schedule_cell({2007, 3, 1, 1, 23, 55, 0, 0}), 143);
    EXPECT_EQ(schedule_cell({2007, 3, 1, 1, 13, 25, 0, 0}), 80);
    EXPECT_EQ(schedule_day({2007, 3, 0, 4, 0, 0, 0, 0}, false), 2);
    EXPECT_EQ(schedule_day({2007, 3, 6, 3, 0, 0, 0, 0}, false), 1);
    EXPECT_EQ(schedule_day({2007, 3, 6, 3, 0, 0, 0, 0}, true), 2);
    EXPECT_EQ(schedule_day({2007, 3, 5, 2, 0, 0, 0, 0}, false), 0);
}

TEST(SetupRules, WhenTheClockIsSetNext) {
    const auto next = [](uint16_t days, utime last) {
        return next_time_sync({.uMode = 1, .uDay = days, .uHour = 6}, last);
    };
    const utime due = local_time(2007, 3, 1, 6);
    EXPECT_EQ(next(1, due - kHour), due);
    EXPECT_EQ(next(1, due), local_time(2007, 3, 2, 6));
    EXPECT_EQ(next(1, due + 2 * kHour), local_time(2007, 3, 2, 6)) << "it was made up for";
    EXPECT_EQ(next(2, due), local_time(2007, 3, 3, 6));
    EXPECT_LT(next(30, 0), due) << "it never was";
    EXPECT_EQ(next_time_sync({.uCycleHour = 12}, due), due + 12 * kHour);
}

TEST(SetupRules, MotionZones) {
    EXPECT_TRUE(holds_time(22 * kHour, 6 * kHour, 23 * kHour + 30 * kMinute));
    EXPECT_TRUE(holds_time(22 * kHour, 6 * kHour, 5 * kHour));
    EXPECT_FALSE(holds_time(22 * kHour, 6 * kHour, 12 * kHour));
    EXPECT_TRUE(holds_time(0, 0, 0) && holds_time(0, 0, kDay - 1));
    EXPECT_EQ(event_seconds(1), 2u);
    EXPECT_EQ(event_seconds(0), 0u);

    cfgSET_MD_ITEM camera;
    camera.zones.resize(10);
    camera.zones[5].nSchdType = -1;
    camera.zones[6].utStartTime = 8 * kHour;
    camera.zones[6].utEndTime = 9 * kHour;
    camera.zones[7].nSchdType = camera.zones[8].nSchdType = -1;
    EXPECT_EQ(scheduled_zone(camera, 1, 8 * kHour), &camera.zones[6]);
    EXPECT_EQ(scheduled_zone(camera, 1, 10 * kHour), &camera.zones[9]);
    EXPECT_EQ(scheduled_zone(camera, 2, 10 * kHour), nullptr);
}

TEST(SetupRules, MailReceivers) {
    const cfgSET_EMAIL_GROUPLIST groups = {
        .items = {{.szName = u"Staff", .members = {{u"Bo", u"bo@x"}, {u"Cy", u"cy@x"}}},
                  {.szName = u"Night", .members = {{u"Di", u"di@x; di@y"}, {u"Ed", u"ed@x"}}},
                  {.szName = u"Nobody"}}};
    const cfgSET_EMAIL_USERLIST users = {
        .items = {{u"Ann", u"ann@x"}, {u"Ann", u"other@x"}, {u"", u"none@x"}}};
    const auto receivers = [&](const char16_t* list) {
        return mail_receivers(list, groups, users);
    };
    EXPECT_THAT(receivers(u" [Staff], a@b, Ann "),
                ElementsAre(u"Bo<bo@x>;Cy<cy@x>", u"a@b", u"Ann<ann@x>"));
    std::vector<std::u16string> nobody;
    EXPECT_THAT(mail_receivers(u"[staff], ann,,Ann", groups, users, &nobody),
                ElementsAre(u"Ann<ann@x>"));
    EXPECT_THAT(nobody, ElementsAre(u"[staff]", u"ann"));
    nobody.clear();
    EXPECT_THAT(
        mail_receivers(u"a@x b@x, The Boss < c@x >, Di <d@x> Ed <e@x>", groups, users, &nobody),
        ElementsAre(u"The Boss < c@x >"));
    EXPECT_THAT(nobody, ElementsAre(u"a@x b@x", u"Di <d@x> Ed <e@x>"));
    EXPECT_THAT(receivers(u"Ann ; ben@x;c@x"), ElementsAre(u"Ann<ann@x>", u"ben@x", u"c@x"));
    EXPECT_THAT(receivers(u"[Night]"), ElementsAre(u"Di<di@x>;Di<di@y>;Ed<ed@x>"));
    EXPECT_THAT(receivers(u"[Nobody]"), IsEmpty());
    EXPECT_THAT(receivers(u"0"), IsEmpty());
    EXPECT_THAT(receivers(u"  "), IsEmpty());
    EXPECT_THAT(receivers(u"[Staff"), ElementsAre(u"Bo<bo@x>;Cy<cy@x>"));
}

TEST(SetupRules, TourSteps) {
    cfgSET_PRESET_TOUR_ITEM tour;
    EXPECT_THAT(tour_steps(tour), IsEmpty());
    tour.uTourSeq[0] = 0x01000005;
    tour.uTourSeq[1] = 0x020007D0;
    tour.uTourSeq[3] = 0x01000006;  // not reached: the 0 before it ends the tour
    EXPECT_THAT(tour_steps(tour),
                ElementsAre(TourStep{TourStep::kPreset, 5}, TourStep{TourStep::kWait, 2000}));
}

}  // namespace
}  // namespace zn
