#include "audio/stream/audio_play_node.h"

#include "audio/stream/stream_manager.h"

namespace zn {

AudioPlayNode::~AudioPlayNode() {
    Destroy();
    if (buffer_) playback_.DestroyPlayBuffer(buffer_);
}

int AudioPlayNode::Create(const std::string& host, int port) {
    if (decoder_.DecodeInit(1) != kAudCodecDone) return 0;
    buffer_ = playback_.CreatePlayBuffer(kPcmFrameBytes, kSpeechBlocks, sizeof(SpeechFrame),
                                         kMostWaitingFrames, play, this, nullptr);
    return buffer_ && CKSocketStream::Create(host, port, sizeof(SpeechFrame));
}

int AudioPlayNode::ThreadRun() {
    SpeechFrame frame;
    if (!ReceiveData(frame.data())) {
        gone_ = true;
        return 0;
    }
    ++come_;
    // A frame that finds the queue full is lost. That happens to many frames after a pause of this
    // program, and all the time with a talker who sends faster than frames are played. The short
    // wait after every 16th lost frame keeps such a talker from occupying a whole processor.
    if (!playback_.SetBuffer(buffer_, frame.data()) && ++lost_ % 16 == 0) wait(0, 1);
    if (missing_ > 0 && --missing_ == 0) playback_.Play(buffer_);
    return 1;
}

int32_t AudioPlayNode::play(const void* frame, int32_t frame_bytes, void* block,
                            int32_t block_bytes, int32_t, void* user, void*) {
    auto& node = *static_cast<AudioPlayNode*>(user);
    ++node.played_;
    return CStreamManagerBase::cbDecodeBuffer(frame, frame_bytes, block, block_bytes, 0,
                                              &node.decoder_, &node.peak_);
}

}  // namespace zn
