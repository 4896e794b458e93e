#include "programs/setup/events/mot_panel.h"

#include "app/panels/settings/colour_panel.h"
#include "app/panels/shared/choices.h"
#include "common/time/utime.h"
#include "gui/controls/cameras/mot_set_ctrl.h"
#include "gui/controls/fields/combo_box.h"
#include "gui/controls/fields/slider_ctrl.h"
#include "gui/controls/signs/picture.h"
#include "platform/drawing/icons.h"
#include "programs/setup/page/cameras/cameras.h"
#include "programs/setup/page/fields.h"
#include "programs/setup/page/list_items.h"
#include "programs/setup/preview/preview.h"

namespace zn {
namespace {

constexpr char16_t kMotion[] = u"IDC_RUN_MOTION", kObjects[] = u"IDC_RUN_OBJWCH",
                   kDayKind[] = u"IDC_SCHD_COMBO", kArea[] = u"IDC_MOTION_AREA_COMBO",
                   kHours[] = u"IDC_MOTION_TIMEZONE_SET_BTN",
                   kCopyHours[] = u"IDC_MOTION_APPLY_TIMEZONE_CHECK",
                   kCopyTo[] = u"IDC_MOTION_APPLYTO_COMBO", kRecorded[] = u"IDC_MOTION_LINK_CAMSEL",
                   kOutputs[] = u"IDC_MOTION_ARMLINK_CAMSEL", kColour[] = u"IDC_MOTION_COLOR",
                   kCopyGrid[] = u"IDC_MOTION_APPLY_BLOCKS_CHECK",
                   kCopyLevel[] = u"IDC_MOTION_APPLY_RSP_CHECK",
                   kCopyBefore[] = u"IDC_MOTION_APPLY_PREREC_CHECK",
                   kCopyAfter[] = u"IDC_MOTION_APPLY_POSTREC_CHECK";
constexpr const char16_t* kCopied[] = {kCopyHours, kCopyGrid, kCopyLevel, kCopyBefore, kCopyAfter};
const PresetBoxes kPreset{u"IDC_MOTION_PTZCAM_COMBO", u"IDC_MOTION_PRESET_COMBO"};
constexpr Choice kDays[] = {{u"IDS_WEEKDAY", 0}, {u"IDS_SATURDAY", 1}, {u"IDS_HOLIDAY", 2}};

constexpr int kMostSeconds = 60, kLeastAlone = 3, kIcon = 20;
template <class Item>
constexpr Field<Item> kFields[] = {
    {u"IDC_MOTION_PRERECTIME_COMBO", &Item::uPreRecTime},
    {u"IDC_MOTION_POSTRECTIME_COMBO", &Item::uPostRecTime},
    {u"IDC_MOTION_FULLSCR_COMBO", &Item::uFullScreen},
    {u"IDC_MOTION_BEEP_CHECK", &Item::bUseBeep},
};

template <class Zone>
WatchZone watched(const Zone& zone) {
    WatchZone watched{zone.uBlockCnt, zone.uLevel};
    std::ranges::copy(zone.uMdSet, watched.rows.begin());
    return watched;
}

void fill_seconds(const SkinEngine& panel, ControlId id, int from) {
    auto* const box = panel.GetCtrl<ComboBox>(id);
    for (int seconds = from; box && seconds <= kMostSeconds; ++seconds)
        box->AddItem(format(u"%d %s", seconds, LoadStringW(u"IDS_SEC")), seconds);
}

}  // namespace

const MessageMap* MotPanel::GetMessageMap() const {
    using P = MotPanel;
    static const MessageMap map{
        SetupPanel::GetMessageMap(),
        {
            on_command(kCopyHours, &P::enable_copying),
            on_command(kCopyGrid, &P::enable_copying),
            on_command(kCopyLevel, &P::enable_copying),
            on_command(kCopyBefore, &P::enable_copying),
            on_command(kCopyAfter, &P::enable_copying),
            on_command(kMotion, &P::OnMode),
            on_command(kObjects, &P::OnMode),
            on_control(CBN_SELCHANGE, kDayKind, &P::OnArea),
            on_control(CBN_SELCHANGE, kArea, &P::OnArea),
            on_command(kHours, &P::OnHours),
            on_command(u"IDC_MOTION_COLOR_BTN", &P::OnColour),
            on_control(CBN_SELCHANGE, kCopyTo, &P::OnCopy),
            on_notify(MotSetCtrl::kChanged, u"IDC_MOTION_AREA", &P::OnPainted),
            on_notify(kSliderMoving, u"IDC_MOTION_BLOCKS_SLIDER", &P::OnGrid),
            on_command(u"IDC_MOTION_ALLAREA_SET_BTN", &P::OnMarkAll),
            on_command(u"IDC_MOTION_ALLAREA_CLR_BTN", &P::OnClearAll),
        }};
    return &map;
}

void MotPanel::prepare() {
    StartTimer(kPlateTimer, kPlateMs);
    fill_choices(*this, kDayKind, kDays);
    area_colours_.Create(kIcon, kIcon);
    auto* const areas = GetCtrl<ComboBox>(kArea);
    if (areas) areas->SetImgList(&area_colours_);
    for (int area = 0; area < kMotionAreas; ++area) {
        const HICON square = platform::symbol_icon(u"stop", kIcon, kAreaColours[area]);
        area_colours_.Add(square);
        platform::DestroyIcon(square);
        if (!areas) continue;
        areas->AddItem(area_name(area), area);
        areas->SetItemImage(area, area);
    }
    fill_seconds(*this, u"IDC_MOTION_PRERECTIME_COMBO", 1);
    fill_seconds(*this, u"IDC_MOTION_POSTRECTIME_COMBO", 1);
    if (auto* const alone = GetCtrl<ComboBox>(u"IDC_MOTION_FULLSCR_COMBO"))
        alone->AddItem(LoadStringW(u"IDS_UNUSED"), 0);
    fill_seconds(*this, u"IDC_MOTION_FULLSCR_COMBO", kLeastAlone);
}

// Opens the area that is in force now, because changes to another one would seem to have no effect.
void MotPanel::open_area() {
    area_ = area_in_force(motion_->items.get(curCam), *holidays_, getcurutime());
}

void MotPanel::show() {
    if (opened_ != curCam) {
        opened_ = curCam;
        for_objects_ = objects_->items.get(curCam).bUse;
        open_area();
    }
    fill_presets(*this, kPreset);
    fill_copy_list(*this, kCopyTo, curCam);
    check_button(*this, kMotion, !for_objects_);
    check_button(*this, kObjects, for_objects_);
    choose(*this, kDayKind, area_.day);
    choose(*this, kArea, area_.area);
    const COLORREF colour = motion_->items.get(curCam).zones.get(0).clrRGB;
    if (auto* const patch = GetCtrl<Picture>(kColour)) patch->SetColor(colour);
    if (grid()) grid()->SetMarkColour(colour);
    for_objects_ ? show_item(*objects_) : show_item(*motion_);
    enable_hours();
    show_plate();
    preview().Take(curCam);
}

template <class Record>
void MotPanel::show_item(const Record& record) {
    const auto& item = record.items.get(curCam);
    show_fields(*this, kFields<typename decltype(record.items)::Item>, item);
    show_cameras(*this, kRecorded, item.uLinkCam);
    show_contacts(*this, kOutputs, setup_line().GetArmOutCount(), item.uLinkArmOut);
    show_preset(*this, kPreset, item.uPresetCam, item.uPresetNum);
    show_area(watched(item.zones.get(zone())));
}

void MotPanel::read() { for_objects_ ? read_item(*objects_) : read_item(*motion_); }

template <class Record>
void MotPanel::read_item(Record& record) {
    auto item = record.items.get(curCam);
    read_fields(*this, kFields<typename decltype(record.items)::Item>, item);
    read_cells(*this, kRecorded, item.uLinkCam);
    read_cells(*this, kOutputs, item.uLinkArmOut);
    read_preset(*this, kPreset, item.uPresetCam, item.uPresetNum);
    if (zone() < item.zones.size()) {
        auto& edited = item.zones[zone()];
        const WatchZone area = read_area(watched(edited));
        edited.uBlockCnt = area.blocks;
        edited.uLevel = area.level;
        std::ranges::copy(area.rows, edited.uMdSet);
    }
    put_item(record.items, curCam, item);
}

void MotPanel::enable(bool on) {
    SetupPanel::enable(on);
    enable_hours();
    // Removes the last picture, because the user may have logged out.
    if (!on && grid()) grid()->RemImg();
}

// Objects have one area for all days.
void MotPanel::enable_hours() {
    const bool on = is_loaded() && !for_objects_;
    for (const char16_t* const control : {kDayKind, kArea, kHours, kCopyHours})
        enable_ctrl(*this, control, on);
    if (!on) check_button(*this, kCopyHours, false);
    enable_copying();
}

// Without a ticked box, nothing would be copied to the chosen cameras.
void MotPanel::enable_copying() {
    const auto is_ticked = [this](const char16_t* box) { return is_checked(*this, box); };
    enable_ctrl(*this, kCopyTo, is_loaded() && std::ranges::any_of(kCopied, is_ticked));
}

// Switches between the settings for motion and those for objects. `bUse` only notes which of them
// this page shows. What the recorder looks for, and when, is set in the recording schedule.
void MotPanel::OnMode() {
    const bool for_objects = is_checked(*this, kObjects);
    if (is_showing() || for_objects == for_objects_) return;
    read();
    for_objects_ = for_objects;
    if (curCam < motion_->items.size()) motion_->items[curCam].bUse = !for_objects;
    if (curCam < objects_->items.size()) objects_->items[curCam].bUse = for_objects;
    open_area();
    show_again();
}

void MotPanel::OnArea() {
    if (is_showing()) return;
    read();
    area_ = {chosen(*this, kDayKind, area_.day), chosen(*this, kArea, area_.area)};
    show_again();
}

void MotPanel::OnHours() {
    read();
    if (curCam >= motion_->items.size()) return;
    MotSchdSetPanel panel;
    panel.SetCurSchdMode(area_.day);
    panel.AddZoneItem(curCam, motion_->items[curCam].zones);
    const auto alive = life();
    const int camera = curCam;
    if (panel.DoModal() != IDOK || !*alive || camera != curCam || !is_loaded()) return;
    motion_->items[curCam].zones = panel.zones();
}

void MotPanel::OnColour() {
    if (!motion_->items.get(curCam).zones.size()) return;
    ColourPanel panel(u"IDS_COLOUR", motion_->items[curCam].zones[0].clrRGB);
    const auto alive = life();
    const int camera = curCam;
    if (panel.DoModal() != IDOK || !*alive || camera != curCam || !is_loaded()) return;
    read();
    motion_->items[curCam].zones[0].clrRGB = panel.colour();
    show_again();
}

void MotPanel::OnCopy() {
    if (is_showing()) return;
    const std::vector<int> targets = take_copy_targets(*this, kCopyTo, curCam);
    read();
    for_objects_ ? copy_item(*objects_, targets) : copy_item(*motion_, targets);
}

template <class Record>
void MotPanel::copy_item(Record& record, const std::vector<int>& targets) {
    const WhatToCopy what{.hours = is_checked(*this, kCopyHours),
                          .grid = is_checked(*this, kCopyGrid),
                          .sensitivity = is_checked(*this, kCopyLevel),
                          .before = is_checked(*this, kCopyBefore),
                          .after = is_checked(*this, kCopyAfter)};
    for (const int target : targets) {
        if (std::max(target, curCam) < record.items.size())
            copy_settings(record.items[curCam], record.items[target], what);
    }
}

}  // namespace zn
