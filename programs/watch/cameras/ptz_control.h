// The selected camera can be turned when it is set up for that and the user may. The side bar then
// shows the PTZ page, and that page's commands go to this camera.
#pragma once

#include <cstdint>

#include "media/records/media_info.h"

namespace zn {

class WchFrame;

class PtzControl {
 public:
    explicit PtzControl(WchFrame& frame) : frame_(frame) {}

    // After anything that may change the selected camera, or whether it can be turned.
    void follow_selection();
    void set_mode(bool on);
    void toggle_mode();

    void send(uint32_t command, uint32_t value);
    void show_on_spot(int output, bool on);

 private:
    UCAMID turnable_camera() const;
    void release_spots();

    WchFrame& frame_;
    UCAMID camera_;
};

}  // namespace zn
