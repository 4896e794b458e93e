// What the display knows of a camera. All slots that show it, on all pages, share one view.
#pragma once

#include <deque>
#include <string>

#include "client/media/decoding/shared_bytes.h"
#include "client/media/display/records.h"
#include "media/records/formats.h"

namespace zn {

// The last picture of a view, to draw it again at any time.
struct ViewPicture {
    const uint8_t* bytes() const {
        return deinterlaced   ? deinterlaced->data()
               : kept         ? kept->data()
               : copy.empty() ? nullptr
                              : copy.data();
    }

    SharedBytes kept{};
    std::vector<uint8_t> copy{};  // of MdDisp::Frame::data, when the frame has no `kept`
    SharedBytes deinterlaced{};   // made from `kept` while this picture fills the whole display
    SharedBytes handed_out{};     // keeps valid what GetViewImg returned last
    VIDDATFMT format{};
    utime time = 0;
    bool watermarked = false, damaged = false;
};

struct CamView {
    bool shows_picture() const {
        return !link_lost && !(state & (kCameraVideoLoss | kCameraOff | kCameraCovert));
    }

    UCAMID key;
    int slots = 0;
    std::u16string caption, name, text;
    uint32_t type = 0, state = 0, record_type = 0;
    uint32_t osd = ~0u;
    bool live = true, heard = false, buffering = false, link_lost = false;
    std::deque<std::u16string> pos_lines;  // the newest last
    std::map<uint32_t, int> colour_controls;
    // By position in a display of kTypeSequence. Other displays use only key 0.
    std::map<int, ViewPicture> pictures;
};

}  // namespace zn
