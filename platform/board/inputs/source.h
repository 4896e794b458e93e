// What an input of the board shows, and the file `cameras` in which the owner says so.
#pragma once

#include <array>
#include <functional>
#include <string>

#include "platform/board/board.h"
#include "platform/files/owner/owner_file.h"

namespace platform::board {

using Notice = std::function<void(const std::string&)>;
using CameraNotice = std::function<void(int camera, const std::string&)>;

struct Source {
    enum class Kind {
        kDrawn,
        kUnnamed,     // nothing was said of it
        kOff,         // its owner does not use it
        kUnreadable,  // what was said of it names nothing
        kClip,
        kDevice,
        kNetwork
    };

    Kind kind = Kind::kUnnamed;
    std::string address;  // may hold a password: never told
    bool operator==(const Source&) const = default;
};

using Sources = std::array<Source, kBoardCameras>;

extern const OwnerFile kCameraFile;
// Unreadable, unless the address is that of a stream of the network.
Source network_source(const std::string& address);
// An input whose line is not understood has no signal. Of two lines for one the earlier counts.
Sources parse_cameras(const std::string& text);

}  // namespace platform::board
