#include "programs/playback/frame/recorders.h"

#include <utility>

#include "app/context/consoles/connections.h"
#include "app/context/consoles/logins.h"
#include "app/context/lists/bookmarks.h"
#include "app/panels/playback/bmk_panel.h"
#include "app/panels/playback/commands.h"
#include "app/panels/shared/panel_help.h"
#include "app/panels/timeline/evt_panel.h"
#include "app/panels/timeline/tmln_panel.h"
#include "client/media/processes/playback_process.h"
#include "client/media/processes/query_process.h"
#include "gui/engine/dialogs/file_panel.h"
#include "programs/playback/frame/parts.h"
#include "programs/playback/pages/search_page.h"
#include "programs/playback/pages/side_panels.h"
#include "programs/playback/playing/media_news.h"
#include "services/identity/app_id.h"
#include "services/storage/stg_device.h"

namespace zn {
namespace {

// The port under which bookmarks are kept. The port of an opened folder is only a running number,
// which another folder may get next time, so its bookmarks are kept under a hash of its path.
uint32_t bookmark_port(const ipkey& key) {
    const AppCtx* const context = GetCtxMgr() ? GetCtxMgr()->GetCtx(key) : nullptr;
    if (!context || !context->IsBackupFolder()) return key.port();
    ZnStringW folder(context->GetAddr());
    folder.lower();
    uint32_t hash = 2'166'136'261;  // FNV-1a. It must never change: it is kept in a file
    for (const char16_t c : std::u16string_view(folder.c_str())) hash = (hash ^ c) * 16'777'619;
    return hash;
}

void show_bookmarks_of(const ipkey& key) {
    GetBmk()->SetCurKey(key.address(), bookmark_port(key));
    if (TmlnPanel* const timeline = GetTmlnPanel()) timeline->UpdateBmk();
    if (BmkPanel* const list = GetBmkPanel()) list->UpdateList();
}

void tell_panels_of_user(const AppCtx& context) {
    SendBroadCmd(kCmdUserChanged, as_param(&context), GetZnAppId());
}

}  // namespace

uint64_t visible_cameras(const AppCtx& context) {
    uint64_t cameras = 0;
    for (int camera = 0; camera < context.GetCamCount(); ++camera)
        cameras |= uint64_t{!context.IsCovertCam(camera)} << camera;
    return cameras;
}

// ---- What the user asks for

void Recorders::begin() {
    if (!connect_local_recorder()) warn(u"IDS_CONN_FAILED", MB_OK);
}

void Recorders::open_backup_folder() {
    if (PlbFrame::IsQryMode()) return;
    frame_.player().StopPlb();
    char16_t first_root[4] = {};
    FilePanel panel(kFileFolder, nullptr, visitor_flags());
    panel.SetActiveDBMask(StgDevice::GetDriveMask(1, 0, 1, 0, 0, first_root));
    // The dialog opens on the first drive that takes exports, if there is one.
    StgDevice::GetDriveMask(1, 1, 1, 1, 1, first_root);
    panel.SetCurDir(first_root);
    if (panel.DoModal() != IDOK || !GetCtxMgr()) return;
    const std::u16string folder = panel.GetSelPath();
    const Login login = backup_folder_login();
    if (!GetCtxMgr()->ConnectDvrSvr(folder.c_str(), 0, login.id.c_str(), login.password.c_str(),
                                    folder.c_str()))
        warn(u"IDS_NO_BACKUP_IN_FOLDER");
}

void Recorders::return_to_local() {
    CtxMgr* const manager = GetCtxMgr();
    if (!manager || (current_ctx() && current_ctx() == manager->GetLocalCtx())) return;
    manager->RemCtx(manager->GetCurKey());
    frame_.days().go_to_today();
    frame_.views().SetDiv(PlbFrame::IsQryMode() ? 1 : frame_.views().default_division());
    if (const AppCtx* const local = manager->GetLocalCtx()) {
        frame_.SelectSvr(local->GetKey());
    } else {
        connect_local_recorder();
    }
}

// ---- Who is logged in

void Recorders::on_added(const ipkey& key) {
    const AppCtx* const context = GetCtxMgr()->GetCtx(key);
    if (context && context->IsLocalSvr()) GetCtxMgr()->SetCurKey(key);
}

void Recorders::on_logged_in(const ipkey& key) {
    const AppCtx* const context = GetCtxMgr()->GetCtx(key);
    if (!context) return;
    if (!context->IsUserPms(PMS_PLB_LOGIN)) return void(GetCtxMgr()->RemCtx(key));
    ZnSession& session = *context->GetSession();
    frame_.hear(*context);
    session.GetSvrInfo();
    session.SetAskFlags(kAskPortChange | kAskCameras, kAskReplace);
    GetAppSts()->SetLogined(is_logged_in(*context));
    announce_connection(*context);
    tell_panels_of_user(*context);
    frame_.keypad().report_top_app();
}

void Recorders::on_login_failed(const ipkey& key, const LoginFailure& failure) {
    if (key.address() == kBackupFolderAddress) return void(warn(u"IDS_NO_BACKUP_IN_FOLDER"));
    MsgBox(login_failure_text(failure).c_str(), LoadStringW(u"IDS_WARNING"), MB_ICONERROR);
}

void Recorders::follow_user(Param sender, Param item) {
    if (const AppCtx* const context = follow_login(sender, item))
        GetAppSts()->SetLogined(is_logged_in(*context));
}

void Recorders::take_rights(AppCtx& context, const Bitmask256& rights) {
    if (!rights.GetBit(PMS_PLB_LOGIN)) return void(GetCtxMgr()->RemCtx(context.GetKey()));
    context.SetUserPms(rights);
    tell_panels_of_user(context);
    show_cameras(context);
}

// ---- The recorder that is shown

void Recorders::on_media_connected(const ipkey& key, const MediaConnected& connected) {
    const AppCtx* const context = GetCtxMgr()->GetCtx(key);
    if (!context) return;
    for (const uint32_t kind : {kProcPlayback, kProcQuery}) {
        MdProc* const process = context->GetMdProc(kind);
        if (!process) continue;
        post_news_to(*process, frame_.m_hWnd);
        // A backup folder has no setting for this, so its watermarks are always shown.
        frame_.GetMdDisp()->SetDispWmark(
            process->GetProcId(),
            context->IsBackupFolder() || GetCtxMgr()->GetData(key, kDataWatermark));
    }
    if (connected.kind == kProcPlayback && context == current_ctx()) show(*context);
}

void Recorders::show(const AppCtx& context) {
    show_none();
    shown_ = &context;
    visible_ = visible_cameras(context);
    context.GetPlbMdProc()->SetMdDisp(frame_.GetMdDisp());
    frame_.player().attach(*context.GetPlbMdProc());
    GetAppSts()->SetMdCon(1);

    if (TmlnPanel* const timeline = GetTmlnPanel()) timeline->SetCamBtn(&context);
    if (EvtPanel* const events = GetEvtPanel()) events->SetCams(&context);
    if (PlbInfoPanel* const info = GetInfoPanel()) info->show_recorder(&context);
    show_bookmarks_of(context.GetKey());
    frame_.views().show_recorder();
    frame_.days().begin(context.IsBackupFolder());
}

void Recorders::show_cameras(const AppCtx& context) {
    if (&context != shown_) return;
    if (TmlnPanel* const timeline = GetTmlnPanel()) timeline->SetCamName(&context);
    if (EvtPanel* const events = GetEvtPanel()) events->SetCams(&context);
    const int32_t process = context.GetProcId(kProcPlayback);
    for (int camera = 0; camera < context.GetCamCount(); ++camera)
        frame_.GetMdDisp()->SetCamName({process, camera}, context.GetCamName(camera));

    if (std::exchange(visible_, visible_cameras(context)) == visible_cameras(context)) return;
    SendCmd(kCmdStopSearch, 0);
    frame_.player().StopPlb();
    frame_.views().leave_full_view();
    frame_.views().ReassignSelCams();
    frame_.days().ReqTmln(Days::kKeepCursor);
    // Drops what a search has found, because it may be of a camera that is hidden now.
    frame_.views().follow_timeline();
}

// Removes everything of the recorder from the window, and every reference to its processes.
void Recorders::show_none() {
    const AppCtx* const context = std::exchange(shown_, nullptr);
    if (!context) return;
    if (SearchPage* const page = GetSearchPage()) page->OnRecorderGone();
    frame_.player().detach();
    GetAppSts()->SetMdCon(0);
    frame_.views().leave_full_view();
    if (MdProcPlb* const process = context->GetPlbMdProc()) process->SetMdDisp(nullptr);
    frame_.GetMdDisp()->RemAllCam();
    frame_.days().end();
    if (TmlnPanel* const timeline = GetTmlnPanel()) timeline->SetCamBtn(nullptr);
    if (EvtPanel* const events = GetEvtPanel()) events->SetCams(nullptr);
    if (PlbInfoPanel* const info = GetInfoPanel()) info->show_recorder(nullptr);
    show_bookmarks_of({});
}

void Recorders::on_current_changed(const ipkey& key, const ipkey& before) {
    if (shown_ != current_ctx()) show_none();
    show_bookmarks_of(key);
    // Closes a backup folder that is no longer shown. Otherwise it would be offered as a PC to
    // export to.
    if (before.address() == kBackupFolderAddress) GetCtxMgr()->RemCtx(before);
}

void Recorders::on_removed(const AppCtx& context) {
    if (&context == shown_) show_none();
}

}  // namespace zn
