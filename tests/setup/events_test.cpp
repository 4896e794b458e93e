// The pages for what happens at the cameras: motion, emergencies, video loss.
#include "common/time/utime.h"
#include "config/records/cameras.h"
#include "config/rules.h"
#include "media/image/testing/scene.h"
#include "programs/setup/events/motion_rules.h"
#include "tests/setup/page_aid.h"

namespace zn {
namespace {

utime local(int year, int month, int day, int hour) {
    SYSTEMTIME date{};
    date.wYear = static_cast<uint16_t>(year), date.wMonth = static_cast<uint16_t>(month);
    date.wDay = static_cast<uint16_t>(day), date.wHour = static_cast<uint16_t>(hour);
    utime time = 0;
    localstm_to_utime(date, time, 1);
    return time;
}

cfgSET_MD_ITEM camera_with_areas() {
    cfgSET_MD_ITEM camera;
    camera.zones.resize(15);
    for (int i = 0; i < 15; ++i) camera.zones[i].nSchdType = i % 5 == 4 ? 0 : -1;
    return camera;
}

TEST(MotionRules, OpensOnTheAreaByWhichTheRecorderLooksNow) {
    cfgSET_MD_ITEM camera = camera_with_areas();
    const cfgSET_HOLIDAY no_holidays;
    const auto zone_at = [&](utime time) {
        return area_in_force(camera, no_holidays, time).zone();
    };
    EXPECT_EQ(zone_at(local(2026, 12, 23, 12)), 4);  // a Wednesday
    EXPECT_EQ(zone_at(local(2026, 12, 26, 12)), 9);
    EXPECT_EQ(zone_at(local(2026, 12, 27, 12)), 14);
    camera.zones[7].nSchdType = 1;
    camera.zones[7].utStartTime = 22 * kHour, camera.zones[7].utEndTime = 6 * kHour;
    EXPECT_EQ(zone_at(local(2026, 12, 26, 5)), 7);
    EXPECT_EQ(zone_at(local(2026, 12, 26, 12)), 9);
}

TEST(MotionRules, CopyingHoursLeavesNoAreaInForceThatTheSourceDoesNotUse) {
    const cfgSET_MD_ITEM from = camera_with_areas();
    cfgSET_MD_ITEM to = camera_with_areas();
    to.zones[0].nSchdType = 0;
    to.zones[0].uBlockCnt = 2, to.zones[0].uMdSet[0] = 0b01;
    copy_settings(from, to, {.hours = true});
    EXPECT_EQ(to.zones[0].nSchdType, -1);
    EXPECT_EQ(to.zones[0].uMdSet[0], 0b01u);
}

TEST(MotionRules, CopyingAGridLosesNoMarks) {
    const auto copied_to = [](uint64_t marks_of_two_rows) -> std::pair<int, int> {
        cfgSET_MD_ITEM from = camera_with_areas(), to = camera_with_areas();
        from.zones[4].uBlockCnt = 8, to.zones[4].uBlockCnt = 16;
        std::fill_n(to.zones[4].uMdSet, 2, marks_of_two_rows);
        copy_settings(from, to, {.grid = true});
        return {to.zones[4].uBlockCnt, to.zones[4].uMdSet[0]};
    };
    EXPECT_EQ(copied_to(0b1100), std::pair(8, 0b10));
    EXPECT_EQ(copied_to(0b1110), std::pair(16, 0b1110)) << "no such block is as small";
}

TEST(MotionPage, ChangesTheGridWithoutLosingWhatWasPainted) {
    PageHost host(u"IDP_MOT");
    host.give_the_rest();
    EXPECT_EQ(host.leave(), 1);
    host.user.click("IDC_MOTION_ALLAREA_CLR_BTN");
    host.user.drag("IDC_MOTION_AREA", platform::POINT{5, 5}, "IDC_MOTION_AREA",
                   platform::POINT{20, 5});
    const std::string painted = host.user.describe("IDC_MOTION_AREA");
    EXPECT_TRUE(painted.starts_with("#"));
    host.user.click("IDC_MOTION_BLOCKS_SLIDER");
    host.user.key("Home");
    EXPECT_EQ(host.user.text("IDC_MOTION_BLOCKS_EDIT"), "2×2");
    EXPECT_EQ(host.user.describe("IDC_MOTION_AREA"), "..\n..");
    for (int i = 0; i < 3; ++i) host.user.key("Right");
    EXPECT_EQ(host.user.text("IDC_MOTION_BLOCKS_EDIT"), "16×16");
    EXPECT_EQ(host.user.describe("IDC_MOTION_AREA"), painted);
    host.user.click("IDC_MOTION_RESPONSE_EDIT");
    host.user.key("Ctrl+A");
    host.user.type("150");
    EXPECT_EQ(host.user.text("IDC_MOTION_RESPONSE_EDIT"), "100");
    keep_picture(host, "motion.png");
    EXPECT_EQ(host.leave(IDYES), 1);
    const auto saved = host.saved<cfgSET_MOTION>();
    EXPECT_EQ(host.saves, std::vector{-kSetupTypeOf<cfgSET_MOTION>});
    int changed = 0;
    for (const auto& zone : saved.items[0].zones) changed += zone.uLevel == 100;
    EXPECT_EQ(changed, 1);
}

TEST(MotionPage, MarksWhatTheRecorderWouldNotice) {
    PageHost host(u"IDP_MOT");
    host.give_the_rest();
    zntest::Scene scene(0x1004);
    ASSERT_EQ(scene.size, (SIZE{704, 480}));
    const auto marks_after = [&](utime time, const std::vector<zntest::Car>& cars) {
        const std::vector<uint8_t> frame = scene.frame(cars);
        host.page().OnPicture({frame.data(), scene.format, {0, 0}, time});
        return std::ranges::count(host.user.describe("IDC_MOTION_AREA"), '!');
    };
    EXPECT_EQ(marks_after(1000, {}), 0);
    EXPECT_EQ(marks_after(1100, {{92, 92, 40, 24}}), 1);
    keep_picture(host, "motion-live.png");
    EXPECT_EQ(marks_after(1150, {}), 1) << "too soon to be looked at";
    EXPECT_EQ(marks_after(1200, {{92, 92, 40, 24}}), 0);
    zntest::Scene smaller(0x1002);
    const std::vector<uint8_t> frame = smaller.frame();
    host.page().OnPicture({frame.data(), smaller.format, {0, 0}, 1300});
    EXPECT_EQ(std::ranges::count(host.user.describe("IDC_MOTION_AREA"), '!'), 0);
    host.user.click("IDC_MOTION_ALLAREA_CLR_BTN");
    EXPECT_EQ(marks_after(1400, {}), 0);
}

TEST(MotionPage, GivesAnAreaItsHours) {
    PageHost host(u"IDP_MOT");  // lends its frame to the popup
    cfgSET_MD_ITEM camera = camera_with_areas();
    camera.zones[0].nSchdType = 0;
    camera.zones[0].utStartTime = 22 * kHour, camera.zones[0].utEndTime = 6 * kHour;
    camera.zones[1].nSchdType = 0;
    camera.zones[1].utStartTime = 5 * kHour, camera.zones[1].utEndTime = 9 * kHour;
    MotSchdSetPanel panel;
    panel.AddZoneItem(2, camera.zones);
    const zntest::Meanwhile meanwhile([&] {
        EXPECT_EQ(host.user.describe("IDC_MOTSCHD_PLAN"), "Camera 3 000000111444444444444400\n");
        keep_picture(host, "motion-hours.png");
        host.user.click("IDC_MOTSCHD_USE1");
        EXPECT_FALSE(host.user.enabled("IDC_MOTSCHD_START1"));
        host.user.click("IDC_MOTSCHD_USE3");
        host.user.click("IDC_OK");
    });
    EXPECT_EQ(panel.DoModal(), IDOK);
    EXPECT_EQ(panel.zones()[0].nSchdType, -1);
    EXPECT_EQ(panel.zones()[0].utStartTime, 22 * kHour);
    EXPECT_EQ(panel.zones()[2].nSchdType, 0);
}

TEST(EmergenciesPage, KeepsWhatItsUserMayNotSee) {
    PageHost host(u"IDP_EVT_EMGC", {.denied = {PMS_CAM1 + 1}});
    host.give(cfgSET_EMGC{.bMotion = 0b10, .bVLoss = 0b1, .bAlmIn = 0b10});
    host.user.click("IDC_SET_EVTEMGC_MOTION_CAMSEL", platform::POINT{10, 18});
    keep_picture(host, "emergencies.png");
    EXPECT_EQ(host.leave(IDYES), 1);
    const auto saved = host.saved<cfgSET_EMGC>();
    EXPECT_EQ(std::tuple(saved.bMotion, saved.bVLoss, saved.bAlmIn, saved.bObjWch),
              std::tuple(0b11u, 0b1u, 0b10u, 0u));
}

TEST(VideoLossPage, KeepsEachCamerasSettingsApart) {
    PageHost host(u"IDP_HWR_VLS");
    cfgSET_VLOSS losses;
    losses.items.resize(16);
    losses.items[2] = {.bLinkRec = 0b1010, .uPresetCam = 40, .uPresetNum = 3};
    host.give_the_rest();
    EXPECT_EQ(host.leave(), 1);
    host.page().SelCam(2);
    host.user.click("IDC_SET_VLOSS_BEEP");
    host.page().SelCam(0);
    keep_picture(host, "video-loss.png");
    EXPECT_EQ(host.leave(IDYES), 1);
    const auto saved = host.saved<cfgSET_VLOSS>();
    EXPECT_NE(saved.items[2].bBeep, saved.items[0].bBeep);
}

}  // namespace
}  // namespace zn
