#include "programs/setup/recording/rec_panel.h"

#include "app/panels/settings/mot_schd_set_panel.h"
#include "app/panels/shared/choices.h"
#include "app/panels/shared/panel_help.h"
#include "common/time/utime.h"
#include "config/rules.h"
#include "gui/controls/buttons/button.h"
#include "gui/controls/calendar/caln_ctrl.h"
#include "gui/controls/fields/combo_box.h"
#include "gui/controls/schedules/rec_schd_ctrl.h"
#include "programs/setup/page/cameras/cameras.h"
#include "programs/setup/page/list_items.h"
#include "programs/setup/recording/holiday_set_panel.h"
#include "programs/setup/recording/holidays.h"

namespace zn {
namespace {

constexpr int kHours = 24, kCellsOfHour = 6;
constexpr char16_t kPlan[] = u"IDC_SET_RECYEARSCHD", kCalendar[] = u"IDC_SET_RECYEARCAL",
                   kKind[] = u"IDC_SET_RECSCH_MODE", kCopyTo[] = u"IDC_SET_APPLYTO_COMBO",
                   kHolidays[] = u"IDC_SET_HOLIDAY_SET_BTN", kMotion[] = u"IDC_MOT_SCHD_BTN",
                   kMotionTimes[] = u"IDP_REC_MOTSCHD", kMotionPlan[] = u"IDC_MOTSCHD_PLAN";

constexpr Choice kKinds[] = {{u"IDS_WEEKDAY", 0}, {u"IDS_SATURDAY", 1}, {u"IDS_HOLIDAY", 2}};

// The types of recording, a lane of the schedule each. A type and its partner exclude each other.
constexpr int kAlone = -1;
constexpr struct {
    const char16_t* box;
    uint8_t mode;
    int partner;
} kTypes[] = {{u"IDC_REC_TYPE_0", kRecordAlways, 4},      {u"IDC_REC_TYPE_1", kRecordMotion, 2},
              {u"IDC_REC_TYPE_2", kRecordObjectWatch, 1}, {u"IDC_REC_TYPE_3", kRecordAlarm, kAlone},
              {u"IDC_REC_TYPE_4", kRecordPreAlarm, 0},    {u"IDC_REC_TYPE_5", kRecordPos, kAlone}};
constexpr int kTypeCount = std::size(kTypes);

uint32_t check_of(int state) {
    return state == HourPlan::kInAll ? 1 : state == HourPlan::kInSome ? 2 : 0;
}

// The hour after the last one of a run. The day ends at 23:59:59.
int end_hour(const SYSTEMTIME& end) { return (second_of_day(end) + 1) / 3600; }

}  // namespace

const MessageMap* RecPanel::GetMessageMap() const {
    using P = RecPanel;
    static const MessageMap map{SetupPanel::GetMessageMap(),
                                {
                                    on_control(CBN_SELCHANGE, kKind, &P::OnKindOfDay),
                                    on_control(CBN_SELCHANGE, kCopyTo, &P::OnCopy),
                                    on_command(kHolidays, &P::OnHolidays),
                                    on_command(kMotion, &P::OnMotionTimes),
                                    on_notify(CalnCtrl::kDayPicked, kCalendar, &P::OnDay),
                                    on_notify(CalnCtrl::kYearStepped, kCalendar, &P::OnMonths),
                                    on_notify(CalnCtrl::kMonthStepped, kCalendar, &P::OnMonths),
                                    on_notify(RecSchdCtrl::kSelected, kPlan, &P::OnSelected),
                                }};
    return &map;
}

void RecPanel::prepare() {
    fill_choices(*this, kKind, kKinds);
    if (auto* const plan = GetCtrl<RecSchdCtrl>(kPlan)) plan->SetTypeCount(kTypeCount);
    for (const auto& type : kTypes) {
        if (auto* const box = GetCtrl<Button>(type.box)) box->SetState(3);
    }
    if (auto* const calendar = GetCtrl<CalnCtrl>(kCalendar)) {
        calendar->SetMonthCount(12, 4, 3);
        calendar->SetToday();
    }
    show_ctrl(*this, kMotionTimes, false);
}

void RecPanel::show() {
    rows_.clear();
    for (int camera = 0; camera < setup_line().GetCamCount(); ++camera) {
        if (may_see_camera(camera) && is_in_use(camera)) rows_.push_back(camera);
    }
    auto* const plan = GetCtrl<RecSchdCtrl>(kPlan);
    if (plan && plan->GetCamCount() != static_cast<int>(rows_.size()))
        plan->SetCamCount(static_cast<int>(rows_.size()));
    for (int row = 0; plan && row < std::ssize(rows_); ++row)
        plan->SetCamName(row, camera_name(rows_[row]).c_str());
    if (auto* const calendar = GetCtrl<CalnCtrl>(kCalendar)) mark_holidays(*calendar, *holidays_);
    if (kind_ < 0) {
        SYSTEMTIME today{};
        GetCurDateTime(today);
        kind_ = schedule_day(today, is_holiday(*holidays_, today.wYear, today.wMonth, today.wDay));
    }
    show_hours();
}

void RecPanel::show_hours() {
    choose(*this, kKind, kind_);
    auto* const plan = GetCtrl<RecSchdCtrl>(kPlan);
    if (!plan) return;
    plan->RemAllRec();
    for (int row = 0; row < std::ssize(rows_); ++row) {
        const cfgSET_RECTIME& table = hours_->items.get(kind_).tables.get(rows_[row]);
        for (int hour = 0; hour < kHours; ++hour) {
            for (int type = 0; type < kTypeCount; ++type) {
                if (table.uIdx[hour * kCellsOfHour] & kTypes[type].mode)
                    plan->AddRec(row, time_of_day(hour * 3600), time_of_day((hour + 1) * 3600),
                                 type);
            }
        }
    }
    show_types();
    show_motion_times();
}

// Writes only the hours that the user has changed: the cells of an hour may differ in the record,
// and the page shows only the first.
void RecPanel::read() {
    const auto* const plan = GetCtrl<RecSchdCtrl>(kPlan);
    if (!plan || kind_ < 0) return;
    cfgSET_RECSCHD_ITEM day = hours_->items.get(kind_);
    for (int row = 0; row < std::ssize(rows_); ++row) {
        uint8_t modes[kHours] = {};
        for (const tagRecSchdData& run : plan->GetRecs(row)) {
            for (int hour = run.start.wHour; hour < end_hour(run.end); ++hour)
                modes[hour] |= kTypes[run.type].mode;
        }
        cfgSET_RECTIME table = day.tables.get(rows_[row]);
        for (int hour = 0; hour < kHours; ++hour) {
            uint8_t* const cells = table.uIdx + hour * kCellsOfHour;
            if (*cells != modes[hour]) std::fill_n(cells, kCellsOfHour, modes[hour]);
        }
        put_item(day.tables, rows_[row], table);
    }
    put_item(hours_->items, kind_, day);
}

void RecPanel::enable(bool on) {
    SetupPanel::enable(on);
    if (on) show_types();
}

// ---- The hours

// Shows which types the selected hours have. The hours can be copied when they belong to one
// camera.
void RecPanel::show_types() {
    const auto* const plan = GetCtrl<RecSchdCtrl>(kPlan);
    if (!plan) return;
    int first = 0, last = 0;
    const bool is_selected = plan->GetSelRecCam(first, last);
    for (int type = 0; type < kTypeCount; ++type) {
        auto* const box = GetCtrl<Button>(kTypes[type].box);
        if (box) box->SetCheck(is_selected ? check_of(plan->GetSelRecState(type)) : 0);
        enable_ctrl(*this, kTypes[type].box, is_loaded() && is_selected);
    }
    const bool is_one = is_selected && first == last && first < std::ssize(rows_);
    enable_ctrl(*this, kCopyTo, is_loaded() && is_one);
    fill_copy_list(*this, kCopyTo, is_one ? rows_[first] : -1);
}

void RecPanel::OnSelected(NMHDR*, Param*) { show_types(); }

int RecPanel::OnCommand(CmdEvent* event) {
    for (int type = 0; type < kTypeCount; ++type) {
        if (event->code == BN_CLICKED && event->id == Id(kTypes[type].box)) return tick(type), 1;
    }
    return SetupPanel::OnCommand(event);
}

void RecPanel::tick(int type) {
    auto* const plan = GetCtrl<RecSchdCtrl>(kPlan);
    const auto* const box = GetCtrl<Button>(kTypes[type].box);
    if (!plan || !box) return;
    int state = static_cast<int>(box->GetCheck());
    const int partner = kTypes[type].partner;
    const int before = plan->GetSelRecState(type);
    // If there is nothing to restore, the click clears the type instead.
    if (state == HourPlan::kRestore) {
        plan->SetSelRecState(type, state);
        if (plan->GetSelRecState(type) == before) state = HourPlan::kClear;
    }
    if (partner != kAlone && state == HourPlan::kFill) plan->SetSelRecState(partner, 0);
    if (partner != kAlone && state == HourPlan::kRestore)
        plan->SetSelRecState(partner, HourPlan::kRestore);
    plan->SetSelRecState(type, state);
    show_types();
}

// Copies the selected hours of one camera to others.
void RecPanel::OnCopy() {
    if (is_showing()) return;
    read();
    const auto* const plan = GetCtrl<RecSchdCtrl>(kPlan);
    int first = 0, last = 0;
    SYSTEMTIME start{}, end{};
    if (!plan || !plan->GetSelRec(first, last, start, end) || first != last) return;
    cfgSET_RECSCHD_ITEM day = hours_->items.get(kind_);
    const cfgSET_RECTIME source = day.tables.get(rows_[first]);
    for (const int target : take_copy_targets(*this, kCopyTo, rows_[first])) {
        cfgSET_RECTIME table = day.tables.get(target);
        for (int i = start.wHour * kCellsOfHour; i < end_hour(end) * kCellsOfHour; ++i)
            table.uIdx[i] = source.uIdx[i];
        put_item(day.tables, target, table);
    }
    put_item(hours_->items, kind_, day);
    show_hours();
}

// ---- The kind of day

void RecPanel::OnKindOfDay() {
    if (is_showing()) return;
    read();
    kind_ = chosen(*this, kKind, kind_);
    // Unselects the day, because the hours shown are no longer that day's, and the calendar would
    // not report a click on a selected one.
    if (auto* const calendar = GetCtrl<CalnCtrl>(kCalendar)) calendar->RemAllSelDay();
    show_hours();
}

void RecPanel::OnDay(NMHDR* picked, Param*) {
    if (is_showing() || !is_loaded()) return;
    const auto& day = *reinterpret_cast<const tagNMCaln*>(picked);
    read();
    SYSTEMTIME date{};
    date.wDayOfWeek = static_cast<uint16_t>(GetDayOfWeek(day.year, day.month, day.day));
    kind_ = schedule_day(date, is_holiday(*holidays_, day.year, day.month, day.day));
    show_hours();
}

void RecPanel::OnMonths(NMHDR*, Param*) {
    if (auto* const calendar = GetCtrl<CalnCtrl>(kCalendar)) mark_holidays(*calendar, *holidays_);
}

// ---- The hours of the motion page, in the place of the calendar

void RecPanel::show_motion_times() {
    auto* const times = GetCtrl<MotSchdSetPanel>(kMotionTimes);
    if (!times) return;
    times->SetCurSchdMode(kind_);
    times->RemAllZoneItems();
    for (const int camera : rows_) times->AddZoneItem(camera, motion_->items.get(camera).zones);
    times->SetDlgItem();
    // Makes the plan as high as its rows need.
    constexpr int kRuler = 25, kRow = 27;
    RcRule rule;
    if (!times->GetResRszRule(kMotionPlan, rule)) return;
    rule.bottom.SetValue(std::min<int>(rule.bottom.value(), kRuler + kRow * rows_.size()));
    times->SetRszRule(kMotionPlan, rule);
    times->RecalcLayout(1, 1);
}

void RecPanel::OnMotionTimes() {
    const CWnd* const times = GetWndItem(kMotionTimes);
    if (!times) return;
    const bool shows = !(times->GetStyle() & WS_VISIBLE);
    show_ctrl(*this, kMotionTimes, shows);
    show_ctrl(*this, kCalendar, !shows);
    SetChildWndText(kMotion, LoadStringW(shows ? u"IDS_REC_CALENDAR" : u"IDS_REC_MOTION"));
    SetChildWndText(u"IDC_REC_CALENDAR_TITLE",
                    LoadStringW(shows ? u"IDS_REC_MOTION" : u"IDS_REC_CALENDAR"));
}

void RecPanel::OnHolidays() {
    read();
    HolidaySetPanel panel(*holidays_, formats_->lpCurDateFormat);
    const auto alive = life();
    if (panel.DoModal() != IDOK || !*alive || !is_loaded()) return;
    *holidays_ = panel.holidays();
    show_again();
}

}  // namespace zn
