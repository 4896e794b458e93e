// The board's one clock: it takes each camera's picture at the planned rate, whatever the camera's
// own, and a block of sound every 32 ms. Four threads share the cameras: enough to spread the
// scaling of large pictures over the cores, and few enough that waking them costs little.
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

// Runs for as long as it lives.
class CaptureClock {
 public:
    using Clock = std::chrono::steady_clock;

    CaptureClock(const CapturePlan& plan, const Switchboard& inputs, FrameQueue& queue,
                 Loudspeaker& loudspeaker);
    ~CaptureClock();

    void replan(const CapturePlan& plan);

 private:
    struct Camera {
        Turns turns;
        Adjuster adjuster;
    };

    void capture_pictures(int first_camera, const std::stop_token& stop);
    void capture_picture(int camera, const CapturePlan& plan, Adjuster& adjuster,
                         std::span<const Turns::Time> turns);
    void capture_sound(const std::stop_token& stop);

    const Switchboard& inputs_;
    FrameQueue& queue_;
    Loudspeaker& loudspeaker_;
    const Clock::time_point start_ = Clock::now();
    std::mutex mutex_;  // guards the plan
    std::condition_variable_any replanned_;
    CapturePlan plan_;
    unsigned plans_ = 0;  // so far
    std::vector<std::jthread> threads_;
};

}  // namespace platform::board
