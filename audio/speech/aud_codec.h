// The speech codec: 8000 samples a second, mono, 16 bits, in frames of 30 ms.
#pragma once

#include <cstdint>
#include <memory>

namespace zn {

constexpr int kPcmFrameBytes = 480;

enum AudCodecResult : int32_t {
    kAudCodecDone = 0,
    kAudCodecNoCoder = 1415,
    kAudCodecNotInitialised = 1419,
};

// Encoder and decoder keep state from one frame to the next, so each stream needs its own.
class CAudCodec {
 public:
    // 1: frames of 20 bytes, which can be decoded only. 2: frames of 24 bytes.
    explicit CAudCodec(int type);
    virtual ~CAudCodec();

    // The flag has no effect.
    int32_t EncodeInit(int flag);
    int32_t DecodeInit(int flag);
    int32_t EncodeExit();
    int32_t DecodeExit();

    // Both work on whole frames, and leave out an incomplete one at the end. A frame that cannot be
    // decoded becomes silence.
    int32_t EncodeData(const char* pcm, char* out, int32_t pcm_bytes);
    int32_t DecodeData(const char* in, char* pcm, int32_t in_bytes);

 private:
    class Coder;

    const int type_;
    std::unique_ptr<Coder> encoder_, decoder_;
};

}  // namespace zn
