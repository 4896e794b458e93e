// One camera's coded frames, oldest first, and the plug-in that decodes them.
#pragma once

#include "client/media/decoding/frame_buffer.h"

namespace zn {

class Decoder;

class CamDecoder {
 public:
    CamDecoder();
    ~CamDecoder();

    // False for a frame that could never be decoded.
    bool add(int32_t camera, const STREAMHDR& header, bool forward);
    void wait_for_key_frame() { key_seen_ = false; }
    // Keeps the buffers and, except for video from capture boards, the plug-in: making new ones for
    // each go-to would take longer than the decoding.
    void drop_frames();
    bool has_frame_after(utime time) const {
        return !frames_.empty() && frames_.back().time > time;
    }
    int count() const { return static_cast<int>(frames_.size()); }

    // For playing forwards: skips to the newest picture up to the limit, which is then decoded
    // next, and drops the earlier frames that this picture does not need. Returns the picture's
    // time, or 0 when there is none.
    utime skip_to(utime limit);

    // Decode frames up to the limit, and return pictures, without data where decoding has failed.
    // Drop the frames that are not needed any more.
    std::vector<BufFrame> decode_forward(utime position, std::optional<utime> limit);
    std::vector<BufFrame> decode_backward(std::optional<utime> limit);

 private:
    BufFrame decode(const BufFrame& frame, bool wanted);
    std::shared_ptr<std::vector<uint8_t>> free_buffer();

    std::deque<BufFrame> frames_;
    std::unique_ptr<Decoder> decoder_;
    std::shared_ptr<std::vector<uint8_t>> buffers_[3];
    utime wanted_from_ = 0;
    bool key_seen_ = false;
    bool watermarked_ = false, damaged_ = false;  // whether the last decoded picture was
};

}  // namespace zn
