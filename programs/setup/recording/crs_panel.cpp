#include "programs/setup/recording/crs_panel.h"

#include "app/panels/settings/colour_panel.h"
#include "app/panels/shared/panel_help.h"
#include "gui/controls/fields/combo_box.h"
#include "gui/controls/schedules/cam_schd_ctrl.h"
#include "gui/controls/signs/picture.h"
#include "media/base/qualities.h"
#include "media/base/video_formats.h"
#include "programs/setup/page/cameras/cameras.h"
#include "programs/setup/page/list_items.h"
#include "programs/setup/recording/recorded_rates.h"

namespace zn {
namespace {

constexpr int kTypes = 5, kDays = 3, kHours = 24, kCellsOfHour = 6, kLongestName = 127;
constexpr char16_t kType[] = u"IDC_SET_CAMSCHD_TYPE", kPlan[] = u"IDC_SET_CAMSCHD",
                   kColour[] = u"IDC_SET_CAMSCHD_TYPE_COLOR",
                   kChangeColour[] = u"IDC_SET_CAMSCHD_TYPE_COLOR_BTN";
constexpr const char16_t* kDayNames[] = {u"IDS_WEEKDAY", u"IDS_SATURDAY", u"IDS_HOLIDAY"};

constexpr CameraTable::Column kColumns[] = {{CameraTable::kCamera, 94, u"IDS_CAMERA"},
                                            {CameraTable::kRate, 120, u"IDS_CRS_FRAME"},
                                            {CameraTable::kQuality, 110, u"IDS_CRS_QUALITY"},
                                            {CameraTable::kResolution, 90, u"IDS_CRS_RESOLUTION"},
                                            {CameraTable::kEmergencyRate, 120, u"IDS_CRS_EFRAME"},
                                            {CameraTable::kCopy, 100, u"IDS_APPLY_TO"}};

}  // namespace

CrsPanel::CrsPanel() : SetupPanel(PMS_SET_CAMSCHD), table_(*this, u"IDC_GRID_CAMFRAME", kColumns) {}

const MessageMap* CrsPanel::GetMessageMap() const {
    using P = CrsPanel;
    static const MessageMap map{SetupPanel::GetMessageMap(),
                                {
                                    on_control(CBN_SELCHANGE, kType, &P::OnType),
                                    on_control(CBN_EDITCHANGE, kType, &P::OnName),
                                    on_command(kChangeColour, &P::OnColour),
                                    on_notify(CamSchdCtrl::kSelected, kPlan, &P::OnHours),
                                }};
    return &map;
}

void CrsPanel::prepare() {
    auto* const plan = GetCtrl<CamSchdCtrl>(kPlan);
    if (!plan) return;
    constexpr uint32_t kOnlyHours = 10000;  // selections snap to whole hours
    plan->SetTimeSubMark(kOnlyHours);
    for (int day = 0; day < kDays; ++day) plan->SetRowName(day, LoadStringW(kDayNames[day]));
    if (auto* const box = GetCtrl<ComboBox>(kType)) box->LimitText(kLongestName);
}

void CrsPanel::show() {
    table_.share(recorder_board());
    table_.make(PictureUse::kRecording,
                types_->items.get(0).frames.get(0).vrfResFmt & kVideoStandard);
    if (auto* const box = GetCtrl<ComboBox>(kType)) {
        box->DeleteAllItems();
        for (int i = 0; i < std::min(kTypes, types_->items.size()); ++i)
            box->AddItem(types_->items[i].szName.c_str(), i);
    }
    show_type();
    show_plan();
}

void CrsPanel::show_type() {
    if (auto* const box = GetCtrl<ComboBox>(kType)) box->SetCurSel(type_);
    if (auto* const colour = GetCtrl<Picture>(kColour)) colour->SetColor(type().uRGB);
    std::vector<bool> on;
    for (int i = 0; i < setup_line().GetCamCount(); ++i) on.push_back(is_in_use(i));
    std::vector<CameraRates> rates = recorded_rates(type());
    for (CameraRates& camera : rates) camera.used = true;
    frames_ = type().frames;
    table_.show(rates, on);
}

void CrsPanel::show_plan() {
    auto* const plan = GetCtrl<CamSchdCtrl>(kPlan);
    if (!plan) return;
    for (int i = 0; i < types_->items.size(); ++i) plan->SetClr(i, types_->items[i].uRGB);
    plan->RemAllRec();
    for (int day = 0; day < kDays; ++day) {
        for (int hour = 0; hour < kHours; ++hour) {
            plan->AddRec(day, time_of_day(hour * 3600), time_of_day((hour + 1) * 3600),
                         plan_->items.get(day).uIdx[hour * kCellsOfHour]);
        }
    }
}

void CrsPanel::read() {
    read_type();
    read_plan();
}

// Takes over only what the user has changed. The other cameras keep what was asked for, though the
// board may deliver less just now.
void CrsPanel::read_type() {
    cfgSET_CAMABL_INFO type = this->type();
    type.frames = frames_;
    for (int i = 0; i < std::ssize(table_.cameras()); ++i) {
        if (!table_.is_changed(i)) continue;
        const CameraRates& camera = table_.cameras()[i];
        const SIZE size = frame_size(camera.resolution);
        put_item(type.frames, i,
                 {.uRecQuality = static_cast<uint16_t>(quality_of_code(camera.quality)),
                  .vrfResFmt = camera.resolution,
                  .uWidth = static_cast<uint16_t>(size.cx),
                  .uHeight = static_cast<uint16_t>(size.cy),
                  .uFrameRate = static_cast<uint16_t>(camera.rate),
                  .uFrameRateX = static_cast<uint16_t>(camera.emergency_rate),
                  .vqtRecQlt = camera.quality});
    }
    put_item(types_->items, type_, type);
}

// Writes only the hours that the user has changed: the cells of an hour may differ in the record,
// and the page shows only the first.
void CrsPanel::read_plan() {
    const auto* const plan = GetCtrl<CamSchdCtrl>(kPlan);
    if (!plan) return;
    for (int day = 0; day < kDays; ++day) {
        cfgSET_CAMTIME table = plan_->items.get(day);
        for (int i = 0; i < plan->GetRecCount(day); ++i) {
            const tagCrSchdData& span = *plan->GetRec(day, i);
            const int end = (second_of_day(span.end) + 1) / 3600;  // the day ends at 23:59:59
            for (int hour = second_of_day(span.start) / 3600; hour < end; ++hour) {
                uint8_t* const cells = table.uIdx + hour * kCellsOfHour;
                if (*cells != span.type) std::fill_n(cells, kCellsOfHour, span.type);
            }
        }
        put_item(plan_->items, day, table);
    }
}

void CrsPanel::enable(bool on) {
    SetupPanel::enable(on);
    table_.enable(on);
}

// ---- What the user does

int CrsPanel::OnNotify(NotifyEvent* event) {
    return table_.follow(*event) || SetupPanel::OnNotify(event);
}

int CrsPanel::OnCommand(CmdEvent* event) {
    return table_.follow(*event) || SetupPanel::OnCommand(event);
}

void CrsPanel::OnType() {
    const auto* const box = GetCtrl<ComboBox>(kType);
    if (is_showing() || !box || box->GetCurSel() < 0) return;
    read();
    type_ = box->GetCurSel();
    show_again();
}

void CrsPanel::OnName() {
    if (is_showing() || type_ >= types_->items.size()) return;
    std::u16string name;
    GetChildWndText(kType, name);
    types_->items[type_].szName = name;
    if (auto* const box = GetCtrl<ComboBox>(kType)) box->SetItemText(type_, name);
}

void CrsPanel::OnColour() {
    ColourPanel panel(u"IDS_CRS_COLOUR", type().uRGB);
    const auto alive = life();
    if (panel.DoModal() != IDOK || !*alive || !is_loaded() || type_ >= types_->items.size()) return;
    types_->items[type_].uRGB = panel.colour();
    if (auto* const colour = GetCtrl<Picture>(kColour)) colour->SetColor(panel.colour());
    if (auto* const plan = GetCtrl<CamSchdCtrl>(kPlan)) plan->SetClr(type_, panel.colour());
}

void CrsPanel::OnHours(NMHDR*, Param*) {
    if (auto* const plan = GetCtrl<CamSchdCtrl>(kPlan)) plan->SetSelRecSchd(type_);
}

}  // namespace zn
