// The bytes of a decoded picture or of a sound block, on their way between threads. They stay valid
// as long as a thread holds them, and never change.
#pragma once

#include <cstdint>
#include <memory>
#include <vector>

namespace zn {

using SharedBytes = std::shared_ptr<const std::vector<uint8_t>>;

inline SharedBytes share_bytes(std::vector<uint8_t> bytes) {
    return std::make_shared<const std::vector<uint8_t>>(std::move(bytes));
}

}  // namespace zn
