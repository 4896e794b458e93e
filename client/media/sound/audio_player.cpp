#include "client/media/sound/audio_player.h"

#include <algorithm>
#include <utility>

namespace zn {
namespace {

using std::chrono::milliseconds;

constexpr size_t kUnitsToStart = 4;
constexpr size_t kMostLiveUnits = 2;  // more would only make it late
constexpr milliseconds kUnit(1000), kLongestLivePause(5000);
// Pictures that are later than this are passed over, so that a slow screen keeps up with the sound.
constexpr milliseconds kTooLate(100);

}  // namespace

ProcAudPlayer::ProcAudPlayer(MdProc& owner, MdAud* output, int32_t camera)
    : owner_(owner),
      output_(output),
      key_{static_cast<int32_t>(owner.GetProcId()), camera},
      live_(owner.IsType(kProcWatch)),
      pacer_(&ProcAudPlayer::pace, this) {
    const auto fill = [](std::span<uint8_t> second, int heard_in_ms, Param player) {
        return reinterpret_cast<ProcAudPlayer*>(player)->fill(second, heard_in_ms);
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
    SyncResult result = kSyncTaken;
    if (!live_) {
        result = header->time == 0 ? grouper_.flush()
                                   : grouper_.add_picture({.time = header->time}, header);
        if (result == kSyncTaken && header->state == kStrmLast) grouper_.flush();
    }
    if (IsPlaying() && has_run_out_of_sound()) {
        gathering_ = true;
        lock.unlock();
        const std::lock_guard guard(output_mutex_);
        if (HasOutput()) output_->Stop();
        lock.lock();
    }
    hand_on_without_sound();
    return result;
}

// Reading is seconds ahead of what is heard.
bool ProcAudPlayer::has_run_out_of_sound() {
    const auto has_sound = [](const SyncUnit& unit) { return unit.sound != nullptr; };
    return grouper_.bytes_per_second() == 0 && std::ranges::none_of(grouper_.ready(), has_sound) &&
           Clock::now() > sound_until_ + (live_ ? kLongestLivePause : milliseconds(0));
}

void ProcAudPlayer::Flush() {
    const std::lock_guard guard(mutex_);
    grouper_.flush();
    hand_on_without_sound();
}

void ProcAudPlayer::hand_on_without_sound() {
    std::deque<SyncUnit>& ready = grouper_.ready();
    if (live_ || IsPlaying() || (ready.size() < kUnitsToStart && !grouper_.is_flushed())) return;
    for (; !ready.empty(); ready.pop_front()) handed_.push_back({std::move(ready.front()), {}});
    changed_.notify_all();
}

SyncResult ProcAudPlayer::add_live_sound(const STREAMHDR& header) {
    if (header.data_length < 1) return kSyncNoData;
    const auto* data = reinterpret_cast<const uint8_t*>(&header + 1);
    std::deque<SyncUnit>& ready = grouper_.ready();
    if (ready.size() == kMostLiveUnits) ready.pop_front();
    ready.emplace_back().sound = share_bytes({data, data + header.data_length});
    return kSyncTaken;
}

SyncResult ProcAudPlayer::AddAudio(int32_t camera, const STREAMHDR* header) {
    if (play_failed_) return kSyncTaken;
    if (!header) return kSyncNoData;
    if (camera != key_.camera) return kSyncOtherCamera;
    bool new_format;
    {
        const std::lock_guard guard(mutex_);
        const SyncResult result =
            live_ ? add_live_sound(*header)
                  : grouper_.add_sound(header->time, header->audio,
                                       reinterpret_cast<const uint8_t*>(header + 1),
                                       header->data_length);
        if (result != kSyncTaken) return result;
        if (!decoder_.HasDecoder()) decoder_.Load(ZNGUID(header->codec));
        const AUDDATFMT format = header->audio, before = std::exchange(format_, format);
        new_format = format.sample_rate != before.sample_rate ||
                     format.channels != before.channels || format.bits != before.bits;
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

bool ProcAudPlayer::fill(std::span<uint8_t> second, int heard_in_ms) {
    const Clock::time_point heard_from = Clock::now() + milliseconds(heard_in_ms);
    const std::lock_guard guard(mutex_);
    std::deque<SyncUnit>& ready = grouper_.ready();
    const bool needs_stock = gathering_ && !live_ && !grouper_.is_flushed();
    gathering_ = ready.size() < (needs_stock ? kUnitsToStart : 1);
    if (gathering_) return false;
    if (const SharedBytes& sound = ready.front().sound) {
        const std::span<const uint8_t> samples = decoder_.Decode(*sound);
        std::copy_n(samples.begin(), std::min(samples.size(), second.size()), second.begin());
        sound_until_ = heard_from + kUnit;
    }
    handed_.push_back({grouper_.take_for_playing(), heard_from});
    changed_.notify_all();
    return true;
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
            const bool is_last = handed_.empty() && &picture == &handed.unit.pictures.back();
            if (picture.time != 0 && !is_last && Clock::now() > last_due + kTooLate) continue;
            if (changed_.wait_until(lock, last_due, [this] { return stopped_; })) return;
            lock.unlock();
            owner_.onVidSync(key_, picture.time);
            lock.lock();
        }
    }
}

}  // namespace zn
