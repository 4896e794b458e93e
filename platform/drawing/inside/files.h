// Reading the files that drawing loads.
#pragma once

#include <string>

#include "platform/files/file.h"

namespace platform {

// Empty when it cannot be read, or is larger than any font or image.
inline std::string whole_file(const char16_t* path) {
    constexpr int64_t kLargest = 256 << 20;
    const auto file = path ? File::open(path, kFileRead | kFileShareRead) : nullptr;
    const int64_t size = file ? file->size() : 0;
    if (size <= 0 || size > kLargest) return {};
    std::string bytes(size, '\0');
    bytes.resize(file->read_at(0, bytes.data(), bytes.size()));
    return bytes;
}

}  // namespace platform
