// The login in an address, as its owner writes it: "rtsp://user:password@host/path".
#pragma once

#include <string>

namespace platform {

// The address with "#", "/" and "?" in its login escaped, because each of them would end the host.
// Other characters stay as they are, and so does what is escaped already.
std::string with_escaped_login(std::string address);

}  // namespace platform
