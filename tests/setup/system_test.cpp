// The pages "General" and "Date and time".
#include "config/types/defaults.h"
#include "programs/setup/system/retention.h"
#include "tests/setup/page_aid.h"

namespace zn {
namespace {

void give_all(PageHost& host, const cfgSET_SYSTEM& system) {
    host.give(cfgSET_LANGUAGE{});
    host.give(cfgSET_ARMOUT{});
    host.give(cfgSET_DTFORMAT{});
    host.give(system);
}

TEST(GeneralPage, ALookChangesNothingAndSwitchingOffSaysSo) {
    PageHost host(u"IDP_SYS_SET");
    cfgSET_SYSTEM system = default_system();
    system.bUseDBAutoDel = 1, system.uRetentionType = 2, system.uRetentionTime = 30;
    system.uIplbTime = 30, system.uIbakTime = 61;
    give_all(host, system);
    if (const char* keep = getenv("ZN_PICTURES"))
        host.user.picture(keep + std::string("/general.png"));
    EXPECT_EQ(host.leave(), 1);
    host.user.click("IDC_AUTO_DEL_USE");
    EXPECT_EQ(host.leave(IDYES), 1);
    const cfgSET_SYSTEM saved = host.saved<cfgSET_SYSTEM>();
    EXPECT_EQ(std::tuple(saved.bUseDBAutoDel, saved.uRetentionType, saved.uRetentionTime),
              std::tuple(0, 1, 6));
    EXPECT_EQ(std::tuple(saved.uIplbTime, saved.uIbakTime), std::tuple(30u, 61u));
    EXPECT_EQ(host.restarts, 0);
}

TEST(GeneralPage, AnotherVideoStandardRestartsTheRecorder) {
    PageHost host(u"IDP_SYS_SET");
    cfgSET_SYSTEM system = default_system();
    system.uVideFormat = 0x200;
    give_all(host, system);
    host.user.click("IDC_NTSC_RADIO");
    EXPECT_EQ(host.leave(IDYES), 1);
    EXPECT_EQ(host.saved<cfgSET_SYSTEM>().uVideFormat, 0x100);
    EXPECT_EQ(host.restarts, 1);
}

TEST(GeneralPage, TakesTheDaysOfTheRestartAsTheyAreTyped) {
    PageHost host(u"IDP_SYS_SET");
    cfgSET_SYSTEM system = default_system();
    system.bUseRestart = 1, system.uRestartCycle = 7;
    give_all(host, system);
    host.user.click("IDC_CYCLE_SET_EDIT");
    host.user.key("Ctrl+A");
    host.user.key("Delete");
    host.user.key("Tab");
    EXPECT_EQ(host.user.text("IDC_CYCLE_SET_EDIT"), "7") << "nothing was typed";
    host.user.click("IDC_CYCLE_SET_EDIT");
    host.user.key("Ctrl+A");
    host.user.key("Delete");
    host.user.type("05");
    EXPECT_EQ(host.leave(IDYES), 1);
    EXPECT_EQ(host.saved<cfgSET_SYSTEM>().uRestartCycle, 5);
}

TEST(GeneralPage, KeepsRecordingsWithinLimits) {
    EXPECT_EQ(retention_limits(1), std::pair(6, 25));
    PageHost host(u"IDP_SYS_SET");
    cfgSET_SYSTEM system = default_system();
    system.bUseDBAutoDel = 1, system.uRetentionType = 4, system.uRetentionTime = 3;
    give_all(host, system);
    host.user.click("IDC_RETENION_TIME_EDIT");
    host.user.key("Ctrl+A");
    host.user.type("90");
    host.user.key("Tab");
    // The unit is chosen after 90 was typed: that gives 25 hours, 90 days or 6 months.
    for (const auto& [key, kept] : {std::pair("Home", "25"), {"Down", "90"}, {"End", "6"}}) {
        choose_item(host, "IDC_RETENION_TYPE_COMBO", key);
        EXPECT_EQ(host.user.text("IDC_RETENION_TIME_EDIT"), kept) << key;
    }
    host.user.click("IDC_RETENION_TIME_EDIT");
    host.user.key("Ctrl+A");
    host.user.type("7");
    EXPECT_EQ(host.leave(IDYES), 1);
    EXPECT_EQ(host.saved<cfgSET_SYSTEM>().uRetentionTime, 6);
}

// Recordings that are older than the new period are deleted at once.
TEST(GeneralPage, AsksBeforeItKeepsLess) {
    PageHost host(u"IDP_SYS_SET");
    cfgSET_SYSTEM system = default_system();
    system.bUseDBAutoDel = 1, system.uRetentionType = 2, system.uRetentionTime = 30;
    give_all(host, system);
    host.user.click("IDC_RETENION_TIME_EDIT");
    host.user.key("Ctrl+A");
    host.user.type("3");
    EXPECT_EQ(host.leave(IDYES), 1);
    EXPECT_NE(host.told().find("older than 3 days"), std::string::npos);

    const auto keeps_less_than_30_days = [&](bool on, int type, int count) {
        cfgSET_SYSTEM then = system;
        then.bUseDBAutoDel = on, then.uRetentionType = type, then.uRetentionTime = count;
        return keeps_less(then, system);
    };
    EXPECT_TRUE(keeps_less_than_30_days(true, 3, 4));
    EXPECT_TRUE(keeps_less_than_30_days(true, 4, 1)) << "February";
    EXPECT_FALSE(keeps_less_than_30_days(true, 3, 5));
    EXPECT_FALSE(keeps_less_than_30_days(true, 2, 30));
    EXPECT_FALSE(keeps_less_than_30_days(false, 1, 6));
    cfgSET_SYSTEM off = system;
    off.bUseDBAutoDel = 0;
    EXPECT_TRUE(keeps_less(system, off));
}

TEST(DateAndTimePage, ALookChangesNothingAndTheOwnerDecidesAboutTheClock) {
    PageHost host(u"IDP_SYS_DTM");
    host.give_the_rest();
    if (const char* keep = getenv("ZN_PICTURES"))
        host.user.picture(keep + std::string("/date-and-time.png"));
    EXPECT_FALSE(host.user.enabled("IDC_DT_UPDATE_BTN"));
    EXPECT_NE(host.user.text("IDC_DT_NOTE").find("“clock on” into the file /"), std::string::npos);
    EXPECT_EQ(host.leave(), 1);
    host.page().SetChildWndText(u"IDC_TMSVR_COMBO", u"");
    EXPECT_EQ(host.leave(IDYES), 1);
    EXPECT_EQ(host.saved<cfgSET_TIMESVR>().szSelSvrName, u"");
}

// Older versions (uVer 2) have stored kClockOverwrite (0) at their first start, without anybody's
// choice.
TEST(DateAndTimePage, OnlySomebodysChoiceSuggestsDeletingRecordings) {
    for (const uint64_t version : {2, 3}) {
        PageHost host(u"IDP_SYS_DTM");
        host.give(cfgSET_TIMESYNCSCHD{.uVer = version, .uOverwriteMode = 0});
        host.give_the_rest();
        EXPECT_EQ(host.user.describe("IDC_OWOPT_SKIP_RADIO"), version == 2 ? "checked" : "");
        EXPECT_EQ(host.leave(), 1);
    }
}

}  // namespace
}  // namespace zn
