// Plays, steps and goes to a time in the current recorder's recordings, with the sound of a camera
// that is shown alone. Also keeps the flags "playing" and "moving a frame" of AppSts up to date.
//
// Each request first ends the previous one. Otherwise, the end of the old request would be taken
// for the end of the new one.
#pragma once

#include <optional>
#include <vector>

#include "app/context/recorders/events.h"
#include "client/media/sound/audio_output.h"
#include "media/base/models.h"
#include "programs/playback/playing/stills.h"

namespace zn {

class PlbFrame;
class TmlnPanel;
struct GoToTime;
struct StreamEnd;

class Player {
 public:
    explicit Player(PlbFrame& frame);

    // Without a process or a timeline, all other functions do nothing.
    void attach(MdProcPlb& process);
    void detach();

    // ---- The user's commands: for the camera that is shown alone, or else the selected ones
    void play(bool forward);
    void step(bool forward);
    void go_to_first();
    void go_to_last();
    void go_to(const GoToTime& wanted);
    void StopPlb();
    uint64_t cameras() const;  // to which the commands apply
    // Shows the first picture from `start` up to `end`, and moves the cursor there. 0 when refused.
    int GotoPlb(uint64_t cameras, utime start, utime end);

    // Other cameras are on the screen now: playback goes on with those, or they get their stills.
    void follow_views();
    // Sound is heard only at the normal speed.
    void follow_speed();
    // The timeline has arrived. If it is of the day that playback has run into, playback goes on.
    void follow_timeline();

    void on_end(const StreamEnd& ended);
    void on_stopped(const ipkey& recorder, const MediaStopped& stopped);

 private:
    // The user's step that is under way, and what was on the screen before it.
    struct Step {
        struct Picture {
            int camera;
            utime time;
        };
        bool forward;
        utime from;
        std::vector<Picture> shown;

        bool changes_nothing(int camera, utime time) const;
    };

    // What to do when the timeline that was asked for has come.
    enum class Then { kShowStills, kPlayOtherDay, kPlayIfMore, kShowLast };

    TmlnPanel* timeline() const;
    int close_up() const;
    bool is_running() const;
    void halt();
    void prepare();
    int StepPlb(uint64_t cameras, utime start, utime end, bool forward);
    void show_last();
    std::vector<Step::Picture> shown_pictures() const;
    void show_stills(uint64_t except);
    utime next_day_of_backup() const;
    bool IsAudioPlayable() const;
    void start_sound();
    void stop_sound();

    PlbFrame& frame_;
    MdAud sound_;
    MdProcPlb* process_ = nullptr;
    Stills stills_;
    std::optional<Step> step_;
    bool forward_ = true;
    utime end_ = 0;  // of the range that plays, or has played last
    Then then_ = Then::kShowStills;
};

}  // namespace zn
