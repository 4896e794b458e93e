// Reads a native backup: a recording database in a folder of its own, which nothing here changes.
//
// Results are 1 and 0. What a frame points to is good until its camera is read again, so each
// player has a reader of its own.
#pragma once

#include <array>
#include <memory>
#include <vector>

#include "common/sync/cs.h"
#include "common/text/zn_string.h"
#include "media/records/camera_count.h"
#include "media/records/stream_header.h"
#include "store/blockdb/formats.h"
#include "store/recdb/frame.h"

namespace zn {

class ZNBEngine;
class ZNBReader;

class MdBakZnbr {
 public:
    static constexpr int kCameras = kMostCameras;

    MdBakZnbr() = default;
    virtual ~MdBakZnbr() { ReleaseZnbRead(); }
    MdBakZnbr(const MdBakZnbr&) = delete;
    MdBakZnbr& operator=(const MdBakZnbr&) = delete;

    static int IsZnbPath(const char16_t* folder);
    // Both open a backup, and close the previous one. A negative mask stands for the first 16
    // cameras.
    int CreateZnbReader(const char16_t* folder, int64_t cameras);
    int InitZnbRead(uint64_t cameras, const char16_t* folder);  // without cameras, only returns 0
    void ReleaseZnbRead();

    ZnStringW GetZnbPath();
    uint64_t GetCambit();                // of the wanted cameras, those that have recordings
    uint32_t GetLayoutCountByBakZnbr();  // a division of the screen: 4, 9, 16 or 36

    // Reads the picture at `time`, or the nearest one after it (`forward`) or before it. Looks
    // backwards only in recordings that reach into the day of `time`. Gives no sound: GetFrameNext
    // does. `audio`, which may be null, is left empty.
    int GetFrameByTime(int32_t camera, utime time, int forward, tagZNBFRAME* video,
                       tagZNBFRAME* audio, int with_audio);
    // Reads the same picture, and writes its data behind the header `video`. Returns 0 also when
    // the data are longer than the header's `capacity`.
    int GetFrameByTime(int32_t camera, utime time, int forward, STREAMHDR* video, STREAMHDR* audio,
                       int with_audio);
    int GetFrameNext(int32_t camera, int forward, tagZNBFRAME* video, tagZNBFRAME* audio,
                     int with_audio);
    int GetMoreSound(int32_t camera, tagZNBFRAME* audio);  // more for the picture read last
    // The picture with this number, in the recording that holds the time.
    int GetFrameById(int32_t camera, tagZNBFRAME* video, uint64_t number, utime time);
    // Whether reading the range has left out anything that was recorded there, because it could not
    // be read or was deleted meanwhile. Call it after the range was read forward.
    bool HasMissed(int32_t camera, utime from, utime to);
    // Close the files of the first `count` cameras.
    int StopFrame(int32_t count);
    int StopAudio(int32_t count);

    int GetRecPeriod(utime& first, utime& last);
    int GetRecDay(int32_t camera, utime from, utime to);  // 1 when the range has recordings
    // The spans that overlap the range, with a few more on each side.
    std::vector<tagEXTTLItem> GetTmlnInfo(int32_t camera, utime from, utime to);

 private:
    int open(const char16_t* folder, uint64_t cameras);
    ZNBReader* reader(int32_t camera);
    int for_readers(int32_t count, void (ZNBReader::*operation)());

    Cs lock_;  // guards the rest
    std::u16string path_;
    ZNBEngine* engine_ = nullptr;
    std::array<ZNBReader*, kCameras> readers_{};  // owned by the engine
};

// The header of a block that holds the frame's picture or sound and nothing else.
STREAMHDR picture_header(const tagZNBFRAME& frame, strmst state, strmdir direction);
STREAMHDR sound_header(const tagZNBFRAME& frame, strmdir direction);

}  // namespace zn
