#include "client/media/decoding/frame_buffer.h"

#include <algorithm>
#include <utility>

#include "client/media/decoding/camera_decoder.h"

namespace zn {

FrameBuf::FrameBuf() = default;
FrameBuf::~FrameBuf() = default;

int FrameBuf::AddFrame(int32_t camera, const STREAMHDR* header) {
    if (camera < 0 || camera >= kCameras || !header || header->data_length < 0) return -1;
    std::unique_ptr<CamDecoder>& decoder = decoders_[camera];
    if (forward_ && decoder && decoder->has_frame_after(header->time)) {
        // A frame with a later time is left over from an earlier request, and would keep this one
        // waiting.
        decoder->drop_frames();
        std::erase_if(queue_, [&](const QueueEntry& entry) { return entry.camera == camera; });
    }
    if (!decoder) decoder = std::make_unique<CamDecoder>();
    return decoder->add(camera, *header, forward_) ? 0 : -1;
}

int FrameBuf::AddTime(int32_t camera, const STREAMHDR* header) {
    if (forward_ && header->time < position_) return 0;
    const QueueEntry entry{camera, header->time, {}};
    const auto is_before = [this](const QueueEntry& a, const QueueEntry& b) {
        const std::pair first(a.time, a.camera), second(b.time, b.camera);
        return forward_ ? first < second : second < first;
    };
    queue_.insert(std::upper_bound(queue_.begin(), queue_.end(), entry, is_before), entry);
    return 1;
}

std::deque<FrameBuf::QueueEntry>::iterator FrameBuf::empty_place(const BufFrame& frame) {
    return std::ranges::find_if(queue_, [&](const QueueEntry& entry) {
        return entry.camera == frame.camera && entry.time == frame.time && !entry.picture;
    });
}

int FrameBuf::Decode(int32_t camera, std::optional<utime> limit) {
    const auto found = decoders_.find(camera);
    if (found == decoders_.end()) return 0;
    CamDecoder& decoder = *found->second;
    bool made = false;
    for (BufFrame& picture :
         forward_ ? decoder.decode_forward(position_, limit) : decoder.decode_backward(limit)) {
        made |= picture.data != nullptr;
        const auto place = empty_place(picture);
        if (place == queue_.end()) continue;
        if (picture.data) {
            place->picture = std::move(picture);
        } else {
            queue_.erase(place);
        }
    }
    return made;
}

void FrameBuf::SkipTo(utime limit) {
    if (!forward_) return;
    utime newest[kCameras] = {};
    for (const auto& [camera, decoder] : decoders_) newest[camera] = decoder->skip_to(limit);
    const auto end = std::ranges::upper_bound(queue_, limit, {}, &QueueEntry::time);
    const auto is_passed = [&](const QueueEntry& entry) {
        return entry.time < newest[entry.camera];
    };
    queue_.erase(std::remove_if(queue_.begin(), end, is_passed), end);
}

void FrameBuf::AddFrameBuffering(int32_t camera, const STREAMHDR* header) {
    if (AddFrame(camera, header) != 0) return;
    AddTime(camera, header);
    if (std::ranges::count(new_frames_, camera) == 0) new_frames_.push_back(camera);
}

void FrameBuf::Decoding() {
    for (const int32_t camera : std::exchange(new_frames_, {})) {
        for (int before = -1; before != CamFrames(camera);) {
            before = CamFrames(camera);
            Decode(camera);
        }
    }
}

int FrameBuf::FirstOf(int32_t camera) const {
    const auto found = std::ranges::find(queue_, camera, &QueueEntry::camera);
    return found == queue_.end() ? -1 : static_cast<int>(found - queue_.begin());
}

const FrameBuf::QueueEntry* FrameBuf::Entry(int index) const {
    return index >= 0 && index < EntryCount() ? &queue_[index] : nullptr;
}

void FrameBuf::Release(int index) {
    if (index == -1) index = 0;
    if (Entry(index)) queue_.erase(queue_.begin() + index);
}

void FrameBuf::StartCams(uint64_t cameras) { started_ |= static_cast<uint32_t>(cameras); }

void FrameBuf::StopCams(uint64_t cameras) {
    for (const auto& [camera, decoder] : decoders_) {
        if (cameras >> camera & 1) decoder->drop_frames();
    }
    std::erase_if(queue_, [&](const QueueEntry& entry) { return cameras >> entry.camera & 1; });
    started_ &= ~static_cast<uint32_t>(cameras);
}

bool FrameBuf::HasCam(int32_t camera) const {
    return camera >= 0 && camera < kCameras && started_ >> camera & 1;
}

void FrameBuf::Reset() {
    StopCams(~uint64_t{0});
    new_frames_.clear();
}

void FrameBuf::SetDir(int forward, int clear) {
    if (std::exchange(forward_, forward != 0) != (forward != 0) && clear) wait_for_key_frames();
}

void FrameBuf::SetPos(utime position, int clear) {
    if (std::exchange(position_, position) != position && clear) wait_for_key_frames();
}

void FrameBuf::wait_for_key_frames() {
    for (const auto& [camera, decoder] : decoders_) decoder->wait_for_key_frame();
}

int FrameBuf::QueuedFrames() const {
    int count = 0;
    for (const auto& [camera, decoder] : decoders_) count += decoder->count();
    return count;
}

int FrameBuf::CamFrames(int32_t camera) const {
    const auto found = decoders_.find(camera);
    return found == decoders_.end() ? 0 : found->second->count();
}

}  // namespace zn
