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
        kUnnamed,     // has no line
        kOff,         // its owner does not use it
        kUnreadable,  // its line is not understood
        kClip,
        kDevice,
        kNetwork
    };

    Kind kind = Kind::kUnnamed;
    std::string address;  // may hold a password, so nobody is told it
    bool operator==(const Source&) const = default;
};

using Sources = std::array<Source, kBoardCameras>;

extern const OwnerFile kCameraFile;
// The source for the address of a network stream. It is kUnreadable for any other address.
Source network_source(const std::string& address);
// An input whose line is not understood has no signal. Of two lines for the same input the earlier
// counts.
Sources parse_cameras(const std::string& text);

}  // namespace platform::board
