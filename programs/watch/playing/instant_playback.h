// Replays the last minutes of the selected camera in its own view, which then shows live pictures
// again. Most other commands of the user end the replay first.
#pragma once

#include <optional>

#include "app/context/recorders/app_ctx.h"
#include "client/media/processes/notifications.h"

namespace zn {

class WchFrame;

class InstantPlayback {
 public:
    explicit InstantPlayback(WchFrame& frame) : frame_(frame) {}

    void toggle();
    void back_to_live();

    // The steps of a replay: the recorder answers whether it has recordings, its playback process
    // is connected, the view shows that process.
    void on_answer(AppCtx& recorder, bool recorded);
    void on_connected(const AppCtx& recorder);
    void play(AppCtx& recorder, uint64_t cameras);
    void on_ended(const MdEnd& end, int reason);
    void on_removed(const AppCtx& recorder);

    // Sound has to be asked for with the pictures, so the replay stops and goes on where it was.
    void restart_with_sound();
    void resume_when_stopped();

 private:
    struct Replay {
        UCAMID live;
        utime from, to;
    };

    AppCtx* recorder() const;

    WchFrame& frame_;
    std::optional<Replay> replay_;  // set as soon as the recorder is asked for recordings
};

}  // namespace zn
