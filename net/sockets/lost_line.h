// Tells early that the line to a peer is lost. A connection over TCP finds that out late.
#pragma once

#include <cstdint>

namespace zn {

// Whether the peer's system has been silent for `ms` though we sent it something. A peer whose
// program is busy or stopped is not lost. True also when `sock` is not open.
bool sock_is_lost(int sock, uint32_t ms);

}  // namespace zn
