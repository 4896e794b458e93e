// What holds for dynamic DNS where its settings give no number.
#pragma once

#include <cstdint>

namespace zn {

constexpr uint32_t kDdnsServerPort = 1055, kDdnsClientPort = 1054, kDdnsRefreshSeconds = 120;

}  // namespace zn
