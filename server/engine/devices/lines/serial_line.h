// The serial port that a device's settings name. Also writes to it, which needs care on a two-wire
// bus.
#pragma once

#include <span>
#include <string>

#include "platform/serial/serial_port.h"

namespace zn {

struct SerialLine {
    int port = 0;  // 3 for COM3
    platform::SerialSettings settings;
    bool is_bus = false;  // RS-422 or RS-485
};

// From the fields of a record. `stop_bits` is one of SerialSettings::StopBits.
SerialLine serial_line(int port, int mode, uint32_t baud, int data_bits, int parity, int stop_bits);

// For the log: what keeps a port from being opened.
std::u16string why_closed(int port);

// Writes to the line's open port, and returns when the bytes have had the time to leave it. False
// when the port does not take them all within a second.
//
// Most adapters switch a bus between sending and receiving by themselves. But if the PC has a
// controller (see stSerialPortInfo::micom), it switches the ports with the next three COM numbers
// after its own. To send on the second of them, this function writes to the controller:
//
//     F5 B5 00 00 00 00 02 01 AC    before the bytes: the second port sends
//     F5 B5 00 00 00 00 00 01 AA    after the bytes: no port sends
//
// The seventh byte names the port that sends: 01 is the first, 02 the second, 04 the third. The
// last two bytes are the sum of the others.
bool send_on_line(platform::SerialPort& port, const SerialLine& line,
                  std::span<const uint8_t> bytes);

}  // namespace zn
