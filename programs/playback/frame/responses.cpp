#include "programs/playback/frame/responses.h"

#include "app/context/consoles/connections.h"
#include "app/context/lists/bookmarks.h"
#include "app/panels/playback/bmk_panel.h"
#include "app/panels/shared/panel_help.h"
#include "app/panels/timeline/evt_panel.h"
#include "app/panels/timeline/time_panel.h"
#include "common/diagnostics/debug_output.h"
#include "config/records/cameras.h"
#include "config/records/system.h"
#include "config/setup_manager.h"
#include "gui/controls/calendar/clk_ctrl.h"
#include "programs/playback/frame/parts.h"
#include "programs/playback/pages/search_page.h"
#include "services/identity/messages.h"

namespace zn {
namespace {

// ---- Settings

void take(PlbFrame& frame, AppCtx& context, const cfgSET_CAMERA& setup) {
    for (int camera = 0; camera < std::min<int>(context.GetCamCount(), setup.items.size());
         ++camera) {
        const cfgSET_CAM_INFO& item = setup.items.get(camera);
        if (*item.szName) context.SetCamName(camera, item.szName);
        context.SetCovertCam(camera, item.bCovert);
    }
    frame.recorders().show_cameras(context);
}

void take(PlbFrame& frame, AppCtx& context, const cfgSET_SYSTEM& setup) {
    GetCtxMgr()->SetData(context.GetKey(), kDataWatermark, setup.uWaterMarkDisp);
    for (const uint32_t kind : {kProcPlayback, kProcQuery}) {
        if (context.GetMdProc(kind))
            frame.GetMdDisp()->SetDispWmark(context.GetProcId(kind), setup.uWaterMarkDisp);
    }
}

void take(PlbFrame& frame, AppCtx& context, const cfgSET_DTFORMAT& setup) {
    if (&context != current_ctx()) return;
    const char16_t *const date = setup.lpCurDateFormat, *const time = setup.lpCurTimeFormat;
    frame.SetFormats(date, time);
    ClkCtrl::SetDateFormat(date);
    ClkCtrl::SetTimeFormat(time);
    frame.GetMdDisp()->SetDateFormat(date);
    frame.GetMdDisp()->SetTimeFormat(time);
    if (TimePanel* const picker = GetTimePanel()) picker->SetDateFormat(date);
    if (EvtPanel* const events = GetEvtPanel()) events->SetTimeFormat(time);
    if (*date && *time) BmkPanel::SetTimeFormat(format(u"%s %s", date, time));
    frame.days().show_period();
}

void take(PlbFrame& frame, AppCtx& context, const cfgSET_KEYPAD& setup) {
    if (&context == current_ctx()) frame.keypad().take_setup(setup);
}

template <class Record>
void take_record(PlbFrame& frame, AppCtx& context, const PKB_GET_CFG_RSP& answer) {
    Record record;
    if (SetupManager().LoadFromMemory(&record, answer.type, answer.image.data(),
                                      answer.image.size()))
        take(frame, context, record);
}

void take(PlbFrame& frame, AppCtx& context, const PKB_GET_CFG_RSP& answer) {
    switch (answer.type) {
        case kSetupCamera:
            return take_record<cfgSET_CAMERA>(frame, context, answer);
        case kSetupSystem:
            return take_record<cfgSET_SYSTEM>(frame, context, answer);
        case kSetupDateFormat:
            return take_record<cfgSET_DTFORMAT>(frame, context, answer);
        case kSetupKeypad:
            return take_record<cfgSET_KEYPAD>(frame, context, answer);
    }
}

// ---- The recorder itself

void take(PlbFrame& frame, AppCtx& context, const PKB_SVR_INFO_RSP& info) {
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

void take(PlbFrame& frame, AppCtx& context, const PKB_USER_PMS_RSP& answer) {
    frame.recorders().take_rights(context, answer.rights);
}

// A recorder's key holds its port, and its bookmarks are kept by that key.
void take_port(const AppCtx& context, uint32_t port) {
    const ipkey before = context.GetKey();
    if (!GetCtxMgr()->SetCtxPort(before, port)) return;
    GetBmk()->SetPort(before, port);
    if (!GetBmk()->SaveToFile(kBookmarkFile)) ZnTrace(u"%s cannot be written.\n", kBookmarkFile);
}

void take(PlbFrame&, AppCtx& context, const PKB_PORT_CHANGE_ASK& change) {
    take_port(context, change.new_port);
}

void take(PlbFrame&, AppCtx& context, const PKB_NET_INFO_CHG_ASK& change) {
    if (change.kind == kNetPortChanged) {
        take_port(context, change.new_value);
    } else if (!apply_net_change(context.GetKey(), change)) {
        return;
    }
    post_message(HWND_BROADCAST, g_uUpdateSetupMsg, setup_change(context.GetPort(), kSetupNetwork),
                 context.GetIpv4());
}

void take(PlbFrame& frame, AppCtx& context, const PKB_KPD_CMD_ASK& key) {
    frame.keypad().press(context.GetKey(), key);
}

void take(PlbFrame&, AppCtx& context, uint32_t changed_setup) {
    on_setup_changed(setup_change(context.GetPort(), changed_setup), context.GetIpv4());
}

// ---- Recordings

void take(PlbFrame& frame, AppCtx& context, const PKB_REC_DAY_RSP& days) {
    if (&context == current_ctx()) frame.days().take_month(days);
}

void take(PlbFrame& frame, AppCtx& context, const PKB_REC_PERIOD_RSP& period) {
    if (&context == current_ctx()) frame.days().take_period(period);
}

void take(PlbFrame& frame, AppCtx& context, const PKB_DEV_INFO_RSP& drives) {
    frame.backup().take_drives(context.GetKey(), drives);
}

void take(PlbFrame& frame, AppCtx&, const PKB_BACKUP_SIZE_RSP& size) {
    frame.backup().take_size(size);
}

// A refusal too ends the wait for it.
void take_timeline(PlbFrame& frame, AppCtx& context, const Response& response) {
    if (&context == current_ctx())
        frame.days().take_timeline(response.body<PKB_TIMELINE_RSP>().value_or(PKB_TIMELINE_RSP{}));
}

void take_sales(PlbFrame&, AppCtx& context, const Response& response) {
    if (&context == current_ctx() && GetSearchPage()) GetSearchPage()->OnPosResponse(response);
}

template <class Body>
void take_body(PlbFrame& frame, AppCtx& context, const Response& response) {
    if (const std::optional<Body> body = response.body<Body>()) take(frame, context, *body);
}

constexpr std::pair<uint32_t, void (*)(PlbFrame&, AppCtx&, const Response&)> kTakers[] = {
    {response_to(kPkGetSvrInfo), take_body<PKB_SVR_INFO_RSP>},
    {response_to(kPkGetTmln), take_timeline},
    {response_to(kPkGetRecDay), take_body<PKB_REC_DAY_RSP>},
    {response_to(kPkGetRecPeriod), take_body<PKB_REC_PERIOD_RSP>},
    {response_to(kPkGetDevInfo), take_body<PKB_DEV_INFO_RSP>},
    {response_to(kPkGetBackupSize), take_body<PKB_BACKUP_SIZE_RSP>},
    {response_to(kPkGetUserPms), take_body<PKB_USER_PMS_RSP>},
    {response_to(kPkLoadSetup), take_body<PKB_GET_CFG_RSP>},
    {response_to(kPkRequestPos), take_sales},
    {response_to(kPkRequestPosItem), take_sales},
    {kNotifyKeypad, take_body<PKB_KPD_CMD_ASK>},
    {kNotifyPortChange, take_body<PKB_PORT_CHANGE_ASK>},
    {kNotifyNetChange, take_body<PKB_NET_INFO_CHG_ASK>},
    {kNotifySetupChanged, take_body<uint32_t>},
};

}  // namespace

void on_response(PlbFrame& frame, const Response& response) {
    AppCtx* const context = GetCtxMgr() ? GetCtxMgr()->GetCtx(response.key()) : nullptr;
    for (const auto& [code, take_it] : kTakers) {
        if (context && code == response.code()) return take_it(frame, *context, response);
    }
}

void on_setup_changed(Param change, Param address) {
    const ipkey key(address, port_of_setup_change(change));
    const AppCtx* const context = GetCtxMgr() ? GetCtxMgr()->GetCtx(key) : nullptr;
    if (!context) return;
    switch (const uint16_t type = type_of_setup_change(change)) {
        case kSetupCamera:
        case kSetupSystem:
        case kSetupDateFormat:
        case kSetupKeypad:
            return void(context->GetSession()->LoadSetup(type));
        case kAccountsChanged:
            return void(context->GetSession()->GetUserPms(context->GetId()));
    }
}

}  // namespace zn
