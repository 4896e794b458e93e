#include "programs/playback/frame/responses.h"

#include "app/console/live/news.h"
#include "app/context/consoles/connections.h"
#include "app/context/lists/bookmarks.h"
#include "app/panels/playback/bmk_panel.h"
#include "app/panels/shared/panel_help.h"
#include "app/panels/timeline/evt_panel.h"
#include "app/panels/timeline/time_panel.h"
#include "common/diagnostics/debug_output.h"
#include "config/records/cameras.h"
#include "config/records/network.h"
#include "config/records/system.h"
#include "gui/controls/calendar/clk_ctrl.h"
#include "programs/playback/frame/parts.h"
#include "programs/playback/pages/search_page.h"
#include "programs/playback/pages/side_panels.h"
#include "services/identity/messages.h"

namespace zn {
namespace {

// ---- Settings

void take_cameras(PlbFrame& frame, AppCtx& context, const cfgSET_CAMERA& setup) {
    for (int camera = 0; camera < std::min<int>(context.GetCamCount(), setup.items.size());
         ++camera) {
        const cfgSET_CAM_INFO& item = setup.items.get(camera);
        // A camera without a name gets the same default name as on the recorder.
        context.SetCamName(
            camera, *item.szName ? item.szName.c_str() : format(u"Camera%02d", camera + 1).c_str());
        context.SetCovertCam(camera, item.bCovert);
    }
    frame.recorders().show_cameras(context);
}

void take_camera_state(PlbFrame& frame, AppCtx& context, const PKB_CAM_STATE_ASK& camera) {
    context.SetCamState(camera.index, camera.value);
    if (&context == current_ctx()) frame.views().follow_cameras();
}

void take_system(PlbFrame& frame, AppCtx& context, const cfgSET_SYSTEM& setup) {
    GetCtxMgr()->SetData(context.GetKey(), kDataWatermark, setup.uWaterMarkDisp);
    for (const uint32_t kind : {kProcPlayback, kProcQuery}) {
        if (context.GetMdProc(kind))
            frame.GetMdDisp()->SetDispWmark(context.GetProcId(kind), setup.uWaterMarkDisp);
    }
}

// Takes only the formats of this PC's recorder. They also hold for opened backup folders, which
// have none of their own.
void take_formats(PlbFrame& frame, AppCtx& context, const cfgSET_DTFORMAT& setup) {
    if (!context.IsLocalSvr()) return;
    const char16_t *const date = setup.lpCurDateFormat, *const time = setup.lpCurTimeFormat;
    frame.set_time_format({date, time});
    ClkCtrl::SetDateFormat(date);
    ClkCtrl::SetTimeFormat(time);
    frame.GetMdDisp()->SetDateFormat(date);
    frame.GetMdDisp()->SetTimeFormat(time);
    if (TimePanel* const picker = GetTimePanel()) picker->SetDateFormat(date);
    if (EvtPanel* const events = GetEvtPanel()) events->SetTimeFormat(time);
    BmkPanel::SetTimeFormat({date, time});
    frame.days().show_period();
}

void take_system_name(PlbFrame&, AppCtx& context, const cfgSET_NETINFO& network) {
    context.SetSysName(network.szSysName);
    PlbInfoPanel* const info = GetInfoPanel();
    if (info && GetAppSts()->IsMdCon() && &context == current_ctx()) info->show_recorder(&context);
}

void take_keypad(PlbFrame& frame, AppCtx& context, const cfgSET_KEYPAD& setup) {
    if (context.IsLocalSvr()) frame.keypad().take_setup(setup);
}

// ---- The recorder itself

void take_server_info(PlbFrame& frame, AppCtx& context, const PKB_SVR_INFO_RSP& info) {
    GetCtxMgr()->SetSvrInfoRsp(context.GetKey(), info);
    if (context.IsLocalSvr() || context.IsBackupFolder()) frame.SelectSvr(context.GetKey());
    if (context.IsBackupFolder()) return;
    if (context.IsLocalSvr()) {
        frame.views().take_server_info();
        GetCtxMgr()->ConnectMds(&context, kProcQuery);
        SetFrameSubTitle(context.GetSvrModel());
    }
    for (const SetupType type : {kSetupDateFormat, kSetupSystem, kSetupKeypad})
        context.GetSession()->LoadSetup(type);
}

void take_rights(PlbFrame& frame, AppCtx& context, const PKB_USER_PMS_RSP& answer) {
    if (is_about_user(context, answer)) frame.recorders().take_rights(context, answer.rights);
}

// Also moves the recorder's bookmarks: they are kept under its key, which contains the port.
void take_port(const AppCtx& context, uint32_t port) {
    const ipkey before = context.GetKey();
    if (!GetCtxMgr()->SetCtxPort(before, port)) return;
    GetBmk()->SetPort(before, port);
    if (!GetBmk()->SaveToFile(kBookmarkFile)) ZnTrace(u"%s cannot be written.\n", kBookmarkFile);
}

void take_new_port(PlbFrame&, AppCtx& context, const PKB_PORT_CHANGE_ASK& change) {
    take_port(context, change.new_port);
}

void take_net_change(PlbFrame&, AppCtx& context, const PKB_NET_INFO_CHG_ASK& change) {
    if (change.kind == kNetPortChanged) {
        take_port(context, change.new_value);
    } else if (!apply_net_change(context.GetKey(), change)) {
        return;
    }
    post_message(HWND_BROADCAST, g_uUpdateSetupMsg, setup_change(context.GetPort(), kSetupNetwork),
                 context.GetIpv4());
}

void take_key(PlbFrame& frame, AppCtx& context, const PKB_KPD_CMD_ASK& key) {
    frame.keypad().press(context.GetKey(), key);
}

// ---- Recordings

void take_month(PlbFrame& frame, AppCtx& context, const PKB_REC_DAY_RSP& days) {
    if (&context == current_ctx()) frame.days().take_month(days);
}

void take_period(PlbFrame& frame, AppCtx& context, const PKB_REC_PERIOD_RSP& period) {
    if (&context == current_ctx()) frame.days().take_period(period);
}

void take_drives(PlbFrame& frame, AppCtx& context, const PKB_DEV_INFO_RSP& drives) {
    frame.backup().take_drives(context.GetKey(), drives);
}

void take_backup_size(PlbFrame& frame, AppCtx&, const Response& response) {
    frame.backup().take_size(response.body<PKB_BACKUP_SIZE_RSP>());
}

void take_order(PlbFrame&, AppCtx&, const Response& response) {
    if (response.result() != kResultOk) warn(u"IDS_BAK_NOT_LISTED");
}

// A refusal counts as an empty timeline, so that the console doesn't wait any longer.
void take_timeline(PlbFrame& frame, AppCtx& context, const Response& response) {
    if (&context == current_ctx())
        frame.days().take_timeline(response.body<PKB_TIMELINE_RSP>().value_or(PKB_TIMELINE_RSP{}));
}

void take_sales(PlbFrame&, AppCtx& context, const Response& response) {
    if (&context == current_ctx() && GetSearchPage()) GetSearchPage()->OnPosResponse(response);
}

constexpr AnswerRow kAnswers[] = {
    {response_to(kPkGetSvrInfo), body_to<take_server_info>},
    {response_to(kPkGetTmln), body_to<take_timeline>},
    {response_to(kPkGetRecDay), body_to<take_month>},
    {response_to(kPkGetRecPeriod), body_to<take_period>},
    {response_to(kPkGetDevInfo), body_to<take_drives>},
    {response_to(kPkGetBackupSize), body_to<take_backup_size>},
    {response_to(kPkStartRemoteBackup), body_to<take_order>},
    {response_to(kPkGetUserPms), body_to<take_rights>},
    {response_to(kPkRequestPos), body_to<take_sales>},
    {response_to(kPkRequestPosItem), body_to<take_sales>},
    {kNotifyCameraState, body_to<take_camera_state>},
    {kNotifyKeypad, body_to<take_key>},
    {kNotifyPortChange, body_to<take_new_port>},
    {kNotifyNetChange, body_to<take_net_change>},
};

constexpr SettingsRow kSettings[] = {
    record_to<take_cameras>, record_to<take_system>, record_to<take_system_name>,
    record_to<take_formats>, record_to<take_keypad>,
};

}  // namespace

std::span<const AnswerRow> playback_answers() { return kAnswers; }
std::span<const SettingsRow> playback_settings() { return kSettings; }

}  // namespace zn
