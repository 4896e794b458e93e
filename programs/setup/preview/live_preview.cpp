#include "programs/setup/preview/live_preview.h"

#include <utility>

#include "app/console/live/screen.h"
#include "app/context/recorders/ctx_mgr.h"
#include "app/panels/consoles/display_images.h"
#include "app/panels/shared/panel_help.h"
#include "client/media/processes/watch_process.h"
#include "common/time/utime.h"
#include "media/base/video_formats.h"

namespace zn {
namespace {

constexpr utime kLeastDistance = 100;  // ms between two pictures that are taken

// These two are for the thread of the stream.
std::atomic<HWND> receiver;
std::atomic<utime> last_taken;

// Whether a picture of that time is taken. One that comes too early is skipped, because the thread
// must not wait. When the recorder's clock is set back, the times step back, too.
bool is_due(utime time) {
    const utime distance = time - last_taken;
    if (distance >= 0 && distance < kLeastDistance) return false;
    last_taken = time;
    return true;
}

void take_picture(const MdLivePicture& picture) {
    const int size = vdf_calc_size(picture.format);
    if (!picture.data || size <= 0 || !is_due(picture.time)) return;
    auto taken = std::make_unique<TakenPicture>();
    taken->data.assign(picture.data, picture.data + size);
    taken->picture = picture;
    taken->picture.data = taken->data.data();
    post_record(receiver, kMsgPictureTaken, std::move(taken));
}

void hear_process(MdProc*, uint32_t id, Param record, Param) {
    if (id == kMdPicture) take_picture(record_of<MdLivePicture>(record));
    if (id == kMdEnded || id == kMdEndedWithNext) own<MdEnd>(record);
    if (id == kMdSound) own<MdSound>(record);
}

bool is_hidden(const AppCtx& recorder, int camera) {
    return camera < 0 || camera >= recorder.GetCamCount() ||
           (recorder.GetCamState(camera) & kCameraCovert);
}

}  // namespace

void LivePreview::wish(Wish wish, int cam) {
    if (wish == wish_ && cam == camera_) return;
    stop();
    wish_ = wish;
    camera_ = cam;
    follow();
}

// Removes the last picture, too, because the page may stay when its user has gone.
void LivePreview::Stop() {
    wish(kNothing, -1);
    if (display_.IsCreated()) display_.RemAllCam();
}

void LivePreview::follow() {
    AppCtx* const recorder = wish_ != kNothing && front_ ? current_ctx() : nullptr;
    if (recorder && !recorder->GetWchMdProc()) GetCtxMgr()->ConnectMds(recorder, kProcWatch);
    if (wish_ == kShown) assign(recorder);
    if (!recorder || !recorder->GetWchMdProc() || is_hidden(*recorder, camera_)) return stop();
    if (running_ != camera_of(*recorder, kProcWatch, camera_)) start(*recorder);
}

// Also assigns a camera that the user may not see, or that has no signal: the display then draws an
// image that says so.
void LivePreview::assign(const AppCtx* recorder) {
    if (!area_) return;
    if (!display_.IsCreated()) {
        if (!display_.Create(MdDisp::kModeBlit)) return;
        load_display_images(display_);
        display_.AddPage(u"", 0);
        display_.SetCurPage(0);
        display_.SetCurPageDiv(1);
    }
    MdDisp::AssignInfo slot{.page = 0, .index = 0};
    if (recorder && recorder->GetWchMdProc()) {
        slot.camera = camera_of(*recorder, kProcWatch, camera_);
        slot.type = recorder->GetCamType(camera_);
        slot.state = recorder->GetCamState(camera_);
    }
    display_.AssignCam(&slot, 1);
    // Sets the state again, because AssignCam ignores it if the camera already has the slot.
    display_.SetCamState(slot.camera, slot.state);
    display_.SetOsdFlags(slot.camera, 0);
}

void LivePreview::start(AppCtx& recorder) {
    stop();
    MdProcWch& process = *recorder.GetWchMdProc();
    receiver = frame_.m_hWnd;
    process.SetCbFunc(hear_process);
    process.SetMdDisp(wish_ == kShown ? &display_ : nullptr);
    process.SetDispImgNtf(wish_ == kTaken);
    running_ = camera_of(recorder, kProcWatch, camera_);
    GetCtxMgr()->StartMds(&recorder, kProcWatch, uint64_t{1} << camera_, 0, 0, 1);
}

void LivePreview::stop() {
    const UCAMID before = std::exchange(running_, {});
    AppCtx* const recorder = recorder_of(before);
    if (!recorder || !recorder->GetWchMdProc()) return;
    GetCtxMgr()->StopMds(recorder, kProcWatch, uint64_t{1} << before.camera);
    recorder->GetWchMdProc()->SetMdDisp(nullptr);
}

void LivePreview::set_front(bool front) {
    if (std::exchange(front_, front) != front) follow();
}

void LivePreview::on_removed(AppCtx& recorder) {
    if (recorder.GetWchMdProc()) recorder.GetWchMdProc()->SetMdDisp(nullptr);
    if (running_.process == static_cast<int32_t>(recorder.GetProcId(kProcWatch))) running_ = {};
    if (display_.IsCreated()) display_.RemAllCam();
}

void LivePreview::close() {
    Stop();
    display_.Destroy();
}

bool LivePreview::is_awaited(const MdLivePicture& picture) const {
    return wish_ == kTaken && picture.camera == running_;
}

// ---- Where it is shown

void LivePreview::set_area(const CWnd* area) {
    area_ = area;
    display_.SetDispWnd(area ? area->m_hWnd : nullptr);
    place();
}

void LivePreview::place() {
    if (area_) display_.SetDispRect(client_to_screen(area_->m_hWnd, client_rect(area_->m_hWnd)));
}

void SetupDispCtrl::OnInit(InitEvent* event) {
    Picture::OnInit(event);
    SetNativeDraw(1);
    preview_.set_area(this);
}

void SetupDispCtrl::OnRelease(ReleaseEvent* event) {
    preview_.set_area(nullptr);
    Picture::OnRelease(event);
}

void SetupDispCtrl::OnDraw(DrawEvent* event) { preview_.display_.onPaint(*event->dc); }

void SetupDispCtrl::OnSize(SizeEvent* event) {
    Picture::OnSize(event);
    preview_.place();
}

void SetupDispCtrl::OnMove(MoveEvent* event) {
    Picture::OnMove(event);
    preview_.place();
}

}  // namespace zn
