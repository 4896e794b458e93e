#include "programs/watch/recorders/news.h"

#include "app/context/consoles/connections.h"
#include "config/setup_types.h"
#include "media/core/model/md_proc.h"
#include "programs/watch/frame/frame.h"
#include "programs/watch/panels/log_panel.h"
#include "programs/watch/panels/status_panel.h"

namespace zn {
namespace {

struct From {
    WchFrame& frame;
    AppCtx& recorder;

    bool is_current() const { return &recorder == current_ctx(); }
    // It shows the current recorder.
    WchSvrStsPanel* status_panel() const { return is_current() ? GetSvrStsPanel() : nullptr; }
};

// ---- The recorder

void take_server_info(From from, const PKB_SVR_INFO_RSP& info) {
    from.recorder.SetSvrInfoRsp(info);
    if (from.is_current()) {
        from.frame.screen.fit_to_recorder();
        SetFrameSubTitle(info.model);
    }
    GetCtxMgr()->ConnectMds(&from.recorder, kProcWatch);
    for (const SetupType type : {kSetupPtz, kSetupPtzList, kSetupSystem, kSetupDateFormat,
                                 kSetupMic, kSetupPosList, kSetupKeypad})
        from.recorder.GetSession()->LoadSetup(type);
}

void take_rights(From from, const PKB_USER_PMS_RSP& rights) {
    from.frame.connection.take_rights(from.recorder, rights);
}

void take_settings(From from, const PKB_GET_CFG_RSP& record) {
    from.frame.settings.take(from.recorder, record);
}

void take_setup_change(From from, const uint32_t& type) {
    Settings::reload(from.recorder.GetKey(), type);
}

void take_net_change(From from, const PKB_NET_INFO_CHG_ASK& change) {
    apply_net_change(from.recorder.GetKey(), change);
}

void show_remote_count(From from, uint32_t count, uint32_t usual) {
    if (WchSvrStsPanel* const panel = from.status_panel()) panel->SetRemote(count);
    if (count > usual) write_log(u"", format(u"remote count = %d", count));
}

void take_first_remote_count(From from, const PKB_REMOTE_COUNT_RSP& remote) {
    constexpr uint32_t kUsualMost = 10;
    show_remote_count(from, remote.count, kUsualMost);
}

void take_remote_count(From from, const PKB_REMOTE_COUNT_RSP& remote) {
    show_remote_count(from, remote.count, from.frame.settings.most_remote());
}

void take_key(From from, const PKB_KPD_CMD_ASK& key) {
    from.frame.keypad.press(from.recorder.GetKey(), key);
}

// ---- Cameras

void log_camera(int camera, const char16_t* what) {
    write_log(format(u"Camera %d", int64_t{camera} + 1), what);
}

void take_cameras(From from, const PKB_CAM_STS_RSP& all) {
    for (int camera = 0; camera < std::ssize(all.cameras); ++camera) {
        from.recorder.SetCamType(camera, all.cameras[camera].type);
        from.recorder.SetRecType(camera, all.cameras[camera].record_type);
        from.recorder.SetCamState(camera, all.cameras[camera].state);
        from.frame.screen.describe(from.recorder, camera);
    }
}

void take_camera_type(From from, const PKB_CAM_STATE_ASK& camera) {
    from.recorder.SetCamType(camera.index, camera.value);
    from.frame.screen.describe(from.recorder, camera.index);
}

void take_record_type(From from, const PKB_CAM_STATE_ASK& camera) {
    constexpr std::pair<uint32_t, const char16_t*> kLogged[] = {
        {kRecContinuous, u"continuous rec"}, {kRecMotion, u"motion rec"},
        {kRecAlarm, u"alarm rec"},           {kRecPos, u"atm/pos rec"},
        {kRecAtm, u"atm/pos rec"},           {kRecObjectWatch, u"object watch rec"},
    };
    from.recorder.SetRecType(camera.index, camera.value);
    from.frame.screen.describe(from.recorder, camera.index);
    for (const auto& [type, text] : kLogged) {
        if (type == (camera.value & 0xFF)) log_camera(camera.index, text);
    }
}

void take_camera_state(From from, const PKB_CAM_STATE_ASK& camera) {
    from.recorder.SetCamState(camera.index, camera.value);
    from.frame.screen.describe(from.recorder, camera.index);
    if (camera.value & kCameraVideoLoss) log_camera(camera.index, u"Video loss");
}

void take_event(From from, const PKB_EVENT_OCCUR_ASK& event) {
    from.frame.views.begin_event_view(from.recorder, event.camera, event.seconds * 1000);
}

void take_till_line(From from, const PKB_POS_OCCUR_ASK& line) {
    constexpr uint32_t kFirstLine = 1, kOnlyLine = 6;
    MdDisp& display = from.frame.screen.display();
    for (int camera = 0; camera < from.recorder.GetCamCount(); ++camera) {
        if (!(line.cameras >> camera & 1)) continue;
        const UCAMID view = camera_of(from.recorder, kProcWatch, camera);
        if (line.clear || line.kind == kFirstLine || line.kind == kOnlyLine)
            display.ClearPOSText(view);
        if (!line.clear && !line.text.empty()) display.AddPOSText(view, line.text.c_str());
    }
}

// ---- Alarm contacts

void take_alarm_input(From from, const PKB_CAM_STATE_ASK& input) {
    from.recorder.SetArmInState(input.index, input.value);
    if (input.value == 1) write_log(format(u"Alarm In %d", int64_t{input.index} + 1), u"");
}

void take_alarm_output(From from, const PKB_CAM_STATE_ASK& output) {
    from.recorder.SetArmOutState(output.index, output.value);
    if (output.value == 1) write_log(format(u"Alarm Out %d", int64_t{output.index} + 1), u"");
}

template <auto take_one>
void take_contacts(From from, const PKB_ARMIN_STS_RSP& all) {
    for (int n = 0; n < std::ssize(all.states); ++n) take_one(from, {n, all.states[n]});
}

// ---- The store

void take_storage(From from, const PKB_DB_STG_INFO_RSP& store) {
    constexpr tagZNPKVER kFirstWithEvents{1, 0};
    tagZNPKVER version;
    WchSvrStsPanel* const panel = from.status_panel();
    if (!panel || !from.recorder.GetPkVer(version)) return;
    panel->SetDbStorage(store.total, store.used,
                        ComparePkVer(version, kFirstWithEvents) >= 0 ? store.used_by_events : 0);
}

void take_overwriting(From from, const uint8_t& on) {
    if (WchSvrStsPanel* const panel = from.status_panel()) panel->SetDbOverwrite(on);
}

void take_store_drives(From from, const PKB_GET_STG_RSP& list) {
    from.frame.drives.choose(from.recorder, list);
}

void take_allocation(From from, const Response& answer) {
    DriveChoice::on_answer(from.recorder, answer.result() == kResultOk);
}

void take_recorded(From from, const Response& answer) {
    from.frame.playback.on_answer(from.recorder, answer.body<uint32_t>().value_or(0));
}

void take_backup_drives(From from, const PKB_DEV_INFO_RSP& drives) {
    from.frame.backup.take_drives(from.recorder.GetKey(), drives);
}

void take_backup_size(From from, const Response& answer) {
    from.frame.backup.take_size(
        answer.body<PKB_BACKUP_SIZE_RSP>().value_or(PKB_BACKUP_SIZE_RSP{}).bytes);
}

// ---- The table

// A refusal, and a body that is too short, are dropped.
template <class Body>
void call_with_body(void (*handler)(From, const Body&), From from, const Response& news) {
    if (const auto body = news.body<Body>()) handler(from, *body);
}
template <auto handler>
void with_body(From from, const Response& news) {
    call_with_body(handler, from, news);
}

constexpr std::pair<uint32_t, void (*)(From, const Response&)> kHandlers[] = {
    {response_to(kPkGetSvrInfo), with_body<take_server_info>},
    {response_to(kPkGetUserPms), with_body<take_rights>},
    {response_to(kPkLoadSetup), with_body<take_settings>},
    {response_to(kPkGetRemoteCount), with_body<take_first_remote_count>},
    {response_to(kPkGetCamSts), with_body<take_cameras>},
    {response_to(kPkGetArmInSts), with_body<take_contacts<take_alarm_input>>},
    {response_to(kPkGetArmOutSts), with_body<take_contacts<take_alarm_output>>},
    {response_to(kPkGetDbStgInfo), with_body<take_storage>},
    {response_to(kPkGetDbOverwrited), with_body<take_overwriting>},
    {response_to(kPkGetStgInfo), with_body<take_store_drives>},
    {response_to(kPkSetStgInfo), take_allocation},
    {response_to(kPkIsDbDataExist), take_recorded},
    {response_to(kPkGetDevInfo), with_body<take_backup_drives>},
    {response_to(kPkGetBackupSize), take_backup_size},
    {kNotifySetupChanged, with_body<take_setup_change>},
    {kNotifyNetChange, with_body<take_net_change>},
    {kNotifyRemoteCount, with_body<take_remote_count>},
    {kNotifyKeypad, with_body<take_key>},
    {kNotifyCameraType, with_body<take_camera_type>},
    {kNotifyRecordType, with_body<take_record_type>},
    {kNotifyCameraState, with_body<take_camera_state>},
    {kNotifyEvent, with_body<take_event>},
    {kNotifyPos, with_body<take_till_line>},
    {kNotifyAlarmIn, with_body<take_alarm_input>},
    {kNotifyAlarmOut, with_body<take_alarm_output>},
    {kNotifyDbStatus, with_body<take_storage>},
    {kNotifyDbOverwrited, with_body<take_overwriting>},
};

}  // namespace

void take_news(WchFrame& frame, const Response& news) {
    AppCtx* const recorder = news && GetCtxMgr() ? GetCtxMgr()->GetCtx(news.key()) : nullptr;
    for (const auto& [code, handler] : kHandlers) {
        if (recorder && code == news.code()) return handler({frame, *recorder}, news);
    }
}

}  // namespace zn
