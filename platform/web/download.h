// Downloads a file from a web server.
#pragma once

#include <cstdint>
#include <functional>
#include <string>

namespace platform {

// Downloads `address` to the native path `file`. The address begins with http://, and a redirection
// may lead only to another such address. A slow server gets all the time it needs, a silent one
// half a minute. Returns false, and leaves no file, when the answer is not a good one or has more
// than `most` bytes, when the drive is full, and when `is_stopped`, which is asked every second at
// least, returns true.
bool download(const std::string& address, const std::string& file, int64_t most,
              const std::function<bool()>& is_stopped);

}  // namespace platform
