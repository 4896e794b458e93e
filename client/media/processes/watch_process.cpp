#include "client/media/processes/watch_process.h"

#include "client/media/display/display.h"
#include "client/media/sound/audio_player.h"

namespace zn {
namespace {

// How many frames the source may hold: two seconds of sixteen cameras. It is that many, because old
// frames can be passed over only once the source has them. Those that it does not take wait in the
// network, and delay the live picture.
constexpr int kMostWaitingBlocks = 1024;

// After this silence the display says that the link is lost. The connection survives longer breaks,
// but the last pictures must not be taken for live ones.
constexpr std::chrono::seconds kLongestSilence(5), kNextLook(1);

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

int MdProcWch::onStart() {
    link_is_lost_from_ = Clock::now() + kLongestSilence;
    return ShowingProcess::onStart();
}

void MdProcWch::onSrcIdle() {
    if (Clock::now() < link_is_lost_from_) return;
    link_is_lost_from_ = Clock::now() + kNextLook;  // other cameras may be shown by then
    const Lock lock(mutex_);
    for (int camera = 0; display_ && camera < FrameBuf::kCameras; ++camera) {
        if (frames_.HasCam(camera)) display_.load()->SetLinkLost(key_of(camera));
    }
}

// Shows only the newest coded picture of each camera. So a slow PC leaves pictures out, but never
// falls behind.
int MdProcWch::onSrcChanged(int count) {
    Waiting waiting;
    bool has_come = false;
    for (int i = 0; i < count; ++i) {
        const BorrowedBlock block(*GetSrc(), i);
        if (!block) continue;
        has_come = true;
        if (block.header().kind == kStrmAudio) {
            pass_sound(block);
        } else if (!take_video(block, waiting)) {
            continue;
        }
        rate_.count();
    }
    // A recorder that hangs may announce a frame and never give it: that is silence, too.
    if (!has_come) return onSrcIdle(), 1;
    link_is_lost_from_ = Clock::now() + kLongestSilence;
    for (const auto& [camera, no_signal] : waiting) {
        if (const std::optional<BufFrame> picture = decode_newest(camera))
            show(*picture, no_signal);
    }
    return 1;
}

bool MdProcWch::take_video(const BorrowedBlock& block, Waiting& waiting) {
    const STREAMHDR& header = block.header();
    const int32_t camera = block.camera();
    const bool no_signal = block.tells_video_loss();
    const bool has_frame = block.is_coded() && header.data_length > 0 && !is_marker(header);
    {
        const Lock lock(mutex_);
        if (!frames_.HasCam(camera) || !is_wanted(camera)) return false;
        if (has_frame && frames_.AddFrame(camera, &header) == 0) frames_.AddTime(camera, &header);
    }
    if (has_frame) {
        const std::shared_ptr<ProcAudPlayer> player = this->player();
        if (player && player->GetCam() == camera) pass_picture_time(*player, block);
        waiting[camera] = no_signal;
        return true;
    }
    const bool raw = !block.is_coded() && block.holds_whole_raw_picture();
    if (!raw && !no_signal && !(block.is_coded() && header.data_length == 0)) return false;
    waiting.erase(camera);
    show({.camera = camera, .data = {}, .time = header.time, .format = header.video}, no_signal,
         raw ? block.data() : nullptr);
    return true;
}

std::optional<BufFrame> MdProcWch::decode_newest(int32_t camera) {
    const Lock lock(mutex_);
    frames_.SkipTo(INT64_MAX);
    frames_.Decode(camera);
    std::optional<BufFrame> newest;
    for (int index; (index = frames_.FirstOf(camera)) >= 0; frames_.Release(index))
        newest = frames_.Entry(index)->picture;
    return newest;
}

void MdProcWch::show(const BufFrame& picture, bool no_signal, const uint8_t* raw) {
    const UCAMID key = key_of(picture.camera);
    if (to_callback_) {
        const MdLivePicture record{picture.data ? picture.data->data() : raw, picture.format, key,
                                   picture.time};
        CallbackFunc(kMdPicture, reinterpret_cast<Param>(&record), 0);
        return;
    }
    const Lock lock(mutex_);
    if (MdDisp* display = display_) {
        display->onDispFrame(key, {raw, picture.data, picture.format, picture.time, no_signal});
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
