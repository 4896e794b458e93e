#include "client/media/decoding/camera_decoder.h"

#include <algorithm>
#include <atomic>
#include <utility>

#include "client/media/decoding/decoder_loading.h"
#include "media/base/video_formats.h"
#include "media/image/watermark.h"
#include "media/records/codec_types.h"
#include "media/records/frame_kinds.h"

namespace zn {
namespace {

// Backwards, frames are decoded from their key frame on, again and again. Keeping the last pictures
// of each such walk saves most walks, and this many of each camera still fit any PC's memory.
constexpr ptrdiff_t kPicturesOfAWalk = 15;

}  // namespace

CamDecoder::CamDecoder() = default;
CamDecoder::~CamDecoder() = default;

bool CamDecoder::add(int32_t camera, const STREAMHDR& header, bool forward) {
    const bool key = header.frame_kind == kStrmKeyFrame;
    const bool decodable = forward ? key_seen_ || (!frames_.empty() && frames_.front().key)
                                   : ZNGUID(header.codec) != kBoardFormat;
    const bool watermarked = header.watermark == 1;
    const int length = header.data_length - (watermarked ? GetWmarkLen() : 0);
    if (!(key || decodable) || (watermarked && length <= 0)) return false;

    const auto* data = reinterpret_cast<const uint8_t*>(&header + 1);
    const bool damaged = watermarked && IsDamagedWmarkImg(data, header.data_length);
    BufFrame frame{camera,       share_bytes({data, data + length}),
                   key,          header.time,
                   header.codec, header.video,
                   watermarked,  damaged};
    frames_.insert(forward ? frames_.end() : frames_.begin(), std::move(frame));
    key_seen_ |= forward;
    return true;
}

void CamDecoder::drop_frames() {
    // The decoder of this format returns each picture one frame late, so its first picture would
    // still come from the old place.
    if (decoder_ && decoder_->GetTypeId() == kBoardFormat) decoder_.reset();
    frames_.clear();
    wanted_from_ = 0;
    wait_for_key_frame();
}

utime CamDecoder::skip_to(utime limit) {
    const auto behind = std::ranges::upper_bound(frames_, limit, {}, &BufFrame::time);
    if (behind == frames_.begin()) return 0;
    ptrdiff_t newest = behind - frames_.begin() - 1, first = newest;
    while (first > 0 && !frames_[first].key) --first;
    wanted_from_ = frames_[newest].time;
    if (frames_[newest].codec == kLiveFormat && first < newest)
        frames_.erase(frames_.begin() + first + frames_[first].key, frames_.begin() + newest);
    frames_.erase(frames_.begin(), frames_.begin() + first);
    return wanted_from_;
}

std::vector<BufFrame> CamDecoder::decode_forward(utime position, std::optional<utime> limit) {
    position = std::max(position, std::exchange(wanted_from_, 0));
    const auto is_wanted = [&](const BufFrame& frame) { return frame.time >= position; };
    std::vector<BufFrame> pictures;
    if (std::ranges::none_of(frames_, is_wanted)) return pictures;
    for (; !frames_.empty() && !(limit && frames_.front().time > *limit); frames_.pop_front()) {
        const bool wanted = is_wanted(frames_.front());
        BufFrame picture = decode(frames_.front(), wanted);
        if (wanted) pictures.push_back(std::move(picture));
    }
    return pictures;
}

std::vector<BufFrame> CamDecoder::decode_backward(std::optional<utime> limit) {
    auto end = frames_.end();
    while (limit && end != frames_.begin() && (end - 1)->time > *limit) --end;
    const auto key = std::find_if(std::reverse_iterator(end), frames_.rend(),
                                  [](const BufFrame& frame) { return frame.key; });
    std::vector<BufFrame> pictures;
    if (key == frames_.rend()) return pictures;
    const auto first = key.base() - 1;
    const auto first_wanted = end - std::min(end - first, kPicturesOfAWalk);
    for (auto frame = first; frame != end; ++frame) {
        BufFrame picture = decode(*frame, frame >= first_wanted);
        if (frame >= first_wanted) pictures.push_back(std::move(picture));
    }
    frames_.erase(first_wanted, frames_.end());
    return pictures;
}

// Fresh memory costs more than the copy into it, so buffers that nobody holds any more are used
// again.
std::shared_ptr<std::vector<uint8_t>> CamDecoder::free_buffer() {
    for (auto& buffer : buffers_) {
        if (!buffer) buffer = std::make_shared<std::vector<uint8_t>>();
        if (buffer.use_count() > 1) continue;
        std::atomic_thread_fence(std::memory_order_acquire);
        return buffer;
    }
    return std::make_shared<std::vector<uint8_t>>();
}

BufFrame CamDecoder::decode(const BufFrame& frame, bool wanted) {
    BufFrame picture = frame;
    picture.data = nullptr;
    // A picture is drawn from all frames since its key frame, and as genuine as the worst of them.
    if (!frame.key) {
        picture.watermarked &= watermarked_;
        picture.damaged |= damaged_;
    }
    watermarked_ = picture.watermarked;
    damaged_ = picture.damaged;
    const uint8_t* bytes = frame.data->data();
    int size = static_cast<int>(frame.data->size());
    if (frame.codec != ZNGUID{}) {
        uint16_t resolution = frame.format.resolution;
        int pixel_format = 0;
        if (!ensure_decoder(decoder_, frame.codec) ||
            !decoder_->Decode(bytes, size, &resolution, nullptr) ||
            !decoder_->GetVal(Decoder::kPixelFormat, pixel_format)) {
            return picture;
        }
        bytes = wanted ? decoder_->GetOutput(nullptr) : nullptr;
        size = vdf_calc_size(resolution, static_cast<uint16_t>(pixel_format));
        picture.format.resolution = resolution;
        if (picture.format.pixel_format == kYuyv) picture.format.pixel_format = kDecodedYvu;
    }
    const int whole = vdf_calc_size(picture.format);
    if (!wanted || !bytes || size <= 0 || whole <= 0) return picture;
    const std::shared_ptr<std::vector<uint8_t>> copy = free_buffer();
    copy->assign(bytes, bytes + std::min(size, whole));
    copy->resize(whole);
    picture.data = copy;
    return picture;
}

}  // namespace zn
