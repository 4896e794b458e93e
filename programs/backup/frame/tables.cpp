// What each message, answer and change of settings does.
#include "app/common/programs/messages.h"
#include "app/console/rows.h"
#include "app/context/consoles/connections.h"
#include "app/context/consoles/logins.h"
#include "app/context/recorders/addresses.h"
#include "app/context/recorders/ctx_mgr.h"
#include "config/records/system.h"
#include "platform/desktop/host/host.h"
#include "programs/backup/frame/frame.h"
#include "programs/backup/workspace/workspace_panel.h"
#include "services/identity/messages.h"
#include "services/packets/store_health.h"

namespace zn {
namespace {

void take_info(BakFrame&, AppCtx& recorder, const PKB_SVR_INFO_RSP& info) {
    GetCtxMgr()->SetSvrInfoRsp(recorder.GetKey(), info);
}

void take_answer(BakFrame& frame, AppCtx&, const Response& answer) {
    frame.runner().on_answer(answer);
}

void take_health(BakFrame& frame, AppCtx&, const StoreHealth&) {
    frame.runner().on_drives_changed();
}

void take_net_change(BakFrame& frame, AppCtx& recorder, const PKB_NET_INFO_CHG_ASK& change) {
    const ipkey old_key = recorder.GetKey();
    const Login old_login{recorder.GetId(), recorder.GetPwd()};
    if (!apply_net_change(old_key, change)) return;
    frame.runner().on_recorder_moved(old_key, recorder.GetKey());
    frame.orders().update_login(old_key, old_login, recorder.GetKey(), recorder.GetPwd());
}

// Takes only the schedule of this PC's recorder. Another recorder's schedule is run by the backup
// console of its own PC.
void take_schedule(BakFrame& frame, AppCtx& recorder, const cfgSET_BACKSCHD& schedule) {
    if (&recorder != GetCtxMgr()->GetLocalCtx()) return;
    BakJob all;
    all.svrname = kLocalRecorderName;
    all.ipv4 = recorder.GetAddr();
    all.port = recorder.GetPort();
    all.id = recorder.GetId();
    all.pwd = recorder.GetPwd();
    all.recorder = recorder.GetKey();
    frame.runner().TakeSchedule(scheduled_jobs(schedule, all));
}

void take_format(BakFrame& frame, AppCtx& recorder, const cfgSET_DTFORMAT& format) {
    if (recorder.IsLocalSvr() || !GetCtxMgr()->GetLocalCtx())
        frame.set_format({format.lpCurDateFormat.c_str(), format.lpCurTimeFormat.c_str()});
}

constexpr PanelRow kPanels[] = {{u"IDP_BAK_WORKSPACE", make_panel<BakWorkspacePanel>}};

constexpr AnswerRow kAnswers[] = {
    {response_to(kPkGetSvrInfo), body_to<take_info>},
    {response_to(kPkGetBackupSize), body_to<take_answer>},
    {response_to(kPkUpdateLastRecordedTime), body_to<take_answer>},
    {kNotifyNetChange, body_to<take_net_change>},
    {kNotifyStoreHealth, body_to<take_health>},
};

constexpr SettingsRow kSettings[] = {
    record_to<take_schedule>,
    record_to<take_format>,
};

}  // namespace

void BakFrame::use_tables() {
    use(kPanels);
    use(kAnswers);
    use(kSettings);
}

// clang-format off
const MessageMap* BakFrame::GetMessageMap() const {
    using F = BakFrame;
    static const MessageMap map{ConsoleFrame::GetMessageMap(), {
        // Only a console with a screen takes new orders at once. A console without a screen leaves
        // them to its timer, because one with a screen may be about to take its place.
        message(g_uStartBackupMsg, [](F& f, uint32_t id) { if (IsZnAppId(id) && platform::desktop::is_watched()) f.orders_.TakeJobsFromFile(); }),
        message(g_uRestoreWndMsg,  [](F& f, uint32_t id) { if (IsZnAppId(id)) f.ShowWnd(kShowShown); }),
        message(g_uLoginMsg,       [](F&, Param sender, Param item) { follow_login(sender, item); }),
        // This console connects only to this PC's recorder and to those of its jobs, whatever the
        // other consoles do.
        message(g_uConnectMsg,     [](F&) {}),
        message(g_uDisconnectMsg,  [](F&) {}),

        message(kMsgLoggedIn,        [](F& f, const ipkey& key) { f.on_logged_in(key); }),
        message(kMsgLoginFailed,     [](F& f, const ipkey& key, const LoginFailure& why) { f.on_login_failed(key, why); }),
        message(kMsgMediaConnected,  [](F& f) { f.orders_.TakeJobsFromFile(); }),
        message(kMsgRecorderRemoved, [](F& f, const ipkey&, AppCtx& recorder) { f.on_removed(recorder); }),
    }};
    return &map;
}
// clang-format on

}  // namespace zn
