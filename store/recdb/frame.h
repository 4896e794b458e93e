// A frame or a piece of sound on its way into the database and out of it, and how it lies in a
// record there.
//
//   field 0       field 1
//   +-----------+ +--------------+---------------------+
//   | FrameHead | | PictureStart | picture             |   a picture that depends on no other
//   +-----------+ +--------------+---------------------+
//   | FrameHead | | picture                            |   one that depends on others
//   +-----------+ +--------------+---------------------+
//   | FrameHead | | SoundStart   | sound               |
//   +-----------+ +--------------+---------------------+
#pragma once

#include "common/ids/guid.h"
#include "common/types.h"
#include "media/records/formats.h"

namespace zn {

enum RecordTag : uint32_t {
    kTagCopied = 0,  // from a pre-alarm recording into a backup
    kTagFrame = 1,
    kTagEvent = 2,
    kTagPrealarm = 4,
    kTagAudio = 64,
};

enum FrameKind : uint8_t {
    kFrameAlone = 1,  // of a codec whose pictures never depend on others
    kFrameKey = 2,
    kFrameDependent = 4,
    kFrameDependentToo = 8,  // the encoder's other dependent kind
};
constexpr bool is_key(uint8_t kind) { return kind == kFrameAlone || kind == kFrameKey; }

// A writer takes a picture or a piece of sound, a reader gives it.
struct tagZNBFRAME {
    int64_t number = 0;      // of its record; the database sets it, and key_number
    int64_t key_number = 0;  // of the key frame that it needs, or its own
    utime time = 0;
    uint32_t value = 0;  // kept for the caller
    uint8_t kind = 0;    // FrameKind
    uint32_t word = 0;   // 1 when the picture carries a watermark

    VIDDATFMT video{};
    ZNGUID codec{};
    const uint8_t* data = nullptr;  // from a reader: good until it reads again
    uint32_t length = 0;

    uint32_t duration = 0;  // sound: ms, 0 when unknown
    AUDDATFMT audio{};
    ZNGUID audio_codec{};
    const uint8_t* audio_data = nullptr;
    uint32_t audio_length = 0;

    // Why it was recorded (RecordKind). It chooses the table, so WriteFrame refuses 0.
    uint32_t type = 0;
    uint64_t sources = 0;  // for an event: the sources that caused it, a bit each
};

#pragma pack(push, 1)

struct FrameHead {
    uint8_t kind = 0;
    uint8_t zero[3] = {};
    int64_t key_number = 0;
    uint32_t value = 0;  // 1 for sound
};
static_assert(sizeof(FrameHead) == 16);

struct PictureStart {
    VIDDATFMT format{};
    ZNGUID codec{};
};
static_assert(sizeof(PictureStart) == 20);

struct SoundStart {
    uint32_t duration = 0;
    ZNGUID codec{};
    AUDDATFMT format{};
};
static_assert(sizeof(SoundStart) == 24);

#pragma pack(pop)

}  // namespace zn
