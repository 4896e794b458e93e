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
// Requests name 64 cameras.
constexpr uint32_t cameras_of(uint64_t bits) { return static_cast<uint32_t>(bits); }

// Whether a result tells of more than that the recordings end there.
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
    uint32_t OnToKeyFrame(int camera);  // when that one cannot be read
    uint32_t Advance(int camera, bool forward, bool with_sound);

    const tagZNBFRAME& frame(int camera) const { return heads_[camera].frame; }  // without its data
    Block& picture(int camera) { return heads_[camera].picture; }
    // What goes before it.
    const std::vector<Block>& sounds(int camera) const { return heads_[camera].sounds; }

    // --- Several, a bit each
    // Those that have a picture at the time, or beyond it in that direction.
    uint32_t SeekAll(uint32_t cameras, utime time, bool forward);
    // The same to play from there: forwards, from the key frame before.
    using Failure = std::function<void(int camera, bool of_key_frame, uint32_t result)>;
    uint32_t Cue(uint32_t cameras, utime time, bool forward, const Failure& failed = {});
    // The same, and from the nearest day with recordings when none of them has any from there on.
    uint32_t CueNearest(uint32_t cameras, utime time, bool forward, const Failure& failed = {});
    // Whose picture comes first in that direction, the lowest of equals; -1 for no camera.
    int Next(uint32_t cameras, bool forward) const;

    // --- For a backup of that range (`to` 0: open), which begins with the next Cue
    void CheckRange(utime from, utime to);
    // Cameras of which it gets no more, and would have: it is not whole.
    void Withhold(uint32_t cameras);
    // Whether Cue and Advance have come by all pictures and sound that the timeline listed when
    // they began, and what had been deleted for its age or for newer ones before they came there,
    // or lay on a drive that was away.
    const Block& BackupEndMarker();
    bool HasAll() { return BackupEndMarker(), has_all_; }

    // Closes their files.
    void Stop(uint32_t cameras);
    void StopSound(uint32_t cameras);

    // The nearest local day, beyond that of `time`, on which one of them has recorded.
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

    // The camera's, made at its first use; null without any.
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
        std::vector<RecordedSpan> gone;  // or away, before it began
        std::vector<Range> passed;       // without a picture, one after the other
        utime missed = 0;  // where it has come by something last that it could not read
    };
    std::optional<Range> checked_;
    std::map<int, Copied> copied_;  // by their cameras
    Block backup_end_;              // once it was asked for
    bool has_all_ = true;           // and what it tells
};

}  // namespace zn
