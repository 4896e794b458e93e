// The shared memory through which consoles on the recorder's PC get their frames. Each block has a
// number, its "key": the key k names the memory "zn_shm<k>", the mutex "zn_mtx-<k>" and events.
//
//   listen block     a console asks for a session and gets the session block's key
//   session block    one for each kind of session: the keys of the buffers, what the consoles
//                    request, and what is new
//   video buffers    one frame, see media/records/stream_header.h; data length 0 means free
//   audio buffers    two, each with a run of AudioRecord: before a console reads one, it has the
//                    recorder go on in the other
//
// A console may be stopped while it has a lock. Then the recorder gives up what is locked: the
// stream goes on in another buffer, whose key it writes into the session block, or the session goes
// on in another block, whose key it writes into the old one.
//
// The order of locks: a video buffer's mutex comes before the session's mutex, and the session's
// before an audio buffer's. So nobody takes a video buffer's mutex while holding the session's. The
// lock_ of ShsSession and that of ShsClient come before the session's mutex.
#pragma once

#include <cstddef>

#include "media/core/model/media.h"
#include "media/core/model/requests.h"

namespace zn {

constexpr int kDefaultListenKey = 29000;

constexpr int kShsVideoStreams = 32;  // ids 0 to 31
constexpr int kShsAudioStream = 32;   // ids 32 and 33
constexpr int kShsStreams = 34;
constexpr uint64_t stream_bit(int32_t id) { return id >= 0 && id < 64 ? uint64_t{1} << id : 0; }

constexpr int kVideoCapacity = 704 * 576 * 2 + 1024;
constexpr int kAudioCapacity = 512000;

enum shsreq : int32_t {
    kReqNone = 0,
    kReqAnswer = 1,  // to event kEvtAsk
    kReqLeave = 2,
    kReqQuery = 1000,       // MediaRange
    kReqStart = 1001,       // MediaRange
    kReqAudioStart = 1002,  // MediaBits
    kReqStop = 1003,        // MediaBits
    kReqAudioStop = 1004,   // MediaBits
    kReqStep = 1005,        // MediaStep
    kReqGoto = 1006,        // MediaGoto
    kReqThumbSearch = 1007,
    kReqThumbRetrieve = 1008,
};

constexpr int32_t kSessionOver = -1;

enum shsevt : int32_t { kEvtNone = 0, kEvtAsk = 1, kEvtData = 1000 };

using shsrsp = int32_t;
using shsresult = int32_t;

#pragma pack(push, 1)

struct SHSLBLK {
    uint32_t size;  // always 28
    uint32_t kind;  // shstype that a console asks for; the recorder clears it last of all
    ZNGUID passport;
    int32_t answer;  // key of the session block, -1 when refused
};
static_assert(sizeof(SHSLBLK) == 28);

struct SHSSBLK {
    uint32_t size;  // always 304
    uint32_t kind;  // shstype
    MEDINFO info;
    int32_t video_keys[kShsVideoStreams];  // -1 for a stream that does not exist
    int32_t audio_keys[2];
    int32_t request;  // shsreq; the recorder clears it when it takes the request
    uint32_t reserved1;
    uint8_t parameters[88];
    int32_t response;  // shsrsp
    int32_t response_result;
    int32_t event;  // shsevt
    uint32_t reserved2;
    uint64_t updates;          // bit i: buffer i holds a frame that no console knows of yet
    int32_t audio_records[2];  // records in each audio buffer
    int32_t audio_index;       // the buffer that the recorder fills; consoles switch it, see above
    int32_t successor;         // the block where the session goes on, kSessionOver, or 0
};
static_assert(sizeof(SHSSBLK) == 304);
static_assert(offsetof(SHSSBLK, video_keys) == 32 && offsetof(SHSSBLK, audio_keys) == 160 &&
              offsetof(SHSSBLK, request) == 168 && offsetof(SHSSBLK, event) == 272 &&
              offsetof(SHSSBLK, updates) == 280 && offsetof(SHSSBLK, audio_index) == 296);

struct AudioRecord {
    uint32_t channel;
    STREAMHDR header;  // the data follows, and then the next record
};
static_assert(sizeof(AudioRecord) == 84);

#pragma pack(pop)

}  // namespace zn
