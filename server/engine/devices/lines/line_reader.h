// A thread that reads lines of text from a serial port, for keypads and tills. A port that cannot
// be opened, or is lost, is logged once, and opened as soon as it can be.
#pragma once

#include <string>

#include "common/sync/worker.h"
#include "server/engine/devices/lines/serial_line.h"

namespace zn {

class ServerLog;

class LineReader {
 public:
    static constexpr size_t kLongestLine = 256;  // bytes; what follows is dropped
    // After this silence (ms), and when a device is plugged in again, a new line begins. A cable
    // that was pulled out may have cut the last one anywhere, and a device that is switched on
    // begins with noise.
    static constexpr int kLongestPause = 5000;

    // All run on the reader's thread.
    struct Listener {
        // Gets each line that is not empty, without its CR or LF. Returns the answer to send, or
        // nothing.
        std::function<std::string(std::string_view line)> line;
        // What a byte adds to the lines: itself, another one, or 0 for nothing.
        std::function<char(char byte)> text = [](char byte) { return byte; };
        // After the silence, and when the device is gone.
        std::function<void(bool gone)> pause = [](bool) {};
        // Called before each wait. Returns the ms after which it wants to be called again, or
        // kNoLimit.
        std::function<int()> pass = [] { return platform::SerialPort::kNoLimit; };
    };

    // `device` is what the log calls it. The port is open, if it can be, when this returns.
    LineReader(ServerLog& log, const char16_t* device, const SerialLine& line, Listener listener);
    ~LineReader() { Stop(); }
    void Stop();

 private:
    void Run();
    int Patience() const;
    void Take(char byte);

    ServerLog& log_;
    const std::u16string device_;
    const SerialLine line_;
    const Listener listener_;
    platform::SerialPort port_;
    std::string text_;
    int64_t silent_at_ = 0;  // when kLongestPause is over; 0 from then until the next byte
    Worker thread_{1};
};

}  // namespace zn
