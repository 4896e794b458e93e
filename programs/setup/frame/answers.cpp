// Handles what the recorder answers and tells. What the frame does not need itself goes to the
// page.
#include "app/common/application/frame_cmn.h"
#include "app/console/live/news.h"
#include "app/context/consoles/connections.h"
#include "app/panels/shared/panel_help.h"
#include "config/records/cameras.h"
#include "config/records/network.h"
#include "programs/setup/bars/workspace_panel.h"
#include "programs/setup/frame/frame.h"
#include "programs/setup/frame/tables.h"
#include "programs/setup/page/setup_panel.h"

namespace zn {
namespace {

void take_server_info(SetupFrame& frame, AppCtx& recorder, const PKB_SVR_INFO_RSP& info) {
    recorder.SetSvrInfoRsp(info);
    SetFrameSubTitle(info.model);
    if (SetupPanel* const page = GetCurPage()) page->OnSvrInfo();
    frame.preview.follow();
    recorder.GetSession()->LoadSetup(kSetupKeypad);
}

void take_rights(SetupFrame& frame, AppCtx& recorder, const PKB_USER_PMS_RSP& answer) {
    if (!is_about_user(recorder, answer)) return;
    recorder.SetUserPms(answer.rights);
    if (SetupPanel* const page = GetCurPage()) page->OnUserPms();
    frame.preview.follow();
}

void take_keypad(SetupFrame& frame, AppCtx&, const cfgSET_KEYPAD& setup) {
    frame.keypad.take_setup(setup);
}

void take_cameras(SetupFrame&, AppCtx& recorder, const cfgSET_CAMERA& cameras) {
    take_camera_names(recorder, cameras);
}

void take_system_name(SetupFrame&, AppCtx& recorder, const cfgSET_NETINFO& network) {
    recorder.SetSysName(network.szSysName);
}

// The settings that the frame needs itself. They are asked for anew when they have changed. The
// page gets them, too.
constexpr SettingsRow kSettings[] = {record_to<take_keypad>, record_to<take_cameras>,
                                     record_to<take_system_name>};

void take_record(SetupFrame&, AppCtx&, const PKB_GET_CFG_RSP& answer) {
    SetupPanel* const page = GetCurPage();
    SetupManager settings;
    const int size = settings.GetTypeSize(answer.type);
    if (!page || size <= 0) return;
    char* const record = new char[size]();
    const int loaded =
        settings.LoadFromMemory(record, answer.type, answer.image.data(), answer.image.size());
    if (loaded) page->OnLoadSetup(answer.type, record, loaded);
    settings.RemSetupData(record, answer.type);  // deletes the record, too
}

void take_accounts(SetupFrame&, AppCtx&, const PKB_GET_ACCOUNT_RSP& answer) {
    SetupPanel* const page = GetCurPage();
    if (!page || (answer.type != kAccountUsers && answer.type != kAccountGroups)) return;
    page->OnLoadSetup(answer.type == kAccountUsers ? kSetupUsers : kSetupGroups,
                      answer.image.data(), static_cast<int>(answer.image.size()));
}

void take_camera_state(SetupFrame& frame, AppCtx& recorder, const PKB_CAM_STATE_ASK& camera) {
    const uint32_t before = recorder.GetCamState(camera.index);
    recorder.SetCamState(camera.index, camera.value);
    SetupPanel* const page = GetCurPage();
    if (page && (before ^ camera.value) & kCameraOff) page->OnCameraUse();
    frame.preview.follow();
}

void take_net_change(SetupFrame&, AppCtx& recorder, const PKB_NET_INFO_CHG_ASK& change) {
    apply_net_change(recorder.GetKey(), change);
}

void take_key(SetupFrame& frame, AppCtx& recorder, const PKB_KPD_CMD_ASK& key) {
    frame.keypad.press(recorder.GetKey(), key);
}

constexpr AnswerRow kAnswers[] = {
    {response_to(kPkGetSvrInfo), body_to<take_server_info>},
    {response_to(kPkGetUserPms), body_to<take_rights>},
    {response_to(kPkLoadSetup), body_to<take_record>},
    {response_to(kPkGetAccount), body_to<take_accounts>},
    {kNotifyCameraState, body_to<take_camera_state>},
    {kNotifyNetChange, body_to<take_net_change>},
    {kNotifyKeypad, body_to<take_key>},
};

}  // namespace

std::span<const AnswerRow> setup_answers() { return kAnswers; }
std::span<const SettingsRow> setup_settings() { return kSettings; }

}  // namespace zn
