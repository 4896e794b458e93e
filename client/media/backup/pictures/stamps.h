// Texts on the pictures of backups: white, with a black edge, so that they can be read on anything.
#pragma once

#include <string>
#include <vector>

#include "common/time/time_format.h"

namespace zn {

enum OsdPosition : uint32_t {
    kOsdTopLeft = 1,
    kOsdTopRight = 2,
    kOsdBottomLeft = 4,
    kOsdBottomRight = 8
};

struct OsdText {
    OsdPosition position;
    std::u16string text;
};
using tagOSDInfo = std::vector<OsdText>;

class BakImgUtil {
 public:
    // The milliseconds are put in after the seconds. Empty: the suite's usual form.
    void SetDTFormat(const std::u16string& format) { format_ = with_milliseconds(format); }
    std::u16string time_text(utime time) const { return time_as(time, format_); }

    // Tight rows of blue, green and red, from the bottom up.
    static void SetOSDRgb24(uint8_t* rgb, int width, int height, const tagOSDInfo& texts);
    // Camera and time at the top left of a planar 4:2:0 picture.
    void SetOSDYv12(uint8_t* planar, int width, int height, utime time, int32_t camera) const;

 private:
    std::u16string format_;
};

}  // namespace zn
