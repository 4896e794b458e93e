// Where one session stands in the recordings of each camera: a reader, and a copy of the picture
// that it has read last. Results are those of the store.
#pragma once

#include <array>
#include <bit>
#include <functional>
#include <map>
#include <optional>

#include "server/engine/context/context.h"
#include "server/engine/streams/block.h"
#include "store/blockdb/results.h"
#include "store/blockdb/timeline/recorded_spans.h"
#include "store/recdb/frame.h"

namespace zn {

class ZNBReader;

constexpr uint32_t kAllCameras = ~0u;
constexpr uint32_t camera_bit(int camera) { return 1u << camera; }
// -1 for no camera.
constexpr int lowest_camera(uint32_t cameras) { return cameras ? std::countr_zero(cameras) : -1; }
constexpr int highest_camera(uint32_t cameras) { return std::bit_width(cameras) - 1; }
// Requests have bits for 64 cameras, but a recorder has no more than 32.
constexpr uint32_t cameras_of(uint64_t bits) { return static_cast<uint32_t>(bits); }

// Whether a result tells of a fault, and not only of the end of the recordings.
constexpr bool is_read_error(uint32_t result) {
    return result != kStoreOk && result != kStoreAtEnd && result != kStoreAtStart &&
           result != kStoreNothingThere;
}

class Playheads {
 public:
    explicit Playheads(DvrSvrCtx& ctx) : ctx_(ctx) {}
    ~Playheads();
    Playheads(const Playheads&) = delete;
    Playheads& operator=(const Playheads&) = delete;

    // --- One camera
    uint32_t Seek(int camera, utime time, bool forward);
    uint32_t BackToKeyFrame(int camera);
    uint32_t OnToKeyFrame(int camera);  // to the next one, when BackToKeyFrame fails
    uint32_t Advance(int camera, bool forward, bool with_sound);

    const tagZNBFRAME& frame(int camera) const { return heads_[camera].frame; }  // without its data
    Block& picture(int camera) { return heads_[camera].picture; }
    // The sound that is sent before the picture.
    const std::vector<Block>& sounds(int camera) const { return heads_[camera].sounds; }

    // --- Several, a bit each
    // Goes to each camera's picture at the time, or to the next one in that direction; backwards,
    // only to one of the same day. Returns the cameras that have one.
    uint32_t SeekAll(uint32_t cameras, utime time, bool forward);
    // Like SeekAll, but gets ready to play: forwards, it then goes back to the key frame that the
    // picture needs.
    using Failure = std::function<void(int camera, bool of_key_frame, uint32_t result)>;
    uint32_t Cue(uint32_t cameras, utime time, bool forward, const Failure& failed = {});
    // Does the same as Cue, but goes on to the nearest day with recordings when Cue finds no
    // picture. Backwards, Cue looks only at the day of `time`.
    uint32_t CueNearest(uint32_t cameras, utime time, bool forward, const Failure& failed = {});
    // The camera whose picture comes first in that direction, the lowest of equals; -1 for no
    // camera.
    int Next(uint32_t cameras, bool forward) const;

    // --- For a backup
    // Sets the range of the backup, which begins with the next Cue. `to` is 0 for a range without
    // an end.
    void CheckRange(utime from, utime to);
    // Call it when the user may no longer see these cameras, and the backup gets no more of their
    // recordings. The end marker then tells that the backup is not whole.
    void Withhold(uint32_t cameras);
    // The marker that ends the backup. It tells whether Cue and Advance have read all pictures and
    // sound that the timeline listed when they began. It also tells what they could not find,
    // because it had been deleted for its age or for newer recordings, or lay on a drive that was
    // away.
    const Block& BackupEndMarker();
    bool HasAll() { return BackupEndMarker(), has_all_; }

    // Closes the files of these cameras.
    void Stop(uint32_t cameras);
    void StopSound(uint32_t cameras);

    // The nearest local day, beyond the day of `time`, on which one of the cameras has recorded.
    struct Day {
        utime first, last;
    };
    std::optional<Day> NearestRecordedDay(uint32_t cameras, utime time, bool forward) const;

 private:
    struct Head {
        ZNBReader* reader = nullptr;
        tagZNBFRAME frame;
        Block picture;
        std::vector<Block> sounds;
    };

    // The camera's reader, made at its first use. Null when there is none.
    ZNBReader* ReaderOf(int camera);
    uint32_t Keep(int camera, uint32_t result, const tagZNBFRAME& frame);
    void Check(int camera, utime from, uint32_t result, uint32_t failure);
    std::vector<RecordedSpan> GoneOf(int camera);
    void ForReaders(uint32_t cameras, const std::function<void(Head&)>& use);

    DvrSvrCtx& ctx_;
    std::array<Head, kMostCameras> heads_;

    struct Range {
        utime from, to;
    };
    struct Copied {
        std::vector<RecordedSpan> gone;  // deleted or away before its backup began
        std::vector<Range> passed;       // ranges in which no picture was read, in their order
        utime missed = 0;                // the latest time at which something could not be read
    };
    std::optional<Range> checked_;
    std::map<int, Copied> copied_;  // by their cameras
    Block backup_end_;              // the marker, once it was asked for
    bool has_all_ = true;           // false when that marker tells that something is missing
};

}  // namespace zn
