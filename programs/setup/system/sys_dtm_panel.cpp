#include "programs/setup/system/sys_dtm_panel.h"

#include <algorithm>

#include "app/context/consoles/responses.h"
#include "app/panels/shared/choices.h"
#include "app/panels/shared/panel_help.h"
#include "common/time/utime.h"
#include "gui/controls/fields/combo_box.h"
#include "gui/controls/fields/edit.h"
#include "gui/controls/masked/date_picker.h"
#include "gui/controls/masked/time_picker.h"
#include "gui/engine/helpers/utilities.h"
#include "platform/machine/control.h"
#include "platform/machine/options.h"
#include "programs/setup/page/fields.h"
#include "programs/setup/page/owner.h"
#include "programs/setup/system/clock_back_panel.h"
#include "services/time/sntp_client.h"

namespace zn {
namespace {

constexpr uint32_t kClockTimer = 16385;
constexpr int kLongestServer = 62, kMostHours = 720, kMostDays = 30;

constexpr char16_t kDate[] = u"IDC_DT_DATE", kTime[] = u"IDC_DT_TIME",
                   kZone[] = u"IDC_TMZONE_COMBO", kServer[] = u"IDC_TMSVR_COMBO",
                   kRegularly[] = u"IDC_TMSET_SCHD_CHECK", kHourly[] = u"IDC_TMSET_HOURLY_RADIO",
                   kDaily[] = u"IDC_TMSET_DAILY_RADIO", kHours[] = u"IDC_TMSET_HOUR_EDIT",
                   kDays[] = u"IDC_TMSET_DAY_EDIT", kHoursSpin[] = u"IDC_TMSET_HOUR_SPIN",
                   kDaysSpin[] = u"IDC_TMSET_DAY_SPIN", kAt[] = u"IDC_TMSET_DAYTIME_TIME",
                   kOverwrite[] = u"IDC_OWOPT_OVERWRITE_RADIO", kSkip[] = u"IDC_OWOPT_SKIP_RADIO",
                   kDateFormat[] = u"IDC_DATE_FORMAT_COMBO",
                   kTimeFormat[] = u"IDC_TIME_FORMAT_COMBO", kDelimiter[] = u"IDC_DELIMITER_COMBO";

constexpr const char16_t* kClockControls[] = {
    kDate, kTime, kZone, u"IDC_DT_UPDATE_BTN", u"IDC_TMZONE_UPDATE_BTN", u"IDC_DT_INTERNET_BTN"};

constexpr Field<cfgSET_TIMESYNCSCHD> kFields[] = {
    {u"IDC_TMSET_REBOOT_CHECK", &cfgSET_TIMESYNCSCHD::bRunStartup},
    {kRegularly, &cfgSET_TIMESYNCSCHD::bUseSchd},
    {kHours, &cfgSET_TIMESYNCSCHD::uCycleHour, 3},
    {kDays, &cfgSET_TIMESYNCSCHD::uDay, 2},
};

// kClockOverwrite counts only in records of this version or a later one: earlier versions stored it
// although nobody had chosen it.
constexpr uint64_t kChosenVersion = 3;

bool suggests_deleting(const cfgSET_TIMESYNCSCHD& schedule) {
    return schedule.uOverwriteMode == kClockOverwrite && schedule.uVer >= kChosenVersion;
}

// "YYYY/MM/DD" as it looks with another delimiter.
std::u16string with_delimiter(std::u16string format, const std::u16string& delimiter) {
    if (delimiter.size() == 1) std::ranges::replace(format, u'/', delimiter[0]);
    return format;
}

}  // namespace

const MessageMap* SysDtmPanel::GetMessageMap() const {
    using P = SysDtmPanel;
    static const MessageMap map{SetupPanel::GetMessageMap(),
                                {on_notify(DatePicker::kChanged, kDate, &P::OnDate),
                                 on_notify(TimePicker::kChanged, kTime, &P::OnTime),
                                 on_command(u"IDC_DT_UPDATE_BTN", &P::OnSetClock),
                                 on_command(u"IDC_TMZONE_UPDATE_BTN", &P::OnSetZone),
                                 on_command(u"IDC_DT_INTERNET_BTN", &P::OnShowServerTime),
                                 on_command(u"IDC_TMSVR_ADD_BTN", &P::OnAddServer),
                                 on_command(u"IDC_TMSVR_DEL_BTN", &P::OnDeleteServer),
                                 on_control(EN_KILLFOCUS, kHours, &P::OnCycleTyped),
                                 on_control(EN_KILLFOCUS, kDays, &P::OnCycleTyped),
                                 on_control(CBN_SELCHANGE, kDelimiter, &P::OnDelimiter)}};
    return &map;
}

void SysDtmPanel::prepare() {
    may_set_ = platform::options().set_clock;
    if (auto* const date = GetCtrl<DatePicker>(kDate)) date->SetKillFocusUpdate(1);
    join_spin(*this, kHoursSpin, kHours, 1, kMostHours);
    join_spin(*this, kDaysSpin, kDays, 1, kMostDays);
    show_owner_note(*this, u"IDC_DT_NOTE", may_set_ ? u"IDS_DT_BACK_NOTE" : u"IDS_DT_OWNER");
}

void SysDtmPanel::request() {
    is_known_ = false;
    if (ZnSession* const session = current_session()) session->GetDateTimeZone();
}

void SysDtmPanel::show() {
    if (auto* const date = GetCtrl<DatePicker>(kDate))
        date->SetDateFormat(formats_->lpCurDateFormat);
    fill_servers(servers_->szSelSvrName.c_str());
    show_fields(*this, kFields, *schedule_);
    check_button(*this, kHourly, schedule_->uMode == kSyncHourly);
    check_button(*this, kDaily, schedule_->uMode != kSyncHourly);
    check_button(*this, kOverwrite, suggests_deleting(*schedule_));
    check_button(*this, kSkip, !suggests_deleting(*schedule_));
    if (auto* const at = GetCtrl<TimePicker>(kAt))
        at->SetTime(schedule_->uHour, schedule_->uMin, schedule_->uSec);
    fill_formats();
    enable_schedule();
}

void SysDtmPanel::read() {
    read_text(*this, kServer, servers_->szSelSvrName);
    const auto limited = [this](const char16_t* edit, uint16_t value, int most) {
        const int64_t typed = read_number(*this, edit, value);  // an empty field gives 0
        return static_cast<uint16_t>(std::clamp<int64_t>(typed ? typed : value, 1, most));
    };
    const uint16_t hours = schedule_->uCycleHour, days = schedule_->uDay;
    read_fields(*this, kFields, *schedule_);
    schedule_->uCycleHour =
        schedule_->uCycleHour == hours ? hours : limited(kHours, hours, kMostHours);
    schedule_->uDay = schedule_->uDay == days ? days : limited(kDays, days, kMostDays);
    if (is_checked(*this, kHourly)) schedule_->uMode = kSyncHourly;
    if (is_checked(*this, kDaily) && schedule_->uMode == kSyncHourly) schedule_->uMode = kSyncDaily;
    const bool deletes = is_checked(*this, kOverwrite);
    if (deletes != suggests_deleting(*schedule_)) {
        schedule_->uOverwriteMode = deletes ? kClockOverwrite : kClockSkip;
        schedule_->uVer = kChosenVersion;
    }
    if (const auto* const at = GetCtrl<TimePicker>(kAt)) {
        int hour, minute, second;
        at->GetTime(hour, minute, second);
        schedule_->uHour = hour, schedule_->uMin = minute, schedule_->uSec = second;
    }
    const std::pair<const char16_t*, SetupText cfgSET_DTFORMAT::*> texts[] = {
        {kDateFormat, &cfgSET_DTFORMAT::lpCurDateFormat},
        {kTimeFormat, &cfgSET_DTFORMAT::lpCurTimeFormat},
        {kDelimiter, &cfgSET_DTFORMAT::lpCurDelimiter}};
    for (const auto& [box, text] : texts) {
        const std::u16string format = chosen_text(*this, box);
        if (!format.empty() && format != ((*formats_).*text).c_str())
            (*formats_).*text = format.c_str();
    }
}

void SysDtmPanel::enable(bool on) {
    SetupPanel::enable(on);
    for (const char16_t* const control : kClockControls)
        enable_ctrl(*this, control, on && is_known_ && may_set_);
    enable_ctrl(*this, u"IDC_DT_INTERNET_BTN", on);
    if (!may_set_) {  // these controls only serve to set the clock
        for (const char16_t* const control :
             {kServer, u"IDC_TMSVR_ADD_BTN", u"IDC_TMSVR_DEL_BTN", u"IDC_DT_INTERNET_BTN",
              u"IDC_TMSET_REBOOT_CHECK", kRegularly, kOverwrite, kSkip}) {
            enable_ctrl(*this, control, false);
        }
    }
    enable_schedule();
}

// ---- The clock

void SysDtmPanel::OnAnswer(const Response& answer) {
    if (answer.code() != response_to(kPkGetDateTimeZone)) return;
    if (const auto clock = answer.body<PKB_GET_DTZ_RSP>()) show_clock(*clock);
}

void SysDtmPanel::show_clock(const PKB_GET_DTZ_RSP& clock) {
    auto* const zones = GetCtrl<ComboBox>(kZone);
    if (zones) zones->DeleteAllItems();
    for (const PKB_GET_DTZ_RSP::Zone& zone : clock.zones) {
        if (zones) zones->AddItem(zone.display_name, zone.index);
        if (zone.standard_name == clock.zone.StandardName) zone_ = zone.index;
    }
    choose_if_listed(*this, kZone, zone_);
    const utime now = getcurutime();
    behind_ = now - clock.now;
    is_known_ = true;
    run_clock();
    StartTimer(kClockTimer, kSecond);
    if (is_loaded()) enable(true);
}

int SysDtmPanel::OnTimer(TimerEvent* event) {
    if (event->id != kClockTimer) return SetupPanel::OnTimer(event);
    tick();
    return 1;
}

void SysDtmPanel::run_clock() {
    date_runs_ = time_runs_ = true;
    tick();
}

// Writes nothing into the field that has the focus, because the user has typed there, or is about
// to.
void SysDtmPanel::tick() {
    const utime now = getcurutime() - behind_;
    auto* const date = GetCtrl<DatePicker>(kDate);
    auto* const time = GetCtrl<TimePicker>(kTime);
    const CWnd* const focus = GetFocus();
    const auto may_set = [focus](const auto* field) {
        return field && !(focus && (focus == field || field->IsChild(focus)));
    };
    if (date_runs_ && may_set(date)) date->SetDate(now);
    if (time_runs_ && may_set(time)) time->SetTime(now);
}

// The picker also reports a date when the user leaves it as it was.
void SysDtmPanel::OnDate(NMHDR* notice, Param*) {
    const auto& typed = *reinterpret_cast<const tagNMCaln*>(notice);
    if (!is_showing() &&
        CalnDay{typed.day, typed.month, typed.year} != CalnDay::of(getcurutime() - behind_))
        date_runs_ = false;
}

void SysDtmPanel::OnTime(NMHDR*, Param*) {
    if (!is_showing()) time_runs_ = false;
}

// The time that the user wants. A date or time that he has not changed is taken from the running
// clock and not from its field, which stands still while it has the focus.
utime SysDtmPanel::typed_time(utime now) const {
    utime time = now - behind_;
    if (auto* const date = GetCtrl<DatePicker>(kDate); date && !date_runs_) date->GetDate(time);
    if (const auto* const clock = GetCtrl<TimePicker>(kTime); clock && !time_runs_)
        clock->GetTime(time);
    return time;
}

void SysDtmPanel::OnSetClock() {
    const utime now = getcurutime();
    const utime wanted = typed_time(now);
    uint16_t mode = kClockOverwrite;  // means nothing for a clock that is set ahead
    if (wanted <= now - kSecond) {
        const auto alive = life();
        ClockBackPanel question(is_checked(*this, kOverwrite) ? kClockOverwrite : kClockSkip);
        if (question.DoModal() != IDOK || !*alive) return;
        mode = question.mode();
    }
    ZnSession* const session = current_session();
    const WaitCursor waiting;
    // First asks for the recorder's clock, only to wait until earlier requests are done, and then
    // adds the time that has passed. Otherwise the new time would wait behind those requests, and
    // set the clock too far back. What was recorded meanwhile could be deleted then.
    PKB_GET_DTZ_RSP clock;
    const bool listens = session && session->GetSyncDateTimeZone(&clock);
    const utime passed = getcurutime() - now;
    if (!listens || !session->SetSyncDateTime(wanted + passed, mode)) {
        const bool is_here = current_ctx() && current_ctx()->IsLocalSvr();
        tell(is_here && platform::keeps_clock_itself() ? u"IDS_DT_KEPT" : u"IDS_DT_NOT_ALLOWED");
    }
    request();
}

void SysDtmPanel::OnSetZone() {
    const uint32_t zone = chosen(*this, kZone, zone_);
    if (zone == zone_) return;
    const auto alive = life();
    if (MsgBox(LoadStringW(u"IDS_DT_ZONE_MSG"), LoadStringW(u"IDS_SET"),
               MB_YESNO | MB_ICONQUESTION) != IDYES ||
        !*alive) {
        return;
    }
    ZnSession* const session = current_session();
    const WaitCursor waiting;
    if (!session || !session->SetSyncTimezone(zone)) tell(u"IDS_DT_NOT_ALLOWED");
    request();
}

void SysDtmPanel::OnShowServerTime() {
    SYSTEMTIME utc{};
    const std::u16string server = typed_server();
    if (server.empty()) return;
    const WaitCursor waiting;
    if (!CSNTPClient().GetNTPServerTime(&utc, nullptr, server.c_str()))
        return tell(u"IDS_TMSVR_CONN_FAILED");
    utime theirs = 0, now;
    stmtoutime(&utc, nullptr, &theirs, 0);
    getcurutime(&now);
    behind_ = now - theirs;
    run_clock();
}

// ---- The time server

std::vector<std::u16string> SysDtmPanel::servers() const {
    std::vector<std::u16string> names;
    for (const cfgSET_TIMESVR_ITEM& item : servers_->items) names.push_back(item.lpSvrName.c_str());
    return names;
}

// The server that is typed, also one that is not in the list.
std::u16string SysDtmPanel::typed_server() const {
    SetupText name;
    read_text(*this, kServer, name);
    return name.c_str();
}

void SysDtmPanel::fill_servers(const std::u16string& selected) {
    auto* const box = GetCtrl<ComboBox>(kServer);
    if (!box) return;
    box->DeleteAllItems();
    int index = 0;
    for (const std::u16string& name : servers()) box->AddItem(name, index++);
    show_text(*this, kServer, selected.c_str(), kLongestServer);
}

void SysDtmPanel::OnAddServer() {
    const std::u16string name = typed_server();
    if (name.empty() || std::ranges::count(servers(), name)) return;
    servers_->items.push_back({.lpSvrName = name.c_str()});
    std::ranges::sort(servers_->items, {}, [](const cfgSET_TIMESVR_ITEM& item) {
        return std::u16string_view(item.lpSvrName.c_str());
    });
    fill_servers(name);
}

void SysDtmPanel::OnDeleteServer() {
    const auto* const box = GetCtrl<ComboBox>(kServer);
    if (!box || box->GetCurSel() < 0) return;
    servers_->items.erase(box->GetCurSel());
    fill_servers(servers_->items.size() ? servers_->items[0].lpSvrName.c_str() : u"");
}

int SysDtmPanel::OnCommand(CmdEvent* event) {
    const int result = SetupPanel::OnCommand(event);
    if (event->code == BN_CLICKED && !is_showing()) enable_schedule();
    return result;
}

// Shows the numbers as they were read, so that the user sees when they were limited.
void SysDtmPanel::OnCycleTyped() {
    if (is_showing() || !is_loaded()) return;
    read();
    show_fields(*this, kFields, *schedule_);
}

void SysDtmPanel::enable_schedule() {
    const bool on = is_loaded() && may_set_ && is_checked(*this, kRegularly);
    enable_ctrl(*this, kHourly, on);
    enable_ctrl(*this, kDaily, on);
    for (const char16_t* const control : {kHours, kHoursSpin})
        enable_ctrl(*this, control, on && is_checked(*this, kHourly));
    for (const char16_t* const control : {kDays, kDaysSpin, kAt})
        enable_ctrl(*this, control, on && is_checked(*this, kDaily));
}

// ---- How dates look

void SysDtmPanel::fill_formats() {
    const std::u16string delimiter = formats_->lpCurDelimiter.c_str();
    for (const char16_t* const id : {kDateFormat, kTimeFormat, kDelimiter}) {
        if (auto* const box = GetCtrl<ComboBox>(id)) box->DeleteAllItems();
    }
    auto *const dates = GetCtrl<ComboBox>(kDateFormat),
                *const times = GetCtrl<ComboBox>(kTimeFormat),
                *const delimiters = GetCtrl<ComboBox>(kDelimiter);
    if (!dates || !times || !delimiters) return;
    for (const cfgSET_DTFORMAT_ITEM& item : formats_->formats) {
        const std::u16string format = item.lpDtFormat.c_str();
        item.uType ? times->AddItem(format, 1)
                   : dates->AddItem(with_delimiter(format, delimiter), 0);
    }
    for (const cfgSET_DELIMITER_ITEM& item : formats_->delimiters)
        delimiters->AddItem(item.lpDelimiter.c_str(), item.uType);
    show_text(*this, kDateFormat, formats_->lpCurDateFormat);
    show_text(*this, kTimeFormat, formats_->lpCurTimeFormat);
    show_text(*this, kDelimiter, delimiter.c_str());
}

void SysDtmPanel::OnDelimiter() {
    auto* const dates = GetCtrl<ComboBox>(kDateFormat);
    if (!dates || is_showing()) return;
    const int selected = dates->GetCurSel();
    const std::u16string delimiter = chosen_text(*this, kDelimiter);
    dates->DeleteAllItems();
    for (const cfgSET_DTFORMAT_ITEM& item : formats_->formats) {
        if (!item.uType) dates->AddItem(with_delimiter(item.lpDtFormat.c_str(), delimiter), 0);
    }
    dates->SetCurSel(selected);
}

}  // namespace zn
