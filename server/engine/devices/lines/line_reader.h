// A thread that reads lines of text from a serial port, for keypads and tills. A port that cannot
// be had is told once in the log, and tried again until it can.
#pragma once

#include <atomic>
#include <string>

#include "common/sync/worker.h"
#include "server/engine/devices/lines/serial_line.h"

namespace zn {

class ServerLog;

class LineReader {
 public:
    static constexpr size_t kLongestLine = 256;  // bytes; what follows is dropped

    // Both run on the reader's thread.
    struct Listener {
        // Not empty, and without its CR or LF. Gives the answer to send, if there is one.
        std::function<std::string(std::string_view line)> line;
        // Before each wait: the ms after which it wants to be called again, or kNoLimit.
        std::function<int()> pass = [] { return platform::SerialPort::kNoLimit; };
        // What a byte adds to the lines.
        std::function<std::string(char byte)> text = [](char byte) { return std::string{byte}; };
    };

    // `device` is what the log calls it. The port is open, if it can be, when this returns.
    LineReader(ServerLog& log, const char16_t* device, const SerialLine& line, Listener listener);
    ~LineReader() { Stop(); }
    void Stop();

 private:
    bool Open();
    void Run(bool open);
    void Take(char byte);

    const SerialLine line_;
    const Listener listener_;
    platform::SerialPort port_;
    std::string text_;
    std::atomic<bool> stopping_ = false;
    Worker thread_{1};
};

}  // namespace zn
