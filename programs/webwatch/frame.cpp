#include "programs/webwatch/frame.h"

#include <limits>
#include <utility>

#include "app/console/rows.h"
#include "app/context/consoles/logins.h"
#include "app/panels/consoles/usual_division.h"
#include "config/records/network.h"
#include "gui/engine/docking/dock_split.h"
#include "media/core/model/md_proc.h"
#include "services/identity/messages.h"
#include "services/packets/store_health.h"

namespace zn {
namespace {

constexpr int kDivision = 16;
constexpr int kForever = std::numeric_limits<int>::max();  // in tries
constexpr uint64_t kWantedNews = kAskCameras | kAskAlarmIn | kAskAlarmOut | kAskDbStatus;

void refuse_user(const AppCtx& recorder) {
    GetCtxMgr()->RemCtx(recorder.GetKey());
    warn(u"IDS_NO_LOGIN");
}

void tell_of_stopped_backup(WebWchFrame&, Param result) {
    constexpr Param kMediumFull = 1, kNoRoom = 2;
    if (result == kMediumFull || result == kNoRoom) warn(u"IDS_BAK_FULL", MB_OK);
}

// ---- What the recorder answers

void take_server_info(WebWchFrame& frame, AppCtx& recorder, const PKB_SVR_INFO_RSP& info) {
    recorder.SetSvrInfoRsp(info);
    GetCtxMgr()->SetCurKey(recorder.GetKey());
    frame.show_connection(true);
    GetCtxMgr()->ConnectMds(&recorder, kProcWatch);
    for (const SetupType type : {kSetupCamera, kSetupPtz, kSetupDateFormat, kSetupNetwork})
        recorder.GetSession()->LoadSetup(type);
}

// A user's rights can change while he watches.
void take_rights(WebWchFrame&, AppCtx& recorder, const PKB_USER_PMS_RSP&) {
    if (!recorder.IsUserPms(PMS_WATCH_LOGIN)) return refuse_user(recorder);
    SendBroadCmd(kCmdUserChanged, as_param(&recorder), GetZnAppId());
}

void take_system_name(WebWchFrame& frame, AppCtx&, const cfgSET_NETINFO&) { frame.RedrawNc(0); }

void take_health(WebWchFrame& frame, AppCtx&, const StoreHealth& health) {
    frame.show_trouble(health.words);
}

constexpr AnswerRow kAnswers[] = {
    {response_to(kPkGetSvrInfo), body_to<take_server_info>},
    {response_to(kPkGetUserPms), body_to<take_rights>},
    {kNotifyStoreHealth, body_to<take_health>},
};
constexpr PanelRow kPanels[] = {{u"IDP_FUNC", make_panel<EmptyPanel>}};
constexpr SettingsRow kSettings[] = {record_to<take_system_name>};

}  // namespace

WebWchFrame::WebWchFrame(RecorderAddress recorder)
    : LiveFrame(u"res\\znresprofile_web_wch.xml", u"IDFRM_WEB_WATCH"),
      recorder_(std::move(recorder)) {
    use(kPanels);
    use(kAnswers);
    use(kSettings);
}

// ---- The window

void WebWchFrame::OnInit(InitEvent* event) {
    LiveFrame::OnInit(event);
    SetTitle(kConsoleName);
    show_ptz_panel(false);
    if (!open_with_display()) return AppExit(0);
    screen.display().SetAllLogo(1);
    screen.display().SetDefDiv(kDivision);
    screen.display().SetMaxDiv(kDivision);
    views.show_page(kDivision, 0);
    GetCtxMgr()->SetMaxSvr(GetFuncParamInt(u"max_svr", -1));
    connect(0);
}

void WebWchFrame::connect(int retries) {
    if (GetCtxMgr()->ConnectDvrSvr(recorder_.address.c_str(), recorder_.port, recorder_.id.c_str(),
                                   recorder_.password.c_str(), nullptr, retries))
        return;
    show_connection(false);
    if (!std::exchange(keeps_trying_, true)) connect(kForever);
}

void WebWchFrame::show_connection(bool connected) {
    screen.show_connection(connected);
    screen.display().SetAllLogo(!connected);
    RedrawNc(0);
}

void WebWchFrame::OnDrawCap(CDC* dc, const RECT& rect, const char16_t*) {
    const AppCtx* const recorder = current_ctx();
    std::u16string title = LoadStringW(recorder ? u"IDS_WCH_TITLE" : u"IDS_WCH_TITLE_ALONE");
    if (recorder && *recorder->GetSysName()) (title += u" - ") += recorder->GetSysName();
    LiveFrame::OnDrawCap(dc, rect, title.c_str());
}

void WebWchFrame::show_bars(bool on) {
    LiveFrame::show_bars(on);
    show_ptz_panel(on && GetAppSts()->IsPtzMode());
}

void WebWchFrame::show_ptz_panel(bool on) {
    if (GetDockSplit()) GetDockSplit()->ShowPanel(u"IDP_PTZ", on);
}

// ---- The recorder

void WebWchFrame::on_logged_in(const ipkey& key) {
    const AppCtx& recorder = *GetCtxMgr()->GetCtx(key);
    if (!recorder.IsUserPms(PMS_WATCH_LOGIN)) return refuse_user(recorder);
    hear(recorder);
    recorder.GetSession()->GetSvrInfo();
    // This console doesn't show how full the store is. But when it asks for that, the recorder also
    // tells what is wrong with the store.
    recorder.GetSession()->GetDbStgInfo();
    recorder.GetSession()->SetAskFlags(kWantedNews, kAskReplace);
    GetAppSts()->SetLogined(is_logged_in(recorder));
}

void WebWchFrame::on_login_failed(const LoginFailure& failure) {
    show_connection(false);
    // A recorder that is away is called until it answers. Meanwhile the caption and the views say
    // so.
    if (failure.code == kResultFailed && !std::exchange(keeps_trying_, true))
        return connect(kForever);
    MsgBox(login_failure_text(failure).c_str(),
           failure.code == kResultWebRefused ? LoadStringW(u"IDS_WARNING") : nullptr, MB_ICONERROR);
}

void WebWchFrame::on_media(const ipkey& key, const MediaConnected& media) {
    AppCtx& recorder = *GetCtxMgr()->GetCtx(key);
    screen.attach(recorder, media.kind);
    screen.assign(0, cameras_of(recorder));
    // Keeps another division, which the user has chosen before the connection was lost.
    if (screen.display().GetCurPageDiv() == kDivision)
        views.show_page(usual_division(recorder, recorder.GetCamCount()), 0);
    recorder.GetSession()->GetCamSts();
    recorder.GetSession()->GetArmInSts();
    recorder.GetSession()->GetArmOutSts();
}

// After a lost connection, the context manager calls the recorder again until it answers.
void WebWchFrame::on_removed(AppCtx& recorder) {
    views.come_to_rest();
    GetAppSts()->SetLogined(0);
    screen.detach(recorder);
    show_trouble({});
    show_connection(false);
}

const MessageMap* WebWchFrame::GetMessageMap() const {
    using F = WebWchFrame;
    // clang-format off
    static const MessageMap map{LiveFrame::GetMessageMap(), {
        // Ignores that other consoles of this PC connect to another recorder.
        message(g_uConnectMsg, [](F&) {}),
        message(g_uStoppedBackup, tell_of_stopped_backup),

        message(kMsgLoggedIn, [](F& f, const ipkey& key) { f.on_logged_in(key); }),
        message(kMsgLoginFailed, [](F& f, const ipkey&, const LoginFailure& failure) { f.on_login_failed(failure); }),
        message(kMsgMediaConnected, [](F& f, const ipkey& key, const MediaConnected& media) { f.on_media(key, media); }),
        message(kMsgRecorderRemoved, [](F& f, const ipkey&, AppCtx& recorder) { f.on_removed(recorder); }),
    }};
    // clang-format on
    return &map;
}

}  // namespace zn
