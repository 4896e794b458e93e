// An alarm box on a serial port, with sixteen inputs and as many outputs. Its frames:
//
//     F5 07 00 00 00 <outputs> <sum>   to the box; the sum adds up the seven bytes before it
//     F5 02 00 .. .. <inputs>          these inputs have an alarm
//     F5 08 00 .. .. <outputs>         these outputs are on
//
// <inputs> and <outputs> have a bit for each contact. They and <sum> are 16 bits long, the high
// byte first.
#pragma once

#include <array>
#include <functional>
#include <mutex>
#include <vector>

#include "common/sync/worker.h"
#include "platform/serial/serial_port.h"
#include "server/engine/scheduling/event_types.h"

namespace zn {

class AlarmSerial {
 public:
    // Called on the box's own thread.
    struct Listener {
        // The box reports an alarm, but not its end, so `on` is false about three seconds later.
        std::function<void(int input, bool on)> input;
        std::function<void(int output)> output_confirmed;
        std::function<void()> lost = [] {};  // called when the port's device is gone
    };

    explicit AlarmSerial(Listener listener) : listener_(std::move(listener)) {}
    ~AlarmSerial() { Stop(); }

    // False when the port cannot be opened yet. The thread then opens it as soon as it can.
    bool OpenPort(int port);
    void Start();
    void Stop();
    // False when the port does not take the frame at once. The thread then sends it later.
    bool SendAlarmOut(int output, bool on);

 private:
    bool SendOutputs();
    void Run();
    void TakeFrames(int64_t now);

    const Listener listener_;
    platform::SerialPort port_;

    std::mutex lock_;  // guards the next two, and keeps the outputs' frames in order
    uint16_t outputs_ = 0;
    // Whether the box may have other outputs on than `outputs_`, as after a power cut of the PC or
    // while its cable was out.
    bool is_behind_ = true;

    // Only for the thread.
    std::vector<uint8_t> received_;
    std::array<int64_t, kAlarmContacts> on_since_{};  // 0: off

    Worker thread_{1};
};

}  // namespace zn
