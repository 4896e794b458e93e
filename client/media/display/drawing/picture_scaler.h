// Draws planar 4:2:0 pictures at any size. Scaling comes first and apart, so that the window's
// picture is locked only while colours are written to it.
#pragma once

#include <map>
#include <vector>

#include "common/types.h"
#include "platform/drawing/dc.h"

struct SwsContext;

namespace zn {

class PictureScaler {
 public:
    PictureScaler() = default;
    ~PictureScaler();
    PictureScaler(const PictureScaler&) = delete;
    PictureScaler& operator=(const PictureScaler&) = delete;

    // Scales that part of the picture. What is set up for these sizes is kept for the position.
    bool scale(int position, const uint8_t* picture, SIZE size, const RECT& part, SIZE target);
    // Writes what was scaled last.
    void draw(platform::HDC dc, const RECT& target);

 private:
    std::map<int, SwsContext*> contexts_;
    // The library may write behind the end of a row, so it never gets the window's own pixels.
    std::vector<uint8_t> scaled_;
    uint8_t* planes_[4] = {};  // luma, V, U
    int strides_[4] = {};
    int width_ = 0;
    std::vector<uint32_t> two_rows_;
};

}  // namespace zn
