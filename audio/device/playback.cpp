#include <algorithm>
#include <array>
#include <cstring>
#include <optional>
#include <system_error>

#include "audio/device/audio_ring.h"
#include "audio/device/tw_audio.h"
#include "platform/sound/looping_sound.h"

namespace zn {
namespace {

using platform::LoopingSound;
using platform::SoundFormat;

constexpr int kQuietestOffered = -1500;

// One sound of a device, with the queue that feeds it.
class PlayBuffer {
 public:
    // Null for a size that is not positive, and when the sound cannot be made.
    static std::shared_ptr<PlayBuffer> create(const SoundFormat& format, int block_bytes,
                                              int blocks, int item_bytes, int items,
                                              TwFillCallback fill, void* user1, void* user2) {
        if (block_bytes <= 0 || item_bytes <= 0 || items <= 0) return nullptr;
        const auto buffer =
            std::make_shared<PlayBuffer>(format.silence(), block_bytes, blocks, item_bytes, items);
        buffer->make_block_ = [=](const void* item, void* block) {
            if (fill) {
                fill(item, item_bytes, block, block_bytes, 0, user1, user2);
            } else {
                memcpy(block, item, std::min(item_bytes, block_bytes));
            }
        };
        buffer->sound_ =
            LoopingSound::create(format, block_bytes, blocks,
                                 [buffer = buffer.get()](int block) { buffer->refill(block); });
        return buffer->sound_ && buffer->set_pan(LoopingSound::kFullRight) ? buffer : nullptr;
    }

    PlayBuffer(uint8_t silence, size_t block_bytes, int blocks, size_t item_bytes, size_t items)
        : silence_(silence),
          blocks_(blocks),
          queue_(item_bytes, items),
          item_(item_bytes),
          block_(block_bytes) {}

    bool play() {
        const std::lock_guard guard(mutex_);
        if (closed_) return false;
        sound_->stop();
        // Clears the blocks of what an earlier play has left there.
        for (int block = 0; block < blocks_; ++block) sound_->fill(block, {});
        if (sound_->play()) return true;
        sound_->stop();
        return false;
    }

    void stop(bool for_good) {
        const std::lock_guard guard(mutex_);
        closed_ |= for_good;
        sound_->stop();
    }

    bool queue(const void* item) { return queue_.push(item); }

    bool set_volume(int32_t volume) {
        if (volume < LoopingSound::kSilent || volume > 0) return false;
        sound_->set_volume(volume_ = volume);
        return true;
    }
    bool set_pan(int32_t pan) {
        if (pan < LoopingSound::kFullLeft || pan > LoopingSound::kFullRight) return false;
        sound_->set_pan(pan_ = pan);
        return true;
    }
    int32_t volume() const { return volume_; }
    int32_t pan() const { return pan_; }

 private:
    void refill(int block) {
        std::ranges::fill(block_, silence_);
        if (queue_.pop(item_.data())) make_block_(item_.data(), block_.data());
        sound_->fill(block, block_);
    }

    const uint8_t silence_;
    const int blocks_;
    AudioRing queue_;
    std::function<void(const void* item, void* block)> make_block_;
    std::vector<uint8_t> item_, block_;  // used only by the sound's thread
    std::atomic<int32_t> volume_ = 0, pan_ = 0;
    std::mutex mutex_;  // held while the sound starts or stops
    bool closed_ = false;
    std::unique_ptr<LoopingSound> sound_;  // last, so that its thread ends before what it uses
};

using PlayBufferRef = std::shared_ptr<PlayBuffer>;

struct Device {
    SoundFormat format;
    size_t most_buffers;
    std::vector<PlayBufferRef> buffers;
};

struct DeviceTable {
    std::mutex mutex;  // guards the devices; never held while a sound stops
    std::array<std::optional<Device>, 30> devices;
};

// Never destroyed, because sounds may still play while the program ends.
DeviceTable& table() {
    static DeviceTable& one = *new DeviceTable;
    return one;
}

// The caller holds the table's lock.
std::optional<Device>* find_device(int32_t playback) {
    auto& devices = table().devices;
    const size_t index = static_cast<size_t>(playback) - 1;
    return index < devices.size() && devices[index] ? &devices[index] : nullptr;
}

PlayBufferRef find_buffer(int32_t playback, int32_t buffer) {
    const std::lock_guard guard(table().mutex);
    const auto* const device = find_device(playback);
    if (!device || static_cast<size_t>(buffer) >= (*device)->buffers.size()) return nullptr;
    return (*device)->buffers[buffer];
}

}  // namespace
}  // namespace zn

using namespace zn;

int32_t CreatePlayback(void*, int32_t channels, int32_t samples_per_second, int32_t bits_per_sample,
                       int32_t most_buffers) {
    const SoundFormat format{samples_per_second, channels, bits_per_sample};
    if (most_buffers < 0 || !LoopingSound::can_play(format)) return 0;
    const std::lock_guard guard(table().mutex);
    auto& devices = table().devices;
    const auto free = std::ranges::find(devices, false, &std::optional<Device>::has_value);
    if (free == devices.end()) return 0;
    *free = Device{format, static_cast<size_t>(most_buffers), {}};
    return static_cast<int32_t>(free - devices.begin()) + 1;
}

int32_t DestroyPlayback(int32_t playback) {
    std::optional<Device> device;
    {
        const std::lock_guard guard(table().mutex);
        if (auto* const found = find_device(playback)) device.swap(*found);
    }
    if (!device) return 1;
    for (const PlayBufferRef& buffer : device->buffers) {
        if (buffer) buffer->stop(true);
    }
    return 1;
}

int32_t Playback_CreateBuffer(int32_t playback, int32_t block_bytes, int32_t blocks,
                              int32_t item_bytes, int32_t items, TwFillCallback fill, void* user1,
                              void* user2) {
    const std::lock_guard guard(table().mutex);
    auto* const device = find_device(playback);
    if (!device) return -1;
    auto& buffers = (*device)->buffers;
    auto free = std::ranges::find(buffers, nullptr);
    if (free == buffers.end() && buffers.size() == (*device)->most_buffers) return -1;
    PlayBufferRef buffer = PlayBuffer::create((*device)->format, block_bytes, blocks, item_bytes,
                                              items, fill, user1, user2);
    if (!buffer) return -1;
    if (free == buffers.end()) free = buffers.insert(free, nullptr);
    *free = std::move(buffer);
    return static_cast<int32_t>(free - buffers.begin());
}

void Playback_DestroyBuffer(int32_t playback, int32_t buffer) {
    const PlayBufferRef found = find_buffer(playback, buffer);
    if (!found) return;
    found->stop(true);
    const std::lock_guard guard(table().mutex);
    if (auto* const device = find_device(playback)) {
        auto& buffers = (*device)->buffers;
        std::ranges::replace(buffers, found, nullptr);
    }
}

int32_t Playback_Play(int32_t playback, int32_t buffer) {
    const PlayBufferRef found = find_buffer(playback, buffer);
    try {
        return found && found->play();
    } catch (const std::system_error&) {
        // Only a mutex that can't be locked leads here: when the system has no thread for the
        // sound, play() returns false.
        return 0;
    }
}

int32_t Playback_Stop(int32_t playback, int32_t buffer) {
    if (const PlayBufferRef found = find_buffer(playback, buffer)) found->stop(false);
    return 0;
}

int32_t Playback_SetBuffer(int32_t playback, int32_t buffer, const void* item) {
    const PlayBufferRef found = find_buffer(playback, buffer);
    return found && found->queue(item);
}

int32_t Playback_SetVolume(int32_t playback, int32_t buffer, int32_t volume) {
    const PlayBufferRef found = find_buffer(playback, buffer);
    return found && found->set_volume(volume);
}

int32_t Playback_SetPan(int32_t playback, int32_t buffer, int32_t pan) {
    const PlayBufferRef found = find_buffer(playback, buffer);
    return found && found->set_pan(pan);
}

int32_t Playback_GetVolume(int32_t playback, int32_t buffer, int32_t* volume) {
    const PlayBufferRef found = find_buffer(playback, buffer);
    if (!found || !volume) return 0;
    *volume = found->volume();
    return 1;
}

int32_t Playback_GetPan(int32_t playback, int32_t buffer, int32_t* pan) {
    const PlayBufferRef found = find_buffer(playback, buffer);
    if (!found || !pan) return 0;
    *pan = found->pan();
    return 1;
}

int32_t Playback_GetVolumeMax() { return 0; }
int32_t Playback_GetVolumeMin() { return kQuietestOffered; }
