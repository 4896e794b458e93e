// The pages for camera recording, the recording schedule with its holidays, the storage calculator
// and streams.
#include <gmock/gmock.h>

#include "config/records/cameras.h"
#include "config/records/network.h"
#include "config/records/schedules.h"
#include "programs/setup/recording/holiday_set_panel.h"
#include "tests/setup/page_aid.h"

namespace zn {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

using testing::Each;
using testing::Not;

constexpr char kTable[] = "IDC_GRID_CAMFRAME";

// The table's cells are drawn in rows of 25 under its titles.
platform::POINT cell(int x, int row) { return {x, 25 + 11 + row * 25}; }

TEST(CameraRecordingPage, SavesWhatTheBoardCanDeliver) {
    PageHost host(u"IDP_CRS");
    host.give_the_rest();
    keep_picture(host, "camera-recording.png");
    EXPECT_EQ(host.leave(), 1);
    // A larger picture takes frames from other cameras. When the smallest one is chosen again, they
    // get them back, and there is nothing to save.
    for (const char* const size : {"End", "Home"}) {
        host.user.click(kTable, cell(400, 1));
        host.user.key(size);
        host.user.key("Enter");
    }
    EXPECT_EQ(host.leave(), 1);
    // All cameras in the largest size, and camera 2 with more frames than are left.
    host.user.click(kTable, cell(400, 0));
    host.user.key("End");
    host.user.key("Enter");
    host.user.click(kTable, cell(240, 2));
    host.user.key("Ctrl+A");
    host.user.type("40");
    host.user.click(kTable, cell(205, 3));  // the right end of a slider
    EXPECT_THAT(host.user.describe(kTable), HasSubstr("Camera 3\t6\t7\t"));
    EXPECT_EQ(host.leave(IDYES), 1);
    const cfgSET_CAMABILITY saved = host.saved<cfgSET_CAMABILITY>();
    std::vector<int> rates;
    for (int i = 0; i < 4; ++i) rates.push_back(saved.items[0].frames[i].uFrameRate);
    EXPECT_THAT(rates, ElementsAre(7, 7, 7, 7));
    EXPECT_EQ(saved.items[0].frames[1].uHeight, 480);
    EXPECT_EQ(saved.items[1].frames[1].uHeight, 240);
    EXPECT_THAT(host.saves, ElementsAre(-kSetupCameraAbility));
}

TEST(CameraRecordingPage, SavesOnlyThePlanWhenOnlyThatWasPainted) {
    PageHost host(u"IDP_CRS");
    cfgSET_CAMSCHD plan;
    plan.items.resize(3);
    plan.items[0].uIdx[7] = 3;  // from 01:10 to 01:20; painting other hours must not change it
    host.give(plan);
    host.give_the_rest();
    host.user.click("IDC_SET_CAMSCHD_TYPE");
    host.user.key("Down");
    const platform::RECT area = host.user.rect("IDC_SET_CAMSCHD");
    const int last = area.right - area.left - 2;
    host.user.drag("IDC_SET_CAMSCHD", platform::POINT{last - 10, 60}, "IDC_SET_CAMSCHD",
                   platform::POINT{last, 60});
    choose_item(host, "IDC_SET_CAMSCHD_TYPE", "Down");  // what was painted stays
    EXPECT_EQ(host.leave(IDYES), 1);
    EXPECT_THAT(host.saves, ElementsAre(-kSetupCameraSchedule));
    plan.items[1].uIdx[0] = 0;
    std::fill_n(plan.items[1].uIdx + 23 * 6, 6, 1);
    EXPECT_TRUE(host.saved<cfgSET_CAMSCHD>() == plan);
}

TEST(RecordingSchedulePage, PaintsTheSelectedHoursAndShowsOnlyCamerasOfTheUser) {
    HostedRecorder recorder{.cameras = 3, .denied = {PMS_CAM1 + 1}};
    PageHost host(u"IDP_REC", recorder);
    host.give_the_rest();
    keep_picture(host, "recording-schedule.png");
    EXPECT_EQ(host.leave(), 1);
    choose_item(host, "IDC_SET_RECSCH_MODE", "Home");
    EXPECT_FALSE(host.user.enabled("IDC_REC_TYPE_3"));
    // The table leaves out camera 2, which this user may not see.
    const std::string rows = host.user.describe("IDC_SET_RECYEARSCHD");
    EXPECT_THAT(rows, HasSubstr("Camera 3"));
    EXPECT_THAT(rows, Not(HasSubstr("Camera 2")));
    host.user.click("IDC_SET_RECYEARSCHD", platform::POINT{40, 100});
    host.user.click("IDC_REC_TYPE_3");
    host.user.click("IDC_MOT_SCHD_BTN");
    EXPECT_THAT(host.user.describe("IDC_MOTSCHD_PLAN"), HasSubstr("Camera 3"));
    keep_picture(host, "motion-hours.png");
    EXPECT_EQ(host.user.describe("IDC_REC_TYPE_0"), "checked");
    choose_item(host, "IDC_SET_RECSCH_MODE", "Down");
    host.user.click("IDC_SET_RECYEARSCHD", platform::POINT{40, 100});
    host.user.click("IDC_REC_TYPE_0");
    EXPECT_EQ(host.leave(IDYES), 1);
    const cfgSET_RECSCHD saved = host.saved<cfgSET_RECSCHD>();
    EXPECT_THAT(saved.items[0].tables[2].uIdx, Each(kRecordAlways | kRecordAlarm));
    EXPECT_THAT(saved.items[0].tables[1].uIdx, Each(kRecordAlways));
    EXPECT_THAT(saved.items[1].tables[2].uIdx, Each(0));
    EXPECT_THAT(host.saves, ElementsAre(-kSetupRecordSchedule));
}

TEST(HolidaysPopup, StoresTheNumberOfRepetitions) {
    PageHost host(u"IDP_REC");
    HolidaySetPanel panel({}, u"YYYY/MM/DD");
    const zntest::Meanwhile meanwhile([&] {
        choose_item(host, "IDC_HOLIDAY_REPEATS", "Down", 2);
        choose_item(host, "IDC_HOLIDAY_ENDS", "Down");
        for (const auto& [edit, text] :
             {std::pair("IDC_HOLIDAY_EVERY", "2"), {"IDC_HOLIDAY_TIMES", "3"}}) {
            host.user.click(edit);
            host.user.key("Ctrl+A");
            host.user.type(text);
        }
        host.user.click("IDC_HOLIDAY_ADD");
        EXPECT_THAT(host.user.describe("IDC_HOLIDAY_LIST"), HasSubstr("Every 2 weeks"));
        keep_picture(host, "holidays.png");
        host.user.click("IDC_OK");
    });
    EXPECT_EQ(panel.DoModal(), IDOK);
    ASSERT_EQ(panel.holidays().items.size(), 1);

    HolidaySetPanel hasty({}, u"YYYY/MM/DD");  // whose user presses OK without "Add"
    const zntest::Meanwhile typing([&] {
        choose_item(host, "IDC_HOLIDAY_REPEATS", "Down", 4);
        host.user.click("IDC_OK");
    });
    EXPECT_EQ(hasty.DoModal(), IDOK);
    ASSERT_EQ(hasty.holidays().items.size(), 1);
    EXPECT_EQ(hasty.holidays().items[0].uRotateType, 4);

    const cfgSET_HOLIDAY_ITEM& item = panel.holidays().items[0];
    EXPECT_EQ(std::tuple(item.uRotateType, item.uRotateInterval, item.uRangeType, item.uCount),
              std::tuple(2, 2, 1, 2));
}

TEST(StorageCalculator, TellsHowLongADiskLasts) {
    PageHost host(u"IDP_STG_CALC");
    host.give_the_rest();
    host.user.click("IDC_CALC_HDDSIZE_EDIT");
    host.user.type("1000");
    host.user.click("IDC_CALCULATION");
    EXPECT_EQ(host.user.text("IDC_DAY_LABEL"), "96.77 GB");
    EXPECT_THAT(host.user.text("IDC_TIME_LABEL2"), HasSubstr("248.0"));
    EXPECT_THAT(host.user.text("IDC_CALC_NOTE"),
                HasSubstr("20.4 GB a day: the disk lasts 49 days"));
    keep_picture(host, "storage-calculator.png");
    host.user.click("IDC_CALC_HDDSIZE_EDIT");
    host.user.key("Ctrl+A");
    host.user.type("10.2");
    host.user.click("IDC_CALCULATION");
    EXPECT_THAT(host.user.text("IDC_CALC_NOTE"), HasSubstr("the disk lasts 12.0 hours."));
    host.user.click("IDC_CALC_HDDSIZE_EDIT");
    host.user.type(" TB");
    host.press("IDC_CALCULATION");
    EXPECT_THAT(host.told(), HasSubstr("in GB"));
    host.user.click("IDC_CALC_OPT_SIZE");
    host.user.click("IDC_CALC_MONTH_EDIT");
    host.user.type("1");
    host.user.click("IDC_CALCULATION");
    EXPECT_EQ(host.user.text("IDC_HDDSIZE_LABEL"), "2903.04 GB");
    EXPECT_FALSE(host.user.visible("IDC_TIME_LABEL1"));  // it would cover the size
    EXPECT_EQ(host.leave(), 1);
}

TEST(StreamsPage, ChangesOnlyWhatTheUserHasChanged) {
    PageHost host(u"IDP_NET_STREAM");
    cfgSET_NETSTREAM streams;
    streams.items.resize(3);
    for (auto& stream : streams.items)
        stream = {.bUse = 1, .uFrameRate = 30, .vrfResolution = 0x1212, .vqtQuality = 0x2103};
    host.give(streams);
    keep_picture(host, "streams.png");
    EXPECT_THAT(host.user.describe("IDC_GRIDCHILD"), HasSubstr("25"));
    EXPECT_EQ(host.leave(), 1);
    host.user.click("IDC_GRIDCHILD", cell(10, 2));
    EXPECT_EQ(host.leave(IDYES), 1);
    streams.items[1].bUse = 0;
    streams.items[1].uFrameRate = 25;
    EXPECT_TRUE(host.saved<cfgSET_NETSTREAM>() == streams);
    // The first row changes only ticked cameras. After these clicks none is ticked, so it does
    // nothing.
    for (const int camera : {1, 3}) host.user.click("IDC_GRIDCHILD", cell(10, camera));
    const std::string rows = host.user.describe("IDC_GRIDCHILD");
    host.user.click("IDC_GRIDCHILD", cell(300, 0));
    EXPECT_EQ(host.user.describe("IDC_GRIDCHILD"), rows);
    host.user.click("IDC_GRIDCHILD", cell(10, 2));
    host.user.click("IDC_GRIDCHILD", cell(300, 0));
    EXPECT_NE(host.user.describe("IDC_GRIDCHILD"), rows);
}

TEST(StreamsPage, TheFirstRowTakesATypedRateWhileOtherCamerasHaveMore) {
    PageHost host(u"IDP_NET_STREAM");
    host.give_the_rest();
    host.user.click("IDC_GRIDCHILD", cell(10, 1));
    host.user.click("IDC_GRIDCHILD", cell(690, 0));
    host.user.key("Ctrl+A");
    host.user.type("15");
    EXPECT_EQ(host.user.text("focus"), "15");
    EXPECT_EQ(host.leave(IDYES), 1);
    EXPECT_EQ(host.saved<cfgSET_NETSTREAM>().items[0].uFrameRate, 15);
    EXPECT_EQ(host.saved<cfgSET_NETSTREAM>().items[1].uFrameRate, 10);
}

}  // namespace
}  // namespace zn
