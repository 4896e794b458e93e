#include "audio/stream/stream_manager.h"

#include <dlfcn.h>

#include <cstdlib>
#include <utility>

#include "audio/stream/speech_frame.h"
#include "platform/files/root.h"

namespace zn {
namespace {

// Every fourth sample of the first half tells enough.
int loudest(const int16_t* samples) {
    int found = 0;
    for (int i = 0; i < kPcmFrameBytes / 4; i += 4) {
        if (std::abs(samples[i]) > std::abs(found)) found = samples[i];
    }
    return found;
}

void keep_peak(const void* block, void* peak) {
    if (!peak) return;
    std::atomic_ref(*static_cast<int*>(peak)) = loudest(static_cast<const int16_t*>(block));
}

}  // namespace

void* CStreamManagerBase::m_hAudioDll = nullptr;

int CStreamManagerBase::CreateAudioDll(const std::string& name) {
    FreeAudioDll();
    if (name.empty() || name.find('/') != std::string::npos) return 0;
    m_hAudioDll = dlopen((platform::built_folder() + "/lib" + name + ".so").c_str(), RTLD_NOW);
    return m_hAudioDll != nullptr;
}

void CStreamManagerBase::FreeAudioDll() {
    if (m_hAudioDll) dlclose(std::exchange(m_hAudioDll, nullptr));
}

int CStreamManagerBase::Create(int decode) {
    codec_ = std::make_unique<CAudCodec>(kSpeechCodecType);
    come_ = gone_ = 0;
    return (decode ? codec_->DecodeInit(1) : codec_->EncodeInit(1)) == kAudCodecDone;
}

void CStreamManagerBase::Destroy() { codec_.reset(); }

int32_t CStreamManagerBase::cbEncodeBuffer(const void* block, int32_t block_bytes, void* frame,
                                           int32_t frame_bytes, void* codec, void* peak) {
    if (block_bytes != kPcmFrameBytes || frame_bytes < int32_t{sizeof(SpeechFrame)} ||
        static_cast<CAudCodec*>(codec)->EncodeData(static_cast<const char*>(block),
                                                   static_cast<char*>(frame),
                                                   block_bytes) != kAudCodecDone) {
        return 0;
    }
    keep_peak(block, peak);
    return 1;
}

int32_t CStreamManagerBase::cbDecodeBuffer(const void* frame, int32_t frame_bytes, void* block,
                                           int32_t block_bytes, int32_t, void* codec, void* peak) {
    if (frame_bytes != sizeof(SpeechFrame) || block_bytes < kPcmFrameBytes ||
        static_cast<CAudCodec*>(codec)->DecodeData(static_cast<const char*>(frame),
                                                   static_cast<char*>(block),
                                                   frame_bytes) != kAudCodecDone) {
        return 0;
    }
    keep_peak(block, peak);
    return 1;
}

}  // namespace zn
