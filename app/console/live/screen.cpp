#include "app/console/live/screen.h"

#include "app/console/live/disp_ctrl.h"
#include "app/console/live/live_frame.h"
#include "app/console/messages.h"
#include "app/panels/bars/deint_panel.h"
#include "app/panels/consoles/display_images.h"
#include "client/media/processes/playback_process.h"
#include "client/media/processes/watch_process.h"
#include "common/drawing/images.h"
#include "services/identity/app_id.h"
#include "services/identity/server_info.h"

namespace zn {
namespace {

// Runs on a thread of the media process, whose user data is the frame's window.
void hear_process(MdProc* process, uint32_t id, Param record, Param reason) {
    const HWND frame = window_of(process->GetUserData());
    if (id == kMdEnded || id == kMdEndedWithNext)
        post_record(frame, kMsgMediaEnded, own<MdEnd>(record), MdEndReason(reason));
    if (id == kMdSound) post_record(frame, kMsgSound, own<MdSound>(record));
}

MdDisp::AssignInfo slot_for(int page, int index, const UCAMID& camera) {
    MdDisp::AssignInfo slot{.page = page, .index = index};
    const AppCtx* const recorder = recorder_of(camera);
    if (!recorder) return slot;
    slot.camera = camera;
    slot.live = recorder->GetProcType(camera.process) != kProcPlayback;
    slot.name = recorder->GetCamName(camera.camera);
    slot.state = recorder->GetCamState(camera.camera, slot.live);
    if (!slot.live) return slot;
    slot.type = recorder->GetCamType(camera.camera);
    slot.record_type = recorder->GetRecType(camera.camera);
    return slot;
}

}  // namespace

AppCtx* recorder_of(const UCAMID& camera) {
    if (!GetCtxMgr() || camera.process <= 0 || camera.camera < 0) return nullptr;
    AppCtx* const recorder = GetCtxMgr()->GetCtx(static_cast<uint32_t>(camera.process));
    return recorder && camera.camera < recorder->GetCamCount() ? recorder : nullptr;
}

UCAMID camera_of(const AppCtx& recorder, uint32_t kind, int camera) {
    return {static_cast<int32_t>(recorder.GetProcId(kind)), camera};
}

bool LiveScreen::create() {
    frame_.hear(display_);
    place();
    if (!display_.Create(MdDisp::kModeOverlay) && !display_.Create(MdDisp::kModeBlit)) return false;
    load_display_images(display_);
    display_.AddPage(u"Page1", 0);
    display_.SetCurPage(0);
    return true;
}

void LiveScreen::place() {
    const LiveDispCtrl* const control = GetDispCtrl();
    if (!control) return;
    display_.SetDispWnd(control->m_hWnd);
    display_.SetDispRect(client_to_screen(control->m_hWnd, client_rect(control->m_hWnd)));
    update_deint_panel(display_);
}

void LiveScreen::fit_to_recorder() {
    if (tagServerInfo info{}; GetServerInfo(&info)) {
        if (const int division = ChToDiv(info.cameras); division > 0) {
            default_division_ = division;
            display_.SetDefDiv(division);
            display_.SetMaxDiv(division);
        }
        SendBroadCmd(kCmdServerInfo, as_param(&info));
    }
    frame_.views.show_page(default_division_, 0);
}

bool LiveScreen::show_connection(bool connected) {
    if (std::exchange(connected_, connected) == connected) return false;
    const HIMG plate = LoadResImg(connected ? u"IDB_DISP_LOGO" : u"IDB_DISP_NOTCON");
    display_.SetImgType(MdDisp::kImgLogo, plate);
    DestroyImg(plate);
    display_.RedrawAllView();
    return true;
}

void LiveScreen::on_mode(int mode) {
    LiveDispCtrl* const control = GetDispCtrl();
    if (!control) return;
    control->SetNativeDraw(mode != MdDisp::kModeNone);
    control->Redraw();
}

// ---- Cameras

UCAMID LiveScreen::camera_at(int position) const {
    UCAMID camera;
    display_.GetUCAMID(position, camera);
    return camera;
}

AppCtx* LiveScreen::ask_for_selection() const {
    AppCtx* const recorder = recorder_of(selected_camera());
    if (!recorder) warn(u"IDS_CAM_SELECT_MSG");
    return recorder;
}

void LiveScreen::assign(int first_index, const std::vector<UCAMID>& cameras) {
    if (first_index < 0) return;
    std::vector<MdDisp::AssignInfo> slots;
    for (const UCAMID& camera : cameras)
        slots.push_back(slot_for(display_.GetCurPage(), first_index++, camera));
    display_.AssignCam(slots.data(), slots.size());
}

void LiveScreen::assign_at(int position, const UCAMID& camera) {
    assign(display_.PosToIndex(display_.GetCurPage(), position), {camera});
}

void LiveScreen::describe(const AppCtx& recorder, int camera) {
    const UCAMID live = camera_of(recorder, kProcWatch, camera);
    const UCAMID played = camera_of(recorder, kProcPlayback, camera);
    if (camera < 0 || camera >= recorder.GetCamCount()) return;
    display_.SetCamState(live, recorder.GetCamState(camera));
    display_.SetCamType(live, recorder.GetCamType(camera));
    display_.SetRecType(live, recorder.GetRecType(camera));
    for (const UCAMID& view : {live, played}) {
        display_.SetCovertCam(view, recorder.IsCovertCam(camera));
        display_.SetCamName(view, recorder.GetCamName(camera));
    }
    if (&recorder == current_ctx()) GetAppSts()->SetIRec(camera, recorder.IsInstRecCam(camera));
    frame_.ptz.follow_selection();
    frame_.on_views_changed();
}

// ---- Media processes

void LiveScreen::attach(AppCtx& recorder, uint32_t kind) {
    auto* const process = dynamic_cast<ShowingProcess*>(recorder.GetMdProc(kind));
    if (!process) return;
    process->SetMdDisp(display_.IsCreated() ? &display_ : nullptr);
    process->SetUserData(as_param(frame_.m_hWnd));
    process->SetCbFunc(hear_process);
    if (kind == kProcPlayback) {
        display_.SetDispWmark(process->GetProcId(),
                              GetCtxMgr()->GetData(recorder.GetKey(), kDataWatermark));
    } else if (recorder.IsLocalSvr()) {
        display_.SetLocalProcId(process->GetProcId());
        recorder.GetWchMdProc()->SetLocalLive(1);
    }
}

void LiveScreen::detach(AppCtx& recorder) {
    for (const uint32_t kind : {kProcWatch, kProcPlayback}) {
        auto* const process = dynamic_cast<ShowingProcess*>(recorder.GetMdProc(kind));
        if (!process) continue;
        process->SetMdDisp(nullptr);
        display_.RemCamProcId(process->GetProcId());
    }
}

void LiveScreen::switch_media(const MdsPair& change) {
    if (!GetCtxMgr() || !display_.IsCreated()) return;
    for (const auto& [process, cameras] : change.hidden) {
        if (AppCtx* const recorder = recorder_of({process, 0}))
            GetCtxMgr()->StopMds(recorder, recorder->GetProcType(process), cameras);
    }
    start_media(change.shown);
}

void LiveScreen::start_media(const MdsMap& shown) {
    for (const auto& [process, cameras] : shown) {
        AppCtx* const recorder = recorder_of({process, 0});
        if (!recorder) continue;
        if (recorder->GetProcType(process) == kProcPlayback) {
            frame_.on_replay_shown(*recorder, cameras);
        } else {
            GetCtxMgr()->StartMds(recorder, kProcWatch, cameras, 0, 0, 1);
        }
    }
}

// ---- Taking turns with the other consoles

void LiveScreen::give_up() {
    if (!GetCtxMgr() || !display_.IsCreated()) return;
    frame_.on_display(false);
    frame_.on_back_to_live();
    GetCtxMgr()->SetAllMdDisp(nullptr);
    display_.Destroy();
    frame_.on_views_changed();
    GetCtxMgr()->StopAllMds();
    GetAppSts()->SetCurCsl(0);
}

void LiveScreen::take_back() {
    frame_.StopTimer(kTimerTakeDisplay);
    if (!GetCtxMgr() || display_.IsCreated() || !display_.Create(MdDisp::kModeLast)) return;
    place();
    GetCtxMgr()->SetAllMdDisp(&display_);
    MdsMap shown;
    display_.GetCurMds(shown);
    start_media(shown);
    frame_.on_display(true);
    GetAppSts()->SetCurCsl(1);
}

}  // namespace zn
