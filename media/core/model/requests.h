// What a console asks of a recorder's media session. The same records go into shared memory and
// into packets.
#pragma once

#include <cstdint>

namespace zn {

#pragma pack(push, 1)

struct MediaBits {
    uint64_t bits;  // cameras or audio channels
};

struct MediaRange {
    uint64_t cameras = 0;
    int64_t from = 0, to = 0;
    int32_t direction = 0;  // strmdir
    int32_t extra = 0;
};
static_assert(sizeof(MediaRange) == 32);

struct MediaStep {
    uint64_t cameras = 0;
    int64_t from = 0, to = 0;
    int32_t direction = 0;
    int32_t step = 0;
    int32_t extra = 0;
};
static_assert(sizeof(MediaStep) == 36);

struct MediaGoto {
    uint64_t cameras;
    int64_t time, other_time;
    int32_t words[2];
};
static_assert(sizeof(MediaGoto) == 32);

struct ThumbSearch {
    uint64_t cameras;
    int64_t from, to;
    uint32_t value;
};
static_assert(sizeof(ThumbSearch) == 28);

struct ThumbRetrieval {
    uint64_t cameras;
    int64_t times[10];
};
static_assert(sizeof(ThumbRetrieval) == 88);

#pragma pack(pop)

}  // namespace zn
