// Makes whole pictures of what the board delivers: one descriptor, or two fields in a row.
#pragma once

#include <array>
#include <vector>

#include "common/types.h"
#include "platform/board/board.h"

namespace zn {

// 0 x 0 for a form that there is not.
SIZE picture_size(const platform::FrameDescriptor& frame, bool pal);

class FieldPairs {
 public:
    // True when the descriptor completes a picture. A first field is kept until then; a second one
    // counts when it follows its first in sequence and in time (`now` in ms).
    bool Completes(const platform::FrameDescriptor& frame, SIZE size, int64_t now);
    // The picture that it completes, in the order Y, V, U. It takes the place of `room`, which has
    // the right size.
    std::vector<uint8_t> Join(const platform::FrameDescriptor& frame, SIZE size,
                              std::vector<uint8_t> room);

 private:
    struct FirstField {
        std::vector<uint8_t> pixels;  // of the whole picture
        int next_sequence = -1;       // -1: none waits
        int64_t arrived = 0;
    };
    std::array<FirstField, platform::kBoardCameras> first_;
    std::array<int, platform::kBoardPaths> last_camera_{};  // whose first field each path gave
};

}  // namespace zn
