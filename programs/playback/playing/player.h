// Plays, steps and goes to a time in the current recorder's recordings, with the sound of a camera
// that is shown alone. It keeps the flags "playing" and "moving a frame" of AppSts true.
#pragma once

#include "client/media/processes/notifications.h"
#include "client/media/sound/audio_output.h"
#include "media/base/models.h"

namespace zn {

class PlbFrame;

class Player {
 public:
    explicit Player(PlbFrame& frame) : frame_(frame) {}

    // Shows each camera's picture of that time, or its first one up to `end`. 0 when refused.
    int GotoPlb(uint64_t cameras, utime start, utime end);
    void StopPlb();

 private:
    PlbFrame& frame_;
};

}  // namespace zn
