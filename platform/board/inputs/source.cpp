#include "platform/board/inputs/source.h"

#include <algorithm>
#include <bitset>
#include <charconv>
#include <optional>
#include <sstream>

#include "platform/board/camera_protocols.h"
#include "platform/files/root.h"
#include "platform/text/login_text.h"
#include "platform/text/trim.h"

namespace platform::board {

namespace {

constexpr char kNewCameraTable[] =
    R"(# What the 16 inputs of the recorder show, one a line. The file is read again whenever it changes.
#
#     1: rtsp://user:password@192.168.0.20/stream     a camera of the network; also http, https,
#                                                     rtp, tcp and udp
#     2: /dev/video0                                  a camera or capture card of this PC
#     3: "/srv/clips/front door.mp4"                  a clip, played again and again. One that does
#                                                     not begin with / lies beside this file
#     4: drawn                                        a drawn room, for trying things out
#     5: off                                          not in use
#
# Inputs without a line are drawn until another one shows a camera or clip, and off from then on.
# The sound of a camera or clip arrives at the sound input with the same number.

)";

constexpr char kBlanks[] = " \t\r";

std::optional<Source> parse_source(std::string_view text) {
    if (text == "drawn") return Source{Source::Kind::kDrawn, ""};
    if (text == "off") return Source{Source::Kind::kOff, ""};
    if (text.size() > 2 && text.starts_with('"') && text.ends_with('"')) {
        text = text.substr(1, text.size() - 2);
    } else if (text.empty() || text.find_first_of(" \t\"") != text.npos) {
        return {};
    }
    const std::string address(text);
    if (address.find("://") != address.npos) {
        const Source source = network_source(address);
        return source.kind == Source::Kind::kUnreadable ? std::nullopt : std::optional(source);
    }
    if (address.starts_with("/dev/") && !address.starts_with("/dev/shm/")) {
        return Source{Source::Kind::kDevice, address};
    }
    return Source{Source::Kind::kClip, address[0] == '/' ? address : root_folder() + '/' + address};
}

struct CameraLine {
    int input = 0;  // from 1; 0 for a line that names none
    std::optional<Source> source;
    OwnerLine line;
};

// What the event log shows of a text: of an address, at most the part up to its first colon,
// because a password may follow.
std::string shown(std::string_view text) {
    const size_t colon = text.find(':');
    const bool is_address = colon != text.npos || text.find('@') != text.npos;
    return is_address ? as_shown(std::string(text.substr(0, colon + 1)) + "…") : as_shown(text);
}

CameraLine read_camera_line(std::string_view whole) {
    const std::string_view line = trimmed(whole, kBlanks);
    CameraLine read;
    const char* const behind = std::from_chars(line.begin(), line.end(), read.input).ptr;
    if (read.input < 1 || read.input > kBoardCameras) {
        read.input = 0;
        read.line.wrong = shown(line.substr(0, line.find_first_of(kBlanks)));
        return read;
    }
    read.line.subject = std::to_string(read.input);
    const std::string_view rest = trimmed({behind, line.end()}, kBlanks);
    const std::string_view text = trimmed(rest.substr(std::min<size_t>(rest.size(), 1)), kBlanks);
    if (rest.starts_with(':')) read.source = parse_source(text);
    if (read.source) return read;
    if (!rest.starts_with(':') || text.empty()) {
        read.line.wrong = shown(line);
    } else if (text.find_first_of(" \t") != text.npos && text[0] != '"') {
        read.line.wrong = shown(text) + " (with a blank it needs quotes)";
    } else {
        read.line.wrong = shown(text);
    }
    return read;
}

}  // namespace

Source network_source(const std::string& address) {
    const std::string protocol = address.substr(0, address.find("://"));
    const bool known = protocol.size() < address.size() &&
                       std::ranges::count(kCameraProtocols, protocol, &CameraProtocol::name);
    return known ? Source{Source::Kind::kNetwork, with_escaped_login(address)}
                 : Source{Source::Kind::kUnreadable, ""};
}

const OwnerFile kCameraFile = {
    .name = "cameras",
    .first_text = kNewCameraTable,
    .read_line = [](const std::string& line) { return read_camera_line(line).line; },
    .recording_needs_it = true};

Sources parse_cameras(const std::string& text) {
    Sources sources;
    std::bitset<kBoardCameras> named;
    std::istringstream lines(text);
    for (std::string line; std::getline(lines, line);) {
        const CameraLine read = read_camera_line(line);
        if (!read.input || named[read.input - 1]) continue;
        named[read.input - 1] = true;
        sources[read.input - 1] = read.source.value_or(Source{Source::Kind::kUnreadable, ""});
    }
    return sources;
}

}  // namespace platform::board
