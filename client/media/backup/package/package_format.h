// A package: one file that is a program, and shows the recording that it holds when it is started.
//
//   +----------+---------------+------------+--------------+-------+------------+------------+
//   | launcher | carried files | file table | frame blocks | index | tagSfxInfo | tagSfxTail |
//   +----------+---------------+------------+--------------+-------+------------+------------+
//
//   carried file   u32 L, L bytes of its name in UTF-16 with the ending 0, u32 S, S bytes.
//                  The first is the viewer. Names are relative to the viewer's folder.
//   file table     u32 N, and the u32 offsets of N carried files
//   frame block    tagSfxHdr and its data; the times of pictures never go back
//   index          a tagSfxIdx for each key frame, and for frame 0 even if it is no key frame
//
// Offsets count from the start of the file. The index and the last two records are written when the
// backup ends: a file without them is no package.
#pragma once

#include "common/ids/guid.h"
#include "common/types.h"

namespace zn {

#pragma pack(push, 1)

struct tagSfxHdr {
    int32_t size = 64;
    int64_t number = 0;      // pictures count from 0; sound has the next picture's number
    int64_t key_number = 0;  // of the key frame that a picture needs, or its own
    utime time = 0;
    int16_t frame_kind = 0;  // as in STREAMHDR
    ZNGUID codec{};
    uint32_t data_length = 0;
    uint32_t watermark = 0;        // 1 when the last 16 bytes of the data are a watermark
    int16_t kind = 0;              // strmknd
    uint32_t previous_length = 0;  // of the previous block with its header; 0 in the first
    uint32_t format = 0;           // VIDDATFMT or AUDDATFMT
};
static_assert(sizeof(tagSfxHdr) == 64);

struct tagSfxIdx {
    int32_t size = 28;
    int64_t number = 0;
    uint64_t offset = 0;  // of its header
    utime time = 0;
};
static_assert(sizeof(tagSfxIdx) == 28);

struct tagSfxInfo {
    int32_t size = 52;
    uint64_t frames_end = 0;
    uint32_t counted_frames = 0;  // those from the start time on; the others lead up to them
    uint32_t all_frames = 0;
    uint32_t index_count = 0;
    utime start = 0;
    utime last_frame = 0;
    uint64_t cameras = 0;
    uint32_t has_audio = 0;
};
static_assert(sizeof(tagSfxInfo) == 52);

struct tagSfxTail {
    int32_t size = 24;
    uint32_t file_table = 0;
    uint32_t first_frame = 0;
    uint64_t index = 0;
    uint32_t app_id = 0;  // of the program that wrote it
};
static_assert(sizeof(tagSfxTail) == 24);

struct PackageEnd {
    tagSfxInfo info;
    tagSfxTail tail;
};
static_assert(sizeof(PackageEnd) == 76);

#pragma pack(pop)

constexpr uint64_t kLargestPackage = 0xF9BFFFFF;  // 100 MiB below the largest file on a FAT stick
constexpr uint32_t kLargestPackageBlock = 32 << 20;  // twice the largest block of a recorder

}  // namespace zn
