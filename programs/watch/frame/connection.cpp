#include "programs/watch/frame/connection.h"

#include "app/console/live/news.h"
#include "app/context/consoles/connections.h"
#include "app/context/consoles/logins.h"
#include "app/panels/consoles/unsaved_settings.h"
#include "app/panels/logins/login_panel.h"
#include "config/setup_types.h"
#include "media/core/model/md_proc.h"
#include "programs/watch/frame/frame.h"
#include "programs/watch/pages/status_panel.h"
#include "services/identity/app_id.h"

namespace zn {
namespace {

constexpr uint64_t kWantedNews = kAskCameras | kAskAlarmIn | kAskAlarmOut | kAskRemoteCount |
                                 kAskDbOverwrited | kAskDbStatus | kAskEvents | kAskPos |
                                 kAskHddStatus;

bool is_local(const AppCtx& recorder) { return &recorder == GetCtxMgr()->GetLocalCtx(); }

}  // namespace

// ---- Recorders

void WatchConnection::on_added(const ipkey& key) {
    if (!is_local(*GetCtxMgr()->GetCtx(key))) return;
    GetCtxMgr()->SetCurKey(key);
    frame_.show_connection(true);
}

void WatchConnection::on_logged_in(const ipkey& key) {
    AppCtx& recorder = *GetCtxMgr()->GetCtx(key);
    const bool may_watch = recorder.IsUserPms(PMS_WATCH_LOGIN);
    if (!may_watch && (!is_local(recorder) || is_guest(recorder.GetId()))) {
        GetCtxMgr()->RemCtx(key);
        return void(warn(u"IDS_NO_LOGIN"));
    }
    ZnSession& session = *recorder.GetSession();
    frame_.hear(recorder);
    session.LoadSetup(kSetupNetwork);
    session.GetSvrInfo();
    session.GetRemoteCount();
    session.GetDbOverwrited();
    session.SetAskFlags(kWantedNews, kAskReplace);
    announce_connection(recorder);
    // Logs the user out and keeps the recorder: without this PC's recorder, the console could not
    // log in another user.
    if (!may_watch) return log_out(), void(warn(u"IDS_NO_LOGIN"));
    if (is_local(recorder)) show_user(recorder);
    frame_.keypad.report_top_app();
}

void WatchConnection::on_login_failed(const LoginFailure& failure) {
    frame_.MsgBox(login_failure_text(failure).c_str(), nullptr, MB_ICONERROR);
}

void WatchConnection::on_media(const ipkey& key, const MediaConnected& media) {
    AppCtx& recorder = *GetCtxMgr()->GetCtx(key);
    frame_.screen.attach(recorder, media.kind);
    frame_.sound.attach(recorder, media.kind);
    if (media.kind == kProcPlayback) return frame_.playback.on_connected(recorder);
    if (&recorder != current_ctx()) return;
    frame_.layouts.load();
    ZnSession& session = *recorder.GetSession();
    session.GetCamSts();
    session.GetArmInSts();
    session.GetArmOutSts();
    session.GetDbStgInfo();
}

void WatchConnection::on_removed(AppCtx& recorder) {
    if (&recorder == current_ctx()) {
        frame_.layouts.save();
        show_nobody();
        frame_.backup.give_up();
        if (WchSvrStsPanel* const panel = GetSvrStsPanel()) panel->forget_recorder();
        // Comes after forget_recorder(), which clears the label that this fills.
        frame_.show_connection(false);
    }
    frame_.playback.on_removed(recorder);
    frame_.screen.detach(recorder);
}

// ---- Users

void WatchConnection::log_in_or_out() {
    const AppCtx* const recorder = current_ctx();
    if (!recorder) {
        // The console shows nobody as logged in. So it must not log the last user in again when the
        // recorder is back.
        share_log_out();
        connect_local_recorder();
        return void(MsgBox(LoadStringW(u"IDS_NOT_CONNECT_SVR")));
    }
    if (!recorder->IsUserPms(PMS_WATCH_LOGIN) || GetAppSts()->IsShowMsgBox()) return;
    const bool is_out = is_guest(recorder->GetId());
    // While the dialog is open, further requests are ignored: a keypad can still send them.
    GetAppSts()->SetShowMsgBox(1);
    if (is_out) {
        log_in();
    } else if (MsgBox(format(u"%s\n%s", LoadStringW(u"IDS_LOGOUT_CUR_USER"), recorder->GetId())
                          .c_str(),
                      LoadStringW(u"IDS_LOGIN_INFO"), MB_YESNO) == IDYES &&
               may_lose_settings()) {
        log_out();
    }
    GetAppSts()->SetShowMsgBox(0);
}

// The display shows the logo until the user's rights have arrived (take_rights).
void WatchConnection::log_in() {
    LoginPanel panel;
    if (panel.DoModal() != IDOK || !current_ctx()) return;
    switch_and_share_login(*current_ctx(), {panel.GetUserId(), panel.GetUserPwd()});
    frame_.layouts.load();
    current_session()->LoadSetup(kSetupCamera);
}

void WatchConnection::log_out() {
    if (!current_ctx()) return;
    frame_.layouts.save();
    show_nobody();
    current_ctx()->SetUserPms(Bitmask256());  // none until the guest's have come
    switch_and_share_login(*current_ctx(), guest_login());
    frame_.views.show_page(frame_.screen.default_division(), 0);
}

// Logs the user out of all consoles of this PC. Without a recorder, published_login() may name the
// guest although other consoles are logged in.
void WatchConnection::leave() {
    if (current_ctx() && is_guest(published_login().id.c_str())) return;
    current_ctx() ? log_out() : share_log_out();
}

void WatchConnection::take_rights(AppCtx& recorder, const PKB_USER_PMS_RSP& answer) {
    if (!is_about_user(recorder, answer) || !is_local(recorder)) return;
    if (recorder.IsUserPms(PMS_WATCH_LOGIN)) return show_user(recorder);
    if (is_guest(recorder.GetId())) return;
    log_out();
    warn(u"IDS_NO_LOGIN");
}

void WatchConnection::show_user(AppCtx& local) {
    GetAppSts()->SetLogined(is_logged_in(local));
    frame_.screen.display().SetAllLogo(is_guest(local.GetId()));
    frame_.order.show();
    SendBroadCmd(kCmdUserChanged, as_param(&local), GetZnAppId());
}

void WatchConnection::show_nobody() {
    GetAppSts()->SetLogined(0);
    frame_.sound.close_volume();
    frame_.screen.display().SetAllLogo(1);
    frame_.order.show();
}

}  // namespace zn
