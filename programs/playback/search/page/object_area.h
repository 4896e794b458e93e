// A still of the current camera, on which the user marks the blocks that the object search watches.
// It stands in the place of the page's display.
#pragma once

#include <span>

#include "programs/playback/search/options/options.h"

namespace zn {

class MotSetCtrl;
class Panel;

class ObjectArea {
 public:
    explicit ObjectArea(Panel& page) : page_(page) {}

    void show(bool on);  // it comes without marks
    bool is_shown() const { return shown_; }
    void set_all(bool marked);
    bool read_blocks(QryObjOpt::Grid& blocks) const;  // false when the skin has no area

    // Takes the display's picture if so told and there is one. Else it asks for that at the cursor,
    // which the page hands to set_background.
    void refresh(bool use_shown_picture);
    void set_background(std::span<const uint8_t> planes, VIDDATFMT format);

 private:
    MotSetCtrl* control() const;

    Panel& page_;
    bool shown_ = false;
};

}  // namespace zn
