// Groups pictures and one camera's sound into units, because the loudspeaker and AVI files both
// take their sound a second at a time. A unit with sound is one sound block and the pictures that
// fall into it, and takes a second to play. A unit without sound holds the pictures of up to a
// second. It begins where the previous unit ends, but at most a second before its first picture, so
// that long pauses are cut short.
//
// It has no lock of its own.
#pragma once

#include <deque>

#include "client/media/decoding/shared_bytes.h"
#include "common/types.h"
#include "media/records/formats.h"

namespace zn {

struct SyncPicture {
    utime time = 0;
    utime due = 0;  // set by the grouper: `due - start` is its place in the unit, in ms
    // For callers who need more of the picture than its time.
    SharedBytes data{};
    uint16_t resolution = 0;
};

struct SyncUnit {
    utime start = 0, end = 0;
    std::vector<SyncPicture> pictures;
    SharedBytes sound;  // may be null
    // The unit after a flush, which holds nothing.
    bool is_last() const { return pictures.empty() && !sound; }
};

enum SyncResult {
    kSyncTaken = 0,
    kSyncFull = 1,  // take ready units, and try again
    kSyncNoData = 2,
    kSyncOtherCamera = 3,
    kSyncBadFormat = 4,
    kSyncRepeated = 5,
};

class SyncGrouper {
 public:
    // Each block must be later than the previous one. A block with another number of bytes per
    // second drops the sound that still waits.
    SyncResult add_sound(utime time, AUDDATFMT format, const uint8_t* data, int length);
    // Refuses a copy of the previous picture: same time, but another address in memory (`origin`).
    // When many pictures have waited in vain for the next sound block, the sound is given up.
    SyncResult add_picture(SyncPicture picture, const void* origin);
    // Makes all waiting pictures ready, with the sound up to the last of them, and adds an empty
    // unit, whose is_last() is true. The grouper counts as flushed until the next picture comes.
    SyncResult flush();

    bool is_flushed() const { return flushed_; }
    int bytes_per_second() const { return bytes_per_second_; }  // 0 while there is no sound
    std::deque<SyncUnit>& ready() { return ready_; }

 private:
    struct Sound {
        utime start, end;
        SharedBytes data;
    };
    struct OpenUnit : SyncUnit {
        bool done = false;
    };

    void group();
    bool has_enough() const;
    OpenUnit& unit_for(utime time);
    void place_sound();
    void place_picture();
    void make_ready(SyncUnit unit);

    std::deque<SyncPicture> pictures_;
    std::deque<Sound> sounds_;
    std::deque<OpenUnit> open_;
    std::deque<SyncUnit> ready_;
    utime last_sound_ = 0, last_picture_ = 0, ready_until_ = 0;
    const void* last_origin_ = nullptr;
    int bytes_per_second_ = 0;
    bool flushed_ = false;
};

}  // namespace zn
