#include <algorithm>
#include <system_error>

#include "audio/device/audio_ring.h"
#include "audio/device/tw_audio.h"
#include "platform/sound/microphone.h"
#include "platform/windows/message.h"

namespace zn {
namespace {

using platform::Microphone;

struct CaptureOptions {
    platform::SoundFormat format;
    int32_t block_bytes, blocks, item_bytes, items;
    TwTransformCallback transform;
    void *user1, *user2;
};

struct Notification {
    platform::ObjectHandle event;
    uint32_t thread, message;
};

class Capture {
 public:
    explicit Capture(const CaptureOptions& options)
        : options_(options), microphone_(open()), queue_(options.item_bytes, options.items) {}

    bool is_open() const { return microphone_ != nullptr; }

    // Opens the microphone again when an earlier capture has been stopped, which closes it.
    bool start(const Notification& notification) {
        const std::lock_guard guard(mutex_);
        end_thread();
        if (closed_) return false;
        if (!microphone_) microphone_ = open();
        if (!microphone_) return false;
        thread_ = std::thread(&Capture::run, this, notification);
        return true;
    }

    void stop(bool for_good) {
        const std::lock_guard guard(mutex_);
        closed_ |= for_good;
        end_thread();
    }

    bool take(void* item) { return queue_.pop(item); }

 private:
    std::unique_ptr<Microphone> open() const {
        return Microphone::open(options_.format, options_.block_bytes, options_.blocks);
    }

    void end_thread() {
        if (!thread_.joinable()) return;
        microphone_->cancel();
        thread_.join();
        microphone_.reset();
    }

    void run(Notification notification) {
        std::vector<uint8_t> block(options_.block_bytes), item(options_.item_bytes);
        while (microphone_->read(block)) {
            if (make_item(block, item)) {
                while (!queue_.push(item.data())) queue_.pop(nullptr);
            }
            if (notification.event) platform::set_event(notification.event);
            if (notification.thread) {
                platform::post_thread_message(notification.thread, notification.message, 0, 0);
            }
        }
    }

    bool make_item(const std::vector<uint8_t>& block, std::vector<uint8_t>& item) const {
        std::ranges::fill(item, options_.format.silence());
        if (options_.transform) {
            return options_.transform(block.data(), options_.block_bytes, item.data(),
                                      options_.item_bytes, options_.user1, options_.user2);
        }
        std::copy_n(block.begin(), std::min(block.size(), item.size()), item.begin());
        return true;
    }

    const CaptureOptions options_;
    std::unique_ptr<Microphone> microphone_;
    AudioRing queue_;
    std::mutex mutex_;  // held while the thread starts or ends
    bool closed_ = false;
    std::thread thread_;
};

struct OnlyCapture {
    std::mutex mutex;  // guards the pointer
    std::shared_ptr<Capture> capture;
};

// Never destroyed, because the capture may still run while the program ends.
OnlyCapture& only() {
    static OnlyCapture& one = *new OnlyCapture;
    return one;
}

std::shared_ptr<Capture> find_capture() {
    const std::lock_guard guard(only().mutex);
    return only().capture;
}

}  // namespace
}  // namespace zn

using namespace zn;

int32_t CreateCapture(int32_t channels, int32_t samples_per_second, int32_t bits_per_sample,
                      int32_t block_bytes, int32_t blocks, int32_t item_bytes, int32_t items,
                      TwTransformCallback transform, void* user1, void* user2) {
    const platform::SoundFormat format{samples_per_second, channels, bits_per_sample};
    if (!format.is_valid() || block_bytes <= 0 || block_bytes % format.frame_bytes() != 0 ||
        item_bytes <= 0 || items <= 0) {
        return 0;
    }
    const std::lock_guard guard(only().mutex);
    if (only().capture) return 0;
    const auto capture = std::make_shared<Capture>(
        CaptureOptions{format, block_bytes, blocks, item_bytes, items, transform, user1, user2});
    if (!capture->is_open()) return 0;
    only().capture = capture;
    return 1;
}

int32_t DestroyCapture() {
    const std::shared_ptr<Capture> capture = find_capture();
    if (!capture) return 0;
    capture->stop(true);
    const std::lock_guard guard(only().mutex);
    if (only().capture == capture) only().capture.reset();
    return 1;
}

int32_t Capture_StartCapture(int32_t, platform::ObjectHandle event, uint32_t thread,
                             uint32_t message) {
    const std::shared_ptr<Capture> capture = find_capture();
    try {
        return capture && capture->start({event, thread, message});
    } catch (const std::system_error&) {  // there are too many threads
        return 0;
    }
}

int32_t Capture_StopCapture(int32_t) {
    const std::shared_ptr<Capture> capture = find_capture();
    if (!capture) return 0;
    capture->stop(false);
    return 1;
}

int32_t Capture_GetCaptureBuffer(int32_t, void* item) {
    const std::shared_ptr<Capture> capture = find_capture();
    return capture && capture->take(item);
}
