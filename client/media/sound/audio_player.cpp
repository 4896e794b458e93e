#include "client/media/sound/audio_player.h"

#include <algorithm>
#include <utility>

namespace zn {
namespace {

using std::chrono::milliseconds;

constexpr size_t kUnitsToStart = 4;

}  // namespace

ProcAudPlayer::ProcAudPlayer(MdProc& owner, MdAud* output, int32_t camera)
    : owner_(owner),
      output_(output),
      key_{static_cast<int32_t>(owner.GetProcId()), camera},
      pacer_(&ProcAudPlayer::pace, this) {
    const auto fill = [](std::span<uint8_t> second, int heard_in_ms, Param player) {
        reinterpret_cast<ProcAudPlayer*>(player)->fill(second, heard_in_ms);
    };
    if (output_) output_->SetCbFunc(fill, self());
}

void ProcAudPlayer::Stop() {
    {
        const std::lock_guard guard(mutex_);
        if (std::exchange(stopped_, true)) return;
    }
    changed_.notify_all();
    pacer_.join();
    const std::lock_guard guard(output_mutex_);
    if (output_) output_->RemCbFunc(self());
}

bool ProcAudPlayer::IsPacing() {
    const std::lock_guard guard(mutex_);
    return !stopped_ && (!handed_.empty() || (!gathering_ && IsPlaying()));
}

SyncResult ProcAudPlayer::AddVideo(int32_t camera, const STREAMHDR* header) {
    if (!header) return kSyncNoData;
    if (camera != key_.camera) return kSyncOtherCamera;
    std::unique_lock lock(mutex_);
    if (stopped_) return kSyncOtherCamera;
    const bool had_sound = grouper_.bytes_per_second() != 0;
    const SyncResult result =
        header->time == 0 ? grouper_.flush() : grouper_.add_picture({.time = header->time}, header);
    if (result == kSyncTaken && header->state == kStrmLast) grouper_.flush();
    if (had_sound && grouper_.bytes_per_second() == 0) {
        gathering_ = true;
        lock.unlock();
        const std::lock_guard guard(output_mutex_);
        if (HasOutput()) output_->Stop();
        lock.lock();
    }
    hand_on_without_sound();
    return result;
}

void ProcAudPlayer::Flush() {
    const std::lock_guard guard(mutex_);
    grouper_.flush();
    hand_on_without_sound();
}

void ProcAudPlayer::hand_on_without_sound() {
    std::deque<SyncUnit>& ready = grouper_.ready();
    if (IsPlaying() || (ready.size() < kUnitsToStart && !grouper_.is_flushed())) return;
    for (; !ready.empty(); ready.pop_front()) handed_.push_back({std::move(ready.front()), {}});
    changed_.notify_all();
}

SyncResult ProcAudPlayer::AddAudio(int32_t camera, const STREAMHDR* header) {
    if (play_failed_) return kSyncTaken;
    if (!header) return kSyncNoData;
    if (camera != key_.camera) return kSyncOtherCamera;
    bool new_format;
    {
        const std::lock_guard guard(mutex_);
        const int rate = grouper_.bytes_per_second();
        const SyncResult result =
            grouper_.add_sound(header->time, header->audio,
                               reinterpret_cast<const uint8_t*>(header + 1), header->data_length);
        if (result != kSyncTaken) return result;
        if (!decoder_.HasDecoder()) decoder_.Load(ZNGUID(header->codec));
        new_format = rate != grouper_.bytes_per_second();
    }
    if (new_format || !IsPlaying()) start_output(header->audio);
    return kSyncTaken;
}

void ProcAudPlayer::start_output(AUDDATFMT format) {
    const std::lock_guard guard(output_mutex_);
    if (!HasOutput()) return;
    output_->Stop();
    {
        // What was to run without sound waits for it now.
        const std::lock_guard units_guard(mutex_);
        gathering_ = true;
        for (; handed_.size() > 1 && !handed_.back().heard_from; handed_.pop_back()) {
            grouper_.ready().push_front(std::move(handed_.back().unit));
        }
    }
    output_->SetFormat(format);
    play_failed_ = !output_->Play();
}

void ProcAudPlayer::fill(std::span<uint8_t> second, int heard_in_ms) {
    const Clock::time_point heard_from = Clock::now() + milliseconds(heard_in_ms);
    const std::lock_guard guard(mutex_);
    std::deque<SyncUnit>& ready = grouper_.ready();
    gathering_ = ready.size() < (gathering_ && !grouper_.is_flushed() ? kUnitsToStart : 1);
    if (gathering_) return;
    if (const SharedBytes& sound = ready.front().sound) {
        const std::span<const uint8_t> samples = decoder_.Decode(*sound);
        std::copy_n(samples.begin(), std::min(samples.size(), second.size()), second.begin());
    }
    handed_.push_back({std::move(ready.front()), heard_from});
    ready.pop_front();
    changed_.notify_all();
}

void ProcAudPlayer::pace() {
    std::unique_lock lock(mutex_);
    // A unit without sound begins when the last picture was due, however long that took to show.
    Clock::time_point last_due;
    while (true) {
        const bool idle = handed_.empty();
        changed_.wait(lock, [this] { return stopped_ || !handed_.empty(); });
        if (stopped_) return;
        Handed handed = std::move(handed_.front());
        handed_.pop_front();
        if (handed.unit.is_last()) handed.unit.pictures.emplace_back();
        const Clock::time_point start = handed.heard_from.value_or(idle ? Clock::now() : last_due);
        for (const SyncPicture& picture : handed.unit.pictures) {
            last_due = start + milliseconds(std::max<utime>(picture.due - handed.unit.start, 0));
            if (changed_.wait_until(lock, last_due, [this] { return stopped_; })) return;
            lock.unlock();
            owner_.onVidSync(key_, picture.time);
            lock.lock();
        }
    }
}

}  // namespace zn
