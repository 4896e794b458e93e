#include "programs/viewer/clip.h"

#include "app/panels/consoles/display_images.h"
#include "client/media/processes/media_functions.h"
#include "media/base/video_formats.h"

namespace zn {

Clip::~Clip() {
    if (process_) Pause();
    process_.reset();
    sound_.Destroy();
    display_.Destroy();
}

int Clip::Create() {
    display_.SetEvtWnd(frame_);
    display_.SetEvt(MdDisp::kEvtMode, kMsgMode);
    if (!display_.Create(MdDisp::kModeBlit)) return 0;
    load_display_images(display_);
    display_.SetCurPage(display_.AddPage(u"", 0));
    display_.SetCurPageDiv(1);
    sound_.Create();

    process_ = std::make_unique<MdProcPlb>();
    source_ = dynamic_cast<MdSrcProxySfx*>(
        CreateMediaSrc(kMediaSource | kMediaPackage, u"", u"", u"", 0));
    if (!source_) return 0;
    process_->SetSrc(source_, 1);
    process_->SetMdDisp(&display_);
    process_->SetMdAud(&sound_);
    process_->SetUserData(reinterpret_cast<Param>(this));
    process_->SetCbFunc([](MdProc* process, uint32_t kind, Param first, Param second) {
        reinterpret_cast<Clip*>(process->GetUserData())->OnNews(kind, first, second);
    });
    display_.SetDispWmark(process_->GetProcId(), 1);
    return ConnectMedia(process_.get(), {}, 0, 0);
}

bool Clip::Open(const std::u16string& path) {
    source_->SetSfxPath(path.c_str());
    SetPosition(0);
    show_first();
    return frames() > 0;
}

SIZE Clip::picture_size() const { return square_size(source_->GetVidRslFmt()); }

void Clip::show_first() {
    display_.RemAllCam();
    const MdDisp::AssignInfo camera{
        .page = 0,
        .camera = {static_cast<int32_t>(process_->GetProcId()), source_->GetCamID()},
        .position = 0,
        .live = 0};
    display_.AssignCam(&camera, 1);
    display_.SetOsdFlags(camera.camera, kOsdChannel | kOsdName | kOsdTime | kOsdWatermark);
}

int Clip::position() {
    if (const utime shown = shown_) position_ = source_->FrameAt(shown);
    return position_;
}

bool Clip::Play() {
    if (playing_ || !frames()) return false;
    const int frame = position();
    utime first, last;
    source_->GetSfxTimeRange(first, last);
    source_->SetCurFrame(frame);
    const uint64_t cameras = source_->GetCambit();
    ++plays_;
    sound_.AssignCam({static_cast<int32_t>(process_->GetProcId()), source_->GetCamID()});
    StartAudioMedia(process_.get(), cameras);
    playing_ = StartMedia(process_.get(), cameras, frame ? source_->TimeOf(frame) : first, last, 1);
    return playing_;
}

void Clip::Pause() {
    if (!source_) return;
    StopMedia(process_.get(), source_->GetCambit());
    StopAudioMedia(process_.get(), source_->GetCambit());
    sound_.RemCam();
    playing_ = false;
    position();
}

void Clip::Stop() {
    Pause();
    SetPosition(0);
    show_first();
}

// Runs on the process's thread.
void Clip::OnNews(uint32_t kind, Param first, Param second) {
    if (kind == kMdShown) shown_ = *reinterpret_cast<const utime*>(first);
    if (kind == kMdSound) delete reinterpret_cast<MdSound*>(first);
    if (kind != kMdEnded && kind != kMdEndedWithNext) return;
    delete reinterpret_cast<MdEnd*>(first);
    if (second == kMdEndOfStream) post_message(frame_, kMsgEnded, plays_, 0);
}

}  // namespace zn
