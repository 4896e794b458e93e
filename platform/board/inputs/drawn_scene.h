// What an input shows until a camera is attached: a still room in colours of its own, with its
// number and a clock, and now and then somebody who walks through.
#pragma once

#include "platform/board/inputs/input.h"

namespace platform::board {

class DrawnScene : public Input {
 public:
    explicit DrawnScene(int camera) : camera_(camera) {}

    Picture look(SIZE size) override;
    // The picture at the time `moment`, in milliseconds since 1970.
    Picture look_at(SIZE size, int64_t moment);

 private:
    const int camera_;
    Picture room_;        // at the size that was last asked for
    Picture still_;       // the room with its clock
    int64_t second_ = 0;  // the second that this clock shows
};

}  // namespace platform::board
