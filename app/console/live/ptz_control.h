// Turns the selected camera by the commands of the PTZ panel, if it is set up for that and the user
// has the right.
#pragma once

#include <cstdint>

#include "config/records/ptz.h"
#include "media/records/media_info.h"

namespace zn {

class LiveFrame;

class PtzControl {
 public:
    explicit PtzControl(LiveFrame& frame) : frame_(frame) {}

    // Call this after anything that may change the selected camera, or whether it can be turned.
    void follow_selection();
    // The user has clicked on a view. If its camera can be turned, offers its controls again, which
    // he may have closed.
    void on_click();
    void set_mode(bool on);
    void toggle_mode();

    // Takes the PTZ settings of the current recorder.
    void take_setup(const cfgSET_PTZ_CAM& setup);
    const cfgSET_PTZINFO& setup_of(int camera) const { return setup_.items.get(camera); }

    void send(uint32_t command, uint32_t value);
    void show_on_spot(int output, bool on);

 private:
    UCAMID turnable_camera() const;
    void release_spots();

    LiveFrame& frame_;
    cfgSET_PTZ_CAM setup_;
    UCAMID camera_;
};

}  // namespace zn
