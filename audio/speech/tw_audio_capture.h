// The microphone of TwAudio, for a program that has loaded that library.
#pragma once

#include "audio/device/tw_audio.h"

namespace zn {

// Results are 1 and 0. There is one microphone for the whole program.
class CTwAudioCapture {
 public:
    CTwAudioCapture() = default;
    virtual ~CTwAudioCapture();
    CTwAudioCapture(const CTwAudioCapture&) = delete;
    CTwAudioCapture& operator=(const CTwAudioCapture&) = delete;

    // The library as dlopen gives it.
    int SetDll(void* library);
    int Create(int channels, int samples_per_second, int bits, int block_bytes, int blocks,
               int item_bytes, int items, TwTransformCallback transform, void* user1, void* user2);
    // After each captured block, sets `event` and posts `message` to `thread`. Either may be 0.
    int StartCapture(platform::ObjectHandle event, uint32_t thread = 0, uint32_t message = 0);
    int StopCapture();
    // `length` is the room at `item`, and becomes the item's size. Returns 0 when no item is there,
    // or it does not fit.
    int GetCaptureBuffer(void* item, uint32_t* length);
    void Destroy();

 private:
    decltype(&::CreateCapture) create_ = nullptr;
    decltype(&::DestroyCapture) destroy_ = nullptr;
    decltype(&::Capture_StartCapture) start_ = nullptr;
    decltype(&::Capture_StopCapture) stop_ = nullptr;
    decltype(&::Capture_GetCaptureBuffer) take_ = nullptr;
    int32_t capture_ = 0;
    uint32_t item_bytes_ = 0;
};

}  // namespace zn
