#include "server/engine/recording/capture/field_pairs.h"

#include <utility>

#include "platform/board/copy_rows.h"

namespace zn {

using platform::FrameDescriptor;

namespace {

constexpr int width_of(int plane, SIZE size) { return plane ? size.cx / 2 : size.cx; }
constexpr int height_of(int plane, SIZE size) { return plane ? size.cy / 2 : size.cy; }

// Whether the rows of both descriptors lie in memory as one piece, in the order Y, U, V. Both may
// be the same descriptor.
bool are_one_piece(const FrameDescriptor& first, const FrameDescriptor& last, SIZE size) {
    const int fields = first.full_height ? 2 : 1;
    const uint8_t* next = first.planes[0].rows;
    for (int plane = 0; plane < 3; plane++) {
        const int width = width_of(plane, size), step = fields * width;
        const auto &upper = first.planes[plane], &lower = last.planes[plane];
        if (upper.rows != next || lower.rows != next + step - width) return false;
        if (upper.step != step || lower.step != step) return false;
        next += width * height_of(plane, size);
    }
    return true;
}

// Copies the rows that the descriptor has into the picture.
void put_rows(const FrameDescriptor& frame, SIZE size, uint8_t* picture) {
    const int fields = frame.full_height ? 2 : 1;
    for (int plane = 0; plane < 3; plane++) {
        const int width = width_of(plane, size), height = height_of(plane, size);
        const auto [rows, step] = frame.planes[plane];
        platform::copy_rows(picture + frame.second_field * width, fields * width, rows, step, width,
                            height / fields);
        picture += width * height;
    }
}

}  // namespace

SIZE picture_size(const FrameDescriptor& frame, bool pal) {
    if (frame.full_height && frame.half_width) return {};
    const int lines = pal ? 288 : 240;
    return {frame.half_width ? 352 : 704, frame.full_height ? 2 * lines : lines};
}

bool FieldPairs::Completes(const FrameDescriptor& frame, SIZE size, int64_t now) {
    constexpr int64_t kLongestWait = 100;
    if (!frame.full_height) return true;
    if (frame.lost) return frame.second_field;

    FirstField& first = first_[frame.channel];
    if (frame.second_field) {
        return std::exchange(first.next_sequence, -1) == frame.sequence &&
               last_camera_[frame.stream] == frame.channel && now - first.arrived < kLongestWait &&
               first.size == size;
    }
    first.frame = frame;
    first.size = size;
    first.next_sequence = frame.sequence + 1;
    first.arrived = now;
    last_camera_[frame.stream] = frame.channel;
    return false;
}

std::shared_ptr<const uint8_t> FieldPairs::Join(const FrameDescriptor& frame, SIZE size) {
    const FrameDescriptor first =
        frame.full_height ? std::exchange(first_[frame.channel].frame, {}) : frame;
    if (are_one_piece(first, frame, size)) return {first.owner, first.planes[0].rows};
    const auto copy = std::make_shared_for_overwrite<uint8_t[]>(size.cx * size.cy * 3 / 2);
    put_rows(first, size, copy.get());
    if (frame.full_height) put_rows(frame, size, copy.get());
    return {copy, copy.get()};
}

}  // namespace zn
