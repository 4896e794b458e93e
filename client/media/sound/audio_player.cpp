#include "client/media/sound/audio_player.h"

#include <algorithm>
#include <utility>

#include "common/time/utime.h"
#include "platform/kernel/make_thread.h"

namespace zn {
namespace {

using std::chrono::milliseconds;

// When reading has been too slow, the sound pauses until this many units are ready.
constexpr size_t kUnitsToGoOn = 4;
constexpr size_t kMostLiveUnits = 2;  // more would only make it late
constexpr milliseconds kUnit(1000), kLongestLivePause(5000);
// Sound and pictures are scheduled up to this long before they are due. The grouper keeps what was
// read further ahead, and refuses more when it is full.
constexpr utime kLaidOutAhead = 3 * kSecond;
// The output starts late and has a clock of its own. Up to this difference the pictures follow it;
// beyond that, the sound follows the pictures.
constexpr utime kMostDrift = 150;
// Pictures that are later than this are passed over, so that a slow screen keeps up with the sound.
constexpr milliseconds kTooLate(100);

}  // namespace

ProcAudPlayer::ProcAudPlayer(MdProc& owner, MdAud* output, int32_t camera)
    : owner_(owner),
      output_(output),
      key_{static_cast<int32_t>(owner.GetProcId()), camera},
      live_(owner.IsType(kProcWatch)),
      pacer_(platform::wait_for_thread([this] { pace(); })) {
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
    return !stopped_ && !pictures_.empty();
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
    if (!live_ && pictures_.empty()) changed_.notify_all();
    if (IsPlaying() && has_run_out_of_sound()) {
        lock.unlock();
        const std::lock_guard guard(output_mutex_);
        if (HasOutput()) output_->Stop();
    }
    return result;
}

// Whether all sound has been heard. It is not enough that no more is read, because reading is
// seconds ahead.
bool ProcAudPlayer::has_run_out_of_sound() {
    const auto has_sound = [](const SyncUnit& unit) { return unit.sound != nullptr; };
    return grouper_.bytes_per_second() == 0 && sounds_.empty() &&
           std::ranges::none_of(grouper_.ready(), has_sound) &&
           Clock::now() > sound_until_ + (live_ ? kLongestLivePause : milliseconds(0));
}

void ProcAudPlayer::Flush() {
    const std::lock_guard guard(mutex_);
    grouper_.flush();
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
        if (new_format) sounds_.clear();
    }
    if (new_format || !IsPlaying()) start_output(header->audio);
    return kSyncTaken;
}

void ProcAudPlayer::start_output(AUDDATFMT format) {
    const std::lock_guard guard(output_mutex_);
    if (!HasOutput()) return;
    output_->Stop();
    output_->SetFormat(format);
    // Live sound starts half a second later, because the seconds that follow may come a little
    // late.
    play_failed_ = !output_->Play(live_ ? MdAud::kLiveLeadMs : 0);
}

bool ProcAudPlayer::fill(std::span<uint8_t> second, int heard_in_ms) {
    const Clock::time_point heard_from = Clock::now() + milliseconds(heard_in_ms);
    const std::lock_guard guard(mutex_);
    if (live_) return fill_live(second, heard_from);
    take_units();
    if (!clock_start_) return false;
    utime from = clock_at(heard_from);
    if (std::abs(from - heard_until_) <= kMostDrift) from = heard_until_;
    if (laid_until_ < from + kSecond && !grouper_.is_flushed()) return false;
    clock_start_ = heard_from - milliseconds(from);
    heard_until_ = from + kSecond;
    if (mix(from, second)) sound_until_ = heard_from + kUnit;
    return true;
}

bool ProcAudPlayer::fill_live(std::span<uint8_t> second, Clock::time_point heard_from) {
    std::deque<SyncUnit>& ready = grouper_.ready();
    if (ready.empty()) return false;
    const std::span<const uint8_t> samples = decoder_.Decode(*ready.front().sound);
    std::copy_n(samples.begin(), std::min(samples.size(), second.size()), second.begin());
    sound_until_ = heard_from + kUnit;
    ready.pop_front();
    return true;
}

// Fills the second with the sound that is to be heard from the time `from` on. Gaps stay silent.
// False when the whole second is silent.
bool ProcAudPlayer::mix(utime from, std::span<uint8_t> second) {
    while (!sounds_.empty() && sounds_.front().at + kSecond <= from) sounds_.pop_front();
    const int64_t rate = format_.sample_rate, frame = format_.channels * format_.bits / 8;
    for (Sound& sound : sounds_) {
        if (sound.at >= from + kSecond) break;
        if (sound.samples.empty()) {
            const std::span<const uint8_t> samples = decoder_.Decode(*sound.coded);
            sound.samples.assign(samples.begin(), samples.end());
        }
        // The place is negative when the sound began before this second. A division would round
        // that up, and the sound's two parts would not fit together. So a second is added before
        // the division, and taken off after it.
        const int64_t place = ((sound.at - from + kSecond) * rate / kSecond - rate) * frame;
        const size_t skipped = std::max<int64_t>(-place, 0), to = std::max<int64_t>(place, 0);
        if (skipped >= sound.samples.size() || to >= second.size()) continue;
        std::copy_n(sound.samples.begin() + skipped,
                    std::min(sound.samples.size() - skipped, second.size() - to),
                    second.begin() + to);
    }
    return !sounds_.empty() && sounds_.front().at < from + kSecond;
}

utime ProcAudPlayer::clock_at(Clock::time_point moment) const {
    return std::chrono::duration_cast<milliseconds>(moment - *clock_start_).count();
}

void ProcAudPlayer::take_units() {
    std::deque<SyncUnit>& ready = grouper_.ready();
    const bool is_late = clock_start_ && clock_at(Clock::now()) > laid_until_;
    if (live_ || (ready.empty() && !is_late)) return;
    gathering_ |= ready.empty() && grouper_.bytes_per_second() > 0;
    if (gathering_ && ready.size() < kUnitsToGoOn && !grouper_.is_flushed()) return;
    gathering_ = false;
    for (; !ready.empty(); ready.pop_front()) {
        if (clock_start_ && laid_until_ > clock_at(Clock::now()) + kLaidOutAhead) return;
        lay_out(std::move(ready.front()));
    }
}

// Lays a unit on the play clock. A unit with sound always takes a second there, because its sound
// plays that long. By the recorder's clock it may have taken 0.9 s or 1.1 s.
void ProcAudPlayer::lay_out(SyncUnit unit) {
    const Clock::time_point now = Clock::now();
    utime at = laid_until_;
    // When a unit with sound follows one without, adds the pause between them, but at most a second
    // of it. Before a unit without sound nothing is added: the grouper has made the pause a part of
    // that unit.
    if (silent_end_ && unit.sound) at += std::clamp<utime>(unit.start - silent_end_, 0, kSecond);
    // Starts the clock, or sets it back when the unit comes late.
    if (!clock_start_ || clock_at(now) > at) clock_start_ = now - milliseconds(at);
    for (const SyncPicture& picture : unit.pictures)
        pictures_.push_back({at + std::max<utime>(picture.due - unit.start, 0), picture.time});
    if (unit.is_last()) pictures_.push_back({at, 0});
    if (unit.sound) sounds_.push_back({at, unit.sound, {}});
    laid_until_ = at + (unit.sound ? kSecond : unit.end - unit.start);
    silent_end_ = unit.sound ? 0 : unit.end;
    // The output's thread may be the first to find the unit, while the pacer sleeps for want of
    // pictures.
    changed_.notify_all();
}

void ProcAudPlayer::pace() {
    std::unique_lock lock(mutex_);
    while (!stopped_) {
        take_units();
        if (pictures_.empty()) {
            changed_.wait(lock);
            continue;
        }
        const Picture picture = pictures_.front();
        const Clock::time_point due = *clock_start_ + milliseconds(picture.at);
        if (Clock::now() < due) {
            changed_.wait_until(lock, due);  // `due` may change meanwhile
            continue;
        }
        pictures_.pop_front();
        const bool is_newest = pictures_.empty();
        if (picture.time != 0 && !is_newest && Clock::now() > due + kTooLate) continue;
        lock.unlock();
        owner_.onVidSync(key_, picture.time);
        lock.lock();
    }
}

}  // namespace zn
