// The protocols by which the board reaches cameras of the network, as they stand before "://".
#pragma once

#include <string_view>

namespace platform {

struct CameraProtocol {
    std::string_view name;
    bool has_login;
};
constexpr CameraProtocol kCameraProtocols[] = {{"rtsp", true}, {"http", true}, {"https", true},
                                               {"rtp", false}, {"tcp", false}, {"udp", false}};

}  // namespace platform
