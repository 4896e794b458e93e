// How a console drives its media processes:
//
//     process.SetSrc(CreateMediaSrc(...), 1);  ConnectMedia(&process, ...);  StartMedia(...);
//
// `cameras` has a bit for each camera. Results are 1 and 0; a request needs a connected source.
#pragma once

#include "client/media/processes/notifications.h"

namespace zn {

constexpr uint64_t kEveryCamera = ~uint64_t{0};

// Returns a source that the caller owns, or null. `flags` are MediaFlags; a local source needs the
// key, a package neither key nor address, and all others the address.
MdSrc* CreateMediaSrc(uint32_t flags, const char16_t* name, const char16_t* description,
                      const char16_t* address, int32_t key);
// Connects the process to the address that its source was made with.
int ConnectMedia(MdProc* process, const ZNGUID& passport, uint32_t server_type, int64_t timeout_ms);

// For live pictures both times are 0. For recordings, a `to` of 0 means no end. But a native backup
// can't be played forwards without an end: with 0, no pictures come.
int StartMedia(MdProc* process, uint64_t cameras, utime from, utime to, int forward);
int StepMedia(MdProc* process, uint64_t cameras, utime from, utime to, int forward, int key_frame);
int GotoMedia(MdProc* process, uint64_t cameras, utime time, utime to, int key_frame, int exact);
int StopMedia(MdProc* process, uint64_t cameras);
int PauseMedia(MdProc* process, uint64_t cameras);

// Live view and playback play only the lowest-numbered of these cameras. A backup gets all sound.
int StartAudioMedia(MdProc* process, uint64_t cameras);
int StopAudioMedia(MdProc* process, uint64_t cameras);

}  // namespace zn
