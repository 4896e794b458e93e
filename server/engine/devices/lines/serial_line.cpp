#include "server/engine/devices/lines/serial_line.h"

#include <unistd.h>

#include <algorithm>
#include <numeric>

#include "common/sync/threads.h"
#include "platform/serial/ports.h"
#include "platform/text/format.h"
#include "services/system/system_info.h"

namespace zn {
namespace {

using platform::SerialPort;
using platform::SerialSettings;

constexpr int kLongestWait = 1000;
constexpr int kExtensionPorts = 3;
constexpr uint32_t kControllerBaud = 19200;

bool send(SerialPort& port, uint32_t baud, std::span<const uint8_t> bytes) {
    constexpr int kMostBitsOfByte = 12;
    if (port.write(bytes, kLongestWait) != std::ssize(bytes)) return false;
    thr_sleep_ms(std::min<int>(bytes.size() * kMostBitsOfByte * 1000 / baud + 1, kLongestWait));
    return true;
}

// The port of the controller that switches this line, or 0 when none does.
int controller_of(const SerialLine& line) {
    if (!line.is_bus) return 0;
    std::vector<stSerialPortInfo> ports;
    SystemInfo::GetSerialPortInfo(ports);
    const auto first = std::ranges::find(ports, true, &stSerialPortInfo::micom);
    if (first == ports.end()) return 0;
    const int distance = line.port - first->number;
    return distance >= 1 && distance <= kExtensionPorts ? first->number : 0;
}

void set_senders(SerialPort& controller, uint8_t senders) {
    uint8_t frame[9] = {0xF5, 0xB5, 0, 0, 0, 0, senders};
    const int sum = std::accumulate(frame, frame + 7, 0);
    frame[7] = sum >> 8;
    frame[8] = sum;
    send(controller, kControllerBaud, frame);
}

}  // namespace

SerialLine serial_line(int port, int mode, uint32_t baud, int data_bits, int parity,
                       int stop_bits) {
    // Some records have only 16 bits for the speed. There, 115200 is stored as 49664, its low 16
    // bits.
    constexpr uint32_t kFastest = 115200;
    return {
        port,
        {baud == static_cast<uint16_t>(kFastest) ? kFastest : baud, data_bits,
         static_cast<SerialSettings::Parity>(std::clamp<int>(parity, 0, SerialSettings::kSpace)),
         static_cast<SerialSettings::StopBits>(
             std::clamp<int>(stop_bits, 0, SerialSettings::kTwo))},
        mode != 0};
}

std::u16string why_closed(int port) {
    const std::vector<platform::NamedPort> ports = platform::serial_ports();
    const auto named = std::ranges::find(ports, port, &platform::NamedPort::number);
    if (named == ports.end()) return u"it has no line in the file \"ports\"";
    if (!named->present) return platform::format(u"%hs is not there", named->device);
    if (access(named->device.c_str(), R_OK | W_OK) != 0)
        return u"the recorder's user is not in the group \"dialout\"";
    return platform::format(u"%hs is in use, or refuses its settings", named->device);
}

bool send_on_line(SerialPort& port, const SerialLine& line, std::span<const uint8_t> bytes) {
    const int number = controller_of(line);
    if (number == 0) return send(port, line.settings.baud, bytes);

    static std::mutex one_sender;
    std::lock_guard guard(one_sender);
    // Opening port `number` fails when a camera, keypad or till uses it. Then no controller is
    // there, and set_senders sends nothing.
    SerialPort controller;
    controller.configure({.baud = kControllerBaud});
    controller.open(number);
    set_senders(controller, 1 << (line.port - number - 1));
    const bool sent = send(port, line.settings.baud, bytes);
    set_senders(controller, 0);
    return sent;
}

}  // namespace zn
