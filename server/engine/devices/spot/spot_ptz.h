// What a keypad does to the camera that is selected on the spot monitor: turn it, work its lens,
// call its presets, send it on a tour. For one thread at a time.
//
// Every body begins with the camera's PTZ address, and numbers are little-endian:
//
//     0xA011-0xA015  move    u8 address, u8 unused, u16 directions, i32 pan speed, i32 tilt speed
//     0xA021-0xA026  lens    u8 address
//     0xA031-0xA03A  others  u8 address, 3 unused bytes, i32 value
#pragma once

#include <functional>
#include <optional>
#include <span>

#include "common/sync/worker.h"

namespace zn {

class ServerSettings;
class SpotMonitor;
class SpotOutputs;

class SpotPtz {
 public:
    // Sends a PtzCommand to a camera. A tour calls this from a thread of its own.
    using Send = std::function<void(int command, int camera, int value)>;

    SpotPtz(ServerSettings& settings, const SpotMonitor& monitor, SpotOutputs& outputs, Send send)
        : settings_(settings), monitor_(monitor), outputs_(outputs), send_(std::move(send)) {}

    // Returns 0 for a command that is none of these, and when the selected camera has no PTZ or
    // another address than the body names.
    int ExecExtSpotPtz(uint32_t command, std::span<const uint8_t> body);
    void EndTour() { tour_.reset(); }

 private:
    void RunOther(uint32_t command, int camera, int value);
    void RunTour(int camera, int number);

    ServerSettings& settings_;
    const SpotMonitor& monitor_;
    SpotOutputs& outputs_;
    const Send send_;
    bool records_pattern_ = false;
    bool holds_output_[2] = {};
    std::optional<Worker> tour_;
};

}  // namespace zn
