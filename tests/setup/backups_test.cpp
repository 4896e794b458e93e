// The page for scheduled backups. Here it gets no list of the recorder's drives, so each entry
// keeps the drive that it names.
#include "app/panels/backup/backup_choices.h"
#include "common/time/utime.h"
#include "config/records/schedules.h"
#include "config/records/system.h"
#include "programs/setup/backups/entries.h"
#include "tests/setup/page_aid.h"

namespace zn {
namespace {

constexpr char kList[] = "IDC_LISTCTRL_BAK_LIST";

utime clock(int hour, int minute = 0) {
    utime time = 0;
    localutime_to_utime(kDay + hour * kHour + minute * kMinute, time);
    return time;
}

cfgSET_BACKSCHD some_backups() {
    cfgSET_BACKSCHD_ITEM night;
    night.szBackListName = u"Night";
    night.utStartTime = clock(7);
    night.utRangeStart = clock(22), night.utRangeEnd = clock(6);
    night.uMediaType = DT_FIXED;
    night.szDeviceName = night.szMediaPath = u"E:\\Backups";
    night.uCtg = 0x205, night.cbCtgItem = 6;
    cfgSET_BACKSCHD_ITEM year = night;
    year.szBackListName = u"Stocktaking";
    year.uTimeType = 3;
    year.uStartMonth = 1, year.uStartDay = 7;
    year.uRangeStartMonth = 1, year.uRangeStartDay = 2;
    year.uRangeEndMonth = 1, year.uRangeEndDay = 6;
    return {.uVer = 0, .items = {night, year}};
}

void open(PageHost& host) {
    host.give(cfgSET_DTFORMAT{});
    host.give(some_backups());
}

TEST(BackupsPage, ALookChangesNothing) {
    PageHost host(u"IDP_BAK_SCHD");
    open(host);
    for (const int row : {0, 1, 0, 1}) {
        host.user.click(kList, platform::POINT{100, 24 + 12 + row * 24});
        EXPECT_EQ(host.user.text("IDC_EDIT_BAK_TITLE"), row ? "Stocktaking" : "Night");
        EXPECT_EQ(host.user.visible("IDC_COMBO_BAK_YEAR_START"), row);
    }
    if (const char* keep = getenv("ZN_PICTURES"))
        host.user.picture(keep + std::string("/backups.png"));
    EXPECT_EQ(host.leave(), 1);
}

TEST(BackupsPage, WhatWasTypedIsSavedAndWhatCannotRunIsRefused) {
    PageHost host(u"IDP_BAK_SCHD");
    open(host);
    host.user.click(kList, platform::POINT{100, 36});
    host.user.click("IDC_EDIT_BAK_TITLE");
    host.user.key("Ctrl+A");
    host.user.type("STOCKTAKING");
    EXPECT_EQ(host.leave(), 0);
    EXPECT_EQ(host.told(), "This name is taken.\n");
    host.user.click("IDC_EDIT_BAK_TITLE");
    host.user.key("Ctrl+A");
    host.user.type("Tills");
    host.user.click("IDC_BAK_EVT_ARM");
    EXPECT_EQ(host.leave(IDYES), 1);
    const cfgSET_BACKSCHD saved = host.saved<cfgSET_BACKSCHD>();
    ASSERT_EQ(saved.items.size(), 2);
    cfgSET_BACKSCHD_ITEM expected = some_backups().items[0];
    expected.szBackListName = u"Tills";
    expected.uCtg = 0x201;
    EXPECT_TRUE(saved.items[0] == expected);
    EXPECT_TRUE(saved.items[1] == some_backups().items[1]);
}

TEST(BackupsPage, AChosenDayComesBackWithAMonthThatHasIt) {
    PageHost host(u"IDP_BAK_SCHD");
    cfgSET_BACKSCHD backups = some_backups();
    backups.items[1].uStartDay = 31;
    host.give(cfgSET_DTFORMAT{});
    host.give(backups);
    host.user.click(kList, platform::POINT{100, 60});
    const struct {
        const char *box, *key, *day;
    } steps[] = {
        {"IDC_COMBO_BAK_YEAR_START", "Down", "29"},  // February
        {"IDC_COMBO_BAK_YEAR_START", "Down", "31"},  // March
        {"IDC_COMBO_BAK_MONTH_START", "Home", "1"},
        {"IDC_COMBO_BAK_YEAR_START", "Down", "1"},
    };
    for (const auto& [box, key, day] : steps) {
        choose_item(host, box, key);
        EXPECT_EQ(host.user.text("IDC_COMBO_BAK_MONTH_START"), day) << key;
    }
}

TEST(BackupsPage, ARangeIsOverAMinuteBeforeItIsCopied) {
    constexpr uint16_t kSunday = 0, kMonday = 1;
    const struct {
        uint8_t period;
        uint16_t start_day, from_day, to_day;
        utime start, from, to;
        bool runs;
    } cases[] = {
        {kBakWeekly, kMonday, kSunday, kMonday, clock(2), clock(23), clock(1), true},
        {kBakWeekly, kMonday, kSunday, kMonday, clock(1), clock(23), clock(1), false},
        {kBakDaily, 0, 0, 0, clock(7), clock(6), clock(6), false},
        {kBakDaily, 0, 0, 0, clock(6, 1), clock(22), clock(6), true},
        {kBakDaily, 0, 0, 0, clock(6) + 59 * kSecond, clock(22), clock(6), false},
        {kBakDaily, 0, 0, 0, clock(5), clock(22), clock(6), true},
    };
    for (const auto& each : cases) {
        BakEntry entry = some_backups().items[0];
        entry.uTimeType = each.period;
        entry.uStartTimeDOW = each.start_day;
        entry.uRangeStartDOW = each.from_day, entry.uRangeEndDOW = each.to_day;
        entry.utStartTime = each.start;
        entry.utRangeStart = each.from, entry.utRangeEnd = each.to;
        EXPECT_EQ(refusal(entry).empty(), each.runs) << &each - cases;
    }
    BakEntry nowhere = some_backups().items[0];
    nowhere.szMediaPath = u"";
    EXPECT_EQ(refusal(nowhere), u"IDS_SEL_TYPE");
    EXPECT_EQ(days_in_month(2), 29);
}

}  // namespace
}  // namespace zn
