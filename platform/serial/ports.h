// Which serial device is which COM port: the file "ports" in the suite's root folder.
#pragma once

#include <string>
#include <vector>

namespace platform {

struct NamedPort {
    int number;  // 3 for COM3
    std::string device;
    bool usb;
    bool present;  // the device is there at this moment
};

// Reads the file, and returns its ports in the order of the lines. On a new PC the first call makes
// the file, without a port.
std::vector<NamedPort> serial_ports();

}  // namespace platform
