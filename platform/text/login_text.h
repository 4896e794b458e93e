// The login in an address, as its owner writes it: "rtsp://user:password@host/path".
#pragma once

#include <string>

namespace platform {

// With "#", "/" and "?" in the login escaped, which would end the host there. Other characters
// stay, and so does what is escaped already.
std::string with_escaped_login(std::string address);

}  // namespace platform
