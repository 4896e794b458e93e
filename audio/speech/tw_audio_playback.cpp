/*
 * Plays sound through library functions looked up by name, on one playback device per object.
 * SetDll finds the functions and keeps the window, Create opens the device, and the buffer methods
 * then pass their calls on with the device's handle. Without a device they return 0 and do not
 * call the library.
 */
#include "audio/speech/tw_audio_playback.h"

#include "audio/speech/library_functions.h"

namespace zn {

CTwAudioPlayback::~CTwAudioPlayback() { Destroy(); }

int CTwAudioPlayback::SetDll(void* library, void* window) {
    // An open device must be closed through the library that made it, before the pointers change.
    Destroy();
    window_ = window;
    if (find_function(library, "CreatePlayback", create_) &&
        find_function(library, "DestroyPlayback", destroy_) &&
        find_function(library, "Playback_CreateBuffer", create_buffer_) &&
        find_function(library, "Playback_DestroyBuffer", destroy_buffer_) &&
        find_function(library, "Playback_Play", play_) &&
        find_function(library, "Playback_Stop", stop_) &&
        find_function(library, "Playback_SetBuffer", set_buffer_) &&
        find_function(library, "Playback_GetVolume", get_volume_) &&
        find_function(library, "Playback_SetVolume", set_volume_) &&
        find_function(library, "Playback_GetPan", get_pan_) &&
        find_function(library, "Playback_SetPan", set_pan_) &&
        find_function(library, "Playback_GetVolumeMax", volume_max_) &&
        find_function(library, "Playback_GetVolumeMin", volume_min_)) {
        return 1;
    }
    // Create tests this pointer alone, so a library that lacks one of the functions cannot open a
    // device.
    create_ = nullptr;
    return 0;
}

int CTwAudioPlayback::Create(int channels, int samples_per_second, int bits, int most_buffers) {
    if (!create_) return 0;
    // Gives back the earlier device and its handle, so an object never holds two.
    Destroy();
    playback_ = create_(window_, channels, samples_per_second, bits, most_buffers);
    return playback_ != 0;
}

int CTwAudioPlayback::CreatePlayBuffer(int block_bytes, int blocks, int item_bytes, int items,
                                       TwFillCallback fill, void* user1, void* user2) {
    if (!playback_) return 0;
    // The library counts buffers from 0 and answers -1 on failure. Adding 1 turns index 0 into
    // number 1 and the failure into 0; the other methods subtract it again.
    return create_buffer_(playback_, block_bytes, blocks, item_bytes, items, fill, user1, user2) +
           1;
}

void CTwAudioPlayback::DestroyPlayBuffer(int buffer) {
    if (playback_) destroy_buffer_(playback_, buffer - 1);
}

int CTwAudioPlayback::Play(int buffer) { return playback_ && play_(playback_, buffer - 1); }

int CTwAudioPlayback::Stop(int buffer) { return playback_ && stop_(playback_, buffer - 1); }

int CTwAudioPlayback::SetBuffer(int buffer, const void* item) {
    return playback_ && set_buffer_(playback_, buffer - 1, item);
}

int CTwAudioPlayback::GetVolume(int buffer, int32_t* volume) {
    return playback_ && get_volume_(playback_, buffer - 1, volume);
}

int CTwAudioPlayback::SetVolume(int buffer, int32_t volume) {
    return playback_ && set_volume_(playback_, buffer - 1, volume);
}

int CTwAudioPlayback::GetPan(int buffer, int32_t* pan) {
    return playback_ && get_pan_(playback_, buffer - 1, pan);
}

int CTwAudioPlayback::SetPan(int buffer, int32_t pan) {
    return playback_ && set_pan_(playback_, buffer - 1, pan);
}

// Needs the library but no open device, so a slider can be set up before Create.
int32_t CTwAudioPlayback::GetVolumeMax() { return volume_max_ ? volume_max_() : 0; }
int32_t CTwAudioPlayback::GetVolumeMin() { return volume_min_ ? volume_min_() : 0; }

void CTwAudioPlayback::Destroy() {
    // Calls into the library, which must therefore stay loaded until the device is gone, at the
    // latest when this object is destroyed.
    if (playback_) destroy_(playback_);
    playback_ = 0;
}

}  // namespace zn
