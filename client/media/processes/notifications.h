// What media processes tell a console through the callback of MdProc::SetCbFunc. The comment at
// each notification says what the callback's parameter `a` holds, and then `b`, if it is used.
//
// The callback runs mostly on a thread of the process. The console's thread may be waiting for that
// thread to end, so the callback posts to the console's thread and never sends.
#pragma once

#include "media/core/model/md_proc.h"

namespace zn {

enum MdNotification : uint32_t {
    kMdEnded = 1,  // MdEnd*, which the receiver deletes; MdEndReason
    kMdShown = 2,  // const utime*, of the picture that playback has just shown
    // Watch: const MdLivePicture*. Playback and query: the picture's bytes, and a const STREAMHDR*
    // with nothing but format and time.
    kMdPicture = 3,
    kMdQueried = 4,        // const utime*, of the picture that a query has just handled
    kMdSound = 6,          // MdSound*, which the receiver deletes
    kMdEndedWithNext = 7,  // as kMdEnded, with `next_time`
};

enum MdEndReason : int { kMdEndOfStream = 0, kMdEndStopped = -1, kMdEndTooManyFrames = -2 };

struct MdEnd {
    uint32_t process;
    int32_t camera;       // of the last block
    int32_t no_picture;   // 1 when the last block was a marker
    utime next_time = 0;  // of the next recorded frame
};

struct MdSound {
    uint32_t process;
    int32_t camera;
    int32_t playing;
};

struct MdLivePicture {
    const uint8_t* data;
    VIDDATFMT format;
    UCAMID camera;
    utime time;
};

// Hands over a copy of the record on the heap.
template <class Record>
void notify(MdProc& process, MdNotification id, const Record& record, Param b = 0) {
    auto* copy = new Record(record);
    if (!process.CallbackFunc(id, reinterpret_cast<Param>(copy), b)) delete copy;
}

inline void notify_time(MdProc& process, MdNotification id, utime time) {
    process.CallbackFunc(id, reinterpret_cast<Param>(&time), 0);
}

inline void notify_picture(MdProc& process, const uint8_t* data, VIDDATFMT format, utime time) {
    STREAMHDR header{};
    header.video = format;
    header.time = time;
    process.CallbackFunc(kMdPicture, reinterpret_cast<Param>(data),
                         reinterpret_cast<Param>(&header));
}

}  // namespace zn
