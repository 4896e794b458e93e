#include "common/time/utime.h"
#include "gui/controls/calendar/clk_ctrl.h"
#include "gui/controls/fields/edit.h"
#include "gui/controls/masked/date_picker.h"
#include "gui/controls/masked/ip_addr_ctrl.h"
#include "gui/controls/masked/time_picker.h"
#include "platform/windows/clock.h"
#include "tests/controls/gallery_fixture.h"

namespace zn {
namespace {

using Dates = GalleryTest;

TEST_F(Dates, CalendarPicksDaysAndColumnsAndSteps) {
    user.click("IDC_CALENDAR", POINT{55, 125});
    EXPECT_EQ(heard(), "IDC_CALENDAR -98 2026");
    user.click("IDC_CALENDAR", POINT{60, 125});
    EXPECT_EQ(heard(), "") << "the day that is selected";
    user.wait_text("IDC_CALENDAR", "selected 2026/3/16\n");
    user.click("IDC_CALENDAR", POINT{55, 40});
    user.wait_text("IDC_CALENDAR", "selected 2026/3/2 2026/3/9 2026/3/16 2026/3/23 2026/3/30\n");
    heard();

    user.double_click("IDC_CALENDAR/#11");
    user.click("IDC_CALENDAR/#12");
    EXPECT_EQ(heard(), "IDC_CALENDAR -95 2026, IDC_CALENDAR -95 2026, IDC_CALENDAR -96 2025");
    user.wait_text("IDC_CALENDAR", "2025/5\n");
    user.click("IDC_CALENDAR/#14");
    EXPECT_EQ(the<CalnCtrl>(u"IDC_CALENDAR").GetSelDays().size(), 1u);
    EXPECT_NE(the<CalnCtrl>(u"IDC_CALENDAR").GetYear(), 2025);
}

TEST_F(Dates, PickerCorrectsWhatIsTypedAndConfirmsOnEnter) {
    user.click("IDC_WEEKDAY/#104");
    user.key("Up");
    EXPECT_EQ(user.describe("IDC_WEEKDAY"), "2026/03/14 (Sa)");

    the<DatePicker>(u"IDC_DATE").SetDateFormat(u"MM-YYYY");
    EXPECT_EQ(user.describe("IDC_DATE"), "2026/03/13");
    the<DatePicker>(u"IDC_DATE").SetDateFormat(u"MM-YYYY-DD");
    the<DatePicker>(u"IDC_DATE").SetFocus();
    for (const char* field : {"02", "2007"}) user.type(field), user.key("Tab");
    user.type("31");
    EXPECT_EQ(user.describe("IDC_DATE"), "02-2007-28");
    EXPECT_EQ(heard(), "");
    user.key("Enter");
    EXPECT_EQ(heard(), "IDC_DATE -98 2007");
    user.key("Shift+Tab");
    user.key("Backspace");
    user.key("Tab");
    EXPECT_EQ(user.describe("IDC_DATE"), "02-1900-28");
    for (const char* const date : {"01202705", "1-2027-5"}) {
        the<DatePicker>(u"IDC_DATE").SetFocus();
        user.type(date);
        user.key("Enter");
        EXPECT_EQ(user.describe("IDC_DATE"), "01-2027-05") << date;
    }
    the<DatePicker>(u"IDC_DATE").SetFocus();
    user.type("11");
    user.key("Backspace");
    user.type("2202806");
    user.key("Enter");
    EXPECT_EQ(user.describe("IDC_DATE"), "12-2028-06");
}

TEST_F(Dates, ADayMayBeTypedBeforeItsMonthAndItsYear) {
    DatePicker& picker = the<DatePicker>(u"IDC_DATE");
    picker.SetKillFocusUpdate(1);
    const struct {
        const char16_t* format;
        const char *typed, *date;
    } cases[] = {
        {u"DD/MM/YYYY", "31032027", "31/03/2027"}, {u"DD/MM/YYYY", "31/4/2027", "30/04/2027"},
        {u"MM/DD/YYYY", "02292028", "02/29/2028"}, {u"MM/DD/YYYY", "2/29/28", "02/29/2028"},
        {u"YYYY/MM/DD", "27/2/3", "2027/02/03"},   {u"YYYY/MM/DD", "20270231", "2027/02/28"}};
    for (const auto& [format, typed, date] : cases) {
        picker.SetDateFormat(format);
        picker.SetDate(2027, 2, 1);
        picker.SetFocus();
        user.type(typed);
        EXPECT_EQ(heard(), "") << typed;
        the<TimePicker>(u"IDC_TIME").SetFocus();
        EXPECT_EQ(user.describe("IDC_DATE"), date);
        EXPECT_NE(heard(), "") << typed;
    }
}

TEST_F(Dates, PickerDropsACalendarWithItsMarks) {
    DatePicker& picker = the<DatePicker>(u"IDC_DATE");
    const std::string calendar = "active";
    picker.SetHighlightDay(2026, 3, 5);
    user.click("IDC_DATE/#10");
    picker.SetHoliday(2026, 3, 6);
    EXPECT_EQ(user.describe(calendar), "2026/3\nselected 2026/3/13\nhighlighted 5\nholidays 6");
    user.click(calendar + "/#11");
    user.click(calendar, POINT{100, 57});
    EXPECT_EQ(heard(), "IDC_DATE -97 2026, IDC_DATE -95 2026, IDC_DATE -98 2026");
    EXPECT_EQ(user.describe("IDC_DATE"), "2026/04/01");
    EXPECT_FALSE(picker.GetCalnCtrl());

    user.click("IDC_DATE/#10");
    user.key("Escape");
    EXPECT_FALSE(picker.GetCalnCtrl());
    user.click("IDC_DATE/#10");
    user.click("IDC_PIE");
    EXPECT_FALSE(picker.GetCalnCtrl());
    user.click("IDC_DATE/#10");  // the calendar is still open when the frame ends
}

TEST_F(Dates, TimeIsToldAfterTypingNotForEachDigit) {
    TimePicker& picker = the<TimePicker>(u"IDC_TIME");
    {
        const platform::TestClock still;  // an arrow that is held down goes on counting
        user.click("IDC_TIME/#10", POINT{8, 4});
    }
    EXPECT_EQ(heard(), "IDC_TIME -98 15");
    picker.SetFocus();
    user.type("9");
    EXPECT_EQ(heard(), "");
    user.key("Right");
    EXPECT_EQ(heard(), "IDC_TIME -98 9");
    user.key("Down");
    user.key("Tab");
    user.type("77");
    user.key("Enter");
    EXPECT_EQ(user.describe("IDC_TIME"), "09:31:59");
    EXPECT_EQ(heard(), "IDC_TIME -98 9, IDC_TIME -98 9");

    picker.SetFocus();
    user.type("20:40:30");
    user.key("Enter");
    EXPECT_EQ(user.describe("IDC_TIME"), "20:40:30");

    utime time = gallery_time(20) + 123;
    the<TimePicker>(u"IDC_MINUTE").GetTime(time);
    EXPECT_EQ(time, gallery_time(14) + 32 * kMinute);
}

// Schedules store times of day without a date.
TEST_F(Dates, TimeWithoutADateComesBackInEveryZone) {
    TimePicker& picker = the<TimePicker>(u"IDC_TIME");
    for (const char* zone :
         {"CET-1CEST,M3.5.0,M10.5.0/3", "EST5EDT,M3.2.0,M11.1.0", "AEST-10AEDT,M10.1.0,M4.1.0/3"}) {
        setenv("TZ", zone, 1);
        for (const int minute : {0, 30, 60, 150, 1439}) {
            picker.SetTime(minute / 60, minute % 60, 0);
            const std::u16string shown = picker.GetText();
            utime time = 0;
            picker.GetTime(time);
            EXPECT_LT(time, 2 * kDay);
            picker.SetTime(time);
            EXPECT_EQ(picker.GetText(), shown) << zone;
        }
    }
    unsetenv("TZ");
}

TEST_F(Dates, TimeThatTheClockPassesOverStandsForTheChange) {
    TimePicker& picker = the<TimePicker>(u"IDC_TIME");
    const struct {
        const char* zone;
        SYSTEMTIME change;  // in UTC
        int hour, minute;
    } cases[] = {{"Europe/Berlin", {2026, 3, 0, 29, 1, 0, 0, 0}, 2, 0},
                 {"Europe/Berlin", {2026, 3, 0, 29, 1, 0, 0, 0}, 2, 59},
                 {"Europe/Berlin", {2026, 3, 0, 29, 1, 0, 0, 0}, 3, 0},
                 {"America/Havana", {2026, 3, 0, 8, 5, 0, 0, 0}, 0, 30},
                 {"America/Nuuk", {2026, 3, 0, 29, 1, 0, 0, 0}, 23, 59}};
    for (const auto& [zone, change_in_utc, hour, minute] : cases) {
        setenv("TZ", zone, 1);
        utime change = 0;
        stmtoutime(&change_in_utc, nullptr, &change, 0);
        // GetTime takes the date from `time`. When 23:59 is passed over, the change itself already
        // belongs to the next day.
        utime time = hour == 23 ? change - 1 : change;
        picker.SetTime(hour, minute, 0);
        picker.GetTime(time);
        EXPECT_EQ(time, change) << zone << " " << hour << ":" << minute;
    }
    unsetenv("TZ");
}

// A clock that is put back shows an hour twice.
TEST_F(Dates, TimeStaysInTheSecondOfTwoEqualHours) {
    setenv("TZ", "Europe/Berlin", 1);
    TimePicker& picker = the<TimePicker>(u"IDC_TIME");
    const SYSTEMTIME change{2026, 10, 0, 25, 1, 0, 0, 0};  // in UTC
    utime second_two = 0, time = 0;
    stmtoutime(&change, nullptr, &second_two, 0);
    const struct {
        int given, typed, read;  // minutes after the change
    } cases[] = {{30, 30, 30}, {30, 45, 45}, {-30, -30, -30}, {-30, -15, -15}, {90, 30, -30}};
    for (const auto& [given, typed, read] : cases) {
        picker.SetTime(second_two + given * kMinute);
        if (typed != given) picker.SetTime(2, (typed + 60) % 60, 0);
        time = second_two + given * kMinute;
        picker.GetTime(time);
        EXPECT_EQ((time - second_two) / kMinute, read) << given << " " << typed;
    }
    unsetenv("TZ");
}

TEST_F(Dates, AddressIsTypedAsWrittenAndClamped) {
    IpAddrCtrl& field = the<IpAddrCtrl>(u"IDC_ADDRESS");
    field.SetFocus();
    user.type("10.3x00.0.7");
    EXPECT_EQ(field.GetIpText(), u"10.255.0.7");
    uint32_t address = 0;
    field.GetIpv4(address);
    EXPECT_EQ(address, 0x0AFF0007u);
    field.SetIpv4(0xC0A80001);
    field.SetIpText(u"1.2");
    EXPECT_EQ(field.GetIpText(), u"1.168.0.1");
    // A full field takes no digit at its caret, and no other field gets it.
    field.SetIpText(u"192.168.0.1");
    user.click("IDC_ADDRESS/#100");
    user.key("Left");
    user.type("55");
    EXPECT_EQ(field.GetIpText(), u"192.168.0.1");
    field.EnableWindow(false);
    EXPECT_FALSE(user.enabled("IDC_ADDRESS/#106"));
}

TEST_F(Dates, OnlyTheClockOfTwoLinesTakesTheTimeFormat) {
    ClkCtrl::SetDateFormat(u"on DD");
    ClkCtrl::SetTimeFormat(u"hh tt");
    EXPECT_TRUE(user.describe("IDC_CLOCK").ends_with("M"));
    EXPECT_EQ(user.describe("IDC_LINE_CLOCK").size(), std::string("on 13 19:08:09").size());
    const std::string before = user.describe("IDC_LINE_CLOCK");
    user.wait_until("it ticks", [&] { return user.describe("IDC_LINE_CLOCK") != before; });
    ClkCtrl::SetDateFormat(nullptr);
    ClkCtrl::SetTimeFormat(nullptr);
}

}  // namespace
}  // namespace zn
