#include "client/media/processes/playback_process.h"

#include <bit>

#include "client/media/display/display.h"
#include "client/media/sound/audio_player.h"
#include "common/time/utime.h"

namespace zn {
namespace {

// With sound, pictures of several cameras that lie closer than this are shown together.
constexpr utime kTickMs = 15;
// Reading ahead of the sound stops at about ten seconds of each camera.
constexpr int kMostQueuedPictures = 300;
// While the stream thread waits for the audio player, it checks the player again this often.
constexpr std::chrono::milliseconds kPlayerPatience(100);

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
    if (IsStart()) {
        Stop(kEveryCamera);  // only that makes the source drop what is on its way
        if (GetAudPlay()) GetSrc()->StartAudio(GetAudPlay());
    }
    restart_sound();
    const Lock lock(mutex_);
    end_request();
    frames_.Reset();
    frames_.SetDir(forward, 1);
    frames_.SetPos(from, 1);
    pacer_.start_over();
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

int MdProcPlb::onStart() {
    last_camera_ = -1;
    last_time_ = 0;
    return 1;
}

void MdProcPlb::onSrcIdle() {
    Lock lock(mutex_);
    show_queued(lock, request_, false);
}

int MdProcPlb::onSrcChanged(int count) {
    const Request request = request_;
    Ending ending;
    for (int i = 0; i < count; ++i) {
        // Once the request is over, this batch's indices may already name blocks of the next
        // request.
        Lock lock(mutex_);
        if (!is_current(request)) break;
        const BorrowedBlock block(*GetSrc(), i);
        lock.unlock();
        if (block && block.header().data_length > 0) take(block, request, ending);
    }
    if (ending.reached) finish(ending, request);
    return 1;
}

void MdProcPlb::take(const BorrowedBlock& block, Request request, Ending& ending) {
    const STREAMHDR& header = block.header();
    const int32_t camera = block.camera();
    if (header.kind == kStrmAudio) {
        // Leaves out blocks of sound, a second each, that end before the start: sources begin at a
        // key frame, which may lie seconds earlier.
        Lock lock(mutex_);
        const bool in_range = header.time > from_ - kSecond && (end_ == 0 || header.time <= end_);
        lock.unlock();
        // Gets the player before it checks the request. Otherwise this sound could reach the player
        // of the next request, which would then refuse all sound with an earlier time.
        const std::shared_ptr<ProcAudPlayer> player = this->player();
        if (in_range && player && is_current(request) && GetMdAud() &&
            GetMdAud()->IsAudStrm(key_of(camera)))
            player->AddAudio(camera, &header);
    } else if (camera >= 64 || !(GetSrc()->GetStartCbit() >> camera & 1)) {
        return;
    } else if (block.is_coded() && !is_marker(header)) {
        take_video(block, request);
    }
    rate_.count();
    // Shared memory hands blocks over in the order of camera numbers and not of times, so pictures
    // may still follow the block that ends the stream.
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
    // With sound, more is read ahead, so the limit holds for each camera.
    const int shares = last_tick_ != 0 ? std::popcount(GetCam()) : 1;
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
        pass_tick(block, request);
        lock.lock();
    }
    show_queued(lock, request, true);
}

// Gives the picture's time to the audio player, and waits while the player has no room for it. Then
// waits until the queue of pictures has room, too, as long as the player keeps emptying it.
void MdProcPlb::pass_tick(const BorrowedBlock& block, Request request) {
    const std::shared_ptr<ProcAudPlayer> player = this->player();
    const int most_queued = std::popcount(GetCam()) * kMostQueuedPictures;
    for (SyncResult result = kSyncFull;
         player && player == this->player() && is_current(request);) {
        if (result == kSyncFull) result = pass_picture_time(*player, block);
        const bool draining = result == kSyncTaken && player->IsPacing();
        Lock lock(mutex_);
        if (result != kSyncFull && !(draining && frames_.EntryCount() >= most_queued)) return;
        changed_.wait_for(lock, kPlayerPatience);
    }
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
        show_queued(lock, request, false);
    }
    lock.unlock();
    {
        const CsGuard guard(sound_lock_);  // otherwise the stop could hit the next request
        if (!is_current(request)) return;
        StopMedia(this, kEveryCamera);
        StopAudioMedia(this, kEveryCamera);
    }
    notify(*this, ending.with_next_time ? kMdEndedWithNext : kMdEnded, ending.record,
           ending.reason);
}

// Takes pictures from the queue up to the first that the display or the callback wants, and returns
// that one. Returns nothing when it lies beyond the limit or cannot be decoded yet, or when a step
// back has already shown its one picture.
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

// How many pictures at the front of the queue are too late to be shown one by one.
int MdProcPlb::count_overdue() {
    const Clock::time_point now = Clock::now();
    int count = 0;
    while (!to_callback_ && frames_.Entry(count) &&
           pacer_.is_overdue(frames_.Entry(count)->time, frames_.is_forward(), now)) {
        ++count;
    }
    return count;
}

// Shows late pictures in batches. After a batch, shows nothing for as long as the batch took, so
// that reading gets half the time, however slow the screen is. This pause ends early when a picture
// comes that is not late, when too many late ones have gathered, or when no more are coming.
void MdProcPlb::show_queued(Lock& lock, Request request, bool more_is_coming) {
    while (is_current(request) && (sound_done_ || !follows_sound())) {
        const Clock::time_point start = Clock::now();
        if (const int overdue = count_overdue()) {
            const bool has_room = overdue < frame_limit_ / 2;
            if (more_is_coming && overdue == frames_.EntryCount() && has_room &&
                start < gather_until_)
                return;
            if (!show_newest(lock, frames_.Entry(overdue - 1)->time, request)) return;
            gather_until_ = Clock::now() + (Clock::now() - start);
        } else if (const std::optional<BufFrame> picture = next_picture(end_)) {
            show_in_time(lock, *picture, request);
        } else {
            return;
        }
    }
}

void MdProcPlb::show_in_time(Lock& lock, const BufFrame& picture, Request request) {
    if (IsState(kProcPlayForward | kProcPlayBackward, 0)) {
        const int speed = pacer_.speed();
        changed_.wait_until(lock, pacer_.due(picture.time, frames_.is_forward(), Clock::now()),
                            [&] { return !is_current(request) || pacer_.speed() != speed; });
    }
    if (is_current(request)) show(lock, picture);
}

// Shows each camera's last picture up to the limit. But if pictures go to the callback, it gets all
// of them up to the limit, not only the last ones. False when there is no picture.
bool MdProcPlb::show_newest(Lock& lock, utime limit, Request request) {
    if (end_ != 0) limit = frames_.is_forward() ? std::min(limit, end_) : std::max(limit, end_);
    const bool all = to_callback_;
    if (!all) frames_.SkipTo(limit);
    std::vector<BufFrame> pictures;
    while (std::optional<BufFrame> picture = next_picture(limit)) {
        if (!all) std::erase_if(pictures, [&](auto& old) { return old.camera == picture->camera; });
        pictures.push_back(std::move(*picture));
    }
    for (const BufFrame& picture : pictures) {
        if (is_current(request)) show(lock, picture);
    }
    return !pictures.empty();
}

void MdProcPlb::onVidSync(const UCAMID&, int64_t time) {
    Lock lock(mutex_);
    if (time == 0) {
        sound_done_ = true;
        changed_.notify_all();
        return;
    }
    pacer_.start_over();  // the pacer goes on from here if the sound is switched off
    // The player skips times that are too late, so a camera may have several pictures up to this
    // one.
    show_newest(lock, time + kTickMs - 1, request_);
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
