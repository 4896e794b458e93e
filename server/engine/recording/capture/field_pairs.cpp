#include "server/engine/recording/capture/field_pairs.h"

#include <utility>

#include "media/image/convert.h"

namespace zn {

SIZE picture_size(const platform::FrameDescriptor& frame, bool pal) {
    if (frame.full_height && frame.half_width) return {};
    const int lines = pal ? 288 : 240;
    return {frame.half_width ? 352 : 704, frame.full_height ? 2 * lines : lines};
}

bool FieldPairs::Completes(const platform::FrameDescriptor& frame, SIZE size, int64_t now) {
    constexpr int64_t kLongestWait = 100;
    if (!frame.full_height) return true;
    if (frame.lost) return frame.second_field;

    FirstField& first = first_[frame.channel];
    const size_t bytes = size.cx * size.cy * 3 / 4;
    if (frame.second_field) {
        return std::exchange(first.next_sequence, -1) == frame.sequence &&
               last_camera_[frame.stream] == frame.channel && now - first.arrived < kLongestWait &&
               first.pixels.size() == bytes;
    }
    first.pixels.assign(frame.data, frame.data + bytes);
    first.next_sequence = frame.sequence + 1;
    first.arrived = now;
    last_camera_[frame.stream] = frame.channel;
    return false;
}

void FieldPairs::Join(const platform::FrameDescriptor& frame, SIZE size, uint8_t* picture) const {
    const int u = size.cx * size.cy / (frame.full_height ? 2 : 1);
    const int v = u + u / 4;
    const uint8_t* const last = frame.data;
    if (!frame.full_height) return YV12(last, last + u, last + v, picture, size.cx, size.cy);
    const uint8_t* const first = first_[frame.channel].pixels.data();
    YV12_D1(first, first + u, first + v, last, last + u, last + v, picture, size.cx, size.cy);
}

}  // namespace zn
