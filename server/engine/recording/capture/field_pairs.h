// Makes whole pictures of what the board delivers: one descriptor, or two fields in a row.
#pragma once

#include <array>
#include <memory>

#include "common/types.h"
#include "platform/board/board.h"

namespace zn {

// The size of the whole picture. 0 x 0 for a descriptor of full height and half width, because no
// picture has that shape.
SIZE picture_size(const platform::FrameDescriptor& frame, bool pal);

class FieldPairs {
 public:
    // True when the descriptor completes a picture: when it is a whole picture, or the second field
    // right after the first, which is kept until then. While the signal is lost, the fields hold
    // nothing, so any second field returns true, even without a first. `now` is in ms.
    bool Completes(const platform::FrameDescriptor& frame, SIZE size, int64_t now);
    // The picture that the descriptor completes, in one piece and in the order Y, U, V. It is
    // copied only if it does not lie like this in the board's memory.
    std::shared_ptr<const uint8_t> Join(const platform::FrameDescriptor& frame, SIZE size);

 private:
    struct FirstField {
        platform::FrameDescriptor frame{};
        SIZE size{};             // of the whole picture
        int next_sequence = -1;  // -1: none waits
        int64_t arrived = 0;
    };
    std::array<FirstField, platform::kBoardCameras> first_;
    // For each path, the camera that was the last to deliver a first field there.
    std::array<int, platform::kBoardPaths> last_camera_{};
};

}  // namespace zn
