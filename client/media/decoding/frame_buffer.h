// Stands between a source and those who want its pictures: keeps each camera's coded frames,
// decodes them when asked, and queues the pictures in the order in which they are due.
//
// Decoding begins at a key frame. Forwards, frames before the position are decoded but give no
// picture. Backwards, frames come newest first, and wait until their key frame is there.
//
// It has no lock of its own.
#pragma once

#include <deque>
#include <map>
#include <optional>

#include "client/media/decoding/shared_bytes.h"
#include "common/types.h"
#include "media/records/camera_count.h"
#include "media/records/stream_header.h"

namespace zn {

class CamDecoder;

// A coded frame, or the picture made of it. A picture has all the bytes that its format asks for.
struct BufFrame {
    int32_t camera = -1;
    SharedBytes data;
    bool key = true;
    utime time = 0;
    ZNGUID codec{};
    VIDDATFMT format{};
    bool watermarked = false, damaged = false;
};

// A block that stands for "no frame", and must never be decoded.
inline bool is_marker(const STREAMHDR& header) {
    return header.data_length == 4 || header.time == 0;
}

class FrameBuf {
 public:
    static constexpr int kCameras = kMostCameras;

    struct QueueEntry {
        int32_t camera;
        utime time;
        std::optional<BufFrame> picture;  // none until it is decoded
    };

    FrameBuf();
    ~FrameBuf();

    // Copies the frame that follows the header. 0 when it was taken, -1 when not.
    int AddFrame(int32_t camera, const STREAMHDR* header);
    // Queues a place for the frame's picture, and returns 1. Returns 0 for a frame that needs no
    // place: forwards, a frame before the position gives no picture.
    int AddTime(int32_t camera, const STREAMHDR* header);
    // Decodes the camera's waiting frames up to the limit, and returns 1 when there was a picture.
    // Forwards, it does nothing until a frame at or after the position is waiting; then one call
    // decodes them all. Backwards, each call gives only the newest few pictures. A frame that can't
    // be decoded loses its place.
    int Decode(int32_t camera, std::optional<utime> limit = {});

    // For callers that are late: forwards, each camera keeps only its newest place up to the limit,
    // and no more is decoded than that picture needs.
    void SkipTo(utime limit);

    // For callers that have every frame decoded as soon as it has come. AddFrameBuffering calls
    // AddFrame and AddTime; Decoding decodes what was added in this way.
    void AddFrameBuffering(int32_t camera, const STREAMHDR* header);
    void Decoding();

    // The queue. Indexes are -1, and entries null, where there is none.
    int FirstOf(int32_t camera) const;
    const QueueEntry* Entry(int index) const;
    const QueueEntry* Front() const { return Entry(0); }
    int EntryCount() const { return static_cast<int>(queue_.size()); }
    void Release(int index);  // -1 does the same as 0

    void StartCams(uint64_t cameras);
    void StopCams(uint64_t cameras);  // drops their frames and places
    uint64_t GetCams() const { return started_; }
    bool HasCam(int32_t camera) const;
    void Reset();  // all but position and direction

    // With `clear`, a change makes each camera wait for a key frame again, unless the oldest frame
    // that it still has to decode is one.
    void SetDir(int forward, int clear);
    void SetPos(utime position, int clear);
    bool is_forward() const { return forward_; }

    // Frames that wait to be decoded.
    int QueuedFrames() const;
    int CamFrames(int32_t camera) const;

 private:
    std::deque<QueueEntry>::iterator empty_place(const BufFrame& frame);
    void wait_for_key_frames();

    std::map<int32_t, std::unique_ptr<CamDecoder>> decoders_;
    std::deque<QueueEntry> queue_;
    std::deque<int32_t> new_frames_;  // cameras with new frames, each once
    uint32_t started_ = 0;
    utime position_ = 0;
    bool forward_ = true;
};

}  // namespace zn
