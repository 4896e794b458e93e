// One listener of a talker.
#pragma once

#include <deque>
#include <mutex>

#include "audio/stream/sockets/k_socket_stream.h"
#include "audio/stream/speech_frame.h"
#include "platform/kernel/objects.h"

namespace zn {

class AudioSendNode : public CKSocketStream {
 public:
    // Counts the frames that it has sent, and sets the event when the listener has gone.
    AudioSendNode(std::atomic<uint32_t>& sent, platform::ObjectHandle gone_event)
        : sent_(sent), gone_event_(gone_event) {}
    ~AudioSendNode() override { Destroy(); }

    // Never waits for the listener: when twenty frames are waiting for him, he loses this one.
    void Queue(const SpeechFrame& frame);
    bool IsGone() const { return gone_; }

 private:
    int ThreadRun() override;
    bool take(SpeechFrame& frame);

    std::atomic<uint32_t>& sent_;
    const platform::ObjectHandle gone_event_;
    std::atomic<bool> gone_ = false;
    std::mutex mutex_;  // guards the frames
    std::deque<SpeechFrame> frames_;
};

}  // namespace zn
