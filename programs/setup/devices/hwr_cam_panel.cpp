#include "programs/setup/devices/hwr_cam_panel.h"

#include "app/panels/shared/choices.h"
#include "app/panels/shared/panel_help.h"
#include "app/panels/shared/value_field.h"
#include "common/time/utime.h"
#include "config/rules.h"
#include "gui/controls/cameras/cam_sel_ctrl.h"
#include "gui/controls/fields/combo_box.h"
#include "platform/files/root.h"
#include "programs/setup/devices/alarm_links.h"
#include "programs/setup/devices/ip_cam_set_panel.h"
#include "programs/setup/devices/ptz_setup_panel.h"
#include "programs/setup/page/cameras/cameras.h"
#include "programs/setup/page/cameras/pictures.h"
#include "programs/setup/page/fields.h"
#include "programs/setup/page/list_items.h"
#include "programs/setup/page/serial_line.h"
#include "programs/setup/preview/preview.h"
#include "programs/setup/recording/recorded_rates.h"

namespace zn {
namespace {

constexpr int kMostNetworkCameras = 4, kLongestName = 127;
constexpr char16_t kNetwork[] = u"IDC_CAM_IPCAM_COMB", kPtz[] = u"IDC_CAM_PTZ_COMB",
                   kAlarms[] = u"IDC_CAM_ALARMS", kCopyTo[] = u"IDC_PIC_APPLYTO_COMBO",
                   kGain[] = u"IDC_PIC_AGC_CHECK";
constexpr Choice kOnOff[] = {{u"IDS_USE", 1}, {u"IDS_UNUSED", 0}};

constexpr Field<cfgSET_CAM_INFO> kFields[] = {
    {u"IDC_CAM_NAME_EDIT", &cfgSET_CAM_INFO::szName, kLongestName},
    {u"IDC_CAM_USE_COMB", &cfgSET_CAM_INFO::bEnable},
    {u"IDC_CAM_COVERT_COMBO", &cfgSET_CAM_INFO::bCovert},
    {kNetwork, &cfgSET_CAM_INFO::bUseIpCam},
    {kGain, &cfgSET_CAM_INFO::bAgc},
};

// The stored value that users see as 0: the picture as the camera makes it.
constexpr int kUnadjusted = 127;
constexpr struct {
    ValueField field;
    uint16_t cfgSET_CAM_INFO::* value;
    uint32_t kind;  // names the adjustment to the recorder
} kAdjustments[] = {
    {{u"IDC_PIC_BRIGHTNESS_SLIDER", u"IDC_PIC_BRIGHTNESS_EDIT", -127, 128},
     &cfgSET_CAM_INFO::btBrightness,
     1},
    {{u"IDC_PIC_CONTRAST_SLIDER", u"IDC_PIC_CONTRAST_EDIT", -127, 128},
     &cfgSET_CAM_INFO::btContrast,
     2},
    {{u"IDC_PIC_SATURATION_SLIDER", u"IDC_PIC_SATURATION_EDIT", -127, 128},
     &cfgSET_CAM_INFO::btSaturation,
     4},
    {{u"IDC_PIC_HUE_SLIDER", u"IDC_PIC_HUE_EDIT", -127, 128}, &cfgSET_CAM_INFO::btHue, 8},
};
constexpr uint32_t kAutomaticGain = 512;

// Has the recorder apply the adjustments of `wanted` that differ from those of `shown`. With `all`,
// the recorder gets those of kAdjustments even when they are equal.
void show_adjusted(int camera, const cfgSET_CAM_INFO& shown, const cfgSET_CAM_INFO& wanted,
                   bool all = false) {
    ZnSession* const session = current_session();
    if (!session) return;
    for (const auto& [field, value, kind] : kAdjustments) {
        if (all || shown.*value != wanted.*value)
            session->ChgVidAdj(camera, kind, static_cast<uint8_t>(wanted.*value));
    }
    if (shown.bAgc != wanted.bAgc) session->ChgVidAdj(camera, kAutomaticGain, wanted.bAgc);
}

void show_all_adjusted(const cfgSET_CAMERA& shown, const cfgSET_CAMERA& wanted) {
    for (int i = 0; i < wanted.items.size(); ++i)
        show_adjusted(i, shown.items.get(i), wanted.items[i]);
}

constexpr std::pair<uint8_t, const char16_t*> kModes[] = {
    {kRecordAlways, u"IDS_REC_MODE_CONTINUOUS"},  {kRecordMotion, u"IDS_REC_MODE_MOTION"},
    {kRecordObjectWatch, u"IDS_REC_MODE_OBJWCH"}, {kRecordAlarm, u"IDS_REC_MODE_ALARM"},
    {kRecordPreAlarm, u"IDS_REC_MODE_PREALARM"},  {kRecordPos, u"IDS_REC_MODE_ATMPOS"}};

std::u16string text_of_modes(uint8_t modes) {
    std::u16string text;
    for (const auto& [mode, text_id] : kModes) {
        if (!(modes & mode)) continue;
        if (!text.empty()) text += u", ";
        text += LoadStringW(text_id);
    }
    return text.empty() ? LoadStringW(u"IDS_CAM_NOT_RECORDED") : text;
}

}  // namespace

const MessageMap* HwrCamPanel::GetMessageMap() const {
    using P = HwrCamPanel;
    static const MessageMap map{SetupPanel::GetMessageMap(),
                                {
                                    on_command(u"IDC_PIC_INIT_BTN", &P::OnReset),
                                    on_command(kGain, &P::adjust),
                                    on_control(CBN_SELCHANGE, kCopyTo, &P::OnCopy),
                                    on_control(CBN_SELCHANGE, kNetwork, &P::OnNetworkCamera),
                                    on_command(u"IDC_CAM_IPCAM_SET_BTN", &P::OnAddress),
                                    on_control(CBN_SELCHANGE, kPtz, &P::OnPtz),
                                    on_command(u"IDC_CAM_PTZ_SET_BTN", &P::OnPtzSettings),
                                }};
    return &map;
}

void HwrCamPanel::prepare() {
    for (const char16_t* const box : {u"IDC_CAM_USE_COMB", u"IDC_CAM_COVERT_COMBO", kNetwork, kPtz})
        fill_choices(*this, box, kOnOff);
    if (auto* const cells = GetCtrl<CamSelCtrl>(kAlarms)) cells->SetColCount(8);
}

void HwrCamPanel::request() { ports_ = recorder_ports(); }

std::u16string HwrCamPanel::camera_name() const {
    const char16_t* const name = cameras_->items.get(curCam).szName;
    return *name ? name : format(u"%s %d", LoadStringW(u"IDS_CAM"), curCam + 1);
}

void HwrCamPanel::show() {
    const cfgSET_CAM_INFO& camera = cameras_->items.get(curCam);
    SetChildWndText(u"IDC_CAM_TITLE", camera_name());
    show_fields(*this, kFields, camera);
    for (const auto& [field, value, kind] : kAdjustments)
        show_value(*this, field, camera.*value - kUnadjusted);
    fill_copy_list(*this, kCopyTo, curCam);
    show_ptz(ptz_->items.get(curCam));

    show_contacts(*this, kAlarms, setup_line().GetArmInCount(),
                  linked_inputs(*alarms_, &cfgSET_EVT_ARMIN_ITEM::cbLinkCam, curCam));

    show_recording();
    enable_buttons();
    preview().Show(curCam);
}

void HwrCamPanel::read() {
    cfgSET_CAM_INFO camera = cameras_->items.get(curCam);
    read_fields(*this, kFields, camera);
    for (const auto& [field, value, kind] : kAdjustments) {
        camera.*value = static_cast<uint16_t>(value_of(*this, field, camera.*value - kUnadjusted) +
                                              kUnadjusted);
    }
    put_item(cameras_->items, curCam, camera);

    cfgSET_PTZINFO ptz = ptz_->items.get(curCam);
    ptz.bPTZUsed = static_cast<uint8_t>(chosen(*this, kPtz, ptz.bPTZUsed));
    put_item(ptz_->items, curCam, ptz);

    uint64_t inputs = linked_inputs(*alarms_, &cfgSET_EVT_ARMIN_ITEM::cbLinkCam, curCam);
    read_cells(*this, kAlarms, inputs);
    link_inputs(*alarms_, &cfgSET_EVT_ARMIN_ITEM::cbLinkCam, curCam, inputs,
                setup_line().GetArmInCount());
}

void HwrCamPanel::enable(bool on) {
    SetupPanel::enable(on);
    enable_buttons();
}

void HwrCamPanel::enable_buttons() {
    const bool network = chosen(*this, kNetwork, 0);
    enable_ctrl(*this, u"IDC_CAM_IPCAM_SET_BTN", is_loaded() && network);
    enable_ctrl(*this, u"IDC_CAM_PTZ_SET_BTN", is_loaded() && chosen(*this, kPtz, 0));
    const std::string file = platform::root_folder() + "/cameras";
    SetChildWndText(u"IDC_CAM_IPCAM_NOTE", network
                                               ? LoadStringW(u"IDS_CAM_IPCAM_ON")
                                               : format(LoadStringW(u"IDS_CAM_IPCAM_OFF"), file));
}

// Refuses a network camera that was just switched on without an address, because its input would
// stay dark.
bool HwrCamPanel::check() {
    for (int i = 0; i < cameras_->items.size(); ++i) {
        const cfgSET_CAM_INFO& camera = cameras_->items[i];
        if (!camera.bUseIpCam || cameras_.saved().items.get(i).bUseIpCam) continue;
        if (*camera.ipcameras.get(0).szIpCamAddr) continue;
        const std::u16string name = format(u"%s %d", LoadStringW(u"IDS_CAM"), i + 1);
        MsgBox(LoadStringW(u"IDS_INVALID_IPCAM_ADDR"), name.c_str());
        return false;
    }
    return true;
}

// ---- What the recorder does with the camera at this moment

void HwrCamPanel::show_recording() {
    SYSTEMTIME now{};
    GetCurDateTime(now);
    const int day = schedule_day(now, is_holiday(*holidays_, now.wYear, now.wMonth, now.wDay));
    const int cell = schedule_cell(now);
    const int type = plan_->items.get(day).uIdx[cell];
    if (!cameras_->items.get(curCam).bEnable || !is_in_use(curCam)) {
        for (const char16_t* const figure :
             {u"IDC_CAM_INFO_RES_SET", u"IDC_CAM_INFO_FRAME_SET", u"IDC_CAM_INFO_QUA_SET"})
            SetChildWndText(figure, u"–");
        SetChildWndText(u"IDC_CAM_INFO_REC_TYPE_SET", LoadStringW(u"IDS_CAM_NOT_RECORDED"));
        return;
    }
    const cfgSET_FRAME_INFO& frame = types_->items.get(type).frames.get(curCam);
    std::vector<CameraRates> rates = recorded_rates(types_->items.get(type));
    share_board(rates, recorder_board());
    SetChildWndText(u"IDC_CAM_INFO_RES_SET", format(u"%d × %d", frame.uWidth, frame.uHeight));
    SetChildWndText(u"IDC_CAM_INFO_FRAME_SET", rates.at(curCam).rate);
    SetChildWndText(u"IDC_CAM_INFO_QUA_SET", quality_text(frame.vqtRecQlt));
    SetChildWndText(u"IDC_CAM_INFO_REC_TYPE_SET",
                    text_of_modes(hours_->items.get(day).tables.get(curCam).uIdx[cell]));
}

// ---- The picture's adjustment

void HwrCamPanel::adjust() {
    const cfgSET_CAM_INFO before = cameras_->items.get(curCam);
    read();
    show_adjusted(curCam, before, cameras_->items.get(curCam));
}

int HwrCamPanel::OnNotify(NotifyEvent* event) {
    for (const auto& adjustment : kAdjustments) {
        if (follow_slider(*this, adjustment.field, *event)) adjust();
    }
    return SetupPanel::OnNotify(event);
}

int HwrCamPanel::OnCommand(CmdEvent* event) {
    for (const auto& adjustment : kAdjustments) {
        if (!is_showing() && follow_edit(*this, adjustment.field, *event)) adjust();
    }
    return SetupPanel::OnCommand(event);
}

void HwrCamPanel::OnReset() {
    for (const auto& adjustment : kAdjustments) show_value(*this, adjustment.field, 0);
    read();
    const cfgSET_CAM_INFO& camera = cameras_->items.get(curCam);
    // Sends equal values, too, because the recorder may show others than the record says.
    show_adjusted(curCam, camera, camera, true);
}

void HwrCamPanel::OnCopy() {
    if (is_showing()) return;
    read();
    const cfgSET_CAM_INFO& source = cameras_->items.get(curCam);
    for (const int target : take_copy_targets(*this, kCopyTo, curCam)) {
        const cfgSET_CAM_INFO before = cameras_->items.get(target);
        cfgSET_CAM_INFO camera = before;
        for (const auto& adjustment : kAdjustments)
            camera.*adjustment.value = source.*adjustment.value;
        camera.bAgc = source.bAgc;
        show_adjusted(target, before, camera);
        put_item(cameras_->items, target, camera);
    }
}

// Undoes in the recorder what was only tried out.
void HwrCamPanel::on_dropped() { show_all_adjusted(*cameras_, cameras_.saved()); }

// While another console is in front, the recorder shows the adjustments that are saved.
void HwrCamPanel::OnFront(int front) {
    if (!is_loaded()) return;
    read();
    front ? show_all_adjusted(cameras_.saved(), *cameras_)
          : show_all_adjusted(*cameras_, cameras_.saved());
}

// ---- Network cameras

void HwrCamPanel::OnNetworkCamera() {
    if (is_showing()) return;
    int others = 0;
    for (int i = 0; i < cameras_->items.size(); ++i)
        others += i != curCam && cameras_->items[i].bUseIpCam;
    if (chosen(*this, kNetwork, 0) && others >= kMostNetworkCameras) {
        choose(*this, kNetwork, 0);
        const std::string file = platform::root_folder() + "/cameras";
        MsgBox(format(LoadStringW(u"IDS_MAX_IPCAM"), file).c_str(), LoadStringW(u"IDS_SET"));
        return;
    }
    enable_buttons();
}

void HwrCamPanel::OnAddress() {
    read();
    cfgSET_CAM_INFO camera = cameras_->items.get(curCam);
    IpCamSetPanel panel(camera_name(), camera.ipcameras.get(0));
    const auto alive = life();
    if (panel.DoModal() != IDOK || !*alive || !is_loaded()) return;
    put_item(camera.ipcameras, 0, panel.info());
    put_item(cameras_->items, curCam, camera);
}

// ---- Cameras that pan, tilt and zoom

void HwrCamPanel::show_ptz(const cfgSET_PTZINFO& ptz) {
    choose_if_listed(*this, kPtz, ptz.bPTZUsed);
    constexpr int kSpeedThatDoesNotFit = 115200;
    const int speed =
        ptz.nPTZBps == uint16_t(kSpeedThatDoesNotFit) ? kSpeedThatDoesNotFit : ptz.nPTZBps;
    SetChildWndText(u"IDC_PTZ_INFO_SET",
                    ptz.bPTZUsed ? format(LoadStringW(u"IDS_CAM_PTZ_IS"),
                                          ptz.szPTZModelName.c_str(), speed, ptz.nPTZAddress)
                                 : u"");
}

void HwrCamPanel::OnPtz() {
    if (is_showing()) return;
    read();
    cfgSET_PTZINFO ptz = ptz_->items.get(curCam);
    const auto names_model = [](const char16_t* text) {
        return [text](const cfgSET_PTZ_LIST_ITEM& item) {
            return ZnStringW(text).compare_nocase(item.szName) == 0;
        };
    };
    const auto& models = models_->items;
    if (ptz.bPTZUsed) {
        if (models.size() && std::ranges::none_of(models, names_model(ptz.szPTZModelName))) {
            const auto* const usual = std::ranges::find_if(models, names_model(u"VORN MV-PT"));
            ptz.szPTZModelName = (usual == models.end() ? models[0] : *usual).szName;
        }
        ptz.uPort = port_for(ports_, ptz.uPort, *keypads_, *tills_, {});
    } else {
        ptz.szPTZModelName = ptz_.saved().items.get(curCam).szPTZModelName;
    }
    put_item(ptz_->items, curCam, ptz);
    show_ptz(ptz);
    enable_buttons();
}

void HwrCamPanel::OnPtzSettings() {
    read();
    request();  // asks for the ports again, because the PC's owner may have entered one meanwhile
    PtzSetupPanel panel(camera_name(), ptz_->items.get(curCam), *models_, ports_);
    const auto alive = life();
    if (panel.DoModal() != IDOK || !*alive || !is_loaded()) return;
    put_item(ptz_->items, curCam, panel.info());
    show_ptz(panel.info());
}

}  // namespace zn
