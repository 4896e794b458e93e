// A still of the current camera, on which the user marks the blocks that the object search watches.
// It takes the place of the page's display.
#pragma once

#include <span>

#include "programs/playback/search/options/options.h"

namespace zn {

class MotSetCtrl;
class Panel;

class ObjectArea {
 public:
    explicit ObjectArea(Panel& page) : page_(page) {}

    void show(bool on);  // showing the area removes all marks
    bool is_shown() const { return shown_; }
    void set_all(bool marked);
    bool read_blocks(QryObjOpt::Grid& blocks) const;  // false when the skin has no area

    // With `use_shown_picture`, takes the display's picture if there is one. Otherwise asks the
    // recorder for the picture at the cursor, which the page hands to set_background().
    void refresh(bool use_shown_picture);
    void set_background(std::span<const uint8_t> planes, VIDDATFMT format);

 private:
    MotSetCtrl* control() const;

    Panel& page_;
    bool shown_ = false;
};

}  // namespace zn
