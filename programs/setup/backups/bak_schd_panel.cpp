#include "programs/setup/backups/bak_schd_panel.h"

#include <algorithm>

#include "app/panels/shared/choices.h"
#include "app/panels/shared/panel_help.h"
#include "common/time/utime.h"
#include "gui/controls/cameras/cam_sel_ctrl.h"
#include "gui/controls/fields/combo_box.h"
#include "gui/controls/masked/time_picker.h"
#include "programs/setup/page/cameras/cameras.h"
#include "programs/setup/page/fields.h"

namespace zn {
namespace {

constexpr int kMostBackups = 20, kLongestName = 126;
constexpr char16_t kName[] = u"IDC_EDIT_BAK_TITLE", kPeriod[] = u"IDC_COMBO_BAK_TYPE",
                   kCameras[] = u"IDC_BAK_ITEMS_CAMSEL", kSound[] = u"IDC_BAK_EVT_AUD";

// The page's rows "Starts", "Copies from" and "up to". The period decides which boxes of a row are
// shown.
constexpr struct {
    const char16_t *month, *day, *weekday, *clock;
    uint16_t BakEntry::*month_value, BakEntry::*day_value, BakEntry::*weekday_value;
    utime BakEntry::* clock_value;
} kRows[] = {
    {u"IDC_COMBO_BAK_YEAR_START", u"IDC_COMBO_BAK_MONTH_START", u"IDC_COMBO_BAK_WEEK_START",
     u"IDC_TMPKR_BAK_DAY_START", &BakEntry::uStartMonth, &BakEntry::uStartDay,
     &BakEntry::uStartTimeDOW, &BakEntry::utStartTime},
    {u"IDC_COMBO_BAK_YEAR_SRANGE", u"IDC_COMBO_BAK_MONTH_SRANGE", u"IDC_COMBO_BAK_WEEK_SRANGE",
     u"IDC_TMPKR_BAK_DAY_SRANGE", &BakEntry::uRangeStartMonth, &BakEntry::uRangeStartDay,
     &BakEntry::uRangeStartDOW, &BakEntry::utRangeStart},
    {u"IDC_COMBO_BAK_YEAR_ERANGE", u"IDC_COMBO_BAK_MONTH_ERANGE", u"IDC_COMBO_BAK_WEEK_ERANGE",
     u"IDC_TMPKR_BAK_DAY_ERANGE", &BakEntry::uRangeEndMonth, &BakEntry::uRangeEndDay,
     &BakEntry::uRangeEndDOW, &BakEntry::utRangeEnd}};

int skin_left(const SkinEngine& panel, ControlId id) {
    RcRule rule;
    return panel.GetResRszRule(id, rule) ? rule.left.value() : 0;
}

// Shows a control with its left edge at `left`, or where the skin has it, and returns where the
// next one begins. Asks the skin for the place each time, because the control may still stand where
// another period has put it.
constexpr int kOwnPlace = -1, kGap = 10;
int put(SkinEngine& panel, ControlId id, int left) {
    RcRule rule;
    if (!panel.GetResRszRule(id, rule)) return left;
    if (left != kOwnPlace) rule.left.SetValue(left);
    panel.SetRszRule(id, rule);
    show_ctrl(panel, id, true);
    return rule.left.value() + rule.right.value() + kGap;  // rule.right is the width
}

}  // namespace

BakSchdPanel::BakSchdPanel()
    : EntryPage(PMS_SET_BACKUP, {u"IDC_LISTCTRL_BAK_LIST",
                                 u"IDC_BTN_BAK_ADD",
                                 u"IDC_BTN_BAK_EDT",
                                 u"IDC_BTN_BAK_DEL",
                                 {{u"IDS_NO", 40},
                                  {u"IDS_NAME", 170},
                                  {u"IDS_BAK_LIST_COLUMN_SCHEDULE_TYPE", 110},
                                  {u"IDS_BAK_LIST_COLUMN_START_TIME", 180},
                                  {u"IDS_BAK_LIST_COLUMN_TIME_RANGE", 360},
                                  {u"IDS_BAK_WHAT", 560}},
                                 kMostBackups}) {}

const MessageMap* BakSchdPanel::GetMessageMap() const {
    using P = BakSchdPanel;
    static const MessageMap map = [this] {
        std::vector<MapEntry> entries{
            on_command(u"IDC_BTN_BAK_MEDIA_PATH", &P::OnBrowse),
            on_control(CBN_SELCHANGE, kPeriod, &P::OnPeriod),
            on_control(CBN_SELCHANGE, u"IDC_COMBO_BAK_MEDIA_TYPE", &P::OnMedium),
            on_control(CBN_SELCHANGE, u"IDC_COMBO_BAK_MEDIA_DEVICE", &P::OnDevice),
        };
        for (const auto& row : kRows) {
            entries.push_back(on_control(CBN_SELCHANGE, row.month, &P::OnMonth));
            entries.push_back(on_control(CBN_SELCHANGE, row.day, &P::OnDay));
        }
        for (const RecordingKind& kind : kRecordingKinds)
            entries.push_back(on_command(kind.box, &P::show_sound));
        return MessageMap{EntryPage::GetMessageMap(), entries};
    }();
    return &map;
}

void BakSchdPanel::prepare() {
    EntryPage::prepare();
    if (auto* const cells = GetCtrl<CamSelCtrl>(kCameras)) cells->SetColCount(8);
    const auto fill = [this](ControlId id, int count, int first, const auto& text_of) {
        auto* const box = GetCtrl<ComboBox>(id);
        for (int i = 0; box && i < count; ++i) box->AddItem(text_of(i), first + i);
    };
    fill(kPeriod, std::size(kPeriodTexts), 0, [](int i) { return LoadStringW(kPeriodTexts[i]); });
    for (const auto& row : kRows) {
        fill(row.month, 12, 1,
             [](int i) { return LoadStringW(format(u"IDS_MONTH_%d", i + 1).c_str()); });
        fill(row.weekday, std::size(kWeekdayTexts), 0,
             [](int i) { return LoadStringW(kWeekdayTexts[i]); });
    }
}

void BakSchdPanel::enable(bool on) {
    EntryPage::enable(on);
    enable_ctrl(*this, kSound, false);
    enable_ctrl(*this, u"IDC_EDIT_BAK_MEDIA_PATH", false);
}

EntryRow BakSchdPanel::row_of(int number, const Item& entry) const {
    const auto texts = row_texts(number, entry, formats_->lpCurTimeFormat);
    return {texts.begin(), texts.end()};
}

void BakSchdPanel::begin_entry(Item& entry) const {
    for (const auto& row : kRows) entry.*row.month_value = entry.*row.day_value = 1;
    // Only the time of day counts: midnight. The date is the second day of `utime`, because in some
    // zones the first midnight lies before `utime` begins.
    localutime_to_utime(kDay, entry.utStartTime);
    entry.utRangeStart = entry.utStartTime;
    entry.utRangeEnd = entry.utStartTime + kMinute;
    for (const RecordingKind& kind : kRecordingKinds) entry.uCtg |= kind.bits;
}

std::u16string BakSchdPanel::refusal(const Item& entry, int) const { return zn::refusal(entry); }

// ---- The entry that is edited

void BakSchdPanel::show_entry(const Item& entry) {
    show_text(*this, kName, entry.szBackListName, kLongestName);
    choose(*this, kPeriod, entry.uTimeType);
    for (size_t i = 0; i < std::size(kRows); ++i) {
        const auto& row = kRows[i];
        choose(*this, row.month, entry.*row.month_value);
        choose(*this, row.weekday, entry.*row.weekday_value);
        chosen_days_[i] = std::max<int>(entry.*row.day_value, 1);
        show_days(i);
        if (auto* const clock = GetCtrl<TimePicker>(row.clock))
            clock->SetTime(entry.*row.clock_value);
    }
    show_period();
    for (const RecordingKind& kind : kRecordingKinds)
        check_button(*this, kind.box, (entry.uCtg & kind.bits) == kind.bits);
    show_cameras(*this, kCameras, entry.cbCtgItem);
    show_target(entry);
}

void BakSchdPanel::read_entry(Item& entry) const {
    read_text(*this, kName, entry.szBackListName);
    entry.uTimeType = chosen(*this, kPeriod, entry.uTimeType);
    for (const auto& row : kRows) {
        const auto take = [&](ControlId box, uint16_t BakEntry::* value) {
            entry.*value = chosen(*this, box, entry.*value);
        };
        if (entry.uTimeType == kBakYearly) take(row.month, row.month_value);
        if (entry.uTimeType == kBakYearly || entry.uTimeType == kBakMonthly)
            take(row.day, row.day_value);
        if (entry.uTimeType == kBakWeekly) take(row.weekday, row.weekday_value);
        if (const auto* const clock = GetCtrl<TimePicker>(row.clock))
            clock->GetTime(entry.*row.clock_value);
    }
    entry.uCtg = 0;
    for (const RecordingKind& kind : kRecordingKinds) {
        if (is_checked(*this, kind.box)) entry.uCtg |= kind.bits;
    }
    read_cells(*this, kCameras, entry.cbCtgItem);
    read_target(entry);
}

int BakSchdPanel::shown_days(int row) const {
    const bool in_month = chosen(*this, kPeriod, 0) == kBakYearly;
    return days_in_month(in_month ? chosen(*this, kRows[row].month, 1) : 1);
}

// Shows the month's last day in place of a day that the month lacks.
void BakSchdPanel::show_days(int row) {
    auto* const box = GetCtrl<ComboBox>(kRows[row].day);
    if (!box) return;
    const int days = shown_days(row);
    box->DeleteAllItems();
    for (int i = 1; i <= days; ++i) box->AddItem(format(u"%d", i), i);
    choose(*this, kRows[row].day, std::min(chosen_days_[row], days));
}

void BakSchdPanel::OnMonth() {
    for (size_t i = 0; i < std::size(kRows); ++i) show_days(i);
}

void BakSchdPanel::OnDay() {
    for (size_t i = 0; i < std::size(kRows); ++i) {
        const int day = chosen(*this, kRows[i].day, 1);
        if (day != std::min(chosen_days_[i], shown_days(i))) chosen_days_[i] = day;
    }
}

void BakSchdPanel::show_period() {
    const int32_t period = chosen(*this, kPeriod, 0);
    const int first = skin_left(*this, kRows[0].month);
    for (size_t i = 0; i < std::size(kRows); ++i) {
        const auto& row = kRows[i];
        for (const char16_t* const box : {row.month, row.day, row.weekday})
            show_ctrl(*this, box, false);
        int next = first;
        if (period == kBakWeekly) next = put(*this, row.weekday, first);
        if (period == kBakMonthly) next = put(*this, row.day, first);
        if (period == kBakYearly) {
            put(*this, row.month, kOwnPlace);
            put(*this, row.day, kOwnPlace);
            next = kOwnPlace;
        }
        put(*this, row.clock, next);
        show_days(i);
    }
    show_ctrl(*this, u"IDC_BAK_MONTH_LBL", period == kBakYearly);
    show_ctrl(*this, u"IDC_BAK_DAY_LBL", period != kBakDaily);
    place_label(u"IDC_BAK_DAY_LBL", period == kBakWeekly ? kRows[0].weekday : kRows[0].day);
    place_label(u"IDC_BAK_TIME_LBL", kRows[0].clock);
    RecalcLayout(1, 1);
}

void BakSchdPanel::place_label(ControlId label, ControlId field) {
    RcRule rule, place;
    if (!GetRszRule(label, rule) || !GetRszRule(field, place)) return;
    rule.left = place.left;
    SetRszRule(label, rule);
}

void BakSchdPanel::show_sound() {
    const auto is_chosen = [this](const RecordingKind& kind) {
        return kind.bits != kRecAudio && is_checked(*this, kind.box);
    };
    check_button(*this, kSound, std::ranges::any_of(kRecordingKinds, is_chosen));
}

}  // namespace zn
