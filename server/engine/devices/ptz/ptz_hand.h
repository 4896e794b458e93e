// Sends the PTZ commands of one console, or of the keypads. LetGo stops all cameras that they have
// set in motion. So does the end of this object, because a console that is killed sends no stop.
#pragma once

#include <atomic>
#include <cstdint>

namespace zn {

class PTZControl;

class PtzHand {
 public:
    explicit PtzHand(PTZControl& ptz) : ptz_(ptz) {}
    ~PtzHand() { LetGo(); }
    PtzHand(const PtzHand&) = delete;
    PtzHand& operator=(const PtzHand&) = delete;

    void Send(uint32_t command, int camera, int value);  // as PTZControl::SendCommand
    void LetGo();
    bool is_turning() const { return turning_; }

 private:
    PTZControl& ptz_;
    std::atomic<uint32_t> turning_ = 0;  // a bit for each camera
};

}  // namespace zn
