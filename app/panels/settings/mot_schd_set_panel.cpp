#include "app/panels/settings/mot_schd_set_panel.h"

#include "app/panels/shared/camera_name.h"
#include "common/time/utime.h"
#include "config/rules.h"
#include "gui/controls/masked/time_picker.h"
#include "gui/controls/schedules/cam_schd_ctrl.h"
#include "gui/controls/signs/picture.h"

namespace zn {
namespace {

constexpr char16_t kPlan[] = u"IDC_MOTSCHD_PLAN";
constexpr int kNameWidth = 96;

// The controls of each area except the last, which has no hours of its own.
constexpr struct {
    const char16_t *use, *start, *end;
} kRows[] = {{u"IDC_MOTSCHD_USE1", u"IDC_MOTSCHD_START1", u"IDC_MOTSCHD_END1"},
             {u"IDC_MOTSCHD_USE2", u"IDC_MOTSCHD_START2", u"IDC_MOTSCHD_END2"},
             {u"IDC_MOTSCHD_USE3", u"IDC_MOTSCHD_START3", u"IDC_MOTSCHD_END3"},
             {u"IDC_MOTSCHD_USE4", u"IDC_MOTSCHD_START4", u"IDC_MOTSCHD_END4"}};
constexpr int kRest = std::size(kRows);
static_assert(kRest == kMotionAreas - 1);

constexpr const char16_t* kDays[] = {u"IDS_WEEKDAY", u"IDS_SATURDAY", u"IDS_HOLIDAY"};

SYSTEMTIME clock(int64_t ms) { return time_of_day(static_cast<int>(ms / kSecond)); }

void add_hours(CamSchdCtrl& plan, int row, int area, int64_t start, int64_t end) {
    if (end == 0) end = kDay;
    if (start < end) return void(plan.AddRec(row, clock(start), clock(end), area));
    plan.AddRec(row, clock(start), clock(kDay), area);  // over midnight
    plan.AddRec(row, clock(0), clock(end), area);
}

void show_clock(const SkinEngine& panel, ControlId id, int64_t ms) {
    const SYSTEMTIME time = clock(ms);
    if (auto* const picker = panel.GetCtrl<TimePicker>(id))
        picker->SetTime(time.wHour, time.wMinute, time.wSecond);
}

int64_t read_clock(const SkinEngine& panel, ControlId id, int64_t ms) {
    int hour = 0, minute = 0, second = 0;
    const auto* const picker = panel.GetCtrl<TimePicker>(id);
    if (!picker) return ms;
    picker->GetTime(hour, minute, second);
    return hour * kHour + minute * kMinute + second * kSecond;
}

}  // namespace

std::u16string area_name(int area) {
    return area == kRest ? std::u16string(LoadStringW(u"IDS_MOTION_REST"))
                         : format(u"%s %d", LoadStringW(u"IDS_MOTION_AREA"), area + 1);
}

void MotSchdSetPanel::OnInit(InitEvent* event) {
    OkCancelPanel::OnInit(event);
    if (auto* const plan = GetCtrl<CamSchdCtrl>(kPlan)) {
        plan->SetRowWidth(kNameWidth);
        plan->RemAllClr();
        for (int area = 0; area < kMotionAreas; ++area) plan->AddClr(area, kAreaColours[area]);
    }
    for (int area = 0; area < kMotionAreas; ++area) {
        SetChildWndText(format(u"IDC_MOTSCHD_NAME%d", area + 1).c_str(), area_name(area));
        if (auto* const patch =
                GetCtrl<Picture>(format(u"IDC_MOTSCHD_COLOUR%d", area + 1).c_str())) {
            patch->SetColor(kAreaColours[area]);
        }
    }
    SetDlgItem();
}

void MotSchdSetPanel::SetDlgItem() {
    SetChildWndText(u"IDC_MOTSCHD_DAY", LoadStringW(kDays[std::clamp(day_, 0, 2)]));
    for (int area = 0; area < kRest; ++area) show_times(area);
    show_plan();
}

cfgSET_MD_ZONE_ITEM* MotSchdSetPanel::edited(int area) {
    const int zone = zone_index(day_, area);
    if (cameras_.empty() || zone >= cameras_.front().zones.size()) return nullptr;
    return &cameras_.front().zones[zone];
}

// Adds the areas in reverse order: a bar that is added later lies above, and while the hours of
// several areas overlap, the area with the lowest number counts.
void MotSchdSetPanel::show_plan() {
    auto* const plan = GetCtrl<CamSchdCtrl>(kPlan);
    if (!plan) return;
    plan->SetRowCount(static_cast<uint32_t>(cameras_.size()));
    for (int row = 0; row < static_cast<int>(cameras_.size()); ++row) {
        const auto& [camera, zones] = cameras_[row];
        plan->SetRowName(row, camera_name(camera).c_str());
        add_hours(*plan, row, kRest, 0, 0);
        for (int area = kRest - 1; area >= 0; --area) {
            const int index = zone_index(day_, area);
            if (index >= zones.size() || zones[index].nSchdType < 0) continue;
            add_hours(*plan, row, area, zones[index].utStartTime, zones[index].utEndTime);
        }
    }
}

void MotSchdSetPanel::show_times(int area) {
    const cfgSET_MD_ZONE_ITEM* const zone = edited(area);
    const bool in_use = zone && zone->nSchdType >= 0;
    check_button(*this, kRows[area].use, in_use);
    enable_ctrl(*this, kRows[area].use, zone);
    for (const auto& [id, time] : {std::pair{kRows[area].start, &cfgSET_MD_ZONE_ITEM::utStartTime},
                                   {kRows[area].end, &cfgSET_MD_ZONE_ITEM::utEndTime}}) {
        show_clock(*this, id, zone ? zone->*time : 0);
        enable_ctrl(*this, id, in_use);
    }
}

void MotSchdSetPanel::read_times(int area) {
    cfgSET_MD_ZONE_ITEM* const zone = edited(area);
    if (!zone) return;
    const bool in_use = is_checked(*this, kRows[area].use);
    if (in_use != (zone->nSchdType >= 0))
        zone->nSchdType = in_use ? static_cast<int16_t>(day_) : int16_t{-1};
    zone->utStartTime = read_clock(*this, kRows[area].start, zone->utStartTime);
    zone->utEndTime = read_clock(*this, kRows[area].end, zone->utEndTime);
}

int MotSchdSetPanel::OnCommand(CmdEvent* event) {
    // A time that was typed counts without Enter.
    if (event->code == BN_CLICKED && event->id == Id(u"IDC_OK")) {
        for (int area = 0; area < kRest; ++area) read_times(area);
    }
    for (int area = 0; area < kRest; ++area) {
        if (event->code != BN_CLICKED || event->id != Id(kRows[area].use)) continue;
        read_times(area);
        show_times(area);
        return show_plan(), 1;
    }
    return OkCancelPanel::OnCommand(event);
}

int MotSchdSetPanel::OnNotify(NotifyEvent* event) {
    for (int area = 0; area < kRest; ++area) {
        if (event->header->code != TimePicker::kChanged ||
            (event->id != Id(kRows[area].start) && event->id != Id(kRows[area].end)))
            continue;
        read_times(area);
        return show_plan(), 1;
    }
    return OkCancelPanel::OnNotify(event);
}

}  // namespace zn
