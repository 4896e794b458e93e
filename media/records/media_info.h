// What a media server offers, in shared memory and on the wire.
#pragma once

#include <cstdint>

namespace zn {

#pragma pack(push, 1)
struct MEDINFO {
    uint32_t size;         // always 24
    uint32_t kind;         // MediaFlags; over TCP, the low bits also hold the session's shstype
    int32_t stream_count;  // may include sound; camera_bits tells the cameras
    uint32_t reserved;
    uint64_t camera_bits;  // bit i: stream i exists
};
#pragma pack(pop)
static_assert(sizeof(MEDINFO) == 24);

// One camera that a console shows: the media process that delivers it, and its index there.
struct UCAMID {
    int32_t process = -1;
    int32_t camera = -1;
    auto operator<=>(const UCAMID&) const = default;
};

}  // namespace zn
