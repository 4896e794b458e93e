#include <cmath>

#include "common/time/utime.h"
#include "gui/controls/cameras/cam_sel_ctrl.h"
#include "gui/controls/cameras/cam_sts_ctrl.h"
#include "gui/controls/cameras/thumb_ctrl.h"
#include "gui/controls/hours/tmln_ctrl.h"
#include "gui/controls/map/emap_ctrl.h"
#include "gui/controls/schedules/cam_schd_ctrl.h"
#include "gui/controls/schedules/rec_schd_ctrl.h"
#include "gui/controls/storage/db_alloc_ctrl.h"
#include "platform/desktop/classes/application.h"
#include "platform/text/utf.h"
#include "tests/controls/gallery_fixture.h"

namespace zn {
namespace {

class Charts : public GalleryTest {
 protected:
    void drag(const std::string& name, POINT from, POINT to) { user.drag(name, from, name, to); }
    // The point of an hour on the timeline.
    static POINT at(double hour, int row = 0) {
        const int width = client_rect(the<TmlnCtrl>(u"IDC_TIMELINE").m_hWnd).right - 132;
        return {132 + static_cast<int>(std::ceil(hour * width / 24)), 39 + 22 * row};
    }
};

TEST_F(Charts, TimelineBarFollowsTheUserNotTheOwnerWhileDragged) {
    TmlnCtrl& timeline = the<TmlnCtrl>(u"IDC_TIMELINE");
    EXPECT_EQ(user.pixel("IDC_TIMELINE", at(9.1)), RGB(0xF5, 0xD0, 0x4A))
        << "motion over continuous";
    EXPECT_EQ(user.pixel("IDC_TIMELINE", at(14.47, 1)), look::kText);
    user.press("IDC_TIMELINE", at(3));
    user.move("IDC_TIMELINE", at(6));
    timeline.SetThumbBar(gallery_time(1));
    user.wait_text("IDC_TIMELINE", "bar 06:00:00");
    heard();
    user.release();
    user.key("Right");
    user.key("Ctrl+Left");
    EXPECT_EQ(heard(), "IDC_TIMELINE -98 0, IDC_TIMELINE -98 0, IDC_TIMELINE -98 0");
    user.wait_text("IDC_TIMELINE", "bar 05:59:01");
    EXPECT_EQ(user.pixel("IDC_TIMELINE", at(14.47, 1)), RGB(0x3D, 0x8F, 0x8A))
        << "the old bar is gone";

    timeline.SetDate(gallery_time(24 + 5));
    user.wait_text("IDC_TIMELINE", "bar 05:59:01\nrange 18:00:00 20:00:00\nEntrance on 0");
}

TEST_F(Charts, TimelineRangeAndCameras) {
    drag("IDC_TIMELINE", at(20), at(12));
    user.wait_text("IDC_TIMELINE", "range 12:00:00 18:00:00");
    user.hold("Shift", true);
    user.press("IDC_TIMELINE", at(3));
    user.move("IDC_TIMELINE", at(6));
    user.wait_text("IDC_TIMELINE", "range 03:00:00 06:00:00");
    CWnd::ReleaseCapture();
    user.release();
    user.hold("Shift", false);
    user.wait_text("IDC_TIMELINE", "range 12:00:00 18:00:00");
    user.right_click("IDC_TIMELINE", at(3));
    EXPECT_EQ(heard(), "IDC_TIMELINE -96 0, IDC_TIMELINE -96 0");
    user.wait_text("IDC_TIMELINE", "bar 14:30:00\nEntrance");

    user.click("IDC_TIMELINE", at(-2, 4));
    user.wheel("IDC_TIMELINE", -1);
    user.click("IDC_TIMELINE", at(-2, 6));
    EXPECT_EQ(heard(), "IDC_TIMELINE -95 8")
        << "not the disabled row, and the last after scrolling";
    for (const int selected : {1, 0}) {
        user.click("IDC_TIMELINE", POINT{20 + 40 * selected, 14});
        EXPECT_EQ(the<TmlnCtrl>(u"IDC_TIMELINE").IsCamSel(2), selected);
        EXPECT_EQ(heard(), "IDC_TIMELINE -94 0");
    }
}

TEST_F(Charts, WeekPlanTakesTheDraggedHoursUpToMidnight) {
    CamSchdCtrl& plan = the<CamSchdCtrl>(u"IDC_WEEK_PLAN");
    const auto at = [](int hour, int row) { return POINT{107 + 14 * hour, 37 + 24 * row}; };
    drag("IDC_WEEK_PLAN", at(4, 1), at(2, 0));
    EXPECT_EQ(heard(), "IDC_WEEK_PLAN -98 1");
    plan.SetSelRecSchd(1);
    user.wait_text("IDC_WEEK_PLAN", "Saturday 001110000000000000000000");
    drag("IDC_WEEK_PLAN", at(22, 2), at(25, 2));
    plan.SetSelRecSchd(1);
    EXPECT_EQ(plan.GetRecCount(2), 2) << "no sliver of the old type before midnight";
    EXPECT_EQ(second_of_day(plan.GetRec(2, 1)->end), 24 * 3600 - 1);
    user.click("IDC_WEEK_PLAN", at(6, 2) - POINT{7, 0});  // on the line between hours 5 and 6
    plan.SetSelRecSchd(1);
    user.wait_text("IDC_WEEK_PLAN", "Holiday 000000100000000000000011");
    EXPECT_FALSE(plan.SetRowName(0, std::u16string(101, u'x').c_str()));
}

TEST_F(Charts, ScheduleSelectsByBodyNameRulerAndCorner) {
    const struct {
        POINT from, to;
        RECT cells;
    } drags[] = {{{180, 80}, {120, 35}, {1, 0, 6, 3}},
                 {{50, 55}, {50, 80}, {0, 1, 24, 3}},
                 {{120, 10}, {180, 10}, {1, 0, 6, 9}},
                 {{20, 10}, {40, 10}, {0, 0, 24, 9}}};
    for (const auto& [from, to, cells] : drags) {
        drag("IDC_SCHEDULE", from, to);
        EXPECT_EQ(heard(), "IDC_SCHEDULE -98 0");
        EXPECT_EQ(the<RecSchdCtrl>(u"IDC_SCHEDULE").selection(), cells);
    }
}

TEST_F(Charts, DrivesAndRing) {
    user.click("IDC_DRIVES", POINT{550, 100});
    user.right_click("IDC_DRIVES", POINT{200, 100});
    EXPECT_EQ(heard(), "IDC_DRIVES -96 68, IDC_DRIVES -96 68");
    user.wait_text("IDC_DRIVES", "Local D Drive 3.64 TB | ZNB Size: 2.30 TB | *Free: 1.34 TB");
    the<DbAllocCtrl>(u"IDC_DRIVES").Enable(0);
    user.click("IDC_DRIVES", POINT{200, 100});
    user.double_click("IDC_PIE");
    EXPECT_EQ(heard(), "IDC_PIE -99 0");
    EXPECT_EQ(user.describe("IDC_PIE"), "0 360 0\n0 180 1\n180 36 2\n");
    EXPECT_EQ(user.pixel("IDC_PIE", {67, 36}), RGB(0x00, 0x9E, 0x52));
}

TEST_F(Charts, CameraCellsAndMotionBlocks) {
    const auto cell = [](int cam) { return POINT{28 + 57 * cam, 18}; };
    drag("IDC_CAMERAS", cell(5), cell(2));
    user.click("IDC_CAMERAS", cell(3));
    user.right_click("IDC_CAMERAS", cell(1));
    EXPECT_EQ(user.describe("IDC_CAMERAS"), "3 5 6");
    EXPECT_EQ(heard(), "IDC_CAMERAS -98 2, IDC_CAMERAS -98 3, IDC_CAMERAS -98 1");
    CamSelCtrl& cells = the<CamSelCtrl>(u"IDC_CAMERAS");
    cells.SetCamEnable(4, 0);
    user.click("IDC_CAMERAS", cell(4));
    drag("IDC_CAMERAS", cell(14), cell(15));
    EXPECT_EQ(user.describe("IDC_CAMERAS"), "3 5 6 15") << "disabled cells stay as they are";
    EXPECT_EQ(heard(), "IDC_CAMERAS -98 14");
    cells.SetCamCount(80);
    cells.SetCamSel(0, 80, 1);
    cells.SetCamSelMask(1 | uint64_t{1} << 63);
    EXPECT_EQ(user.describe("IDC_CAMERAS"), "1 64");

    drag("IDC_ZONES", {90, 40}, {-5, -5});
    user.right_click("IDC_ZONES", POINT{40, 40});
    EXPECT_TRUE(user.describe("IDC_ZONES").starts_with("###.....\n#.#.....\n........"));
    EXPECT_EQ(heard(), "IDC_ZONES -98 1, IDC_ZONES -98 0");
}

// The panel is told the same as after clicks.
TEST_F(Charts, KeysChooseAndToggleCells) {
    const struct {
        const char* control;
        std::vector<const char*> keys;
        const char *told, *shows;
    } cases[] = {
        {"IDC_CAMERAS", {"Right", "Right", "Space"}, "IDC_CAMERAS -98 2", "2"},
        {"IDC_CAMERAS",
         {"End", "Shift+Left", "Shift+Left", "Space"},
         "IDC_CAMERAS -98 13",
         "2 14 15"},
        {"IDC_ZONES", {"Down", "Shift+Right", "Space"}, "IDC_ZONES -98 1", "........\n##......"},
        {"IDC_ZONES", {"Space"}, "IDC_ZONES -98 0", "........\n........"},
        {"IDC_CALENDAR",
         {"Right", "Down", "Space"},
         "IDC_CALENDAR -98 2026",
         "selected 2026/3/21\n"},
    };
    for (const auto& [control, keys, told, shows] : cases) {
        gallery().GetWndItem(platform::to_utf16(control).c_str())->SetFocus();
        for (const char* key : keys) user.key(key);
        EXPECT_EQ(heard(), told);
        EXPECT_NE(user.describe(control).find(shows), std::string::npos) << user.describe(control);
    }
}

TEST_F(Charts, KeysChooseHours) {
    CamSchdCtrl& plan = the<CamSchdCtrl>(u"IDC_WEEK_PLAN");
    plan.SetFocus();
    for (const char* key : {"Down", "Right", "Shift+Right", "Space"}) user.key(key);
    EXPECT_EQ(heard(), "IDC_WEEK_PLAN -98 1");
    plan.SetSelRecSchd(1);
    user.wait_text("IDC_WEEK_PLAN", "Saturday 011000000000000000000000");

    RecSchdCtrl& schedule = the<RecSchdCtrl>(u"IDC_SCHEDULE");
    schedule.SetFocus();
    for (const char* key : {"Right", "Down", "Shift+End"}) user.key(key);
    EXPECT_EQ(heard(), "IDC_SCHEDULE -98 0, IDC_SCHEDULE -98 0, IDC_SCHEDULE -98 0");
    EXPECT_EQ(schedule.selection(), (RECT{1, 1, 24, 2}));
    user.key("PageDown");
    EXPECT_EQ(schedule.selection(), (RECT{23, 8, 24, 9}));
    user.key("Ctrl+A");
    EXPECT_EQ(schedule.selection(), (RECT{0, 0, 24, 9}));
}

TEST_F(Charts, ThumbnailsStandUprightAndGiveBackEachItemsData) {
    ThumbCtrl& thumbnails = the<ThumbCtrl>(u"IDC_THUMBNAILS");
    EXPECT_NEAR(user.pixel("IDC_THUMBNAILS", {40, 12}) >> 16, 200, 4);  // the sky's blue
    user.click("IDC_THUMBNAILS", POINT{130, 40});
    user.click("IDC_THUMBNAILS", POINT{400, 40});
    user.key("Down");
    user.double_click("IDC_THUMBNAILS", POINT{40, 60});
    EXPECT_EQ(
        heard(),
        "IDC_THUMBNAILS -99 1, IDC_THUMBNAILS -99 5, IDC_THUMBNAILS -99 4, IDC_THUMBNAILS -98 4");

    gallery().listener = [&](const NMHDR&) { return thumbnails.SetCurSel(-1), 0; };
    user.key("Right");
    EXPECT_EQ(thumbnails.GetCurSel(), 4) << "the owner is busy";
    gallery().listener = nullptr;

    thumbnails.AddItem(std::vector<uint8_t>(353 * 289 * 3, 99).data(), 353, 289, 0, 107);
    EXPECT_EQ(user.pixel("IDC_THUMBNAILS", {320, 60}), RGB(99, 99, 99));
    std::vector<Param> freed;
    gallery().listener = [&](const NMHDR& header) {
        freed.push_back(reinterpret_cast<const NMCTRL&>(header).data);
        return thumbnails.RemAllItems(), 0;
    };
    gallery().RemWnd(u"IDC_THUMBNAILS", 1);
    EXPECT_EQ(freed, (std::vector<Param>{107, 106, 105, 104, 103, 102, 101, 100}));
}

TEST_F(Charts, StatesFlowIntoGroupsWithTheSameColumns) {
    user.click("IDC_STATES", POINT{20, 60});
    for (const char* key : {"Right", "Right", "Down", "Down", "Home"}) user.key(key);
    EXPECT_EQ(heard(), "IDC_STATES -98 1, IDC_STATES -98 5, IDC_STATES -98 6, IDC_STATES -98 0");
    drag("IDC_STATES/#101", {100, 10}, {80, 10});
    EXPECT_EQ(user.describe("IDC_STATES/#100"), user.describe("IDC_STATES/#101"));
    the<CamStsCtrl>(u"IDC_STATES").SetMultiColumn(3);
    user.wait_text("IDC_STATES/#102", "Camera 80");
    EXPECT_EQ(the<CamStsCtrl>(u"IDC_STATES").group_size(), 3);
}

// The drag runs in a loop of its own, so the mouse's way is queued before it begins.
TEST_F(Charts, MapItemIsDraggedOnlyInEditModeAndWithTheOwnersLeave) {
    EmapCtrl& map = the<EmapCtrl>(u"IDC_MAP");
    const auto drag_first_item = [&] {
        user.press("IDC_MAP", POINT{71, 82});
        const POINT to = client_to_screen(map.m_hWnd, POINT{146, 107});
        set_cursor_position(to - POINT{9, 0});
        // Without a key between them, the two moves of the mouse would merge.
        for (const bool down : {true, false}) make_key_input(VK_SHIFT, down);
        set_cursor_position(to);
        make_button_input(MK_LBUTTON, false);
        run_pending_messages();
    };
    drag_first_item();
    EXPECT_EQ(heard(), "IDC_MAP -99 1");
    map.SetEditMode(1);
    gallery().listener = [](const NMHDR&) { return 1; };
    user.click("IDC_PIE");
    drag_first_item();
    EXPECT_EQ(heard(), "IDC_MAP -99 1, IDC_MAP -95 1");
    EXPECT_EQ(user.describe("IDC_MAP"), "*1 100 100\n1 600 300\n");
    gallery().listener = nullptr;
    user.click("IDC_PIE");
    drag_first_item();
    EXPECT_EQ(user.describe("IDC_MAP"), "*1 400 200\n1 600 300\n");
}

}  // namespace
}  // namespace zn
