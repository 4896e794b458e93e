// Plays the sound of the camera in full view: in a replay, and live if the camera's microphone is
// switched on for that.
#pragma once

#include "client/media/processes/notifications.h"
#include "client/media/sound/audio_output.h"
#include "platform/geometry.h"

namespace zn {

class AppCtx;
class WchFrame;

class Sound {
 public:
    explicit Sound(WchFrame& frame) : frame_(frame) {}

    void create();
    void attach(const AppCtx& recorder, uint32_t kind);  // `kind` is an MdProcType

    // Call this after anything that may change which camera is to be heard.
    void follow();
    void follow_full_view();  // the same, but restarts a replay that runs without sound
    void on_heard(const MdSound& sound);

    void toggle_volume(platform::POINT bottom_left);  // on the screen
    void close_volume();

 private:
    UCAMID heard() const;
    UCAMID wanted() const;
    void start(const UCAMID& camera);
    void stop(const UCAMID& camera);

    WchFrame& frame_;
    MdAud output_;
};

}  // namespace zn
