#include "client/media/processes/watch_process.h"

#include "client/media/display/display.h"

namespace zn {
namespace {

constexpr int kMostWaitingBlocks = 64;

}  // namespace

MdProcWch::MdProcWch() : ShowingProcess(kProcWatch) {}
MdProcWch::~MdProcWch() { end_threads(); }

int MdProcWch::SetSrc(MdSrc* source, int own) {
    if (source) source->SetMaxStreamCount(kMostWaitingBlocks);
    return MdProc::SetSrc(source, own);
}

int MdProcWch::SetAudPlay(uint64_t cameras) {
    return !local_live_ && ShowingProcess::SetAudPlay(cameras);
}

int MdProcWch::StopAudPlay(uint64_t cameras) {
    return local_live_ || ShowingProcess::StopAudPlay(cameras);
}

// Every coded frame is decoded, but of those that have gathered only each camera's newest is drawn:
// a slow screen loses pictures, and never falls behind.
int MdProcWch::onSrcChanged(int count) {
    Newest newest;
    for (int i = 0; i < count; ++i) {
        const BorrowedBlock block(*GetSrc(), i);
        if (!block) continue;
        if (block.header().kind == kStrmAudio) {
            pass_sound(block);
        } else if (!take_video(block, newest)) {
            continue;
        }
        rate_.count();
    }
    for (const auto& [camera, decoded] : newest) show(decoded);
    return 1;
}

bool MdProcWch::take_video(const BorrowedBlock& block, Newest& newest) {
    const STREAMHDR& header = block.header();
    const int32_t camera = block.camera();
    const Request request = request_;
    const bool no_signal = block.tells_video_loss();
    const bool has_frame = block.is_coded() && header.data_length > 0 && !is_marker(header);
    {
        const Lock lock(mutex_);
        if (!frames_.HasCam(camera) || !is_wanted(camera)) return false;
        if (has_frame && frames_.AddFrame(camera, &header) == 0) frames_.AddTime(camera, &header);
    }
    if (has_frame) {
        if (camera == sound_camera()) pass_picture_time(block, request);
        decode(camera, no_signal, newest);
        return true;
    }
    const bool raw = !block.is_coded() && block.holds_whole_raw_picture();
    if (!raw && !no_signal && !(block.is_coded() && header.data_length == 0)) return false;
    newest.erase(camera);
    show({{.camera = camera, .data = {}, .time = header.time, .format = header.video}, no_signal},
         raw ? block.data() : nullptr);
    return true;
}

void MdProcWch::decode(int32_t camera, bool no_signal, Newest& newest) {
    const Lock lock(mutex_);
    frames_.Decode(camera);
    for (int index; (index = frames_.FirstOf(camera)) >= 0; frames_.Release(index)) {
        const std::optional<BufFrame>& picture = frames_.Entry(index)->picture;
        if (picture) newest.insert_or_assign(camera, Decoded{*picture, no_signal});
    }
}

void MdProcWch::show(const Decoded& decoded, const uint8_t* raw) {
    const BufFrame& picture = decoded.picture;
    const UCAMID key = key_of(picture.camera);
    if (to_callback_) {
        const MdLivePicture record{picture.data ? picture.data->data() : raw, picture.format, key,
                                   picture.time};
        CallbackFunc(kMdPicture, reinterpret_cast<Param>(&record), 0);
        return;
    }
    const Lock lock(mutex_);
    if (MdDisp* display = display_) {
        display->onDispFrame(key,
                             {raw, picture.data, picture.format, picture.time, decoded.no_signal});
    }
}

int MdProcIPWch::SetMdDisp(MdDisp* display) {
    const std::lock_guard guard(mutex_);
    if (display) display_ = display;
    return display != nullptr;
}

int MdProcIPWch::onSrcChanged(int count) {
    for (int i = 0; i < count; ++i) {
        const BorrowedBlock block(*GetSrc(), i);
        const std::lock_guard guard(mutex_);
        if (!block || !display_ || block.header().kind != kStrmVideo ||
            !block.holds_whole_raw_picture())
            continue;
        display_.load()->onDispFrame(
            {static_cast<int32_t>(GetProcId()), block.camera()},
            {.data = block.data(), .format = block.header().video, .time = block.header().time});
    }
    return 1;
}

}  // namespace zn
