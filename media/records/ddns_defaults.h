// The numbers that dynamic DNS uses when its settings give none.
#pragma once

#include <cstdint>

namespace zn {

constexpr uint32_t kDdnsServerPort = 1055, kDdnsClientPort = 1054, kDdnsRefreshSeconds = 120;

}  // namespace zn
