#include "platform/board/inputs/source.h"

#include <algorithm>
#include <bitset>
#include <charconv>
#include <optional>
#include <sstream>

#include "platform/files/root.h"
#include "platform/text/trim.h"

namespace platform::board {

const char kNewCameraTable[] =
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
# An input without a line is drawn. The sound of a camera or clip arrives at the sound input with
# the same number.

)";

namespace {

constexpr char kBlanks[] = " \t\r";

std::optional<Source> parse_source(std::string_view text) {
    if (text == "drawn") return Source{};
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

}  // namespace

Source network_source(const std::string& address) {
    for (const char* scheme : {"rtsp://", "rtp://", "tcp://", "udp://", "http://", "https://"}) {
        if (address.starts_with(scheme)) return {Source::Kind::kNetwork, address};
    }
    return {Source::Kind::kUnreadable, ""};
}

Sources parse_cameras(const std::string& text, const Notice& notice) {
    Sources sources;
    std::bitset<kBoardCameras> named;
    std::istringstream lines(text);
    std::string whole;
    for (int number = 1; std::getline(lines, whole); ++number) {
        const std::string_view line = trimmed(whole, kBlanks);
        if (line.empty() || line[0] == '#') continue;
        const auto tell = [&](const std::string& what) {
            notice("line " + std::to_string(number) + " of the file \"cameras\" " + what);
        };
        int input = 0;
        const char* const behind = std::from_chars(line.begin(), line.end(), input).ptr;
        if (input < 1 || input > kBoardCameras) {
            tell("does not begin with the number of an input, 1 to 16");
            continue;
        }
        if (named[input - 1]) {
            tell("is passed over: an earlier one names camera " + std::to_string(input));
            continue;
        }
        named[input - 1] = true;
        const std::string_view rest = trimmed({behind, line.end()}, kBlanks);
        const auto source = rest.starts_with(':') ? parse_source(trimmed(rest.substr(1), kBlanks))
                                                  : std::optional<Source>();
        if (!source) tell("is not understood: camera " + std::to_string(input) + " has no signal");
        sources[input - 1] = source.value_or(Source{Source::Kind::kUnreadable, ""});
    }
    return sources;
}

}  // namespace platform::board
