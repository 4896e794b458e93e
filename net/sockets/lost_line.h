// Whether the line to a peer is there, which a connection over TCP finds out late.
#pragma once

#include <cstdint>

namespace zn {

// Whether the peer's system has been silent for so long though it was sent something. A peer that
// is busy or stopped is not lost.
bool sock_is_lost(int sock, uint32_t ms);

}  // namespace zn
