#include "client/media/sound/audio_output.h"

#include "common/sync/objects.h"
#include "platform/kernel/make_thread.h"
#include "platform/sound/looping_sound.h"

namespace zn {

// Plays a buffer of two seconds round and round, and has each second filled once it was heard.
class MdAud::Player {
 public:
    Player(MdAud& owner, std::unique_ptr<platform::LoopingSound> sound, size_t second,
           uint8_t silence, int lead_ms)
        : owner_(owner),
          sound_(std::move(sound)),
          second_(second),
          silence_(silence),
          lead_ms_(lead_ms) {
        sound_->set_pan(owner.pan_);
        thread_ = platform::wait_for_thread([this] { run(); });
    }

    ~Player() {
        platform::set_event(quit_);
        thread_.join();
        platform::close_object(quit_);
    }

    void set_pan(int pan) { sound_->set_pan(pan); }

 private:
    // Sound must be ready this long before it is heard, because the card fetches it a little early.
    static constexpr int kLatestMs = 150;
    static constexpr int kRetryMs = 25;

    void run() {
        while (!offer(0, lead_ms_)) {
            if (quits_within(kRetryMs)) return;
        }
        if (quits_within(lead_ms_)) return;
        sound_->play();
        for (int half = 1; refill(half) && wait_until_heard(half);) half = 1 - half;
    }

    bool offer(int half, int heard_in_ms) {
        samples_.assign(second_, silence_);
        if (!owner_.fill(samples_, heard_in_ms)) return false;
        sound_->fill(half, samples_);
        return true;
    }

    // These two are false when the thread is to end.
    bool refill(int half) {
        sound_->fill(half, {});
        for (int ms; (ms = ms_until(half)) > kLatestMs && !offer(half, ms);) {
            if (quits_within(kRetryMs)) return false;
        }
        return true;
    }

    bool wait_until_heard(int half) {
        const platform::ObjectHandle events[] = {quit_, sound_->block_played(1 - half)};
        while (ms_until(half) > 0) {
            const auto woken = platform::wait_for_objects(events, false, platform::kForever);
            if (woken.outcome != woken.kSignalled || woken.index == 0) return false;
        }
        return true;
    }

    // 0 while that half is being heard.
    int ms_until(int half) const {
        const size_t cursor = sound_->play_cursor();
        if (cursor / second_ == static_cast<size_t>(half)) return 0;
        return static_cast<int>(1000 - cursor % second_ * 1000 / second_);
    }

    bool quits_within(int ms) const { return evt_timewait(quit_, ms); }

    MdAud& owner_;
    const std::unique_ptr<platform::LoopingSound> sound_;
    const size_t second_;  // bytes
    const uint8_t silence_;
    const int lead_ms_;
    const platform::ObjectHandle quit_ = platform::create_event({}, true, false);
    std::vector<uint8_t> samples_;
    std::thread thread_;
};

MdAud::MdAud() = default;
MdAud::~MdAud() { Destroy(); }

int MdAud::Create() { return !created_.exchange(true); }

void MdAud::Destroy() {
    created_ = false;
    Stop();
}

void MdAud::AssignCam(const UCAMID& camera) { camera_ = camera; }

void MdAud::RemCam() {
    camera_ = UCAMID{};
    Stop();
}

void MdAud::GetUCAMID(UCAMID& camera) const { camera = camera_; }
int MdAud::IsAudStrm(const UCAMID& camera) const { return camera == camera_.load(); }

void MdAud::SetPanCtrl(int pan) {
    const std::lock_guard guard(mutex_);
    pan_ = pan;
    if (player_) player_->set_pan(pan);
}

void MdAud::SetCbFunc(FillFunction fill, Param parameter) {
    const std::lock_guard guard(mutex_);
    if (parameter != parameter_) Stop();  // the next player's sound may have another format
    const std::lock_guard fill_guard(fill_mutex_);
    fill_ = fill;
    parameter_ = parameter;
}

void MdAud::RemCbFunc(Param parameter) {
    const std::lock_guard guard(mutex_);
    if (parameter == parameter_) SetCbFunc(nullptr, 0);
}

bool MdAud::fill(std::span<uint8_t> second, int heard_in_ms) {
    const std::lock_guard guard(fill_mutex_);
    return fill_ && fill_(second, heard_in_ms, parameter_);
}

void MdAud::SetFormat(const AUDDATFMT& format) {
    const std::lock_guard guard(mutex_);
    if (!player_) format_ = format;
}

int MdAud::Play(int lead_ms) {
    const std::lock_guard guard(mutex_);
    if (!created_ || player_) return 0;
    const platform::SoundFormat format{format_.sample_rate, format_.channels, format_.bits};
    const size_t second = format.samples_per_second * format.frame_bytes();
    std::unique_ptr<platform::LoopingSound> sound = platform::LoopingSound::create(format, second);
    if (!sound) return 0;
    player_ = std::make_unique<Player>(*this, std::move(sound), second, format.silence(), lead_ms);
    playing_ = true;
    return 1;
}

void MdAud::Stop() {
    const std::lock_guard guard(mutex_);
    playing_ = false;
    player_.reset();
}

}  // namespace zn
