// What lies at a web address becomes a file.
#pragma once

#include <cstdint>
#include <functional>
#include <string>

namespace platform {

// Writes it to a native path. `address` begins with http://, and a server that sends elsewhere is
// followed by that protocol only. A slow line gets its time, a silent one half a minute. False
// leaves no file: for any answer but a good one, for more than `most` bytes, on a full drive, and
// as soon as `is_stopped` says so, which is asked every second at least.
bool download(const std::string& address, const std::string& file, int64_t most,
              const std::function<bool()>& is_stopped);

}  // namespace platform
