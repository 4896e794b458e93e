// The programs that a package carries in front of its recording. A diagram in package_format.h
// shows where they lie. Packages come from anywhere, so every offset, length and name is checked
// before a byte is unpacked.
#pragma once

#include <sys/types.h>

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

namespace launcher {

struct CarriedFile {
    std::string name;  // relative, with `/`
    off_t offset;
    uint32_t size;
};

// Nothing when the package is damaged or not complete. The first file is the viewer.
std::optional<std::vector<CarriedFile>> find_carried_files(int package);

// Unpacks all files below `folder`, executable, and accessible only to their owner. False when one
// fails.
bool unpack(int package, const std::vector<CarriedFile>& files, const std::string& folder);

}  // namespace launcher
