#include "platform/sound/mixer.h"

#include <alsa/asoundlib.h>
#include <sys/eventfd.h>

#include <map>
#include <mutex>
#include <thread>
#include <vector>

#include "platform/kernel/make_thread.h"
#include "platform/sound/sound_device.h"

namespace platform {
namespace {

// ---- Without a card

class MemoryLine : public MixerLine {
 public:
    explicit MemoryLine(MixerLineKind kind) : kind_(kind) {}
    ~MemoryLine() override {
        std::lock_guard lock(mixer().mutex);
        mixer().watchers.erase(this);
    }

    uint32_t max_volume() const override { return kLoudest; }
    uint32_t volume() const override { return state().volume; }
    bool muted() const override { return state().muted; }
    void set_volume(uint32_t volume) override { change(&State::volume, volume); }
    void set_muted(bool muted) override { change(&State::muted, muted); }

    void watch(std::function<void()> changed) override {
        std::lock_guard lock(mixer().mutex);
        mixer().watchers[this] = std::move(changed);
    }

 private:
    static constexpr uint32_t kLoudest = 0xFFFF;
    struct State {
        uint32_t volume = kLoudest;
        bool muted = false;
    };
    struct Mixer {
        // Guards what follows. Held while watchers run, so that none outlives its line.
        std::mutex mutex;
        std::map<MixerLineKind, State> lines;
        std::map<const MemoryLine*, std::function<void()>> watchers;
    };

    static Mixer& mixer() {
        static Mixer& one = *new Mixer;  // lines may be closed while the program ends
        return one;
    }
    State state() const {
        std::lock_guard lock(mixer().mutex);
        return mixer().lines[kind_];
    }
    template <class T>
    void change(T State::* field, T value) {
        std::lock_guard lock(mixer().mutex);
        if (mixer().lines[kind_].*field == value) return;
        mixer().lines[kind_].*field = value;
        for (const auto& [line, changed] : mixer().watchers) changed();
    }

    const MixerLineKind kind_;
};

// ---- With a card

// The functions for one direction: ALSA has each of them for playing and for capturing.
struct Direction {
    decltype(snd_mixer_selem_has_playback_volume)* has_volume;
    decltype(snd_mixer_selem_get_playback_volume_range)* get_range;
    decltype(snd_mixer_selem_get_playback_volume)* get_volume;
    decltype(snd_mixer_selem_set_playback_volume_all)* set_volume;
    decltype(snd_mixer_selem_get_playback_switch)* get_switch;
    decltype(snd_mixer_selem_set_playback_switch_all)* set_switch;
};
constexpr Direction kPlayback = {
    snd_mixer_selem_has_playback_volume, snd_mixer_selem_get_playback_volume_range,
    snd_mixer_selem_get_playback_volume, snd_mixer_selem_set_playback_volume_all,
    snd_mixer_selem_get_playback_switch, snd_mixer_selem_set_playback_switch_all};
constexpr Direction kCapture = {
    snd_mixer_selem_has_capture_volume, snd_mixer_selem_get_capture_volume_range,
    snd_mixer_selem_get_capture_volume, snd_mixer_selem_set_capture_volume_all,
    snd_mixer_selem_get_capture_switch, snd_mixer_selem_set_capture_switch_all};

// The controls for each kind of line: the first that the card has is used. Simple cards have one
// control for all that they play.
constexpr struct Control {
    MixerLineKind kind;
    const char* name;
    const Direction& direction;
} kControls[] = {
    {MixerLineKind::kMaster, "Master", kPlayback},
    {MixerLineKind::kMaster, "Speaker", kPlayback},
    {MixerLineKind::kMaster, "Headphone", kPlayback},
    {MixerLineKind::kMaster, "PCM", kPlayback},
    {MixerLineKind::kWave, "PCM", kPlayback},
    {MixerLineKind::kMicrophone, "Capture", kCapture},
    {MixerLineKind::kMicrophone, "Mic", kCapture},
    {MixerLineKind::kLineIn, "Line", kPlayback},
    {MixerLineKind::kCd, "CD", kPlayback},
};

using CardMixer = std::unique_ptr<snd_mixer_t, decltype(&snd_mixer_close)>;

CardMixer open_mixer() {
    const std::string device = alsa_device();
    snd_mixer_t* opened = nullptr;
    if (device.empty() || snd_mixer_open(&opened, 0) < 0) return {nullptr, snd_mixer_close};
    CardMixer mixer(opened, snd_mixer_close);
    if (snd_mixer_attach(opened, device.c_str()) < 0 ||
        snd_mixer_selem_register(opened, nullptr, nullptr) < 0 || snd_mixer_load(opened) < 0) {
        mixer.reset();
    }
    return mixer;
}

// Looked up for each use: controls go when their card is pulled out.
snd_mixer_elem_t* find_control(snd_mixer_t* mixer, const char* name) {
    snd_mixer_elem_t* control = snd_mixer_first_elem(mixer);
    while (control && strcmp(snd_mixer_selem_get_name(control), name) != 0) {
        control = snd_mixer_elem_next(control);
    }
    return control;
}

void record_from_microphone(snd_mixer_t* mixer) {
    if (snd_mixer_elem_t* own = find_control(mixer, "Mic")) kCapture.set_switch(own, 1);
    for (const char* name : {"Input Source", "Capture Source"}) {
        snd_mixer_elem_t* const choice = find_control(mixer, name);
        for (int i = 0; choice && i < snd_mixer_selem_get_enum_items(choice); ++i) {
            char item[64];
            if (snd_mixer_selem_get_enum_item_name(choice, i, sizeof item - 1, item) == 0 &&
                strstr(item, "Mic")) {
                snd_mixer_selem_set_enum_item(choice, SND_MIXER_SCHN_FRONT_LEFT, i);
                snd_mixer_selem_set_enum_item(choice, SND_MIXER_SCHN_FRONT_RIGHT, i);
                return;
            }
        }
    }
}

class CardLine : public MixerLine {
 public:
    CardLine(CardMixer mixer, const Control& control)
        : mixer_(std::move(mixer)), control_(control) {
        way().get_range(find_control(mixer_.get(), control.name), &least_, &most_);
    }
    ~CardLine() override {
        eventfd_write(stop_, 1);
        if (watcher_.joinable()) watcher_.join();
        close(stop_);
    }

    uint32_t max_volume() const override { return most_ - least_; }
    uint32_t volume() const override {
        long volume = least_;
        use([&](auto* control) { way().get_volume(control, SND_MIXER_SCHN_MONO, &volume); });
        return volume - least_;
    }
    bool muted() const override {
        int on = 1;
        use([&](auto* control) { way().get_switch(control, SND_MIXER_SCHN_MONO, &on); });
        return !on;
    }
    void set_volume(uint32_t volume) override {
        use([&](auto* control) { way().set_volume(control, least_ + volume); });
    }
    void set_muted(bool muted) override {
        use([&](auto* control) {
            way().set_switch(control, !muted);
            if (control_.kind == MixerLineKind::kMicrophone && !muted) {
                record_from_microphone(mixer_.get());
            }
        });
    }

    // The watcher has a mixer of its own. If the line shared its mixer, the line's other calls
    // would handle the news of a change before the watcher sees it.
    void watch(std::function<void()> changed) override {
        CardMixer own = open_mixer();
        if (!own || stop_ < 0) return;
        // Without a thread the line works all the same, but `changed` is never called.
        static_cast<void>(
            make_thread(watcher_, [this, changed = std::move(changed), own = std::move(own)] {
                while (wait_for_change(own.get())) changed();
            }));
    }

 private:
    const Direction& way() const { return control_.direction; }

    void use(const std::function<void(snd_mixer_elem_t*)>& action) const {
        std::lock_guard lock(mutex_);
        snd_mixer_handle_events(mixer_.get());
        if (snd_mixer_elem_t* control = find_control(mixer_.get(), control_.name)) action(control);
    }

    // False when the line is closed or the card is gone.
    bool wait_for_change(snd_mixer_t* mixer) const {
        for (;;) {
            const int count = std::max(snd_mixer_poll_descriptors_count(mixer), 0);
            std::vector<pollfd> files(count + 1, {stop_, POLLIN, 0});
            snd_mixer_poll_descriptors(mixer, files.data(), count);
            if (TEMP_FAILURE_RETRY(poll(files.data(), files.size(), -1)) < 0) return false;
            unsigned short what = 0;
            snd_mixer_poll_descriptors_revents(mixer, files.data(), count, &what);
            if (files.back().revents || what & (POLLERR | POLLHUP | POLLNVAL)) return false;
            if (what & POLLIN) return snd_mixer_handle_events(mixer) >= 0;
        }
    }

    mutable std::mutex mutex_;  // guards the use of mixer_
    const CardMixer mixer_;
    const Control& control_;
    long least_ = 0, most_ = 0;
    const int stop_ = eventfd(0, EFD_CLOEXEC);
    std::thread watcher_;
};

}  // namespace

MixerLine* zn_open_mixer_line(MixerLineKind kind) {
    CardMixer mixer = open_mixer();
    if (!mixer) return new MemoryLine(kind);
    for (const Control& control : kControls) {
        snd_mixer_elem_t* const found = find_control(mixer.get(), control.name);
        if (control.kind == kind && found && control.direction.has_volume(found)) {
            return new CardLine(std::move(mixer), control);
        }
    }
    return nullptr;
}

}  // namespace platform
