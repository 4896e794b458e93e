// Keeps captured pictures and sound until the recorder fetches them, and each fetched picture until
// the recorder releases it.
#pragma once

#include <condition_variable>
#include <deque>
#include <mutex>
#include <vector>

#include "platform/board/board.h"
#include "platform/board/picture.h"

namespace platform::board {

using SoundBlock = std::array<uint8_t, kBoardSoundBlock>;

// One picture: its descriptor without data and sequence, and its one or two fields.
struct Capture {
    FrameDescriptor form;
    std::array<Picture, 2> fields;
    std::chrono::steady_clock::time_point time;  // when it was due
};

// When the recorder falls behind by more than kMostLate, the oldest pictures are dropped, so that
// push() never waits.
class FrameQueue {
 public:
    void push(Capture capture);
    void push(const SoundBlock& sound, std::chrono::steady_clock::time_point time);
    // Wakes the recorder for all that was pushed.
    void announce();
    // Forgets what waits, and wakes the recorder.
    void clear();
    // Forgets the waiting pictures of one camera.
    void clear(int camera);

    void wait(int milliseconds);
    // The oldest picture of each camera and the oldest sound. The batch and its sound are valid
    // until the next take(), each picture until its release().
    FrameBatch take();
    void release(int camera, const uint8_t* data);
    void count_dropped(int camera, int pictures);
    int take_dropped(int camera);

 private:
    struct Camera {
        std::deque<Capture> waiting;
        std::vector<Picture> lent;
        uint8_t sequence = 0;
        int dropped = 0;
    };

    bool is_empty() const;
    void lend_oldest(Camera& camera);

    std::mutex mutex_;  // guards all
    std::condition_variable changed_;
    std::array<Camera, kBoardCameras> cameras_;
    std::deque<std::pair<SoundBlock, std::chrono::steady_clock::time_point>> sound_;
    unsigned clearings_ = 0;
    std::vector<FrameDescriptor> batch_;
    SoundBlock batch_sound_;
};

}  // namespace platform::board
