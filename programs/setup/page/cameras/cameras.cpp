#include "programs/setup/page/cameras/cameras.h"

#include "app/panels/shared/choices.h"
#include "app/panels/shared/panel_help.h"
#include "gui/controls/cameras/cam_sel_ctrl.h"
#include "gui/controls/fields/combo_box.h"
#include "platform/text/format.h"
#include "programs/setup/page/fields.h"
#include "programs/setup/page/setup_line.h"

namespace zn {
namespace {

constexpr int kNobody = -2, kAll = -1;
constexpr int kMostPresets = 10;

CamSelCtrl* row_of(const SkinEngine& panel, ControlId cells, int count) {
    auto* const row = panel.GetCtrl<CamSelCtrl>(cells);
    if (row && row->GetCamCount() != count) row->SetCamCount(count);
    return row;
}

void add_number(ComboBox& box, const char16_t* word, int number, Param data) {
    box.AddItem(platform::format(u"%s %d", LoadStringW(word), number), data);
}

void add_cameras(ComboBox& box, int but) {
    for (int camera = 0; camera < setup_line().GetCamCount(); ++camera) {
        if (camera != but && may_see_camera(camera)) box.AddItem(camera_name(camera), camera);
    }
}

}  // namespace

bool may_see_camera(int camera) {
    return camera >= 0 && camera < setup_line().GetCamCount() &&
           setup_line().IsUserPms(PMS_CAM1 + camera);
}

bool is_in_use(int camera) {
    return !(current_ctx() && current_ctx()->GetCamState(camera) & kCameraOff);
}

void show_cameras(const SkinEngine& panel, ControlId cells, uint64_t mask) {
    CamSelCtrl* const row = row_of(panel, cells, setup_line().GetCamCount());
    if (!row) return;
    row->SetCamSelMask(mask);
    for (int camera = 0; camera < row->GetCamCount(); ++camera)
        row->SetCamEnable(camera, may_see_camera(camera));
}

void show_contacts(const SkinEngine& panel, ControlId cells, int count, uint64_t mask) {
    if (CamSelCtrl* const row = row_of(panel, cells, count)) row->SetCamSelMask(mask);
}

void read_cells(const SkinEngine& panel, ControlId cells, uint64_t& mask) {
    if (const auto* const row = panel.GetCtrl<CamSelCtrl>(cells)) row->GetCamSel(mask);
}

void fill_copy_list(const SkinEngine& panel, ControlId id, int source) {
    auto* const box = panel.GetCtrl<ComboBox>(id);
    if (!box) return;
    box->ChooseOnlyWhenOpen();
    box->DeleteAllItems();
    box->AddItem(u"--------------", kNobody);
    box->AddItem(LoadStringW(u"IDS_APPLY_ALL"), kAll);
    add_cameras(*box, source);
    box->SetCurSel(0);
}

std::vector<int> take_copy_targets(const SkinEngine& panel, ControlId id, int source) {
    const int choice = chosen(panel, id, kNobody);
    if (choice == kNobody) return {};
    choose(panel, id, kNobody);
    if (choice != kAll) return {choice};
    std::vector<int> targets;
    for (int camera = 0; camera < setup_line().GetCamCount(); ++camera) {
        if (camera != source && may_see_camera(camera)) targets.push_back(camera);
    }
    return targets;
}

void fill_presets(const SkinEngine& panel, PresetBoxes boxes) {
    if (auto* const box = panel.GetCtrl<ComboBox>(boxes.camera)) {
        box->DeleteAllItems();
        add_cameras(*box, -1);
    }
    if (auto* const box = panel.GetCtrl<ComboBox>(boxes.preset)) {
        box->DeleteAllItems();
        box->AddItem(LoadStringW(u"IDS_UNUSED"), 0);
        for (int preset = 1; preset <= kMostPresets; ++preset)
            add_number(*box, u"IDS_PRESET", preset, preset);
    }
}

void show_preset(const SkinEngine& panel, PresetBoxes boxes, uint16_t camera, uint16_t preset) {
    choose_if_listed(panel, boxes.camera, camera);
    choose_if_listed(panel, boxes.preset, preset);
}

void read_preset(const SkinEngine& panel, PresetBoxes boxes, uint16_t& camera, uint16_t& preset) {
    camera = static_cast<uint16_t>(chosen(panel, boxes.camera, camera));
    preset = static_cast<uint16_t>(chosen(panel, boxes.preset, preset));
}

}  // namespace zn
