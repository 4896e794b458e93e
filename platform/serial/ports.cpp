#include "platform/serial/ports.h"

#include <sys/stat.h>
#include <sys/sysmacros.h>

#include <algorithm>
#include <filesystem>

#include "platform/files/owner/owner_file.h"
#include "platform/text/format.h"
#include "platform/text/scan.h"

namespace platform {
namespace {

constexpr char kFirstText[] =
    R"(# The serial ports of this PC, one a line. The file is read again whenever it changes.
#
#     COMnumber: device [usb]
#
# number  1 to 255: the port's name in the settings of PTZ cameras, keypads, tills and the alarm box
# device  the user who runs the suite must be allowed to use it (the group "dialout"). A USB adapter
#         keeps its name below /dev/serial/by-id wherever and whenever it is plugged in
# usb     it counts as a USB port although the system does not say so. The suite takes the second USB
#         port for a controller that switches the next three ports between sending and receiving
#
# For example:
#
#     COM1: /dev/ttyS0
#     COM3: /dev/serial/by-id/usb-Serial_Adapter_A1B2-if00-port0
)";

constexpr int kLastPort = 255;

bool is_on_usb(dev_t device) {
    std::error_code error;
    const std::string place = std::filesystem::canonical(
        format("/sys/dev/char/%u:%u", major(device), minor(device)), error);
    return place.find("/usb") != place.npos;
}

OwnerLine judge(const std::vector<std::string>& words) {
    int number = 0;
    scan(words[0].c_str(), "COM%3d", &number);
    if (number < 1 || number > kLastPort || words[0] != format("COM%d:", number)) {
        return {"", as_shown(words[0])};
    }
    if (words.size() < 2 || !words[1].starts_with('/')) return {words[0], as_shown(words.back())};
    if (words.size() > 2 && words[2] != "usb") return {words[0], as_shown(words[2])};
    return {words[0], words.size() > 3 ? as_shown(words[3]) : ""};
}

OwnerLine read_line(const std::string& line) { return judge(words_of(line)); }

constexpr OwnerFile kFile = {
    .name = "ports", .first_text = kFirstText, .read_line = read_line, .recording_needs_it = true};

void take_line(const std::vector<std::string>& words, std::vector<NamedPort>& ports) {
    // In place of a line that isn't understood, read_owner_file() gives the last good copy's line
    // for the same port. If the copy has none, the wrong line arrives here.
    if (!judge(words).wrong.empty()) return;
    int number = 0;
    scan(words[0].c_str(), "COM%3d", &number);
    if (std::ranges::count(ports, number, &NamedPort::number)) return;
    struct stat info;
    const bool present = stat(words[1].c_str(), &info) == 0 && S_ISCHR(info.st_mode);
    const bool usb = words.size() > 2 || (present && is_on_usb(info.st_rdev));
    ports.push_back({number, words[1], usb, present});
}

}  // namespace

std::vector<NamedPort> serial_ports() {
    std::vector<NamedPort> ports;
    read_owner_file(kFile, [&](const auto& words) { take_line(words, ports); });
    return ports;
}

}  // namespace platform
