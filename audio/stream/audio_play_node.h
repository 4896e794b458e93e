// One talker whom a listener hears.
#pragma once

#include "audio/speech/tw_audio_playback.h"
#include "audio/stream/sockets/k_socket_stream.h"
#include "audio/stream/speech_frame.h"

namespace zn {

class AudioPlayNode : public CKSocketStream {
 public:
    // `come` counts the frames that arrive, `played` those that are played.
    AudioPlayNode(CTwAudioPlayback& playback, std::atomic<uint32_t>& come,
                  std::atomic<uint32_t>& played)
        : playback_(playback), come_(come), played_(played) {}
    ~AudioPlayNode() override;

    // Makes the buffer to play from, then connects to the talker. The buffer begins to play when
    // some frames have come.
    int Create(const std::string& host, int port);

    int GetPlayBuffer() const { return buffer_; }
    // The loudest sample of the frame that is being played, as cbDecodeBuffer gives it in `peak`.
    // 0 when the talker has gone.
    int GetAPValue() const { return gone_ ? 0 : int{std::atomic_ref(peak_)}; }

 private:
    int ThreadRun() override;
    static int32_t play(const void* frame, int32_t frame_bytes, void* block, int32_t block_bytes,
                        int32_t, void* node, void*);

    CTwAudioPlayback& playback_;
    std::atomic<uint32_t>&come_, &played_;
    CAudCodec decoder_{kSpeechCodecType};  // keeps state between frames, so each talker has his own
    int buffer_ = 0;
    int missing_ = kFramesBeforePlaying;
    uint32_t lost_ = 0;
    mutable int peak_ = 0;
    std::atomic<bool> gone_ = false;
};

}  // namespace zn
