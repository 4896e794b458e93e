// What the gallery's calendars, timeline, schedules, drives and cameras show.
#include "common/time/utime.h"
#include "gui/controls/cameras/cam_sel_ctrl.h"
#include "gui/controls/cameras/cam_sts_ctrl.h"
#include "gui/controls/cameras/mot_set_ctrl.h"
#include "gui/controls/cameras/thumb_ctrl.h"
#include "gui/controls/hours/tmln_ctrl.h"
#include "gui/controls/map/emap_ctrl.h"
#include "gui/controls/masked/date_picker.h"
#include "gui/controls/masked/ip_addr_ctrl.h"
#include "gui/controls/masked/time_picker.h"
#include "gui/controls/schedules/cam_schd_ctrl.h"
#include "gui/controls/schedules/rec_schd_ctrl.h"
#include "gui/controls/storage/db_alloc_ctrl.h"
#include "gui/controls/storage/pie3d_ctrl.h"
#include "tests/controls/gallery.h"

namespace zn {
namespace {

const char16_t* const kCameras[] = {u"Entrance",  u"Till 1",      u"Till 2",
                                    u"Aisle 1",   u"Aisle 2",     u"Fresh food",
                                    u"Stockroom", u"Loading bay", u"Yard"};
constexpr int kCameraCount = std::size(kCameras);

SYSTEMTIME at(int hour) { return time_of_day(hour * 3600); }

// Blue sky over brown ground, the lowest row first.
std::vector<uint8_t> scene(int width, int height) {
    std::vector<uint8_t> pixels;
    for (int i = 0; i < width * height; ++i) {
        const bool sky = i / width >= height / 2;
        pixels.insert(pixels.end(), {uint8_t(sky ? 200 : 70), uint8_t(sky ? 160 : 100), 120});
    }
    return pixels;
}

}  // namespace

utime gallery_time(double hour) {
    return CalnDay{13, 3, 2026}.midnight() + static_cast<utime>(hour * kHour);
}

void Gallery::fill_dates() {
    CalnCtrl& calendar = *GetCtrl<CalnCtrl>(u"IDC_CALENDAR");
    calendar.SetDate(2026, 3);
    calendar.SetSelDay(2026, 3, 13);
    for (int day = 2; day <= 14; ++day) calendar.SetHighlightDay(2026, 3, day);
    CalnCtrl& year = *GetCtrl<CalnCtrl>(u"IDC_YEAR");
    year.SetMonthCount(4, 2, -1);
    year.SetHoliday(year.GetYear(), year.GetMonth(), 1);

    for (const char16_t* name : {u"IDC_DATE", u"IDC_WEEKDAY"}) {
        GetCtrl<DatePicker>(name)->SetWeekText(kFriday, u"Fr");
        GetCtrl<DatePicker>(name)->SetWeekText(kSaturday, u"Sa");
        GetCtrl<DatePicker>(name)->SetDate(2026, 3, 13);
    }
    for (const char16_t* name : {u"IDC_TIME", u"IDC_MINUTE"})
        GetCtrl<TimePicker>(name)->SetTime(14, 32, 7);
    GetCtrl<IpAddrCtrl>(u"IDC_ADDRESS")->SetIpText(u"192.168.10.24");
}

void Gallery::fill_hours() {
    TmlnCtrl& timeline = *GetCtrl<TmlnCtrl>(u"IDC_TIMELINE");
    RecSchdCtrl& schedule = *GetCtrl<RecSchdCtrl>(u"IDC_SCHEDULE");
    timeline.SetDate(gallery_time(0));
    timeline.SetCamCount(kCameraCount);
    schedule.SetTypeCount(6);
    schedule.SetCamCount(kCameraCount);
    for (int row = 0; row < kCameraCount; ++row) {
        timeline.SetCamName(row, kCameras[row]);
        timeline.SetCamSel(row, row % 3 != 2);
        timeline.AddRec(row, gallery_time(row % 2 ? 7.5 : 0), gallery_time(row % 2 ? 21 : 24),
                        kTmlnContinuous);
        timeline.AddRec(row, gallery_time(9 + row), gallery_time(9.3 + row), row + 1);
        schedule.SetCamName(row, kCameras[row]);
        schedule.AddRec(row, at(7), at(21), 0);
        schedule.AddRec(row, at(row), at(24), 1 + row % 5);
    }
    timeline.AddRec(0, gallery_time(6), gallery_time(12), kTmlnAudio);
    timeline.SetCamEnable(4, 0);
    timeline.AddBmk(gallery_time(11.6));
    timeline.SetThumbBar(gallery_time(14.5));
    timeline.SetThumbRange(gallery_time(18), gallery_time(20));

    CamSchdCtrl& plan = *GetCtrl<CamSchdCtrl>(u"IDC_WEEK_PLAN");
    plan.SetClr(0, RGB(0x80, 0x93, 0xC8));
    plan.SetClr(1, RGB(0x3D, 0x8F, 0x8A));
    for (int row = 0; const char16_t* name : {u"Weekday", u"Saturday", u"Holiday"}) {
        plan.SetRowName(row, name);
        plan.AddRec(row++, at(0), at(24), 0);
    }
    plan.AddRec(0, at(8), at(20), 1);
}

void Gallery::fill_storage() {
    Pie3dCtrl& pie = *GetCtrl<Pie3dCtrl>(u"IDC_PIE");
    pie.AddPie(90, 100, 1, 0);
    pie.AddPie(90, 50, 1, 1);
    pie.AddPie(90, 10, 0, 2);

    constexpr uint64_t kGiga = 1 << 30;
    DbAllocCtrl& drives = *GetCtrl<DbAllocCtrl>(u"IDC_DRIVES");
    drives.AddDrive('C', 3, 1200 * kGiga, 3);
    drives.AddDriveAlloc('C', 1200 * kGiga, 0, 1, 0);
    drives.AddDrive('D', 3, 3726 * kGiga, 3);
    drives.SetAllocName('D', drives.AddDriveAlloc('D', 2355 * kGiga, 1, 0, 0), u"ZNB");
    drives.SetSelItem('D', 0, 1);
    drives.AddDrive('E', 4, 2800 * kGiga, 3);
    drives.AddDriveAlloc('E', 1500 * kGiga, 0, 0, 1);
}

void Gallery::fill_cameras() {
    GetCtrl<CamSelCtrl>(u"IDC_CAMERAS")->SetCamSel(1, 2, 1);
    GetCtrl<CamSelCtrl>(u"IDC_CAMERAS")->SetCamEnable(15, 0);

    MotSetCtrl& zones = *GetCtrl<MotSetCtrl>(u"IDC_ZONES");
    const uint64_t set[8] = {0, 0, 0, 0, 0x0E, 0x0E}, seen[8] = {0, 0, 0, 0, 0, 0x18};
    zones.SetImg(scene(288, 224).data(), 288, 224);  // about as large as IDC_ZONES
    zones.SetBlockCount(0, 8, 0, 0);
    zones.SetBlock(0, set, 8);
    zones.SetTestBlock(0, seen, 8);

    ThumbCtrl& thumbnails = *GetCtrl<ThumbCtrl>(u"IDC_THUMBNAILS");
    thumbnails._SetItemNull(LoadResImg(u"IDB_DISP_NONE"));
    thumbnails.SetItemSize(80, 66);
    for (int i = 0; i < 7; ++i)
        thumbnails.AddItem(i % 2 ? nullptr : scene(9, 10).data(), 9, 10, gallery_time(8 + i),
                           100 + i);
    thumbnails.SetCurSel(0);

    LoadImgList(u"IDIL_DISP_ICON_MEDIUM", &badges_);
    CamStsCtrl& states = *GetCtrl<CamStsCtrl>(u"IDC_STATES");
    states.SetItemHeight(24);
    states.SetImgList(&badges_);
    states.SetMultiColumn(2);
    states.InsertColumn(0, u"Camera", LVCFMT_LEFT, 100);
    states.InsertColumn(1, u"State", LVCFMT_CENTER, 60);
    for (int row = 0; row < 7; ++row) {
        const tagCSItem name{tagCSItem::kText, kCameras[row]}, state{tagCSItem::kImage, {}, row};
        states.AddSubItem(states.AddItem(&name), &state);
    }

    EmapCtrl& map = *GetCtrl<EmapCtrl>(u"IDC_MAP");
    map.SetMapFile(u"res\\img\\disp_logo.png");
    map.SetScaleFactor(0.25);
    map.SetImgList(&badges_);
    map.SetTypeImage(1, 1);
    map.AddItem(1, {100, 100}, 0, 7);
    map.AddItem(1, {600, 300}, 90, 8);
}

}  // namespace zn
