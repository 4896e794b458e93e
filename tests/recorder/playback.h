// Plays back all that a camera has recorded, through the codecs, as a console would.
#pragma once

#include <string>
#include <vector>

#include "common/types.h"

namespace zntest {

struct Played {
    struct Picture {
        zn::utime time;
        uint32_t type;  // why it was recorded: RecordKind
    };
    std::vector<Picture> pictures;
    int seconds_of_sound = 0;
    int undecodable = 0;    // pictures and sounds
    int blue = 0, red = 0;  // U and V in the middle of the last picture

    int count(zn::utime from, zn::utime to) const;
};

// Changes nothing in the storage, and a recorder may go on recording there.
Played play_all(const std::u16string& storage, int camera);

}  // namespace zntest
