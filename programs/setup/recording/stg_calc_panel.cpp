#include "programs/setup/recording/stg_calc_panel.h"

#include <cstdlib>

#include "app/panels/shared/panel_help.h"
#include "gui/controls/fields/edit.h"
#include "platform/text/utf.h"
#include "programs/setup/page/cameras/cameras.h"
#include "programs/setup/recording/recorded_rates.h"

namespace zn {
namespace {

constexpr char16_t kTimeOption[] = u"IDC_CALC_OPT_TIME", kSizeOption[] = u"IDC_CALC_OPT_SIZE",
                   kSize[] = u"IDC_CALC_HDDSIZE_EDIT", kMonths[] = u"IDC_CALC_MONTH_EDIT",
                   kDays[] = u"IDC_CALC_DAY_EDIT", kNeeded[] = u"IDC_HDDSIZE_LABEL",
                   kTimeNames[] = u"IDC_TIME_LABEL1", kTimes[] = u"IDC_TIME_LABEL2";
constexpr int kDaysOfMonth = 30;

constexpr CameraTable::Column kColumns[] = {{CameraTable::kUse, 26, u"IDS_SYS_RESTART_USE"},
                                            {CameraTable::kCamera, 78, u"IDS_CAMERA"},
                                            {CameraTable::kRate, 106, u"IDS_CRS_FRAME"},
                                            {CameraTable::kQuality, 88, u"IDS_CRS_QUALITY"},
                                            {CameraTable::kResolution, 88, u"IDS_CRS_RESOLUTION"},
                                            {CameraTable::kHours, 84, u"IDS_CRS_RECTIME"},
                                            {CameraTable::kCopy, 106, u"IDS_APPLY_TO"}};

// The number in an edit. Returns 0 for a text that holds anything but digits and points. Otherwise
// "2 TB" would count as 2 GB.
double number_in(const SkinEngine& panel, ControlId edit) {
    std::u16string text;
    panel.GetChildWndText(edit, text);
    const bool is_number = text.find_first_not_of(u"0123456789.") == text.npos;
    return is_number ? std::strtod(platform::to_utf8(text).c_str(), nullptr) : 0;
}

// Gives less than two days in hours, because nobody thinks in parts of a day.
std::u16string days_text(double days) {
    return days < 2 ? format(u"%.1f %s", days * 24, LoadStringW(u"IDS_RETENTION_HOUR"))
                    : format(u"%.0f %s", days, LoadStringW(u"IDS_RETENTION_DAY"));
}

}  // namespace

StgCalcPanel::StgCalcPanel()
    : SetupPanel(PMS_SET_CAMSCHD), table_(*this, u"IDC_GRID_CAMFRAME", kColumns) {}

const MessageMap* StgCalcPanel::GetMessageMap() const {
    using P = StgCalcPanel;
    static const MessageMap map{SetupPanel::GetMessageMap(),
                                {
                                    on_command(kTimeOption, &P::enable_fields),
                                    on_command(kSizeOption, &P::enable_fields),
                                    on_command(u"IDC_CALCULATION", &P::OnCalculate),
                                }};
    return &map;
}

void StgCalcPanel::prepare() {
    check_button(*this, kTimeOption, true);
    if (auto* const edit = GetCtrl<Edit>(kSize)) edit->LimitText(8);
    for (const char16_t* const id : {kMonths, kDays}) {
        if (auto* const edit = GetCtrl<Edit>(id)) edit->LimitText(5);
    }
}

void StgCalcPanel::show() {
    const cfgSET_CAMABL_INFO& type = types_->items.get(0);
    table_.share(recorder_board());
    table_.make(PictureUse::kRecording, type.frames.get(0).vrfResFmt & kVideoStandard);
    std::vector<CameraRates> cameras = recorded_rates(type);
    for (int i = 0; i < std::ssize(cameras); ++i) cameras[i].used &= may_see_camera(i);
    table_.show(cameras, std::vector(cameras.size(), true));
}

void StgCalcPanel::enable(bool on) {
    SetupPanel::enable(on);
    table_.enable(on);
    enable_fields();
}

void StgCalcPanel::enable_fields() {
    const bool by_size = is_checked(*this, kTimeOption);
    enable_ctrl(*this, kSize, is_loaded() && by_size);
    enable_ctrl(*this, kMonths, is_loaded() && !by_size);
    enable_ctrl(*this, kDays, is_loaded() && !by_size);
}

int StgCalcPanel::OnNotify(NotifyEvent* event) {
    return table_.follow(*event) || SetupPanel::OnNotify(event);
}

int StgCalcPanel::OnCommand(CmdEvent* event) {
    return table_.follow(*event) || SetupPanel::OnCommand(event);
}

void StgCalcPanel::OnCalculate() {
    const bool by_size = is_checked(*this, kTimeOption);
    const double size = number_in(*this, kSize);
    const double days = number_in(*this, kMonths) * kDaysOfMonth + number_in(*this, kDays);
    if (std::ranges::none_of(table_.cameras(), &CameraRates::used))
        return void(warn(u"IDS_SEL_CAM_ONEMORE"));
    if (by_size && size <= 0) return void(warn(u"IDS_WARN_INSERT_SIZE_MSG"));
    if (!by_size && days <= 0) return void(warn(u"IDS_WARN_INSERT_MONTHDAY_MSG"));

    const double a_day = gigabytes_a_day(table_.cameras());
    SetChildWndText(u"IDC_DAY_LABEL", format(u"%.2f GB", a_day));
    SetChildWndText(u"IDC_RESULT_LBL",
                    LoadStringW(by_size ? u"IDS_CALC_LASTS" : u"IDS_CALC_NEEDED"));
    SetChildWndText(kNeeded, by_size ? u"" : format(u"%.2f GB", days * a_day));
    // Shows either the needed size or the time that the disk lasts: both have the same place.
    show_ctrl(*this, kNeeded, !by_size);
    for (const char16_t* const id : {kTimeNames, kTimes}) show_ctrl(*this, id, by_size);
    show_time(a_day, by_size ? size : 0);
    const double street = street_gigabytes_a_day(table_.cameras());
    SetChildWndText(
        u"IDC_CALC_NOTE",
        by_size ? format(LoadStringW(u"IDS_CALC_STREET_LASTS"), street, days_text(size / street))
                : format(LoadStringW(u"IDS_CALC_STREET_NEEDS"), street, days * street));
}

void StgCalcPanel::show_time(double a_day, double gigabytes) {
    const DiskTime time = time_of_disk(gigabytes, a_day);
    std::u16string names, values;
    const auto add = [&](const char16_t* name, const std::u16string& value) {
        names += std::u16string(LoadStringW(name)) + u"\r\n";
        values += value + u"\r\n";
    };
    if (time.total_hours > 0) {
        add(u"IDS_CALC_HOUR_LABEL", format(u"%.1f", time.total_hours));
        add(u"IDS_CALC_OR", u"");
    }
    if (time.months) add(u"IDS_CALC_MONTH_LABEL", format(u"%d", time.months));
    if (time.days) add(u"IDS_CALC_DAY_LABEL", format(u"%d", time.days));
    if (time.hours >= 0.05) add(u"IDS_CALC_HOUR_LABEL", format(u"%.1f", time.hours));
    SetChildWndText(kTimeNames, names);
    SetChildWndText(kTimes, values);
}

}  // namespace zn
