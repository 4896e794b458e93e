#include "programs/setup/devices/ptz_setup_panel.h"

#include "common/files/fs.h"
#include "config/ptz_scripts.h"
#include "config/setup_file.h"
#include "gui/controls/fields/combo_box.h"
#include "gui/engine/dialogs/file_panel.h"
#include "platform/files/path_parts.h"
#include "platform/text/trim.h"
#include "programs/setup/page/fields.h"
#include "programs/setup/page/serial_line.h"
#include "services/storage/stg_device.h"

namespace zn {
namespace {

constexpr char16_t kModel[] = u"IDC_PTZ_MODEL";
constexpr int kMostAddresses = 256;

// The models that stand first in the list, in this order, if the recorder has them.
constexpr std::u16string_view kUsualModels[] = {u"VORN MV-PT",
                                                u"Pelco D",
                                                u"Pelco P",
                                                u"Vicon",
                                                u"Sensormatic(ultra7)",
                                                u"BBV",
                                                u"Vision 360",
                                                u"Videotec",
                                                u"Bosch(Op3)",
                                                u"Bosch(Op5)",
                                                u"Bosch(Op8)",
                                                u"GE(kalatel)",
                                                u"VORN AF Zoom camera",
                                                u"MV-HL517",
                                                u"Panasonic-CS850",
                                                u"Ultrak-FastraxII",
                                                u"Samsung"};

constexpr SerialBoxes kLine = {u"IDC_PTZ_PORT",    u"IDC_PTZ_BPS",     u"IDC_PTZ_MODE",
                               u"IDC_PTZ_PARITY",  u"IDC_PTZ_DATABIT", u"IDC_PTZ_STOPBIT",
                               u"IDC_PTZ_NO_PORTS"};

constexpr Field<cfgSET_PTZINFO> kFields[] = {
    {u"IDC_PTZ_ADDRESS", &cfgSET_PTZINFO::nPTZAddress},
    {u"IDC_PTZ_PORT", &cfgSET_PTZINFO::uPort},
    {u"IDC_PTZ_BPS", &cfgSET_PTZINFO::nPTZBps},
    {u"IDC_PTZ_MODE", &cfgSET_PTZINFO::uMode},
    {u"IDC_PTZ_PARITY", &cfgSET_PTZINFO::uParity},
    {u"IDC_PTZ_DATABIT", &cfgSET_PTZINFO::uDatabit},
    {u"IDC_PTZ_STOPBIT", &cfgSET_PTZINFO::uStopbit},
};

size_t place_of(const char16_t* model) {
    const auto* const usual = std::ranges::find_if(kUsualModels, [&](std::u16string_view name) {
        return ZnStringW(std::u16string(name).c_str()).compare_nocase(model) == 0;
    });
    return usual - std::begin(kUsualModels);
}

}  // namespace

// Overwrites no script of a listed model, because other cameras may use it.
const char16_t* add_ptz_script(const std::u16string& script, cfgSET_PTZ_LIST& models) {
    const std::optional<std::u16string> model = read_ptz_model(script);
    const std::u16string name(platform::trimmed(model.value_or(u""), u" "));
    if (name.empty()) return u"IDS_FAIL_PTZFILE";
    const std::u16string folder = ptz_script_folder();
    const bool listed = is_listed_ptz_model(models, name);
    const std::u16string present = listed ? find_ptz_script(folder, name) : u"";
    if (!present.empty())
        return read_setup_file(present) == read_setup_file(script) ? nullptr
                                                                   : u"IDS_PTZ_HAS_SCRIPT";
    if (folder.empty()) return u"IDS_PTZ_NOT_COPIED";
    std::u16string target = folder + u'\\' + platform::name_of(script);
    if (!target.ends_with(u".lua")) target += u".lua";  // the recorder looks into no other files
    if (fs_is_exist(target.c_str()) && read_ptz_model(target) != model)
        return u"IDS_PTZ_FILE_TAKEN";
    if (!fs_cpy_file(script.c_str(), target.c_str())) return u"IDS_PTZ_NOT_COPIED";
    if (!listed) models.items.push_back({.szName = name});
    return nullptr;
}

PtzSetupPanel::PtzSetupPanel(const std::u16string& camera, const cfgSET_PTZINFO& info,
                             cfgSET_PTZ_LIST& models, const PKB_GET_COMPORT_RSP& ports)
    : OkCancelPanel(u"IDP_PTZ_SETUP"),
      camera_(camera),
      info_(info),
      models_(models),
      ports_(ports) {}

void PtzSetupPanel::OnInit(InitEvent* event) {
    OkCancelPanel::OnInit(event);
    SetWndText(format(LoadStringW(u"IDS_PTZ_OF"), camera_));
    fill_serial_line(*this, kLine, ports_, {.one_stop_bit = 1, .speed_bits = 16});
    if (auto* const box = GetCtrl<ComboBox>(u"IDC_PTZ_ADDRESS")) {
        for (int i = 0; i < kMostAddresses; ++i) box->AddItem(format(u"%d", i), i);
    }
    fill_models(info_.szPTZModelName);
    show_fields(*this, kFields, info_);
}

void PtzSetupPanel::fill_models(const char16_t* chosen) {
    auto* const box = GetCtrl<ComboBox>(kModel);
    if (!box) return;
    std::vector<std::u16string> names;
    for (const cfgSET_PTZ_LIST_ITEM& item : models_.items) names.emplace_back(item.szName);
    std::ranges::stable_sort(names, {},
                             [](const std::u16string& name) { return place_of(name.c_str()); });
    box->DeleteAllItems();
    for (const std::u16string& name : names) box->AddItem(name);
    show_text(*this, kModel, chosen);
}

void PtzSetupPanel::add_models() {
    const std::u16string filters =
        format(u"%s (*.lua)|*.lua|%s (*.*)|*.*||", LoadStringW(u"IDS_LUA_FILES"),
               LoadStringW(u"IDS_ALL_FILES"));
    FilePanel panel(kFileOpen, nullptr, 0, filters.c_str(), 0);
    panel.SetAllowMultiSel(1);
    panel.SetActiveDBMask(StgDevice::GetDriveMask(1, 1, 1, 0, 1, nullptr));
    const auto alive = life();
    if (panel.DoModal() != IDOK || !*alive) return;
    SetupText chosen = info_.szPTZModelName;
    read_text(*this, kModel, chosen);
    for (int i = 0; i < panel.GetSelCount(); ++i) {
        const char16_t* const why = add_ptz_script(panel.GetSelPath(i), models_);
        if (!why) continue;
        MsgBox(LoadStringW(why), panel.GetSelFileName(i).c_str());
        if (!*alive) return;
    }
    fill_models(chosen);
}

void PtzSetupPanel::OnOK() {
    read_text(*this, kModel, info_.szPTZModelName);
    read_fields(*this, kFields, info_);
    EndDialog(IDOK);
}

int PtzSetupPanel::OnCommand(CmdEvent* event) {
    if (event->code == BN_CLICKED && event->id == Id(u"IDC_PTZ_MODEL_ADD")) return add_models(), 1;
    if (event->code == BN_CLICKED && event->id == Id(u"IDC_PTZ_PORT_DEFAULT"))
        return reset_serial_line(*this, kLine), 1;
    return OkCancelPanel::OnCommand(event);
}

}  // namespace zn
