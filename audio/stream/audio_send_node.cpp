#include "audio/stream/audio_send_node.h"

namespace zn {

void AudioSendNode::Queue(const SpeechFrame& frame) {
    {
        const std::lock_guard guard(mutex_);
        if (frames_.size() == kMostWaitingFrames) return;
        frames_.push_back(frame);
    }
    wake();
}

bool AudioSendNode::take(SpeechFrame& frame) {
    const std::lock_guard guard(mutex_);
    if (frames_.empty()) return false;
    frame = frames_.front();
    frames_.pop_front();
    return true;
}

int AudioSendNode::ThreadRun() {
    SpeechFrame frame;
    const bool has_one = take(frame);
    if (has_one ? SendData(frame.data()) : wait_for_work()) {
        sent_ += has_one;
        return 1;
    }
    gone_ = true;
    platform::set_event(gone_event_);
    return 0;
}

}  // namespace zn
