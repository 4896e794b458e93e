// Sound in blocks: up to 30 playback devices, whose sounds are fed from queues, and one microphone.
//
// Programs load the library TwAudio when they need it and look these functions up by name, so names
// and arguments are fixed. Sizes are in bytes. Callbacks run on the library's threads. They may use
// all functions except those that start, stop or destroy the sound or capture that calls them.
// The results are 1 and 0 where nothing else is said.
#pragma once

#include "platform/kernel/objects.h"

extern "C" {

// Makes the next block from a queued item. The block holds silence before the call. The result is
// not used.
using TwFillCallback = int32_t (*)(const void* item, int32_t item_bytes, void* block,
                                   int32_t block_bytes, int32_t zero, void* user1, void* user2);
// Makes an item of a captured block. It is queued when the answer is not 0.
using TwTransformCallback = int32_t (*)(const void* block, int32_t block_bytes, void* item,
                                        int32_t item_bytes, void* user1, void* user2);

// A handle from 1 to 30; 0 when there is none left, or the sound card does not open.
int32_t CreatePlayback(void* window, int32_t channels, int32_t samples_per_second,
                       int32_t bits_per_sample, int32_t most_buffers);
int32_t DestroyPlayback(int32_t playback);

// A sound that plays `blocks` blocks round and round, and refills each from the queue; while the
// queue is empty, it is silent. Without a callback, the item is copied into the block. Returns the
// buffer's index, or -1.
int32_t Playback_CreateBuffer(int32_t playback, int32_t block_bytes, int32_t blocks,
                              int32_t item_bytes, int32_t items, TwFillCallback fill, void* user1,
                              void* user2);
void Playback_DestroyBuffer(int32_t playback, int32_t buffer);
int32_t Playback_Play(int32_t playback, int32_t buffer);
int32_t Playback_Stop(int32_t playback, int32_t buffer);  // always returns 0
// 0 when the queue is full.
int32_t Playback_SetBuffer(int32_t playback, int32_t buffer, const void* item);

// Hundredths of a decibel: the volume from -10000 to 0, the pan from -10000 (left) to 10000
// (right). A new sound has the pan 10000: it is heard only on the right.
int32_t Playback_SetVolume(int32_t playback, int32_t buffer, int32_t volume);
int32_t Playback_SetPan(int32_t playback, int32_t buffer, int32_t pan);
int32_t Playback_GetVolume(int32_t playback, int32_t buffer, int32_t* volume);
int32_t Playback_GetPan(int32_t playback, int32_t buffer, int32_t* pan);
// The range that a volume slider should offer.
int32_t Playback_GetVolumeMax();
int32_t Playback_GetVolumeMin();

// Answers 0 when there is a capture already, or the microphone does not open. Without a callback
// the item is a copy of the block. A full queue loses its oldest item.
int32_t CreateCapture(int32_t channels, int32_t samples_per_second, int32_t bits_per_sample,
                      int32_t block_bytes, int32_t blocks, int32_t item_bytes, int32_t items,
                      TwTransformCallback transform, void* user1, void* user2);
int32_t DestroyCapture();
// After each captured block, sets `event` and posts `message` to `thread`. Either may be 0.
int32_t Capture_StartCapture(int32_t capture, platform::ObjectHandle event, uint32_t thread,
                             uint32_t message);
int32_t Capture_StopCapture(int32_t capture);
// Takes the oldest item. 0 when there is none.
int32_t Capture_GetCaptureBuffer(int32_t capture, void* item);

}  // extern "C"
