#include "gui/controls/masked/time_picker.h"

#include <algorithm>
#include <ranges>

#include "common/time/utime.h"
#include "gui/controls/fields/edit.h"
#include "gui/controls/fields/spin_ctrl.h"
#include "gui/controls/schedules/day_plan.h"

namespace zn {
namespace {

constexpr uint32_t kSpinId = 10;
enum Field { kHourField, kMinuteField, kSecondField };

// When the clock is put forward from 2:00 to 3:00, the user may still type 2:30, which gives 3:30
// as `time`. Returns the moment of the change instead, so that a search from there misses nothing.
// The change lies at most `passed_over` (here an hour) before `time`.
utime change_before(utime time, utime passed_over) {
    const auto moments = std::views::iota(time - passed_over, time + 1);
    return *std::ranges::partition_point(moments, [](utime t) { return !_utime_is_dst(&t); });
}

}  // namespace

void TimePicker::OnInit(InitEvent* event) {
    NumberPicker::OnInit(event);
    auto* const spin = new SpinCtrl;
    spin->Create(WS_VISIBLE, {}, this, kSpinId);
    spin->SetDrawing(GetDrawing(kDrawOwn, IDCDR_TMP_SPINCTRL));
    spin->EnableWindow(IsEnableWnd());
    AddWnd(spin);
    SetOffset(0, SpinCtrl::kWidth);
    SetFormat(IsStyle(time_picker_style::kNoSecond) ? u"##:##" : u"##:##:##", u'#', kDigits);
    SetTime(0, 0, 0);
}

void TimePicker::OnSize(SizeEvent* event) {
    NumberPicker::OnSize(event);
    if (CWnd* const spin = GetWndItem(kSpinId))
        spin->MoveWindow({event->width - SpinCtrl::kWidth, 0, event->width, event->height});
}

void TimePicker::SetTime(int hour, int minute, int second) {
    set_value(kHourField, hour);
    set_value(kMinuteField, minute);
    set_value(kSecondField, second);
    typed_ = false;
}

void TimePicker::SetTime(utime time) {
    given_ = time;
    const SYSTEMTIME local = utime_to_localstm(time);
    SetTime(local.wHour, local.wMinute, local.wSecond);
}

void TimePicker::GetTime(int& hour, int& minute, int& second) const {
    hour = value_of(kHourField);
    minute = value_of(kMinuteField);
    second = value_of(kSecondField);
}

void TimePicker::GetTime(utime& time) const {
    SYSTEMTIME local = utime_to_localstm(time);
    local.wHour = value_of(kHourField);
    local.wMinute = value_of(kMinuteField);
    local.wSecond = value_of(kSecondField);
    local.wMilliseconds = 0;
    localstm_to_utime(local, time, 1);

    const SYSTEMTIME read_back = utime_to_localstm(time);
    const utime typed = second_of_day(local) * kSecond;
    const utime passed_over = (second_of_day(read_back) * kSecond - typed + kDay) % kDay;
    // Backup schedules store a time of day as a `time` in the year 0, and ignore its date. In zones
    // with daylight time in January, the clock is put forward at the very start of that year. So
    // its first day has no 0:30, and 0:30 of the second day is stored instead.
    if (local.wYear == 0 && passed_over) {
        localutime_to_utime(kDay + typed, time);
    } else if (passed_over) {
        time = change_before(time, passed_over);
    }
    stay_in_given_hour(time);
}

// When the clock is put back, it shows an hour twice, and a typed time means the first one. But if
// SetTime was given a moment of the second one, the time stays there.
void TimePicker::stay_in_given_hour(utime& time) const {
    utime given_reading = 0, first = 0, reading = 0, later_reading = 0;
    utime_to_localutime(given_, given_reading);
    localutime_to_utime(given_reading, first);
    const utime later = time + given_ - first;
    utime_to_localutime(time, reading);
    utime_to_localutime(later, later_reading);
    if (reading == later_reading) time = later;
}

void TimePicker::tell(bool left_field, bool back) {
    tagNMTime record{.hdr = {nullptr, 0, kChanged}, .left_field = left_field, .back = back};
    GetTime(record.hour, record.minute, record.second);
    SetTime(record.hour, record.minute, record.second);
    SendNotify(&record.hdr);
}

void TimePicker::OnEditNotify(int item, uint32_t code) {
    const int field = Index2Field(item);
    if (code == EN_SETFOCUS) {
        last_field_ = field;
    } else if (code == EN_UPDATE && !is_setting()) {
        typed_ = true;
        check_typing(field, 0);
    } else if (code == EN_KILLFOCUS && typed_) {
        tell(true);
    }
}

int TimePicker::OnNotify(NotifyEvent* event) {
    if (event->id != kSpinId || event->header->code != kSpinStepped)
        return NumberPicker::OnNotify(event);
    step(last_field_, reinterpret_cast<const NMCTRL*>(event->header)->index);
    return 1;
}

}  // namespace zn
