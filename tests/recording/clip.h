// A little of what a camera films and hears, encoded once as the recorder does it. Recorded again
// and again, it makes hours of recordings in which every picture can be checked.
#pragma once

#include "codecs/testing/scene.h"
#include "store/recdb/frame.h"

namespace zntest {

using namespace zn;

struct ClipFormat {
    VIDDATFMT video;
    int rate;     // pictures a second
    int seconds;  // each begins with a key frame
};

class Clip {
 public:
    // Every camera films something else.
    Clip(int camera, const ClipFormat& format);
    Clip(const Clip&) = delete;

    const tagZNBFRAME& picture(int number) const { return pictures_[number]; }
    // The number of the picture to record after this one; with `key`, the number of the next key
    // frame.
    int NextPicture(int number, bool key) const;
    const tagZNBFRAME& sound(utime time) const;

 private:
    const int rate_;
    std::vector<std::vector<uint8_t>> data_;
    std::vector<tagZNBFRAME> pictures_, sounds_;
};

// What the camera saw when it took the picture of that number.
Picture original(int camera, int number, const VIDDATFMT& format);

// Whether a reader has returned what was recorded: each frame carries its own checksum.
bool is_whole_picture(const tagZNBFRAME& frame);
bool is_whole_sound(const tagZNBFRAME& frame);
int picture_number(const tagZNBFRAME& frame);

}  // namespace zntest
