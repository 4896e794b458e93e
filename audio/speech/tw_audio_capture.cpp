/*
 * Reaches the library's microphone through functions looked up by name. SetDll must succeed before
 * Create, and Create before the rest; until then the calls return 0. A capture handle other than 0
 * implies that the functions were found, so the other methods test just the handle.
 */
#include "audio/speech/tw_audio_capture.h"

#include "audio/speech/library_functions.h"

namespace zn {

CTwAudioCapture::~CTwAudioCapture() { Destroy(); }

int CTwAudioCapture::SetDll(void* library) {
    // Comes first, because the old capture must be ended through the old library's function.
    Destroy();
    if (find_function(library, "CreateCapture", create_) &&
        find_function(library, "DestroyCapture", destroy_) &&
        find_function(library, "Capture_StartCapture", start_) &&
        find_function(library, "Capture_StopCapture", stop_) &&
        find_function(library, "Capture_GetCaptureBuffer", take_)) {
        return 1;
    }
    // Create tests this pointer alone, so clearing it shuts out a library that lacks one of the
    // functions.
    create_ = nullptr;
    return 0;
}

int CTwAudioCapture::Create(int channels, int samples_per_second, int bits, int block_bytes,
                            int blocks, int item_bytes, int items, TwTransformCallback transform,
                            void* user1, void* user2) {
    if (!create_) return 0;
    // The library refuses a second capture while one exists.
    Destroy();
    item_bytes_ = item_bytes;
    capture_ = create_(channels, samples_per_second, bits, block_bytes, blocks, item_bytes, items,
                       transform, user1, user2);
    return capture_ != 0;
}

int CTwAudioCapture::StartCapture(platform::ObjectHandle event, uint32_t thread, uint32_t message) {
    return capture_ && start_(capture_, event, thread, message);
}

int CTwAudioCapture::StopCapture() { return capture_ && stop_(capture_); }

int CTwAudioCapture::GetCaptureBuffer(void* item, uint32_t* length) {
    // The library is not told how much room there is, so the size is checked first. With items of
    // 24 bytes and room for 20, the item stays in the queue.
    if (!capture_ || *length < item_bytes_ || !take_(capture_, item)) return 0;
    *length = item_bytes_;
    return 1;
}

void CTwAudioCapture::Destroy() {
    if (capture_) destroy_();
    capture_ = 0;
}

}  // namespace zn
