// Draws planar 4:2:0 pictures at any size. Scaling is a step of its own before drawing, so that the
// window's picture is locked only while colours are written to it.
#pragma once

#include <map>
#include <optional>

#include "media/base/pixels/plane_scaler.h"
#include "platform/drawing/dc.h"

namespace zn {

class PictureScaler {
 public:
    // Scales `part` of the picture to the size `target`. Keeps the scalers of each position for its
    // next picture.
    bool scale(int position, const uint8_t* picture, SIZE size, const RECT& part, SIZE target);
    // Writes what was scaled last.
    void draw(platform::HDC dc, const RECT& target);

 private:
    struct Scalers {
        PlaneScaler luma, chroma;
    };

    std::map<int, std::optional<Scalers>> scalers_;
    std::vector<uint8_t> planes_[3];  // luma, V, U
    int width_ = 0, stride_ = 0;      // of the luma
    std::vector<uint32_t> two_rows_;
};

}  // namespace zn
