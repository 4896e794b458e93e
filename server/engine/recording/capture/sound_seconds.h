// Cuts the sound of one input, which comes in the board's blocks, into the seconds that are
// encoded.
#pragma once

#include <optional>
#include <vector>

#include "common/types.h"

namespace zn {

struct SoundSecond {
    utime start = 0;
    std::vector<uint8_t> samples;
};

class SoundSeconds {
 public:
    // Takes the input's share of a block. Gives the second that this completes. Drops one in which
    // the sound was interrupted for a second or longer.
    std::optional<SoundSecond> Add(const uint8_t* block, int input, utime time);
    void Clear() { second_.samples.clear(); }

 private:
    SoundSecond second_;
    utime last_block_ = 0;
};

}  // namespace zn
