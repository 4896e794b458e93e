#include "client/media/processes/playback_process.h"

#include <bit>

#include "client/media/display/display.h"
#include "client/media/sound/audio_player.h"
#include "common/time/utime.h"

namespace zn {
namespace {

// A picture that is later than this is drawn only if no newer one of its camera follows as soon.
constexpr std::chrono::milliseconds kTooLate(100);
// With sound, pictures of several cameras that lie closer than this are shown together.
constexpr utime kTickMs = 15;

}  // namespace

MdProcPlb::MdProcPlb() : ShowingProcess(kProcPlayback) {}
MdProcPlb::~MdProcPlb() { end_threads(); }

void MdProcPlb::SetPlayInfo(uint64_t cameras, int64_t from, int64_t to, int forward) {
    begin_request(cameras, from, to, forward);
    MdProc::SetPlayInfo(cameras, from, to, forward);
}

void MdProcPlb::SetStepInfo(uint64_t cameras, int64_t from, int64_t to, int forward) {
    begin_request(cameras, from, to, forward);
    MdProc::SetStepInfo(cameras, from, to, forward);
}

void MdProcPlb::SetGotoInfo(uint64_t cameras, int64_t time, int64_t to) {
    begin_request(cameras, time, to, 1);
    MdProc::SetGotoInfo(cameras, time, to);
}

// Sources begin every answer with what is needed to decode it, so nothing of the last one is kept.
void MdProcPlb::begin_request(uint64_t cameras, utime from, utime to, int forward) {
    const CsGuard guard(sound_lock_);
    restart_sound();
    const Lock lock(mutex_);
    end_request();
    frames_.Reset();
    frames_.SetDir(forward, 1);
    frames_.SetPos(from, 1);
    pacer_.start_over();
    overdue_.clear();
    cameras_ = cameras;
    from_ = from;
    end_ = to;
    last_tick_ = 0;
    shown_ = 0;
    sound_done_ = false;
}

MdProcPlb::Status MdProcPlb::GetPlbSts() {
    const uint32_t state = GetState();
    return state & kProcStopped        ? kStopped
           : state & kProcPlayBackward ? kPlayingBack
           : state & kProcPlayForward  ? kPlaying
           : state & kProcStepBackward ? kSteppingBack
           : state & kProcStepForward  ? kStepping
           : state & kProcGoto         ? kGoingTo
                                       : kStopped;
}

void MdProcPlb::SetSpeed(int speed) {
    const Lock lock(mutex_);
    pacer_.set_speed(speed);
    changed_.notify_all();
}

int MdProcPlb::GetSpeed() {
    const Lock lock(mutex_);
    return pacer_.speed();
}

int MdProcPlb::onSrcChanged(int count) {
    const Request request = request_;
    Ending ending;
    for (int i = 0; i < count; ++i) {
        // Once the request is over, the places of this batch may hold blocks of the next.
        Lock lock(mutex_);
        if (!is_current(request)) break;
        const BorrowedBlock block(*GetSrc(), i);
        lock.unlock();
        if (block && block.header().data_length > 0) take(block, request, ending);
    }
    Lock lock(mutex_);
    show_overdue(lock, request);
    lock.unlock();
    if (ending.reached) finish(ending, request);
    return 1;
}

void MdProcPlb::take(const BorrowedBlock& block, Request request, Ending& ending) {
    const STREAMHDR& header = block.header();
    const int32_t camera = block.camera();
    if (header.kind == kStrmAudio) {
        // Sources begin at a key frame, which may lie seconds before what was asked for.
        Lock lock(mutex_);
        const bool in_range = header.time > from_ - kSecond && (end_ == 0 || header.time <= end_);
        lock.unlock();
        if (in_range && GetMdAud() && GetMdAud()->IsAudStrm(key_of(camera))) pass_sound(block);
    } else if (camera >= 64 || !(GetSrc()->GetStartCbit() >> camera & 1)) {
        return;
    } else if (block.is_coded() && !is_marker(header)) {
        take_video(block, request);
    }
    rate_.count();
    // Shared memory hands blocks over by camera, so pictures may still follow the end.
    if (ending.reached) return;

    ending.record.process = GetProcId();
    ending.record.camera = camera;
    ending.record.no_picture = is_marker(header);
    ending.reached =
        header.state == kStrmLast || (header.state == kStrmNoFrame && is_marker(header));
    if (header.state == kStrmNoFrame) {
        ending.with_next_time = true;
        ending.record.next_time = block.next_time().value_or(ending.record.next_time);
    }
    const Lock lock(mutex_);
    const int shares = last_tick_ != 0 ? std::popcount(GetCam()) : 1;  // sound needs reading ahead
    if (frames_.QueuedFrames() / shares > frame_limit_) {
        ending.reached = true;
        ending.reason = kMdEndTooManyFrames;
    }
}

bool MdProcPlb::follows_sound() { return IsState(kProcPlayForward, 0) && player(); }

void MdProcPlb::take_video(const BorrowedBlock& block, Request request) {
    Lock lock(mutex_);
    if (!display_ || !is_current(request)) return;
    if (frames_.AddFrame(block.camera(), &block.header()) == 0 &&
        frames_.AddTime(block.camera(), &block.header()) && follows_sound() &&
        block.header().time >= last_tick_ + kTickMs) {
        last_tick_ = block.header().time;
        lock.unlock();
        pass_picture_time(block, request, std::popcount(GetCam()));
        lock.lock();
    }
    show_queued(lock, request);
}

void MdProcPlb::finish(const Ending& ending, Request request) {
    Lock lock(mutex_);
    if (ending.reason == kMdEndOfStream) {
        while (!sound_done_ && follows_sound() && is_current(request)) {
            const std::shared_ptr<ProcAudPlayer> player = this->player();
            if (!player) break;
            player->Flush();
            changed_.wait_for(lock, kPlayerPatience);
        }
        show_queued(lock, request);
        show_overdue(lock, request);
    }
    lock.unlock();
    {
        const CsGuard guard(sound_lock_);  // else the stop could hit the next request
        if (!is_current(request)) return;
        StopMedia(this, kEveryCamera);
        StopAudioMedia(this, kEveryCamera);
    }
    notify(*this, ending.with_next_time ? kMdEndedWithNext : kMdEnded, ending.record,
           ending.reason);
}

// Takes the first picture from the queue. None when it lies beyond the limit, or cannot be decoded
// yet.
std::optional<BufFrame> MdProcPlb::next_picture(utime limit) {
    while (!(shown_ > 0 && IsState(kProcStepBackward, 0))) {
        const FrameBuf::QueueEntry* entry = frames_.Front();
        if (!entry) break;
        if (limit != 0 && (frames_.is_forward() ? entry->time > limit : entry->time < limit)) break;
        if (std::optional<BufFrame> picture = entry->picture) {
            frames_.Release(0);
            if (is_wanted(picture->camera)) return picture;
        } else {
            const int waiting = frames_.QueuedFrames();
            frames_.Decode(entry->camera, entry->time);
            if (frames_.QueuedFrames() == waiting) break;
        }
    }
    return {};
}

void MdProcPlb::show_queued(Lock& lock, Request request) {
    while (is_current(request) && (sound_done_ || !follows_sound())) {
        std::optional<BufFrame> picture = next_picture(end_);
        if (!picture) return;
        show_in_time(lock, std::move(*picture), request);
    }
}

void MdProcPlb::show_in_time(Lock& lock, BufFrame picture, Request request) {
    const Pacer::Clock::time_point now = Pacer::Clock::now();
    const bool playing = IsState(kProcPlayForward | kProcPlayBackward, 0);
    const Pacer::Clock::time_point due =
        playing ? pacer_.due(picture.time, frames_.is_forward(), now) : now;
    if (now - due > kTooLate && !to_callback_) {
        if (overdue_.empty()) overdue_since_ = now;
        overdue_.insert_or_assign(picture.camera, picture);
        if (now - overdue_since_ > kTooLate) show_overdue(lock, request);
        return;
    }
    overdue_.erase(picture.camera);
    show_overdue(lock, request);
    const int speed = pacer_.speed();
    changed_.wait_until(lock, due, [&] { return !is_current(request) || pacer_.speed() != speed; });
    if (is_current(request)) show(lock, picture);
}

void MdProcPlb::show_overdue(Lock& lock, Request request) {
    while (!overdue_.empty() && is_current(request)) {
        const BufFrame picture = std::move(overdue_.extract(overdue_.begin()).mapped());
        show(lock, picture);
    }
}

void MdProcPlb::onVidSync(const UCAMID&, int64_t time) {
    Lock lock(mutex_);
    if (time == 0) {
        sound_done_ = true;
        changed_.notify_all();
        return;
    }
    pacer_.start_over();  // should the sound be switched off
    const utime limit = std::min(time + kTickMs - 1, end_ == 0 ? INT64_MAX : end_);
    // A camera has more than one when the player has passed over times that were too late.
    std::map<int32_t, BufFrame> newest;
    while (const std::optional<BufFrame> picture = next_picture(limit)) {
        if (to_callback_) {
            show(lock, *picture);
        } else {
            newest.insert_or_assign(picture->camera, *picture);
        }
    }
    for (const auto& [camera, picture] : newest) show(lock, picture);
}

void MdProcPlb::show(Lock& lock, const BufFrame& picture) {
    MdDisp* display = display_;
    if (!display) return;
    const UCAMID key = key_of(picture.camera);
    const bool close_up = adjustments_.any() && display->IsCloseUp(key, adjust_first_position_);
    const SharedBytes bytes = close_up ? adjusted(picture.data, picture.format) : picture.data;
    const bool to_callback = to_callback_;
    ++shown_;
    if (!to_callback) {
        display->onDispFrame(key, {.kept = bytes,
                                   .format = picture.format,
                                   .time = picture.time,
                                   .watermarked = picture.watermarked,
                                   .damaged = picture.damaged});
        last_camera_ = picture.camera;
        last_time_ = picture.time;
    }
    lock.unlock();
    if (to_callback) {
        notify_picture(*this, bytes->data(), picture.format, picture.time);
    } else {
        notify_time(*this, kMdShown, picture.time);
    }
    lock.lock();
}

SharedBytes MdProcPlb::adjusted(const SharedBytes& picture, VIDDATFMT format) {
    unadjusted_ = picture;
    return adjusted_ = adjustments_.applied_to(*picture, format);
}

void MdProcPlb::SetImgAdjVal(uint32_t kind, int level) {
    {
        const Lock lock(mutex_);
        int* stored = adjustments_.level(kind);
        if (!stored || *stored == level) return;
        *stored = level;
    }
    UpdateAdjImg(0);
}

int MdProcPlb::GetImgAdjVal(uint32_t kind) {
    const Lock lock(mutex_);
    const int* stored = adjustments_.level(kind);
    return stored ? *stored : 0;
}

int MdProcPlb::GetImgAdj() {
    const Lock lock(mutex_);
    return adjustments_.any();
}

void MdProcPlb::UpdateAdjImg(int restore) {
    const Lock lock(mutex_);
    MdDisp* display = display_;
    if (!display) return;
    const int position = adjust_first_position_ ? 0 : display->GetFullViewPos();
    UCAMID key;
    VIDDATFMT format{};
    const SharedBytes shown = display->GetKeptImg(position, format);
    if (!shown || !display->GetUCAMID(position, key) || key != key_of(key.camera)) return;
    const SharedBytes recorded = shown == adjusted_ ? unadjusted_ : shown;
    const SharedBytes wanted =
        !restore && adjustments_.any() ? adjusted(recorded, format) : recorded;
    if (wanted != shown) display->UpdateViewImg(position, wanted);
}

}  // namespace zn
