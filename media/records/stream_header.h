// The header in front of every live and recorded media block.
//
//   0           80            80 + data                           80 + data + features
//   +-----------+-------------+-----------+-----------------+-----+
//   | STREAMHDR | data        | STREAMFTR | STREAMFTRITEM   | ... |
//   |           |             |           | and its payload |     |
//   +-----------+-------------+-----------+-----------------+-----+
//                             | features                          |
//
// Shared memory and network packets hold these records with exactly this layout.
#pragma once

#include "common/ids/guid.h"
#include "media/records/formats.h"

namespace zn {

enum strmknd : int32_t { kStrmVideo = 0, kStrmAudio = 1 };

enum strmst : int32_t {
    kStrmLast = 1,      // the last block for a request: the reader stops after it
    kStrmBlock = 2,     // an ordinary block
    kStrmRangeEnd = 3,  // the last block of a thumbnail; readers treat it like kStrmBlock
    kStrmNoFrame = 4,   // nothing more in the range; a feature item may tell the next frame's time
};

enum strmdir : int32_t { kStrmBackward = 0, kStrmForward = 1 };

// Types of feature items. Two mean something else in the last block of a backup: there,
// kFtrVideoLoss says that some recordings were not read, and kFtrNextTime holds a LostRecordings.
enum sfit : int32_t {
    kFtrOpaque = 1,      // bytes that go with a live frame
    kFtrVideoLoss = 5,   // int32, 1: no signal
    kFtrRecordType = 6,  // int32: record-type bits of a recorded frame
    kFtrNextTime = 7,    // int64: next recorded frame's time
};

#pragma pack(push, 1)

struct STREAMHDR {
    int32_t header_size;  // always 80: the data begins here
    int32_t kind;         // strmknd
    int32_t info_size;    // always 36: from here to the end of `reserved`
    ZNGUID codec;         // type of the encoder; all zero for raw pictures and raw sound
    union {
        VIDDATFMT video;
        AUDDATFMT audio;
    };
    int16_t frame_kind;  // 0 none, 1 key frame, 2 and 3 the dependent kinds
    uint8_t reserved[10];
    int32_t state;      // strmst
    int32_t direction;  // strmdir
    int32_t zero;
    int64_t time;             // utime; 0 without a frame
    int32_t capacity;         // data bytes that the buffer can take; only its writer may rely on it
    int32_t data_length;      // bytes after the header
    int32_t features_length;  // bytes after the data, 0 without features
    int32_t watermark;        // 1 when the recorder stored the frame with a watermark
};
static_assert(sizeof(STREAMHDR) == 80);

// Offsets 8 to 43 of the header: what a stream's frames look like.
struct STREAMFMT {
    int32_t info_size;  // always 36
    ZNGUID codec;
    union {
        VIDDATFMT video;
        AUDDATFMT audio;
    };
    int16_t frame_kind;
    uint8_t reserved[10];
};
static_assert(sizeof(STREAMFMT) == 36);

struct STREAMFTR {
    int32_t head_size;  // always 8
    int32_t count;
};
static_assert(sizeof(STREAMFTR) == 8);

struct STREAMFTRITEM {
    int32_t head_size;  // always 12: the payload follows
    int32_t length;     // of the payload
    int32_t type;       // sfit
};
static_assert(sizeof(STREAMFTRITEM) == 12);

#pragma pack(pop)

}  // namespace zn
