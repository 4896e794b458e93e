// The board's only clock. It takes a picture of each camera at the planned rate, whatever rate the
// camera has, and the sound that has arrived since the last picture.
//
// Waking a thread costs as much as encoding a small picture. So one thread takes all that is due in
// one turn and wakes the recorder once. Other threads help it only when scaling the pictures makes
// its turns long.
#pragma once

#include <chrono>
#include <thread>

#include "platform/board/frame_queue.h"
#include "platform/board/inputs/switchboard.h"
#include "platform/board/loudspeaker.h"
#include "platform/board/turns.h"

namespace platform::board {

// What the recorder wants of one camera.
struct CameraPlan {
    int path = 0;
    int size_step = 0;
    int rate = 0;
    Adjustments adjustments;
};

struct CapturePlan {
    uint8_t standard = kBoardNtsc;
    std::array<CameraPlan, kBoardCameras> cameras;
};

// Captures for as long as the object lives.
class CaptureClock {
 public:
    using Clock = std::chrono::steady_clock;

    CaptureClock(const CapturePlan& plan, const Switchboard& inputs, FrameQueue& queue,
                 Loudspeaker& loudspeaker);

    void replan(const CapturePlan& plan);

 private:
    struct Camera {
        Turns turns;
        Adjuster adjuster;
        Turns::Time effort{};  // the time that its last picture took
    };

    void run(const std::stop_token& stop);
    // capture_pictures() and capture_sound() return the time at which to call them again.
    Turns::Time capture_pictures(const CapturePlan& plan, Turns::Time now);
    Turns::Time capture_sound(Turns::Time now);
    void capture_picture(int camera, const CapturePlan& plan, Turns::Time turn);

    const Switchboard& inputs_;
    FrameQueue& queue_;
    Loudspeaker& loudspeaker_;
    const Clock::time_point start_ = Clock::now();
    std::mutex mutex_;  // guards the plan
    std::condition_variable_any replanned_;
    CapturePlan plan_;
    unsigned plans_ = 0;  // how often the plan was replaced
    // Used only by the clock's thread and its helpers.
    std::array<Camera, kBoardCameras> cameras_;
    Turns::Time sound_until_{};

    std::jthread thread_;
};

}  // namespace platform::board
