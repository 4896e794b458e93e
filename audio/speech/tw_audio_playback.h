// A playback device of TwAudio, for a program that has loaded that library.
#pragma once

#include "audio/device/tw_audio.h"

namespace zn {

// Results are 1 and 0. Play buffers are numbered from 1.
class CTwAudioPlayback {
 public:
    CTwAudioPlayback() = default;
    virtual ~CTwAudioPlayback();
    CTwAudioPlayback(const CTwAudioPlayback&) = delete;
    CTwAudioPlayback& operator=(const CTwAudioPlayback&) = delete;

    // The library as dlopen gives it.
    int SetDll(void* library, void* window);
    int Create(int channels, int samples_per_second, int bits, int most_buffers);
    // Answers the buffer's number, or 0.
    int CreatePlayBuffer(int block_bytes, int blocks, int item_bytes, int items,
                         TwFillCallback fill, void* user1, void* user2);
    void DestroyPlayBuffer(int buffer);
    int Play(int buffer);
    int Stop(int buffer);  // always returns 0
    int SetBuffer(int buffer, const void* item);
    int GetVolume(int buffer, int32_t* volume);
    int SetVolume(int buffer, int32_t volume);
    int GetPan(int buffer, int32_t* pan);
    int SetPan(int buffer, int32_t pan);
    int32_t GetVolumeMax();
    int32_t GetVolumeMin();
    void Destroy();

 private:
    void* window_ = nullptr;
    decltype(&::CreatePlayback) create_ = nullptr;
    decltype(&::DestroyPlayback) destroy_ = nullptr;
    decltype(&::Playback_CreateBuffer) create_buffer_ = nullptr;
    decltype(&::Playback_DestroyBuffer) destroy_buffer_ = nullptr;
    decltype(&::Playback_Play) play_ = nullptr;
    decltype(&::Playback_Stop) stop_ = nullptr;
    decltype(&::Playback_SetBuffer) set_buffer_ = nullptr;
    decltype(&::Playback_GetVolume) get_volume_ = nullptr;
    decltype(&::Playback_SetVolume) set_volume_ = nullptr;
    decltype(&::Playback_GetPan) get_pan_ = nullptr;
    decltype(&::Playback_SetPan) set_pan_ = nullptr;
    decltype(&::Playback_GetVolumeMax) volume_max_ = nullptr;
    decltype(&::Playback_GetVolumeMin) volume_min_ = nullptr;
    int32_t playback_ = 0;
};

}  // namespace zn
