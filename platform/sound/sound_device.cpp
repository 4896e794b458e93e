#include "platform/sound/sound_device.h"

#include <alsa/asoundlib.h>

#include <chrono>
#include <mutex>
#include <thread>

#include "platform/files/replace.h"

namespace platform {
namespace {

constexpr int kChannels = 2;

std::string chosen() {
    const char* name = getenv("ZORVANE_SOUND");
    return name && *name ? name : "default";
}

void keep_quiet(const char*, int, const char*, int, const char*, ...) {}

class Timekeeper : public SoundSink {
 public:
    Timekeeper(int rate, int file) : rate_(rate), file_(file) {}
    ~Timekeeper() override {
        if (file_ >= 0) close(file_);
    }

    bool write(std::span<const int16_t> samples) override {
        using namespace std::chrono;
        if (file_ >= 0) {
            write_all(file_, {reinterpret_cast<const char*>(samples.data()), samples.size_bytes()});
        }
        frames_ += samples.size() / kChannels;
        const auto due = start_ + microseconds(frames_ * 1'000'000 / rate_);
        // A card that ran dry does not hurry afterwards; nor does this, when the program stood
        // still.
        const auto late = steady_clock::now() - due;
        if (late > kMostLate) start_ += late;
        std::this_thread::sleep_until(due);
        return true;
    }

    int64_t delay() override { return 0; }

 private:
    static constexpr std::chrono::milliseconds kMostLate{200};

    const int rate_, file_;
    std::chrono::steady_clock::time_point start_ = std::chrono::steady_clock::now();
    int64_t frames_ = 0;
};

class Card : public SoundSink {
 public:
    Card(snd_pcm_t* pcm, int rate) : pcm_(pcm), clock_(rate, -1) {}
    ~Card() override { snd_pcm_close(pcm_); }

    bool write(std::span<const int16_t> samples) override {
        // Some devices swallow at once whatever they get, and would have a recording race by.
        return hand_over(samples) && (delay() > 0 || clock_.write(samples));
    }

    int64_t delay() override {
        snd_pcm_sframes_t frames = 0;
        return snd_pcm_delay(pcm_, &frames) == 0 && frames > 0 ? frames : 0;
    }

 private:
    bool hand_over(std::span<const int16_t> samples) {
        constexpr int kPatienceMs = 2000, kMostMishaps = 3;
        for (int mishaps = 0; !samples.empty();) {
            const auto frames = snd_pcm_writei(pcm_, samples.data(), samples.size() / kChannels);
            if (frames > 0) {
                samples = samples.subspan(frames * kChannels);
            } else if (frames == -EAGAIN) {
                if (snd_pcm_wait(pcm_, kPatienceMs) == 0) return false;
            } else if (++mishaps > kMostMishaps || snd_pcm_recover(pcm_, frames, 1) < 0) {
                return false;
            }
        }
        return true;
    }

    snd_pcm_t* const pcm_;
    Timekeeper clock_;
};

}  // namespace

std::string alsa_device() {
    // A PC without a card is no error, but ALSA would print a page about it each time.
    static std::once_flag once;
    std::call_once(once, snd_lib_error_set_handler, keep_quiet);
    const std::string name = chosen();
    return name == "none" || name.starts_with('/') ? "" : name;
}

std::unique_ptr<SoundSink> open_card(int rate, int latency_ms) {
    const std::string name = alsa_device();
    snd_pcm_t* pcm;
    if (name.empty() ||
        snd_pcm_open(&pcm, name.c_str(), SND_PCM_STREAM_PLAYBACK, SND_PCM_NONBLOCK) < 0) {
        return nullptr;
    }
    auto card = std::make_unique<Card>(pcm, rate);
    const int error = snd_pcm_set_params(pcm, SND_PCM_FORMAT_S16, SND_PCM_ACCESS_RW_INTERLEAVED,
                                         kChannels, rate, 1, latency_ms * 1000);
    return error < 0 ? nullptr : std::move(card);
}

std::unique_ptr<SoundSink> open_timekeeper(int rate) {
    const std::string name = chosen();
    const int file = name.starts_with('/')
                         ? open(name.c_str(), O_WRONLY | O_CREAT | O_APPEND | O_CLOEXEC, 0600)
                         : -1;
    return std::make_unique<Timekeeper>(rate, file);
}

}  // namespace platform
