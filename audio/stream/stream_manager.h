// What both ends of a talk share: the speech codec and the sound library.
//
// A talk takes two programs. One offers its microphone, the other plays it:
//
//     CStreamManagerBase::CreateAudioDll("TwAudio"); CStreamManagerBase::CreateAudioDll("TwAudio");
//     CAudioStreamCaptureManager talker;                  CAudioStreamPlayManager listener;
//     talker.Create(4, 7000);                             listener.Create(4, nullptr);
//     talker.CaptureStart();                              listener.CreatePlayer("10.0.0.7", 7000);
//
// Anybody who connects hears the microphone: the line has no login and is not enciphered. For
// speech in both directions each side does both. Results are 1 and 0.
#pragma once

#include <atomic>
#include <memory>
#include <string>

#include "audio/speech/aud_codec.h"

namespace zn {

class CStreamManagerBase {
 public:
    CStreamManagerBase() = default;
    virtual ~CStreamManagerBase() = default;
    CStreamManagerBase(const CStreamManagerBase&) = delete;
    CStreamManagerBase& operator=(const CStreamManagerBase&) = delete;

    // Loads the sound library of that name from the folder of the suite's libraries, for the whole
    // program. Call it before any manager needs the library.
    static int CreateAudioDll(const std::string& name);
    static void FreeAudioDll();

    int Create(int decode);
    virtual void Destroy();

    // Frames that came from the microphone or the line since the manager was created, and frames
    // that were sent or played. A frame that goes to two listeners counts as sent twice.
    struct FrameCount {
        uint32_t come, gone;
    };
    FrameCount GetFrameCount() const { return {come_, gone_}; }

    // The callbacks of the sound library. `codec` is a CAudCodec. `peak` is null, or an int that
    // gets the loudest sample found, with its sign. Only every fourth sample in the block's first
    // half is looked at.
    static int32_t cbEncodeBuffer(const void* block, int32_t block_bytes, void* frame,
                                  int32_t frame_bytes, void* codec, void* peak);
    static int32_t cbDecodeBuffer(const void* frame, int32_t frame_bytes, void* block,
                                  int32_t block_bytes, int32_t, void* codec, void* peak);

 protected:
    static void* m_hAudioDll;

    std::unique_ptr<CAudCodec> codec_;
    std::atomic<uint32_t> come_ = 0, gone_ = 0;
};

}  // namespace zn
