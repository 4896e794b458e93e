// The far end of one of the recorder's serial ports.
#pragma once

#include <string>

#include "tests/recorder/real_recorder.h"

namespace zntest {

class Wire {
 public:
    // Adds the port to the recorder's file "ports", and plugs it in.
    Wire(const RealRecorder& recorder, int port, bool usb = false);
    ~Wire() { Pull(); }
    void Plug();
    void Pull();
    void Stall() const;  // makes the port take no more bytes

    void Send(const std::string& bytes) const;
    // Returns fewer bytes after a minute of silence.
    std::string Receive(size_t count) const;
    std::string ReceiveHex(size_t count) const;  // "FF 01"

 private:
    const std::string device_;
    int far_ = -1, near_ = -1;
};

}  // namespace zntest
