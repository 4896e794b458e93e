#include "platform/sound/sound_device.h"

#include <alsa/asoundlib.h>

#include <chrono>
#include <mutex>
#include <thread>

#include "platform/files/replace.h"

namespace platform {
namespace {

constexpr int kChannels = 2;

constexpr char kPlaying[] = "ZORVANE_SOUND", kCapturing[] = "ZORVANE_MICROPHONE";

std::string chosen(const char* setting) {
    const char* name = getenv(setting);
    return name && *name ? name : "default";
}

void keep_quiet(const char*, int, const char*, int, const char*, ...) {}

std::string chosen_card(const char* setting) {
    // A PC without a card is no error, but ALSA would print a page about it each time.
    static std::once_flag once;
    std::call_once(once, snd_lib_error_set_handler, keep_quiet);
    const std::string name = chosen(setting);
    return name == "none" || name.starts_with('/') ? "" : name;
}

using Pcm = std::unique_ptr<snd_pcm_t, decltype(&snd_pcm_close)>;

Pcm open_pcm(const std::string& name, snd_pcm_stream_t direction) {
    snd_pcm_t* opened = nullptr;
    if (!name.empty()) snd_pcm_open(&opened, name.c_str(), direction, SND_PCM_NONBLOCK);
    return {opened, snd_pcm_close};
}

// Sets up a device that captures. It wakes its reader for each block.
bool prepare_capture(snd_pcm_t* pcm, const SoundFormat& format, snd_pcm_uframes_t block,
                     int blocks) {
    snd_pcm_hw_params_t* how;
    snd_pcm_hw_params_alloca(&how);
    snd_pcm_uframes_t all = block * blocks;
    return snd_pcm_hw_params_any(pcm, how) >= 0 &&
           snd_pcm_hw_params_set_access(pcm, how, SND_PCM_ACCESS_RW_INTERLEAVED) >= 0 &&
           snd_pcm_hw_params_set_format(pcm, how, SND_PCM_FORMAT_S16) >= 0 &&
           snd_pcm_hw_params_set_channels(pcm, how, format.channels) >= 0 &&
           snd_pcm_hw_params_set_rate(pcm, how, format.samples_per_second, 0) >= 0 &&
           snd_pcm_hw_params_set_period_size_near(pcm, how, &block, nullptr) >= 0 &&
           snd_pcm_hw_params_set_buffer_size_near(pcm, how, &all) >= 0 &&
           snd_pcm_hw_params(pcm, how) >= 0;
}

// Calls `move`, which reads or writes samples, until it has moved them all. Waits for the device in
// between. False when the device is gone or no longer works.
template <class Sample, class Move>
bool exchange(snd_pcm_t* pcm, std::span<Sample> samples, int channels, Move move) {
    constexpr int kPatienceMs = 2000, kMostMishaps = 3;
    for (int mishaps = 0; !samples.empty();) {
        const auto frames = move(pcm, samples.data(), samples.size() / channels);
        if (frames > 0) {
            samples = samples.subspan(frames * channels);
        } else if (frames == -EAGAIN) {
            if (snd_pcm_wait(pcm, kPatienceMs) == 0) return false;
        } else if (++mishaps > kMostMishaps || snd_pcm_recover(pcm, frames, 1) < 0) {
            return false;
        }
    }
    return true;
}

// Keeps time by a clock, as if a device played or captured `rate` frames a second.
class Pace {
 public:
    explicit Pace(int rate) : rate_(rate) {}

    // Returns once these frames have had their time.
    void pass(int64_t frames) {
        using namespace std::chrono;
        frames_ += frames;
        const auto due = start_ + microseconds(frames_ * 1'000'000 / rate_);
        // After the program stood still, nothing is hurried to catch up: a card that ran dry does
        // not do that, either.
        const auto late = steady_clock::now() - due;
        if (late > kMostLate) start_ += late;
        std::this_thread::sleep_until(due);
    }

 private:
    static constexpr std::chrono::milliseconds kMostLate{200};

    const int rate_;
    std::chrono::steady_clock::time_point start_ = std::chrono::steady_clock::now();
    int64_t frames_ = 0;
};

class Timekeeper : public SoundSink {
 public:
    Timekeeper(int rate, int file) : pace_(rate), file_(file) {}
    ~Timekeeper() override {
        if (file_ >= 0) close(file_);
    }

    bool write(std::span<const int16_t> samples) override {
        if (file_ >= 0) {
            write_all(file_, {reinterpret_cast<const char*>(samples.data()), samples.size_bytes()});
        }
        pace_.pass(samples.size() / kChannels);
        return true;
    }

    int64_t delay() override { return 0; }

 private:
    Pace pace_;
    const int file_;
};

class Card : public SoundSink {
 public:
    Card(Pcm pcm, int rate) : pcm_(std::move(pcm)), clock_(rate, -1) {}

    bool write(std::span<const int16_t> samples) override {
        // Some devices swallow at once whatever they get. Without the clock a recording would race
        // by.
        return exchange(pcm_.get(), samples, kChannels, snd_pcm_writei) &&
               (delay() > 0 || clock_.write(samples));
    }

    int64_t delay() override {
        snd_pcm_sframes_t frames = 0;
        return snd_pcm_delay(pcm_.get(), &frames) == 0 && frames > 0 ? frames : 0;
    }

 private:
    const Pcm pcm_;
    Timekeeper clock_;
};

// A file in place of a microphone, or silence.
class FileSource : public SoundSource {
 public:
    FileSource(const SoundFormat& format, int file)
        : channels_(format.channels), pace_(format.samples_per_second), file_(file) {}
    ~FileSource() override {
        if (file_ >= 0) close(file_);
    }

    bool read(std::span<int16_t> samples) override {
        std::ranges::fill(samples, 0);
        if (file_ >= 0) std::ignore = ::read(file_, samples.data(), samples.size_bytes());
        pace_.pass(samples.size() / channels_);
        return true;
    }

 private:
    const int channels_;
    Pace pace_;
    const int file_;
};

class CardSource : public SoundSource {
 public:
    CardSource(Pcm pcm, const SoundFormat& format) : pcm_(std::move(pcm)), format_(format) {}

    bool read(std::span<int16_t> samples) override {
        frames_ += samples.size() / format_.channels;
        return exchange(pcm_.get(), samples, format_.channels, start_and_read) && has_a_clock();
    }

 private:
    // The device stands still at first, and after a mishap, until it is started.
    static snd_pcm_sframes_t start_and_read(snd_pcm_t* pcm, int16_t* samples, size_t frames) {
        if (snd_pcm_state(pcm) == SND_PCM_STATE_PREPARED) snd_pcm_start(pcm);
        return snd_pcm_readi(pcm, samples, frames);
    }

    // Whether the device keeps time. Some devices give at once whatever is asked of them. A real
    // one can't give more seconds of sound than have passed, however late its reader is.
    bool has_a_clock() const {
        const std::chrono::duration<double> passed = std::chrono::steady_clock::now() - start_;
        return frames_ < (1 + 1.01 * passed.count()) * format_.samples_per_second;
    }

    const Pcm pcm_;
    const SoundFormat format_;
    const std::chrono::steady_clock::time_point start_ = std::chrono::steady_clock::now();
    int64_t frames_ = 0;
};

}  // namespace

std::string alsa_device() { return chosen_card(kPlaying); }

std::unique_ptr<SoundSink> open_card(int rate, int latency_ms) {
    Pcm pcm = open_pcm(alsa_device(), SND_PCM_STREAM_PLAYBACK);
    if (!pcm || snd_pcm_set_params(pcm.get(), SND_PCM_FORMAT_S16, SND_PCM_ACCESS_RW_INTERLEAVED,
                                   kChannels, rate, 1, latency_ms * 1000) < 0) {
        return nullptr;
    }
    return std::make_unique<Card>(std::move(pcm), rate);
}

std::unique_ptr<SoundSink> open_timekeeper(int rate) {
    const std::string name = chosen(kPlaying);
    const int file = name.starts_with('/')
                         ? open(name.c_str(), O_WRONLY | O_CREAT | O_APPEND | O_CLOEXEC, 0600)
                         : -1;
    return std::make_unique<Timekeeper>(rate, file);
}

std::unique_ptr<SoundSource> open_source(const SoundFormat& format, int block, int blocks) {
    const std::string name = chosen(kCapturing);
    if (name == "none") return open_silence(format);
    if (name.starts_with('/')) {
        const int file = open(name.c_str(), O_RDONLY | O_CLOEXEC);
        return file < 0 ? nullptr : std::make_unique<FileSource>(format, file);
    }
    Pcm pcm = open_pcm(chosen_card(kCapturing), SND_PCM_STREAM_CAPTURE);
    if (!pcm || !prepare_capture(pcm.get(), format, block, blocks)) return nullptr;
    return std::make_unique<CardSource>(std::move(pcm), format);
}

std::unique_ptr<SoundSource> open_silence(const SoundFormat& format) {
    return std::make_unique<FileSource>(format, -1);
}

}  // namespace platform
