#include "server/engine/recording/capture/field_pairs.h"

#include <utility>

#include "platform/board/copy_rows.h"

namespace zn {

// Writes what the descriptor has of a picture in the order Y, V, U.
static void put_rows(const platform::FrameDescriptor& frame, SIZE size, uint8_t* picture) {
    const int fields = frame.full_height ? 2 : 1;
    for (const int plane : {0, 2, 1}) {
        const int width = plane ? size.cx / 2 : size.cx, height = plane ? size.cy / 2 : size.cy;
        const auto [rows, step] = frame.planes[plane];
        platform::copy_rows(picture + frame.second_field * width, fields * width, rows, step, width,
                            height / fields);
        picture += width * height;
    }
}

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
    const size_t bytes = size.cx * size.cy * 3 / 2;
    if (frame.second_field) {
        return std::exchange(first.next_sequence, -1) == frame.sequence &&
               last_camera_[frame.stream] == frame.channel && now - first.arrived < kLongestWait &&
               first.pixels.size() == bytes;
    }
    first.pixels.resize(bytes);
    put_rows(frame, size, first.pixels.data());
    first.next_sequence = frame.sequence + 1;
    first.arrived = now;
    last_camera_[frame.stream] = frame.channel;
    return false;
}

std::vector<uint8_t> FieldPairs::Join(const platform::FrameDescriptor& frame, SIZE size,
                                      std::vector<uint8_t> room) {
    if (frame.full_height) room.swap(first_[frame.channel].pixels);
    put_rows(frame, size, room.data());
    return room;
}

}  // namespace zn
