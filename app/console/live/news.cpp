#include "app/console/live/news.h"

#include "app/console/live/live_frame.h"
#include "app/context/consoles/connections.h"
#include "common/text/zn_string.h"
#include "config/records/cameras.h"
#include "config/records/devices.h"
#include "config/records/network.h"
#include "config/records/system.h"

namespace zn {
namespace {

// ---- Cameras

void take_cameras(LiveFrame& frame, AppCtx& recorder, const PKB_CAM_STS_RSP& all) {
    for (int camera = 0; camera < std::ssize(all.cameras); ++camera) {
        recorder.SetCamType(camera, all.cameras[camera].type);
        recorder.SetRecType(camera, all.cameras[camera].record_type);
        recorder.SetCamState(camera, all.cameras[camera].state);
        frame.screen.describe(recorder, camera);
    }
}

void take_camera_type(LiveFrame& frame, AppCtx& recorder, const PKB_CAM_STATE_ASK& camera) {
    recorder.SetCamType(camera.index, camera.value);
    frame.screen.describe(recorder, camera.index);
}

void take_record_type(LiveFrame& frame, AppCtx& recorder, const PKB_CAM_STATE_ASK& camera) {
    recorder.SetRecType(camera.index, camera.value);
    frame.screen.describe(recorder, camera.index);
}

void take_camera_state(LiveFrame& frame, AppCtx& recorder, const PKB_CAM_STATE_ASK& camera) {
    recorder.SetCamState(camera.index, camera.value);
    frame.screen.describe(recorder, camera.index);
}

// Network cameras need no special case: the recorder fetches their pictures and serves them like
// those of its own inputs.
void take_camera_setup(LiveFrame& frame, AppCtx& recorder, const cfgSET_CAMERA& cameras) {
    for (int n = 0; n < std::min(cameras.items.size(), recorder.GetCamCount()); ++n) {
        const cfgSET_CAM_INFO& camera = cameras.items[n];
        // Doesn't clear kCameraOff for an enabled camera, because its input may be switched off at
        // the recorder. The recorder tells the camera's state when the input is on again.
        if (!camera.bEnable) recorder.SetCamState(n, recorder.GetCamState(n) | kCameraOff);
        recorder.SetCovertCam(n, camera.bCovert);
        recorder.SetCamName(n, camera.szName);
        frame.screen.describe(recorder, n);
    }
}

void take_ptz_setup(LiveFrame& frame, AppCtx& recorder, const cfgSET_PTZ_CAM& ptz) {
    if (&recorder == current_ctx()) frame.ptz.take_setup(ptz);
}

// ---- Alarm contacts

void take_alarm_input(LiveFrame&, AppCtx& recorder, const PKB_CAM_STATE_ASK& input) {
    recorder.SetArmInState(input.index, input.value);
}

void take_alarm_output(LiveFrame&, AppCtx& recorder, const PKB_CAM_STATE_ASK& output) {
    recorder.SetArmOutState(output.index, output.value);
}

void take_alarm_inputs(LiveFrame&, AppCtx& recorder, const PKB_ARMIN_STS_RSP& all) {
    recorder.SetArmInSts(all);
}

void take_alarm_outputs(LiveFrame&, AppCtx& recorder, const PKB_ARMOUT_STS_RSP& all) {
    recorder.SetArmOutSts(all);
}

// ---- The recorder

template <class Record, void (AppCtx::*set_name)(int, const char16_t*)>
void take_names(LiveFrame&, AppCtx& recorder, const Record& record) {
    for (int n = 0; n < record.items.size(); ++n) (recorder.*set_name)(n, record.items[n].szName);
}

void take_rights(LiveFrame& frame, AppCtx& recorder, const PKB_USER_PMS_RSP& answer) {
    if (!is_about_user(recorder, answer)) return;
    recorder.SetUserPms(answer.rights);
    for (int camera = 0; camera < recorder.GetCamCount(); ++camera)
        frame.screen.describe(recorder, camera);
}

void take_system_name(LiveFrame&, AppCtx& recorder, const cfgSET_NETINFO& network) {
    recorder.SetSysName(network.szSysName);
}

void take_formats(LiveFrame& frame, AppCtx& recorder, const cfgSET_DTFORMAT& formats) {
    if (&recorder != current_ctx() || !*formats.lpCurDateFormat || !*formats.lpCurTimeFormat)
        return;
    frame.screen.display().SetDateFormat(formats.lpCurDateFormat);
    frame.screen.display().SetTimeFormat(formats.lpCurTimeFormat);
}

void take_net_change(LiveFrame&, AppCtx& recorder, const PKB_NET_INFO_CHG_ASK& change) {
    apply_net_change(recorder.GetKey(), change);
}

constexpr AnswerRow kAnswers[] = {
    {response_to(kPkGetUserPms), body_to<take_rights>},
    {response_to(kPkGetCamSts), body_to<take_cameras>},
    {response_to(kPkGetArmInSts), body_to<take_alarm_inputs>},
    {response_to(kPkGetArmOutSts), body_to<take_alarm_outputs>},
    {kNotifyNetChange, body_to<take_net_change>},
    {kNotifyCameraType, body_to<take_camera_type>},
    {kNotifyRecordType, body_to<take_record_type>},
    {kNotifyCameraState, body_to<take_camera_state>},
    {kNotifyAlarmIn, body_to<take_alarm_input>},
    {kNotifyAlarmOut, body_to<take_alarm_output>},
};

constexpr SettingsRow kSettings[] = {
    record_to<take_camera_setup>,
    record_to<take_ptz_setup>,
    record_to<take_system_name>,
    record_to<take_formats>,
    record_to<take_names<cfgSET_ARMIN, &AppCtx::SetArmInName>>,
    record_to<take_names<cfgSET_ARMOUT, &AppCtx::SetArmOutName>>,
};

}  // namespace

std::span<const AnswerRow> live_answers() { return kAnswers; }
std::span<const SettingsRow> live_settings() { return kSettings; }

bool is_about_user(const AppCtx& recorder, const PKB_USER_PMS_RSP& answer) {
    return ZnStringW(answer.user.c_str()).compare_nocase(recorder.GetId()) == 0;
}

}  // namespace zn
