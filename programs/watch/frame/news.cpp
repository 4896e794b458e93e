#include "programs/watch/frame/news.h"

#include "config/setup_types.h"
#include "media/core/model/md_proc.h"
#include "programs/watch/frame/frame.h"
#include "programs/watch/pages/log_panel.h"
#include "programs/watch/pages/status_panel.h"
#include "services/events/event_words.h"

namespace zn {
namespace {

// Null unless this is the current recorder, the only one that the panel shows.
WchSvrStsPanel* status_panel_of(const AppCtx& recorder) {
    return is_current(recorder) ? GetSvrStsPanel() : nullptr;
}

// ---- The recorder

void take_server_info(WchFrame& frame, AppCtx& recorder, const PKB_SVR_INFO_RSP& info) {
    recorder.SetSvrInfoRsp(info);
    if (is_current(recorder)) {
        frame.screen.fit_to_recorder();
        SetFrameSubTitle(info.model);
    }
    GetCtxMgr()->ConnectMds(&recorder, kProcWatch);
    for (const SetupType type :
         {kSetupPtz, kSetupSystem, kSetupDateFormat, kSetupMic, kSetupPosList, kSetupKeypad})
        recorder.GetSession()->LoadSetup(type);
}

void take_rights(WchFrame& frame, AppCtx& recorder, const PKB_USER_PMS_RSP& rights) {
    frame.connection.take_rights(recorder, rights);
}

void show_remote_count(const AppCtx& recorder, uint32_t count, uint32_t usual) {
    if (WchSvrStsPanel* const panel = status_panel_of(recorder)) panel->SetRemote(count);
    if (count > usual) write_log(u"", format(u"Consoles on other PCs: %d", count));
}

void take_first_remote_count(WchFrame&, AppCtx& recorder, const PKB_REMOTE_COUNT_RSP& remote) {
    constexpr uint32_t kUsualMost = 10;
    show_remote_count(recorder, remote.count, kUsualMost);
}

void take_remote_count(WchFrame& frame, AppCtx& recorder, const PKB_REMOTE_COUNT_RSP& remote) {
    show_remote_count(recorder, remote.count, frame.settings.most_remote());
}

void take_key(WchFrame& frame, AppCtx& recorder, const PKB_KPD_CMD_ASK& key) {
    frame.keypad.press(recorder.GetKey(), key);
}

// ---- Cameras

// Leaves out the cameras that this user may not see.
void log_camera(const AppCtx& recorder, int camera, const char16_t* what) {
    if (recorder.IsCovertCam(camera)) return;
    write_log(name_or_number(kCameraNoun, camera, recorder.GetCamName(camera)), what);
}

void log_record_type(WchFrame&, AppCtx& recorder, const PKB_CAM_STATE_ASK& camera) {
    const std::pair<uint32_t, const char16_t*> kLogged[] = {
        {kRecContinuous, u"Continuous recording"},
        {kRecMotion, event_words(kEventMotion)},
        {kRecAlarm, u"Alarm recording"},
        {kRecPos, u"Sale"},
        {kRecAtm, u"Sale"},
        {kRecObjectWatch, event_words(kEventObjectWatch)},
    };
    for (const auto& [type, text] : kLogged) {
        if (type == (camera.value & ~kRecAudio)) log_camera(recorder, camera.index, text);
    }
}

void log_video_loss(WchFrame&, AppCtx& recorder, const PKB_CAM_STATE_ASK& camera) {
    if (camera.value & kCameraVideoLoss)
        log_camera(recorder, camera.index, event_words(kEventVideoLoss));
}

void take_event(WchFrame& frame, AppCtx& recorder, const PKB_EVENT_OCCUR_ASK& event) {
    frame.views.begin_event_view(recorder, event.camera, event.seconds * 1000);
}

void take_till_line(WchFrame& frame, AppCtx& recorder, const PKB_POS_OCCUR_ASK& line) {
    constexpr uint32_t kFirstLine = 1, kOnlyLine = 6;
    MdDisp& display = frame.screen.display();
    for (int camera = 0; camera < recorder.GetCamCount(); ++camera) {
        if (!(line.cameras >> camera & 1)) continue;
        const UCAMID view = camera_of(recorder, kProcWatch, camera);
        if (line.clear || line.kind == kFirstLine || line.kind == kOnlyLine)
            display.ClearPOSText(view);
        if (!line.clear && !line.text.empty()) display.AddPOSText(view, line.text.c_str());
    }
}

// ---- Alarm contacts

void log_alarm_input(WchFrame&, AppCtx& recorder, const PKB_CAM_STATE_ASK& input) {
    if (input.value != 1) return;
    write_log(
        name_or_number(source_noun(kEventAlarmIn), input.index, recorder.GetArmInName(input.index)),
        event_words(kEventAlarmIn));
}

void log_alarm_output(WchFrame&, AppCtx& recorder, const PKB_CAM_STATE_ASK& output) {
    if (output.value != 1) return;
    write_log(name_or_number(kAlarmOutputNoun, output.index, recorder.GetArmOutName(output.index)),
              kAlarmOutputOn);
}

template <auto log_one>
void log_contacts(WchFrame& frame, AppCtx& recorder, const PKB_ARMIN_STS_RSP& all) {
    for (int n = 0; n < std::ssize(all.states); ++n) log_one(frame, recorder, {n, all.states[n]});
}

// ---- The store

void take_storage(WchFrame&, AppCtx& recorder, const PKB_DB_STG_INFO_RSP& store) {
    constexpr tagZNPKVER kFirstWithEvents{1, 0};
    tagZNPKVER version;
    WchSvrStsPanel* const panel = status_panel_of(recorder);
    const bool exists = store.drive && store.total >= 0;
    if (!panel || !exists || !recorder.GetPkVer(version)) return;
    panel->SetDbStorage(store.total, store.used,
                        ComparePkVer(version, kFirstWithEvents) >= 0 ? store.used_by_events : 0);
}

void take_health(WchFrame&, AppCtx& recorder, const StoreHealth& health) {
    if (WchSvrStsPanel* const panel = status_panel_of(recorder)) panel->SetHealth(health);
}

void take_overwriting(WchFrame&, AppCtx& recorder, const uint8_t& on) {
    if (WchSvrStsPanel* const panel = status_panel_of(recorder)) panel->SetDbOverwrite(on);
}

void take_store_drives(WchFrame& frame, AppCtx& recorder, const PKB_GET_STG_RSP& list) {
    frame.drives.choose(recorder, list);
}

void take_allocation(WchFrame&, AppCtx& recorder, const Response& answer) {
    DriveChoice::on_answer(recorder, answer.result() == kResultOk);
}

void take_recorded(WchFrame& frame, AppCtx& recorder, const Response& answer) {
    frame.playback.on_answer(recorder, answer.body<uint32_t>().value_or(0));
}

void take_backup_drives(WchFrame& frame, AppCtx& recorder, const PKB_DEV_INFO_RSP& drives) {
    frame.backup.take_drives(recorder.GetKey(), drives);
}

void take_backup_size(WchFrame& frame, AppCtx&, const Response& answer) {
    frame.backup.take_size(
        answer.body<PKB_BACKUP_SIZE_RSP>().value_or(PKB_BACKUP_SIZE_RSP{}).bytes);
}

constexpr AnswerRow kAnswers[] = {
    {response_to(kPkGetSvrInfo), body_to<take_server_info>},
    {response_to(kPkGetUserPms), body_to<take_rights>},
    {response_to(kPkGetRemoteCount), body_to<take_first_remote_count>},
    {response_to(kPkGetArmInSts), body_to<log_contacts<log_alarm_input>>},
    {response_to(kPkGetArmOutSts), body_to<log_contacts<log_alarm_output>>},
    {response_to(kPkGetDbStgInfo), body_to<take_storage>},
    {response_to(kPkGetDbOverwrited), body_to<take_overwriting>},
    {response_to(kPkGetStgInfo), body_to<take_store_drives>},
    {response_to(kPkSetStgInfo), body_to<take_allocation>},
    {response_to(kPkIsDbDataExist), body_to<take_recorded>},
    {response_to(kPkGetDevInfo), body_to<take_backup_drives>},
    {response_to(kPkGetBackupSize), body_to<take_backup_size>},
    {kNotifyRemoteCount, body_to<take_remote_count>},
    {kNotifyKeypad, body_to<take_key>},
    {kNotifyRecordType, body_to<log_record_type>},
    {kNotifyCameraState, body_to<log_video_loss>},
    {kNotifyEvent, body_to<take_event>},
    {kNotifyPos, body_to<take_till_line>},
    {kNotifyAlarmIn, body_to<log_alarm_input>},
    {kNotifyAlarmOut, body_to<log_alarm_output>},
    {kNotifyDbStatus, body_to<take_storage>},
    {kNotifyStoreHealth, body_to<take_health>},
    {kNotifyDbOverwrited, body_to<take_overwriting>},
};

}  // namespace

std::span<const AnswerRow> watch_answers() { return kAnswers; }

}  // namespace zn
